#include "platform/base/Resources.h"
#include "app/timeline/Texts.h"
#include "app/timeline/tools/Texts.h"

namespace TimelineUI {
namespace {

using Resources::Picture;
constexpr Picture Pictures[] = {
    {Picture::Png, 228, "app/timeline/timeline-icons.png"},
    {Picture::Png, 231, "app/timeline/state-dots.png"},
    {Picture::Png, 232, "app/timeline/small-icons.png"},
    {Picture::Png, 1004, "app/timeline/marker-icons.png"},
    {Picture::Png, 275, "app/timeline/position-ticks.png"},
    {Picture::Png, IDB_SLIDER_THUMB, "app/timeline/slider-thumb.png"},
    {Picture::Bitmap, IDB_NO_POSTER, "app/timeline/no-poster.png"},
    {Picture::Cursor, IDC_RULER, "app/timeline/ruler-cursor.png", 16, 16},
};
const Resources::Add addPictures(Pictures);

constexpr Resources::Text Texts[] = {
    {IDS_MUTE_BUTTON, u"Mute this object so that it is not rendered\nMute [M]"},
    {IDS_MINIMISE_BUTTON, u"Minimise or restore the row\nMinimise"},
    {IDS_EXPAND_BUTTON, u"Show or hide the rows below\nExpand"},
    {IDS_BLEND_MODE_BUTTON, u"Blend Mode"},
    {IDS_EXPANDED, u"Expanded"},
    {IDS_MINIMISED, u"Minimized"},
    {IDS_RENAME, u"Rename"},
    {IDS_IN_OUT_POINTS, u"In/Out Points"},
    {IDS_CLIP_KEYFRAMES, u"Clip Keyframes"},
    {IDS_HIDE_ATTRIBUTES, u"Hide Attributes"},
    {IDS_ATTRIBUTES_BUTTON, u"Show the attributes for this object\nAttributes"},
    {IDS_HIDE_BUTTON, u"Hide these attributes\nHide Attributes"},
    {IDS_PIN_BUTTON, u"Pin the attributes so they are not automatically hidden\nPin / Unpin Attributes"},
    {Text_ShowAttributes, u"Show the attributes for this object"},
    {IDS_ATTRIBUTES_OF, u"Attributes of \"%s\""},
    {IDS_RESIZE_HEADER, u"Drag to resize this header"},
    {IDS_GAIN_SLIDER, u"Gain"},
    {IDS_PAN_SLIDER, u"Pan"},
    {IDS_OPACITY_SLIDER, u"Opacity"},
};
const Resources::Add addTexts(Texts);

} // namespace
} // namespace TimelineUI
