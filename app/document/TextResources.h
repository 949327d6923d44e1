#pragma once

// The texts and pictures of the tools and the bar with which titles are written.

#include "platform/base/Types.h"

enum TitleText : UINT {
    Text_FontSample = 287,
    Text_TextTool = 563,
    Text_NewTextTool = 797,
    Text_MyTitle = 841,
    Text_AddMoreText = 937,
    Text_Transparency = 32803,
    Text_Line = 32804,
    Text_Fill = 32961,
    Text_Bold = 32964,
    Text_Italic = 32965,
    Text_Underline = 32966,
    Text_AlignLeft = 32967,
    Text_AlignCentre = 32968,
    Text_AlignRight = 32969,
    Text_Effects = 33159
};

enum TitlePicture : UINT {
    Picture_TextEffects = 127,
    Picture_Bold = 327, // then the other five, as their texts
    Picture_AddText = 333,
    Cursor_NewText = 1124,
    Cursor_SizeNewText = 1125
};
