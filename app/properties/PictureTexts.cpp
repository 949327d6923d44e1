#include "app/properties/PictureTexts.h"

#include "platform/base/Resources.h"

namespace {

using namespace PictureText;

// Texts that the film, the preview or the parameter dialogs have too stand there.
constexpr Resources::Text Texts[] = {
    {Scrolling, u"Scrolling"},
    {ClipToRegion, u"Clip to transform region"},
    {LeftEdge, u"Left"},
    {TopEdge, u"Top"},
    {None, u"None"},
    {Up, u"Up"},
    {Down, u"Down"},
    {XPosition, u"X Position"},
    {YPosition, u"Y Position"},
    {Rotation, u"Rotation (degrees)"},
    {XScale, u"X Scale"},
    {YScale, u"Y Scale"},
    {XCentre, u"X Centre"},
    {YCentre, u"Y Centre"},
    {Left, u"Left"},
    {Right, u"Right"},
    {RightEdge, u"Right"},
    {BottomEdge, u"Bottom"},
    {CropStatus, u"Left: %.2f, Top: %.2f, Right: %.2f, Bottom: %.2f. Press Alt to scale around centre. "},
    {Manual, u"Manual"},
    {CropPrompt, u"Drag the rectangle to move it. Drag the handles to resize it. Double-click to reset it."},
    {ForwardTips, u"Bring the item forward one -- covering the item above"},
    {BackTips, u"Push the item back one -- underneath the previous item"},
    {MoveForward, u"Move Forward"},
    {MoveBack, u"Move Back"},
    {Stretch, u"Stretch"},
    {MatchAspect, u"Match project aspect"},
    {Start, u"Start"},
    {End, u"End"},
    {EaseIn, u"Ease In"},
    {EaseOut, u"Ease Out"},
    {PanAndZoom, u"Pan and Zoom"},
    {Close, u"Close"},
    {ResetCrop, u"Reset"},
    {Preview, u"Preview"},
};
const Resources::Add addTexts(Texts);

} // namespace
