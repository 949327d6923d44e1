#pragma once

#include "discdesigner/templates/XmlAttributes.h"

// How a page looks, by the names of what it uses. Templates offer it, pages have it.
struct PageLook {
    struct Text {
        CString font, colour, opacity;
        bool bold = false, italic = false, underline = false;
        std::int32_t pointSize = 0; // in units; in a template the layout has it

        friend bool operator==(const Text&, const Text&) = default;
    };

    CString background, layout;
    CString item; // what chapters are shown in: a shape or a frame
    CString borderColour, borderOpacity;
    CString buttonTheme;
    CString titleText;
    Text title, label;

    std::vector<XmlField> GetFields(); // all but the sizes

    friend bool operator==(const PageLook&, const PageLook&) = default;
};
