#pragma once

// The fonts of the interface with their measures, and those that the user can choose for titles. User-interface thread.

#include "platform/windows/GdiObjects.h"

#include <span>
#include <vector>

class OCGuiFontBase : public CFont {
public:
    using CFont::CFont;

    CSize GetTextSize(const CString& text) const; // of one line
    int GetFontHeight() const;
};

// The font of dialogs, menus and panes, and its bold form.
class OCGuiFont : public OCGuiFontBase {
public:
    static OCGuiFont& Instance();

private:
    OCGuiFont();
};
class OCBoldGuiFont : public OCGuiFontBase {
public:
    static OCBoldGuiFont& Instance();

private:
    OCBoldGuiFont();
};

// The faces that this machine has in every size, in alphabetical order.
class OCInstalledFonts {
public:
    static const std::vector<CString>& GetFaceNames();
    static int Find(const CString& faceName); // in any case of letters; -1: not there
};

// The sizes that lists offer, in tenths of a point, rising. Others may be typed, up to the last one.
std::span<const int> GetFontSizes();
