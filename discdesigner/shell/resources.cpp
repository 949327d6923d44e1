#include "platform/base/Resources.h"
#include "discdesigner/shell/Ids.h"
#include "platform/base/WindowMessages.h"
#include "platform/windows/Input.h"

namespace {

using namespace Resources;

constexpr Text Texts[] = {
    {IDR_DESIGNER, u"Menu Designer"},
    {Text_PageOf, u"Page %d of %d"},
    {Text_Background, u"Background"},
    {Text_Layout, u"Layout"},
    {Text_Title, u"Title"},
    {Text_Thumbnail, u"Thumbnail"},
    {Text_Label, u"Label"},
    {Text_Buttons, u"Buttons"},
    {Text_Gallery, u"Gallery"},
    {Text_EditingTitle, u"Overwrite selected Title text by typing or click again for an insertion point to add to "
                        u"text. Press Ctrl+Return for a new line"},
    {Text_EditingLabel,
     u"Overwrite selected Label text by typing or click again for an insertion point to add to text"},
    {Text_OverTitle, u"Double click to edit the Title text, or change title attributes via the Title button in the "
                     u"Toolbar"},
    {Text_OverLabel, u"Double click to edit the label text, or change label attributes via the Label button in the "
                     u"Toolbar"},
    {Text_OverThumbnail, u"Double click to view and edit Chapter properties"},
    {Text_ApplyToAll, u"Apply to All"},
    {Text_Preview, u"Preview"},
    {Text_ChapterOf, u"Chapter %d of %d"},
    {Text_Intro, u"Intro"},

    {ID_FIRST_PAGE, u"Shows the first page\nFirst Page"},
    {ID_PREVIOUS_PAGE, u"Shows the page before\nPrevious Page"},
    {ID_NEXT_PAGE, u"Shows the next page\nNext Page"},
    {ID_LAST_PAGE, u"Shows the last page\nLast Page"},
    {ID_GALLERY_TEMPLATES, u"Click to view Gallery categories and gallery presets for a selected gallery\n"
                           u"View Template Gallery"},
    {ID_GALLERY_BACKGROUNDS, u"Click to view Background editing menu and gallery presets\nView Background Gallery"},
    {ID_GALLERY_LAYOUTS, u"Click to view Layout editing menu and gallery presets\nView Layout Gallery"},
    {ID_GALLERY_TITLE, u"Click to view Title editing menu and gallery presets\nView Title Gallery"},
    {ID_GALLERY_THUMBNAILS, u"Click to view Thumbnail editing menu and gallery presets\nView Thumbnail Gallery"},
    {ID_GALLERY_LABELS, u"Click to view Label editing menu and gallery presets\nView Label Gallery"},
    {ID_GALLERY_BUTTONS, u"Click to view Button editing menu and gallery presets\nView Button Gallery"},
    {ID_APPLY_TO_ALL, u"Click to apply changes locally or globally\nApply to All"},
    {ID_PREVIEW_MENU, u"Click to toggle Preview Mode\nPreview Mode"},
    {ID_PAGE_SETUP, u"Click to view and edit page setup.\nPage Setup"},
    {ID_DISC_OPTIONS, u"Click to view and edit disc options.\nDisc Options"},
    {ID_EXIT_DESIGNER, u"Closes Menu Designer without writing project\nExit Menu Designer"},
    {ID_DESIGNER_HELP, u"Click to view Menu Designer help\nView Help"},
    {ID_DESIGNER_TUTORIAL, u"Click to view \"Writing a Project to DVD\" tutorial\nView Tutorial"},
    {ID_CHAPTERS, u"Adds, changes and deletes chapters of the film\nChapters"},
    {ID_CHAPTER_PROPERTIES, u"Edit Chapter properties"},
    {ID_DISC_SETTINGS, u"Verify your Disc settings before committing to DVD/VCD write\nEdit Write Settings"},
    {ID_EDIT_PAGE_TEXT, u"Lets you type this text on the page\nEdit Text"},
    {ID_RESET_PLACE, u"Puts what was moved, turned or sized back to where the layout has it\nReset Position"},
    {ID_DESIGNER_UNDO, u"Takes back the last change of the menu\nUndo"},
    {ID_DESIGNER_REDO, u"Does again what was taken back\nRedo"},
    {ID_WRITE_DVD, u"Writes project to DVD\nWrite Project"},
    {ID_WRITE_VCD, u"Writes project to VCD\nWrite Project"},
    {ID_WRITE_MENU, u"Writes project to DVD/VCD\nWrite Project"},
    {ID_BOLD_TEXT, u"Makes the letters bold\nBold"},
    {ID_ITALIC_TEXT, u"Makes the letters italic\nItalic"},
};
const Add addTexts(Texts);

constexpr MenuItem MenuItems[] = {
    {0, MenuItem::Popup, 0, u"&Options"},
    {1, MenuItem::Command, ID_DISC_OPTIONS, u"Disc &Options..."},
    {1, MenuItem::Command, ID_DISC_SETTINGS, u"Disc &Settings..."},
    {1, MenuItem::Command, ID_PAGE_SETUP, u"&Page Setup..."},
    {1, MenuItem::Command, ID_CHAPTERS, u"&Chapters..."},
    {1, MenuItem::Command, ID_CHAPTER_PROPERTIES, u"&Edit Chapter Properties..."},
    {1, MenuItem::Separator, 0, nullptr},
    {1, MenuItem::Command, ID_WRITE_DVD, u"Write &DVD"},
    {1, MenuItem::Command, ID_WRITE_VCD, u"Write &VCD"},
    {1, MenuItem::Separator, 0, nullptr},
    {1, MenuItem::Command, ID_EXIT_DESIGNER, u"E&xit Menu Designer"},
    {0, MenuItem::Popup, 0, u"&Help"},
    {1, MenuItem::Command, ID_DESIGNER_HELP, u"&Menu Designer Help"},
};
constexpr Menu Menus[] = {{IDR_DESIGNER, MenuItems}};
const Add addMenus(Menus);

constexpr Accelerator Keys[] = {
    {0, VK_F1, ID_DESIGNER_HELP},
    {0, VK_F1 + 1, ID_EDIT_PAGE_TEXT}, // F2
    {0, VK_F1 + 4, ID_PREVIEW_MENU},   // F5
    {Accelerator::Control, '1', ID_GALLERY_TEMPLATES},
    {Accelerator::Control, '2', ID_GALLERY_BACKGROUNDS},
    {Accelerator::Control, '3', ID_GALLERY_LAYOUTS},
    {Accelerator::Control, '4', ID_GALLERY_TITLE},
    {Accelerator::Control, '5', ID_GALLERY_THUMBNAILS},
    {Accelerator::Control, '6', ID_GALLERY_LABELS},
    {Accelerator::Control, '7', ID_GALLERY_BUTTONS},
    {Accelerator::Control, VK_PRIOR, ID_PREVIOUS_PAGE},
    {Accelerator::Control, VK_NEXT, ID_NEXT_PAGE},
    {Accelerator::Control, 'Z', ID_DESIGNER_UNDO},
    {Accelerator::Alt, VK_BACK, ID_DESIGNER_UNDO},
    {Accelerator::Control, 'Y', ID_DESIGNER_REDO},
    {Accelerator::Control | Accelerator::Shift, 'Z', ID_DESIGNER_REDO},
};
constexpr Accelerator TypingKeys[] = {
    {Accelerator::Control, 'C', ID_EDIT_COPY},
    {Accelerator::Control, VK_INSERT, ID_EDIT_COPY},
    {Accelerator::Control, 'X', ID_EDIT_CUT},
    {Accelerator::Shift, VK_DELETE, ID_EDIT_CUT},
    {Accelerator::Control, 'V', ID_EDIT_PASTE},
    {Accelerator::Shift, VK_INSERT, ID_EDIT_PASTE},
    {Accelerator::Control, 'Z', ID_EDIT_UNDO},
    {Accelerator::Alt, VK_BACK, ID_EDIT_UNDO},
    {Accelerator::Control, 'Y', ID_EDIT_REDO},
    {Accelerator::Control | Accelerator::Shift, 'Z', ID_EDIT_REDO},
    {Accelerator::Control, 'A', ID_DESIGNER_SELECT_ALL},
};
constexpr Accelerators KeyTables[] = {{IDR_DESIGNER, Keys}, {IDR_TYPING, TypingKeys}};
const Add addAccelerators(KeyTables);

constexpr Picture Pictures[] = {
    {Picture::Png, ID_FIRST_PAGE, "discdesigner/shell/first-page.png"},
    {Picture::Png, ID_PREVIOUS_PAGE, "discdesigner/shell/previous-page.png"},
    {Picture::Png, ID_NEXT_PAGE, "discdesigner/shell/next-page.png"},
    {Picture::Png, ID_LAST_PAGE, "discdesigner/shell/last-page.png"},
    {Picture::Png, ID_GALLERY_TEMPLATES, "discdesigner/shell/gallery.png"},
    {Picture::Png, ID_GALLERY_BACKGROUNDS, "discdesigner/shell/background.png"},
    {Picture::Png, ID_GALLERY_LAYOUTS, "discdesigner/shell/layout.png"},
    {Picture::Png, ID_GALLERY_TITLE, "discdesigner/shell/title.png"},
    {Picture::Png, ID_GALLERY_THUMBNAILS, "discdesigner/shell/thumbnail.png"},
    {Picture::Png, ID_GALLERY_LABELS, "discdesigner/shell/label.png"},
    {Picture::Png, ID_GALLERY_BUTTONS, "discdesigner/shell/buttons.png"},
    {Picture::Png, ID_APPLY_TO_ALL, "discdesigner/shell/apply-to-all.png"},
    {Picture::Png, ID_PREVIEW_MENU, "discdesigner/shell/preview.png"},
    {Picture::Png, ID_PAGE_SETUP, "discdesigner/shell/page-setup.png"},
    {Picture::Png, ID_DISC_OPTIONS, "discdesigner/shell/disc-options.png"},
    {Picture::Png, ID_DESIGNER_UNDO, "ui/controls/undo.png"},
    {Picture::Png, ID_DESIGNER_REDO, "ui/controls/redo.png"},
    {Picture::Png, ID_WRITE_MENU, "discdesigner/shell/write-disc.png"},
    {Picture::Png, IDB_REMOTE_CONTROL, "discdesigner/shell/remote-control.png"},
    {Picture::Png, ID_BOLD_TEXT, "discdesigner/shell/bold.png"},
    {Picture::Png, ID_ITALIC_TEXT, "discdesigner/shell/italic.png"},
};
const Add addPictures(Pictures);

} // namespace
