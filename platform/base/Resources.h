#pragma once

// Texts, menus, keys, dialogs and pictures, found by number. They are constexpr tables in a resources.cpp beside the
// code that uses them, and enter one table for the whole program when their library loads:
//
//   constexpr Resources::Text texts[] = {{175, u"That operation cannot be performed."}};
//   const Resources::Add addTexts(texts);
//
// A number may occur once in each kind: the program stops at its start, and names both rows, where one is taken twice.
// New numbers, also those of commands, come from the hundred of their folder:
//
//   app/capture     42000   app/exporting  42600   app/program     43200   ui            43800
//   app/clipdialogs 42100   app/howto      42700   app/properties  43300   discdesigner  43900
//   app/discs       42200   app/import     42800   app/sharing     43400   platform      44000
//   app/document    42300   app/panes      42900   app/shell       43500
//   app/editors     42400   app/preview    43000   app/storyboard  43600
//   app/edits       42500                          app/timeline    43700
//
// Tables and what they point to live as long as the process.

#include "platform/base/Types.h"

#include <span>

namespace Resources {

struct Text {
    UINT id;
    const char16_t* text; // of a command: "prompt\ntooltip"; the command's key comes behind it
};

// A menu is a flat list: `depth` says how far an item stands inside; a popup is followed by its items, one deeper.
struct MenuItem {
    enum Kind : BYTE { Command, Popup, Separator };
    int depth;
    Kind kind;
    UINT id;              // of a command
    const char16_t* text; // "&New". The key is added from the tables of keys; one that stands in none: "&Play\tSpace"
};
struct Menu {
    UINT id;
    std::span<const MenuItem> items;
};

struct Accelerator {
    enum Modifier : BYTE { None = 0, Shift = 4, Control = 8, Alt = 16 };
    BYTE modifiers;
    WORD key; // VK_ number
    UINT command;
};
struct Accelerators {
    UINT id;
    std::span<const Accelerator> keys;
};

struct DialogControl {
    const char16_t* className; // "BUTTON", "EDIT", "STATIC", "LISTBOX", "COMBOBOX", "SCROLLBAR", or a common control's
    UINT id;
    const char16_t* text;
    DWORD style;
    int x, y, width, height; // in dialog units
    DWORD extendedStyle = 0;
};
struct Dialog {
    UINT id;
    const char16_t* caption;
    DWORD style;
    int width, height; // in dialog units
    std::span<const DialogControl> controls;
    DWORD extendedStyle = 0;
};

// Pictures are files below bin/pictures, drawn from our own SVG files when the program is built.
struct Picture {
    enum Kind : BYTE { Png, Bitmap, Icon, Cursor };
    Kind kind;
    UINT id;
    const char* file;       // "app/shell/toolbar.png"
    int hotX = 0, hotY = 0; // of a cursor
};

void AddRows(std::span<const Text>);
void AddRows(std::span<const Menu>);
void AddRows(std::span<const Accelerators>);
void AddRows(std::span<const Dialog>);
void AddRows(std::span<const Picture>);

// Enters a table while its library loads.
struct Add {
    template<class Row, std::size_t N>
    explicit Add(const Row (&rows)[N]) {
        AddRows(std::span<const Row>(rows));
    }
};

// What stands under a number, or null.
const char16_t* FindText(UINT id);
const Menu* FindMenu(UINT id);
const Accelerators* FindAccelerators(UINT id);
const Dialog* FindDialog(UINT id);
const Picture* FindPicture(Picture::Kind, UINT id);

} // namespace Resources
