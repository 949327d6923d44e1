#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {263, u"L"},
    {649, u"Collapse / expand property section\nCollapse / Expand"},
};
const Resources::Add addTexts(Texts);

constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, 422, "ui/rows/dialog-icons.png"},
};
const Resources::Add addPictures(Pictures);

} // namespace
