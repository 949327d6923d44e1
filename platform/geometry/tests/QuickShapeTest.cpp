#include "platform/geometry/QuickShape.h"

#include "platform/base/Archive.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

#include <set>

namespace {

const O2DQuickShapesLibrary& Library() {
    return O2DQuickShapesLibrary::Instance();
}

TEST(QuickShape, StaysInItsRectangleWhateverItsHandlesSay) {
    const O2DDblRect rect(1000, 2000, 31000, 22000);
    constexpr double Rounding = 10; // a tenth of a pixel: arcs are not quite round
    EXPECT_EQ(Library().GetNumQuickShapes(), 34);
    for (int type = 0; type < Library().GetNumQuickShapes(); ++type) {
        std::set<int> edges;
        for (int handle = -1; handle < Library().GetQuickShape(type)->GetNumParameters(); ++handle) {
            for (const int value : {INT_MIN, INT_MAX}) {
                const auto shape = Library().CreateQuickShape(type);
                SCOPED_TRACE(shape->GetName().ToUtf8() + " " + std::to_string(handle) + " " + std::to_string(value));
                if (handle >= 0) {
                    O2DQuickShapeParam parameter = shape->GetParameter(handle);
                    parameter.SetValue(value);
                    shape->SetParameter(handle, parameter);
                    edges.insert(parameter.GetEdge());
                }
                const O2DDblRect box = shape->GetOutline(rect).GetBBox();
                EXPECT_GE(box.left, rect.left - Rounding);
                EXPECT_GE(box.top, rect.top - Rounding);
                EXPECT_LE(box.right, rect.right + Rounding);
                EXPECT_LE(box.bottom, rect.bottom + Rounding);
                EXPECT_GT(box.Width() * box.Height(), 0);
            }
        }
        // Two handles on one edge would cover each other.
        EXPECT_EQ(edges.size(), static_cast<std::size_t>(Library().GetQuickShape(type)->GetNumParameters()));
    }
    EXPECT_EQ(Library().CreateQuickShape(34), nullptr);
}

} // namespace
