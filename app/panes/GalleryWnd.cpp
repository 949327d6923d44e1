#include "app/panes/GalleryWnd.h"

#include "app/docking/Pane.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/FilmCmds.h"
#include "app/panes/GalleryCell.h"
#include "app/panes/Texts.h"
#include "app/program/MainWindow.h"
#include "app/program/MediaPreviewPlayer.h"
#include "app/timeline/tools/DragDropSession.h"
#include "app/timeline/tools/Texts.h"
#include "engine/playback/RenderEngine.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menu.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/PaneColours.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using OrvanUiGdi::TreeList::Edit;

namespace {

constexpr UINT PreviewId = 101;

} // namespace

BEGIN_MESSAGE_MAP(GalleryWnd, CtrlWithSelection)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_SHOWWINDOW, OnShowWindow)
ON_MESSAGE(WM_PREVIEW_ENDED, OnPreviewEnded)
ON_COMMAND(ID_EDIT_SELECT_ALL, SelectAllCells)
END_MESSAGE_MAP()

GalleryWnd::GalleryWnd() {
    SetCellSize(GalleryCell::ThumbnailSize);
}
GalleryWnd::~GalleryWnd() = default;

bool GalleryWnd::Create(CWnd* parent, UINT id) {
    InsertColumn(NameColumn, LoadResourceString(IDS_COLUMN_NAME), 150);
    if (!CtrlWithSelection::Create(parent, id)) {
        return false;
    }
    m_previewRect.OnParentCreate(this, PreviewId);
    return true;
}

void GalleryWnd::OnDestroy() {
    StopPreview();
    m_previewRect.OnParentDestroy();
    CtrlWithSelection::OnDestroy();
}

void GalleryWnd::OnShowWindow(bool show, UINT reason) {
    StopPreview();
    CtrlWithSelection::OnShowWindow(show, reason);
}

COLORREF GalleryWnd::GetBackgroundColour() const {
    return GetPaneBackgroundColour();
}

bool GalleryWnd::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN) {
        StopPreview();
    }
    if (IsDragging() && message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST) {
        OnDragMove(GetCursorPos()); // Ctrl and Shift change what a drop does
    }
    return CtrlWithSelection::PreTranslateMessage(message);
}

void GalleryWnd::TrackContextMenu(CMenu& menu, CPoint screen) {
    StopPreview();
    HideTip();
    if (screen == CPoint(-1, -1)) { // by a key
        const OrvanUiGdi::TreeList::Item* const item = GetFirstSelectedItem();
        screen = item ? item->LocalToScreen(item->GetRowRect().CenterPoint()) : GetRootFolder().LocalToScreen({});
    }
    if (const int command = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, this)) {
        SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    }
}

// --- Edits -----------------------------------------------------------------------------------------------------------
class GalleryWnd::UndoAction final : public GalleryAction {
public:
    UndoAction(GalleryWnd& gallery, Edit* edit) : m_gallery(gallery), m_edit(edit) {}
    void Do() override {
        m_edit->Do();
        m_gallery.OnEdited();
    }
    void Undo() override {
        m_edit->Undo();
        m_gallery.OnEdited();
    }

private:
    GalleryWnd& m_gallery;
    const Kernel::CPtr<Edit> m_edit;
};

void GalleryWnd::ExecuteEdit(Edit* edit) {
    ExecuteCmd(new CGalleryCmd(new UndoAction(*this, edit)), GetOpenDocument());
}

// --- The cell under the pointer --------------------------------------------------------------------------------------
void GalleryWnd::StartPreview(GalleryCell& cell) {
    MediaPreviewPlayer* const player = GetMediaPreviewPlayer();
    if (m_previewed || !player || !IsPreviewEnabled()) {
        return;
    }
    player->AttachPreviewRect(&m_previewRect, this);
    m_previewRect.MoveRect((cell.GetIconRect() + cell.GetAncestorOffset()) & GetListRect(), false);
    if (cell.Play(*player)) {
        m_previewed = &cell;
    } else {
        player->DetachPreviewRect(&m_previewRect);
    }
}

void GalleryWnd::StopPreview() {
    if (std::exchange(m_previewed, nullptr)) {
        if (MediaPreviewPlayer* const player = GetMediaPreviewPlayer()) {
            player->DetachPreviewRect(&m_previewRect);
        }
        Invalidate(false);
    }
}

LRESULT GalleryWnd::OnPreviewEnded(WPARAM wParam, LPARAM lParam) {
    if (m_previewed) {
        GetMediaPreviewPlayer()->OnEndReached(wParam, lParam);
    }
    return 0;
}

void GalleryWnd::OnSelectionChanged() {
    StopPreview();
    CtrlWithSelection::OnSelectionChanged();
}

void GalleryWnd::OnPaintOver(CDC& dc) {
    if (m_previewed) {
        m_previewRect.OnParentPaint(&dc, {}); // until there is a frame, the thumbnail stays
    }
    CtrlWithSelection::OnPaintOver(dc);
}

// --- Dragging out ----------------------------------------------------------------------------------------------------
void GalleryWnd::OnDragMove(CPoint screen) {
    const CWnd* const window = WindowFromPoint(screen);
    if (window != this && CanDrag() && !std::exchange(m_hasLeft, true)) {
        m_drag = CreateDragSession();
    }
    const bool hasTarget = m_drag && m_drag->DragOver();
    const bool elsewhere = m_drag && !hasTarget && window && AfxGetMainWnd()->IsChild(window);
    SetDropWindow(elsewhere ? window->m_hWnd : nullptr);
    if (elsewhere) {
        window->SendMessage(WM_GALLERY_DRAG_OVER, reinterpret_cast<WPARAM>(this), MakeLParam(screen.x, screen.y));
    }
    SetCursor(LoadCursorW(hasTarget ? TimelineUI::Cursor_CopyRows : TimelineUI::Cursor_MoveRows));
}

void GalleryWnd::SetDropWindow(HWND window) {
    if (const HWND before = std::exchange(m_dropWindow, window); before && before != window) {
        ::SendMessage(before, WM_GALLERY_DRAG_OVER);
    }
}

void GalleryWnd::OnDragEnd(CPoint screen) {
    m_hasLeft = false;
    if (const auto drag = std::move(m_drag); drag && drag->Drop()) {
        OnDropped();
    }
    if (const HWND window = std::exchange(m_dropWindow, nullptr)) {
        ::SendMessage(window, WM_GALLERY_DROP, reinterpret_cast<WPARAM>(this), MakeLParam(screen.x, screen.y));
    }
}

void GalleryWnd::OnDropped() {
    FocusTimeline();
}

void GalleryWnd::OnDragCancel() {
    m_hasLeft = false;
    if (const auto drag = std::move(m_drag)) {
        drag->Leave();
    }
    SetDropWindow(nullptr);
}
