#include "platform/base/Resources.h"

namespace {

using Resources::Picture;
constexpr Picture pictures[] = {
    {Picture::Png, 228, "app/timeline/timeline-icons.png"}, {Picture::Png, 231, "app/timeline/state-dots.png"},
    {Picture::Png, 232, "app/timeline/small-icons.png"},    {Picture::Png, 279, "app/timeline/key-marks.png"},
    {Picture::Png, 1004, "app/timeline/marker-icons.png"},
};
const Resources::Add addPictures(pictures);

constexpr Resources::Text texts[] = {
    {245, u"Mute this object so that it is not rendered\nMute [M]"},
    {247, u"Minimise or restore the row\nMinimise"},
    {249, u"Show or hide the rows below\nExpand"},
    {352, u"Expanded"},
    {353, u"Minimized"},
    {479, u"Rename"},
    {663, u"Drag to resize this header"},
};
const Resources::Add addTexts(texts);

} // namespace
