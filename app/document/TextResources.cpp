#include "app/document/TextResources.h"

#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {Text_FontSample, u"AaBbYyZz"},
    {Text_TextTool, u"Select the text transform tool to change the transform of the text\nText Transform"},
    {Text_NewTextTool, u"Select the Add Text Object tool to create a new text object\nAdd Text Object"},
    {Text_MyTitle, u"My Title"},
    {Text_AddMoreText, u"Add more text"},
    {Text_Transparency, u"Transparency"},
    {Text_Line, u"Line"},
    {Text_Fill, u"Fill"},
    {Text_Bold, u"Bold"},
    {Text_Italic, u"Italic"},
    {Text_Underline, u"Underline"},
    {Text_AlignLeft, u"Left"},
    {Text_AlignCentre, u"Centre"},
    {Text_AlignRight, u"Right"},
    {Text_Effects, u"Effects"},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Pictures[] = {
    {Picture::Png, Picture_TextEffects, "app/preview/text-effects.png"},
    {Picture::Png, Picture_Bold, "app/preview/text-bold.png"},
    {Picture::Png, Picture_Bold + 1, "app/preview/text-italic.png"},
    {Picture::Png, Picture_Bold + 2, "app/preview/text-underline.png"},
    {Picture::Png, Picture_Bold + 3, "app/preview/text-left.png"},
    {Picture::Png, Picture_Bold + 4, "app/preview/text-centre.png"},
    {Picture::Png, Picture_Bold + 5, "app/preview/text-right.png"},
    {Picture::Png, Picture_AddText, "app/preview/text-add.png"},
    {Picture::Cursor, Cursor_NewText, "app/preview/text-new.png", 10, 10},
    {Picture::Cursor, Cursor_SizeNewText, "app/preview/text-size.png", 10, 10},
};
const Resources::Add addPictures(Pictures);

} // namespace
