#include "app/shell/ToolbarManager.h"

#include "app/storyboard/Texts.h"
#include "app/timeline/AttributesMenu.h"
#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "ui/program/Ids.h"

#include <algorithm>

namespace {

// What stands for a command in menus and on buttons. Those without a picture have only their text.
using Resources::Picture;
constexpr Picture CommandPictures[] = {
    {Picture::Png, ID_FILE_NEW, "app/shell/new.png"},
    {Picture::Png, ID_FILE_OPEN, "app/shell/open.png"},
    {Picture::Png, ID_FILE_SAVE, "app/shell/save.png"},
    {Picture::Png, ID_PROJECT_SETTINGS, "app/shell/settings.png"},
    {Picture::Png, ID_EXPORT_MOVIE, "app/shell/export.png"},
    {Picture::Png, ID_EDIT_UNDO, "ui/controls/undo.png"},
    {Picture::Png, ID_EDIT_REDO, "ui/controls/redo.png"},
    {Picture::Png, ID_EDIT_CUT, "app/shell/cut.png"},
    {Picture::Png, ID_EDIT_COPY, "app/shell/copy.png"},
    {Picture::Png, ID_EDIT_PASTE, "app/shell/paste.png"},
    {Picture::Png, ID_EDIT_DELETE, "app/shell/delete.png"},
    {Picture::Png, ID_EDIT_SELECT_ALL, "app/shell/select-all.png"},
    {Picture::Png, ID_MEDIA_CUT, "app/shell/cut.png"},
    {Picture::Png, ID_MEDIA_REMOVE, "app/shell/delete.png"},
    {Picture::Png, ID_EDIT_SPLIT, "app/shell/split.png"},
    {Picture::Png, ID_EDIT_SET_START, "app/shell/set-start.png"},
    {Picture::Png, ID_EDIT_SET_END, "app/shell/set-end.png"},
    {Picture::Png, ID_EDIT_TRIM, "app/shell/trim.png"},
    {Picture::Png, ID_TIMELINE_ZOOM_IN, "app/shell/zoom-in.png"},
    {Picture::Png, ID_TIMELINE_ZOOM_OUT, "app/shell/zoom-out.png"},
    {Picture::Png, ID_TIMELINE_ZOOM_ALL, "app/shell/zoom-all.png"},
    {Picture::Png, ID_TIMELINE_ZOOM_SELECTION, "app/shell/zoom-selection.png"},
    {Picture::Png, ID_TIMELINE_SCROLL_TO_CARET, "app/shell/caret.png"},
    {Picture::Png, ID_STORYBOARD_TOGGLE, "app/shell/switch-mode.png"},
    {Picture::Png, ID_STORYBOARD_SHOW, "app/shell/storyboard.png"},
    {Picture::Png, ID_STORYBOARD_HIDE, "app/shell/timeline.png"},
    {Picture::Png, Storyboard::ID_ADD_CAPTION, "app/storyboard/caption.png"},
    {Picture::Png, ID_INSERT_TEXT, "app/shell/text.png"},
    {Picture::Png, ID_INSERT_MARKER, "app/shell/marker.png"},
    {Picture::Png, ID_INSERT_CHAPTER, "app/shell/chapter.png"},
    {Picture::Png, ID_INSERT_VIDEO_EFFECT, "app/shell/effects.png"},
    {Picture::Png, ID_LINKING, "app/shell/link.png"},
    {Picture::Png, ID_RIPPLING, "app/shell/ripple.png"},
    {Picture::Png, ID_PLAY, "app/shell/play.png"},
    {Picture::Png, ID_PAUSE, "app/shell/pause.png"},
    {Picture::Png, ID_STOP, "app/shell/stop.png"},
    {Picture::Png, ID_GO_TO_START, "app/shell/go-start.png"},
    {Picture::Png, ID_GO_TO_END, "app/shell/go-end.png"},
    {Picture::Png, ID_GO_TO_PREVIOUS_FRAME, "app/shell/previous-frame.png"},
    {Picture::Png, ID_GO_TO_NEXT_FRAME, "app/shell/next-frame.png"},
    {Picture::Png, ID_PREVIEW_FULL_SCREEN, "app/shell/full-screen.png"},
    {Picture::Png, ID_PREVIEW_AUTO_FIT, "app/shell/auto-fit.png"},
    {Picture::Png, ID_PREVIEW_ZOOM_IN, "app/shell/zoom-in.png"},
    {Picture::Png, ID_PREVIEW_ZOOM_OUT, "app/shell/zoom-out.png"},
    {Picture::Png, ID_PREVIEW_SAFE_BORDERS, "app/shell/safe-borders.png"},
    {Picture::Png, ID_SAVE_FRAME, "app/shell/save-frame.png"},
    {Picture::Png, ID_MENU_DESIGNER, "app/shell/disc-menu.png"},
    {Picture::Png, ID_RECORD_NARRATION, "app/shell/microphone.png"},
    {Picture::Png, ID_CONTEXT_HELP, "app/shell/context-help.png"},
    {Picture::Png, ID_CANCEL_TASK, "app/shell/cancel.png"},
    {Picture::Png, ID_MARKER_MENU, "app/shell/marker.png"},
    {Picture::Png, ID_ROTATE_MENU, "app/shell/rotate-right.png"},
    {Picture::Png, ID_ROTATE_LEFT, "app/shell/rotate-left.png"},
    {Picture::Png, ID_ROTATE_RIGHT, "app/shell/rotate-right.png"},
    {Picture::Png, ID_FIT_MENU, "app/shell/fit.png"},
    {Picture::Png, ID_PAN_AND_ZOOM, "app/shell/pan-zoom.png"},
    {Picture::Png, ID_TRANSITION_GALLERY, "app/shell/transition.png"},
    {Picture::Png, ID_ANIMATION_MENU, "app/shell/animation.png"},
    {Picture::Png, ID_SHOW_FORMAT, "app/shell/text.png"},
    {Picture::Png, ID_SHOW_PROPERTIES, "app/shell/properties.png"},
    {Picture::Png, ID_SHOW_ANIMATIONS, "app/shell/animation.png"},
    {Picture::Png, ID_SHOW_EFFECTS, "app/shell/effects.png"},
    {Picture::Png, ID_PROPERTIES, "app/shell/properties.png"},
    {Picture::Png, ID_APPLY_ENVELOPE, "app/shell/envelope.png"},
    {Picture::Png, ID_INSERT_AUDIO_EFFECT, "app/shell/effects.png"},
    {Picture::Png, PlainEnvelopePicture, "app/shell/envelope.png"},
    {Picture::Png, HidePicture, "app/shell/hide-rows.png"},
    {Picture::Png, KeyframesPicture, "app/shell/keyframes.png"},
    {Picture::Png, InOutPicture, "app/shell/trim.png"},
    {Picture::Png, TransitionPicture, "app/shell/transition.png"},
};
const Resources::Add addPictures(CommandPictures);

constexpr DWORD TwoPart = OUIToolBarButton::Button | OUIToolBarButton::DropDown;
constexpr DWORD Labelled = OUIToolBarButton::Button | OUIToolBarButton::Text;
constexpr DWORD Menu = Labelled | OUIToolBarButton::DropDown;

const OUIBtnMapEntry buttonMap[] = {
    {RUNTIME_CLASS(OUITwoPartButton), ID_EDIT_UNDO, TwoPart},
    {RUNTIME_CLASS(OUITwoPartButton), ID_EDIT_REDO, TwoPart},
    {RUNTIME_CLASS(OUITwoPartButton), ID_RIPPLING, TwoPart},
    {nullptr, ID_STORYBOARD_SHOW, Labelled},
    {nullptr, ID_STORYBOARD_HIDE, Labelled},
    {nullptr, ID_MENU_DESIGNER, Labelled},
    {nullptr, ID_EXPORT_MOVIE, Labelled},
    {nullptr, ID_INSERT_TEXT, Labelled},
    {nullptr, ID_INSERT_CHAPTER, Labelled},
    {nullptr, Storyboard::ID_ADD_CAPTION, Labelled},
    {nullptr, ID_RECORD_NARRATION, Labelled},
    {nullptr, ID_EDIT_TRIM, Labelled},
    {nullptr, ID_TRANSITION_GALLERY, Labelled},
    {nullptr, ID_PAN_AND_ZOOM, Labelled},
    {nullptr, ID_MARKER_MENU, Menu},
    {nullptr, ID_ROTATE_MENU, Menu},
    {nullptr, ID_FIT_MENU, Menu},
    {nullptr, ID_ANIMATION_MENU, Menu},
    {nullptr, ID_SHOW_EFFECTS, Labelled},
    {nullptr, ID_SHOW_PROPERTIES, Labelled},
    {nullptr, ID_SHOW_FORMAT, Labelled},
    {nullptr, ID_SHOW_ANIMATIONS, Labelled},
};

constexpr UINT StandardBar[] = {ID_FILE_NEW, ID_FILE_OPEN, ID_FILE_SAVE, 0, ID_EDIT_CUT, ID_EDIT_COPY, ID_EDIT_PASTE,
                                0,           ID_EDIT_UNDO, ID_EDIT_REDO};
constexpr UINT TasksBar[] = {ID_MENU_DESIGNER, ID_EXPORT_MOVIE, 0, ID_CONTEXT_HELP};
constexpr UINT TimelineBar[] = {ID_STORYBOARD_SHOW,  0, ID_LINKING, ID_RIPPLING, 0, ID_MARKER_MENU, ID_INSERT_TEXT,
                                ID_RECORD_NARRATION, 0};
constexpr UINT StoryboardBar[] = {
    ID_STORYBOARD_HIDE, 0, ID_INSERT_CHAPTER, ID_INSERT_TEXT, Storyboard::ID_ADD_CAPTION, ID_RECORD_NARRATION,
    ID_EDIT_SELECT_ALL, 0};
constexpr UINT ContextBar[] = {ID_EDIT_SET_START, ID_EDIT_SPLIT,         ID_EDIT_SET_END,
                               ID_EDIT_TRIM,      ID_ROTATE_MENU,        ID_FIT_MENU,
                               ID_PAN_AND_ZOOM,   ID_TRANSITION_GALLERY, ID_ANIMATION_MENU};
constexpr UINT EditBar[] = {ID_SHOW_FORMAT, ID_SHOW_PROPERTIES, ID_SHOW_ANIMATIONS, ID_SHOW_EFFECTS};

} // namespace

void KVToolbarManager::Define(OUIFrameWnd* frame, OUIBitmapManager& pictures) {
    for (const Picture& picture : CommandPictures) {
        pictures.AddBitmap(picture.id, picture.id);
    }
    Create(frame, buttonMap);
    SetBitmapManager(&pictures);
    DefineDefaultToolBar(IDW_STANDARD_BAR, StandardBar, true)->SetWindowText(Translated(u"Standard"));
    DefineDefaultToolBar(IDW_TASKS_BAR, TasksBar, true, IDW_STANDARD_BAR)->SetWindowText(Translated(u"Tasks"));
}

void KVToolbarManager2::Define(OUIFrameWnd* frame, const OUIBitmapManager& pictures) {
    Create(frame, buttonMap);
    SetBitmapManager(&pictures);
    DefineDefaultToolBar(IDW_TIMELINE_BAR, TimelineBar, false);
    DefineDefaultToolBar(IDW_STORYBOARD_BAR, StoryboardBar, false);
    for (const UINT id : {IDW_TIMELINE_CONTEXT, IDW_STORYBOARD_CONTEXT}) {
        DefineDefaultToolBar(id, ContextBar, false);
    }
    for (const UINT id : {IDW_TIMELINE_EDIT, IDW_STORYBOARD_EDIT}) {
        DefineDefaultToolBar(id, EditBar, false);
    }
    ShowContextCommands({}, false);
    ShowContextCommands({}, true);
}

OUIToolBar* KVToolbarManager2::ContextToolbar(bool storyboard) const {
    return ToolBarFromID(storyboard ? IDW_STORYBOARD_CONTEXT : IDW_TIMELINE_CONTEXT);
}
OUIToolBar* KVToolbarManager2::ContextToolbar2(bool storyboard) const {
    return ToolBarFromID(storyboard ? IDW_STORYBOARD_EDIT : IDW_TIMELINE_EDIT);
}

void KVToolbarManager2::ShowContextCommands(std::span<const UINT> commands, bool storyboard) {
    for (OUIToolBar* const bar : {ContextToolbar(storyboard), ContextToolbar2(storyboard)}) {
        for (int i = 0; i < bar->GetButtonCount(); ++i) {
            OUIToolBarButton* const button = bar->GetButton(i);
            const bool wanted = std::ranges::find(commands, button->GetCommand()) != commands.end();
            button->SetStyleBit(OUIToolBarButton::Hidden, !wanted);
        }
        bar->Measure();
    }
}
