#include "app/properties/crop/CropGeometry.h"

#include <gtest/gtest.h>

namespace {

void ExpectNear(const O2DDblRect& found, const O2DDblRect& wanted) {
    for (const auto edge : {&O2DDblRect::left, &O2DDblRect::top, &O2DDblRect::right, &O2DDblRect::bottom}) {
        EXPECT_NEAR(found.*edge, wanted.*edge, 1e-9);
    }
}

const O2DDblRect wide(0.2, 0.4, 0.6, 0.6);

TEST(CropGeometry, Drags) {
    const struct {
        const char* name;
        unsigned part;
        O2DDblPoint by;
        bool aboutCentre;
        O2DDblRect result;
    } cases[] = {
        {"all of it stays in the picture", Crop_Whole, {0.9, -0.1}, false, {0.6, 0.3, 1, 0.5}},
        {"an edge too", Crop_Left, {-0.5, 0.3}, false, {0, 0.4, 0.6, 0.6}},
        {"an edge snaps to the frame's shape", Crop_Left, {0.19, 0}, false, {0.4, 0.4, 0.6, 0.6}},
        {"also about the centre", Crop_Bottom, {0, 0.09}, true, {0.2, 0.3, 0.6, 0.7}},
        {"a corner keeps the shape", Crop_Right | Crop_Bottom, {0.3, 0.1}, false, {0.2, 0.4, 0.8, 0.7}},
        {"up to the border", Crop_Left | Crop_Top, {-1, -1}, false, {0, 0.3, 0.6, 0.6}},
        {"and does not jump when Alt is pressed", Crop_Right | Crop_Top, {0, 0}, true, wide},
        {"the nearer border stops both sides", Crop_Right | Crop_Top, {1, -1}, true, {0, 0.3, 0.8, 0.7}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        ExpectNear(CropDrag{wide, one.part, 1, {0.02, 0.02}}.MoveBy(one.by, one.aboutCentre), one.result);
    }
}

TEST(CropGeometry, TypedEdges) {
    ExpectNear(PlaceCropEdge(wide, Crop_Right, 1.5, false), {0.2, 0.4, 1, 0.6});
    ExpectNear(PlaceCropEdge(wide, Crop_Right, 0.4, true), {0.2, 0.4, 0.4, 0.5});
    ExpectNear(PlaceCropEdge(wide, Crop_Top, 0.1, true), {0, 0.3, 0.6, 0.6}); // as far as the left edge can follow
}

} // namespace
