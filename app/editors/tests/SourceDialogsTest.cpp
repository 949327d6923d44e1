#include "app/editors/tests/ParamsDialogTest.h"
#include "engine/effects/QuickShapeParams.h"

using OrvanAV::Sources::CQuickShapeParams;

namespace {

TEST_F(ParamsDialogTest, BackgroundsAndShapes) {
    ExpectDialogs({{"ColourKFPropDlg", "Sources::CColourParams", "[Edit Fill...], [Edit Transparency...]"},
                   {"CQuickShapeDlg", "Sources::CQuickShapeParams",
                    "QuickShape type: Ellipse, [Edit Fill...], [Edit Transparency...], Stretch to project size: off"}});

    const DialogUser user = Open("CQuickShapeDlg", "Sources::CQuickShapeParams");
    user.Set("QuickShape type", O2DQuickShape(33).GetName().ToUtf8());
    user.Set("Stretch to project size", "on");
    Document().Undo(); // only the last choice
    EXPECT_FALSE(Stored<CQuickShapeParams>().IsProjectAspect());
    EXPECT_EQ(Stored<CQuickShapeParams>().GetQuickShape()->GetType(), 33);
    Store<CQuickShapeParams>([](CQuickShapeParams& params) { params.SetType(32); }); // which is not offered
    EXPECT_EQ(user.Read("QuickShape type"), "");
}

} // namespace
