#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text texts[] = {
    {263, u"L"},
    {649, u"Collapse / expand property section\nCollapse / Expand"},
};
const Resources::Add addTexts(texts);

constexpr Resources::Picture pictures[] = {
    {Resources::Picture::Png, 422, "ui/rows/dialog-icons.png"},
};
const Resources::Add addPictures(pictures);

} // namespace
