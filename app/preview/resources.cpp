#include "platform/base/Resources.h"

namespace {

using Resources::Picture;
constexpr Picture pictures[] = {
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
const Resources::Add addPictures(pictures);

} // namespace
