#pragma once

#include "platform/windows/CommandIds.h"

// The designer's commands. Their texts have the same numbers.
enum DesignerCommand : UINT {
    IDR_DESIGNER = 15000, // its title, menu and keys
    IDR_TYPING = 43900,   // keys for a text of the page

    ID_FIRST_PAGE = 15007,
    ID_PREVIOUS_PAGE = 15008,
    ID_PAGE_INDICATOR = 15009, // a text
    ID_NEXT_PAGE = 15010,
    ID_LAST_PAGE = 15011,

    ID_GALLERY_TEMPLATES = 15121, // in the order of PagePart
    ID_GALLERY_BACKGROUNDS = 15122,
    ID_GALLERY_LAYOUTS = 15123,
    ID_GALLERY_TITLE = 15124,
    ID_GALLERY_THUMBNAILS = 15125,
    ID_GALLERY_LABELS = 15126,
    ID_GALLERY_BUTTONS = 15127,
    ID_APPLY_TO_ALL = 15183,

    ID_EXIT_DESIGNER = 15135,
    ID_DESIGNER_HELP = 15136,
    ID_DESIGNER_TUTORIAL = 15137, // for menus of others
    ID_DESIGNER_SELECT_ALL = 15158,
    ID_PREVIEW_MENU = 15191,
    ID_ADD_USER_BACKGROUND = 15212,
    ID_DELETE_USER_BACKGROUND = 15213,
    ID_CHAPTER_PROPERTIES = 15222,
    ID_PAGE_SETUP = 15229,
    ID_DISC_OPTIONS = 15230,
    ID_SAVE_LAYOUT = 15240,
    ID_SAVE_TEMPLATE = 15237,
    ID_SAVE_ARCHIVE = 15190,
    ID_FIND_OVERLAPS = 15188,
    ID_BURN_TO_ISO = 15214,
    ID_BURN_TO_DISC = 15218,
    ID_BURN_CHOSEN_ISO = 15219,
    ID_BURN_FROM_IMAGE = 15220,
    ID_BURN_FOLDER = 15225,
    ID_PAL_DVD_MODE = 15238,
    ID_PAL_DVD_WIDE_MODE = 15239,
    ID_WRITE_DVD = 15243,
    ID_WRITE_VCD = 15244,
    ID_WRITE_MENU = 15245, // on the tool bar, with both
    ID_CHAPTERS = 15246,
    ID_DISC_SETTINGS = 15132,
    ID_EDIT_PAGE_TEXT = 41806,
    ID_RESET_PLACE = 41807,
    ID_DESIGNER_UNDO = 43901, // of the design; a text that is being typed has ID_EDIT_UNDO
    ID_DESIGNER_REDO = 43902,
    ID_BOLD_TEXT = 41801,
    ID_ITALIC_TEXT = 41802,

    IDB_REMOTE_CONTROL = 15181
};

enum DesignerText : UINT {
    Text_PageOf = 15021,     // "Page %d of %d"
    Text_Background = 15106, // the first of the galleries' names, in the order of PagePart
    Text_Layout = 15107,
    Text_Title = 15108,
    Text_Thumbnail = 15109,
    Text_Label = 15110,
    Text_Buttons = 15111,
    Text_Gallery = 15112,
    Text_EditingTitle = 15113, // what the status bar says about what is under the mouse
    Text_EditingLabel = 15114,
    Text_OverTitle = 15115,
    Text_OverLabel = 15116,
    Text_OverThumbnail = 15117,
    Text_ApplyToAll = 15152,
    Text_Preview = 15156,
    Text_ChapterOf = 15159, // "Chapter %d of %d"
    Text_Intro = 15211
};
