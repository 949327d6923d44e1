#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {41981, u"The file %s is missing. Double-click its clip to show where it is."},
    {43000, u"The file %s does not answer. Its drive may be asleep."},
    {43001, u"The file %s cannot be read."},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Pictures[] = {
    {Picture::Png, 136, "app/preview/time-marks.png"},
    {Picture::Png, 146, "app/preview/transport-start.png"},
    {Picture::Png, 143, "app/preview/transport-previous.png"},
    {Picture::Png, 160, "app/preview/transport-play.png"},
    {Picture::Png, 165, "app/preview/transport-pause.png"},
    {Picture::Png, 163, "app/preview/transport-stop.png"},
    {Picture::Png, 154, "app/preview/transport-next.png"},
    {Picture::Png, 149, "app/preview/transport-end.png"},
    {Picture::Png, 156, "app/preview/speed-thumb.png"},
    {Picture::Png, 157, "app/preview/speed-track.png"},
    {Picture::Png, 158, "app/preview/transport-bar.png"},
    {Picture::Png, 170, "app/preview/monitors.png"},
    {Picture::Png, 354, "app/preview/canvas-tools.png"},
    {Picture::Png, 1040, "app/preview/time-thumb.png"},
    {Picture::Cursor, 355, "app/preview/hand-open.png", 16, 16},
    {Picture::Cursor, 356, "app/preview/hand-closed.png", 16, 16},
    {Picture::Png, 408, "app/preview/pan-origin.png"},
    {Picture::Cursor, 395, "app/preview/pan-left.png", 16, 16},
    {Picture::Cursor, 396, "app/preview/pan-right.png", 16, 16},
    {Picture::Cursor, 398, "app/preview/pan-all.png", 16, 16},
    {Picture::Cursor, 399, "app/preview/pan-up.png", 16, 16},
    {Picture::Cursor, 400, "app/preview/pan-up-right.png", 16, 16},
    {Picture::Cursor, 401, "app/preview/pan-up-left.png", 16, 16},
    {Picture::Cursor, 402, "app/preview/pan-down.png", 16, 16},
    {Picture::Cursor, 403, "app/preview/pan-down-right.png", 16, 16},
    {Picture::Cursor, 404, "app/preview/pan-down-left.png", 16, 16},
};
const Resources::Add addPictures(Pictures);

} // namespace
