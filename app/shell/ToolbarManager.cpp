#include "app/shell/ToolbarManager.h"

#include "app/shell/Ids.h"

namespace {

// The numbers of the pictures that menus and buttons show; those without one have only their text.
constexpr struct {
    UINT command;
    UINT picture;
} pictureOf[] = {
    {ID_FILE_NEW, 300},     {ID_FILE_OPEN, 301},    {ID_FILE_SAVE, 302},        {ID_EDIT_CUT, 303},
    {ID_EDIT_COPY, 304},    {ID_EDIT_PASTE, 305},   {ID_EDIT_UNDO, 306},        {ID_EDIT_REDO, 307},
    {ID_CONTEXT_HELP, 308}, {ID_EXPORT_MOVIE, 309}, {ID_PROJECT_SETTINGS, 350}, {ID_MENU_DESIGNER, 1015},
};

constexpr DWORD TwoPart = OUIToolBarButton::Button | OUIToolBarButton::DropDown;
constexpr DWORD Labelled = OUIToolBarButton::Button | OUIToolBarButton::Text;

const OUIBtnMapEntry buttonMap[] = {
    {RUNTIME_CLASS(OUITwoPartButton), ID_EDIT_UNDO, TwoPart},
    {RUNTIME_CLASS(OUITwoPartButton), ID_EDIT_REDO, TwoPart},
    {nullptr, ID_MENU_DESIGNER, Labelled},
    {nullptr, ID_EXPORT_MOVIE, Labelled},
};

constexpr UINT standardBar[] = {ID_FILE_NEW, ID_FILE_OPEN, ID_FILE_SAVE, 0, ID_EDIT_CUT, ID_EDIT_COPY, ID_EDIT_PASTE,
                                0,           ID_EDIT_UNDO, ID_EDIT_REDO};
constexpr UINT tasksBar[] = {ID_MENU_DESIGNER, ID_EXPORT_MOVIE, 0, ID_CONTEXT_HELP};

} // namespace

void KVToolbarManager::Define(OUIFrameWnd* frame, OUIBitmapManager& pictures) {
    for (const auto& entry : pictureOf) {
        pictures.AddBitmap(entry.command, entry.picture);
    }
    Create(frame, buttonMap);
    SetBitmapManager(&pictures);
    DefineDefaultToolBar(IDW_STANDARD_BAR, standardBar, true);
    DefineDefaultToolBar(IDW_TASKS_BAR, tasksBar, true, IDW_STANDARD_BAR);
}
