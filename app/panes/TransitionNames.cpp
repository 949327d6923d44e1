#include "app/panes/TransitionNames.h"

#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {IDS_LINEAR_WIPE, u"Linear Wipe"},
    {IDS_CLOCK_WIPE, u"Clock Wipe"},
    {IDS_IRIS_WIPE, u"Iris Wipe"},
    {IDS_CROSS_BLUR, u"Cross-Blur"},
    {IDS_PUSH, u"Push"},
    {IDS_SLIDE, u"Slide"},
    {IDS_SQUEEZE, u"Squeeze"},
    {IDS_ZOOM_AND_SPIN, u"Zoom & Spin"},
    {IDS_CROSS_ZOOM, u"Cross-Zoom"},
    {IDS_SPIRAL, u"Spiral"},
    {IDS_COLOUR_FADE, u"Colour Fade"},
    {IDS_RANDOM_BLOCKS, u"Random Blocks"},
    {IDS_SPIRAL_BLOCKS, u"Spiral Blocks"},
    {IDS_ZIG_ZAG_BLOCKS, u"Zig-Zag Blocks"},
    {IDS_CHECKERBOARD, u"Checkerboard"},
    {IDS_BLINDS, u"Blinds"},
    {IDS_BANDS, u"Bands"},
    {IDS_3D_BLINDS, u"3D Blinds"},
    {IDS_3D_SWAP, u"3D Swap"},
    {IDS_3D_TUMBLE, u"3D Tumble"},
    {IDS_3D_FLIP, u"3D Flip"},
    {IDS_3D_PAGE_ROLL, u"3D Page Roll"},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Icons[] = {
    {Picture::Png, 1050, "app/panes/transition-3d-blinds.png"},
    {Picture::Png, 1051, "app/panes/transition-3d-swap.png"},
    {Picture::Png, 1052, "app/panes/transition-bands.png"},
    {Picture::Png, 1053, "app/panes/transition-blinds.png"},
    {Picture::Png, 1054, "app/panes/transition-checkerboard.png"},
    {Picture::Png, 1055, "app/panes/transition-clock-wipe.png"},
    {Picture::Png, 1056, "app/panes/transition-colour-fade.png"},
    {Picture::Png, 1057, "app/panes/transition-cross-blur.png"},
    {Picture::Png, 1058, "app/panes/transition-cross-fade.png"},
    {Picture::Png, 1059, "app/panes/transition-cross-zoom.png"},
    {Picture::Png, 1060, "app/panes/transition-flip.png"},
    {Picture::Png, 1061, "app/panes/transition-tumble.png"},
    {Picture::Png, 1062, "app/panes/transition-iris.png"},
    {Picture::Png, 1063, "app/panes/transition-linear-wipe.png"},
    {Picture::Png, 1064, "app/panes/transition-page-roll.png"},
    {Picture::Png, 1065, "app/panes/transition-push.png"},
    {Picture::Png, 1066, "app/panes/transition-random-blocks.png"},
    {Picture::Png, 1067, "app/panes/transition-slide.png"},
    {Picture::Png, 1068, "app/panes/transition-spin.png"},
    {Picture::Png, 1069, "app/panes/transition-spiral.png"},
    {Picture::Png, 1070, "app/panes/transition-spiral-blocks.png"},
    {Picture::Png, 1071, "app/panes/transition-squeeze.png"},
    {Picture::Png, 1072, "app/panes/transition-zig-zag-blocks.png"},
};
const Resources::Add addIcons(Icons);

} // namespace
