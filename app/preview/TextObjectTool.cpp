#include "app/preview/TextObjectTool.h"

#include "app/document/DrawObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/TextResources.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/Selected.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "engine/effects/TextParams.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/CommandIds.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "ui/canvas/InPlaceText.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace Timeline;
using OrvanAV::CMotionParams;
using OrvanAV::Sources::CTextParams;

namespace {

// Between two keys the text of the earlier one shows.
CTextParams* GetParamsAtCaret(const CTextObject& text) {
    const CKeyframeEnvelope& keys = text.GetTextEnvelope();
    const OrvanAV::CTPos now = VideoObjectGeometry::AtCaret(text).GetPosition();
    int shown = keys.FindNearestKey(keys.GetKeyRange().GetLeft());
    for (int key = 0; key < keys.GetKeyCount(); ++key) {
        if (keys.GetKeyTime(key) <= now && keys.GetKeyTime(key) > keys.GetKeyTime(shown)) {
            shown = key;
        }
    }
    return text.GetTextParams(shown);
}

int GetMotionKey(const CDrawObject& object) { // the nearest to the caret, or NoKey
    return GetMotionEnvelope(object).FindNearestKey(VideoObjectGeometry::AtCaret(object).GetPosition());
}

const CMotionParams* GetKeyMotion(const CDrawObject& object) { // of that key, or null
    const int key = GetMotionKey(object);
    return key == CEnvelope::NoKey ? nullptr
                                   : dynamic_cast<const CMotionParams*>(GetMotionEnvelope(object).GetKeyParams(key));
}

CTextObjectTool* GetTextTool() {
    PreviewPane* const pane = GetPreviewPane();
    return pane ? dynamic_cast<CTextObjectTool*>(pane->GetObjectOrSelectTool()) : nullptr;
}

} // namespace

Story::CStory* GetWritableStory(const CTextObject& text) {
    CTextParams* const params = GetParamsAtCaret(text);
    return params ? params->GetWritableColumn()->GetStory() : nullptr;
}

void ExecuteStoryCommand(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection) {
    const CmdTransaction transaction(GetOpenDocument(), {});
    command->Do(selection);
    if (command->IsEdit()) {
        GetOpenDocument()->GetCmdStack().Add(command);
    }
}

void StartTextEditing(bool selectAll) {
    if (CTextObjectTool* const tool = GetTextTool()) {
        GetPreviewPane()->SelectObjectOrSelectTool();
        tool->StartEditing(selectAll);
    }
}

void EndTextEditing() {
    if (CTextObjectTool* const tool = GetTextTool()) {
        tool->EndEditing(false);
    }
}

void TakeComposedText() {
    if (CTextObjectTool* const tool = GetTextTool()) {
        tool->TakeComposition();
    }
}

Story::CSelection* GetEditedTextSelection() {
    return GetTextTool() ? GetTextTool()->GetTextSelection() : nullptr;
}

// --- Typing begins and ends ------------------------------------------------------------------------------------------
class CTextObjectTool::Editing final : private InPlaceTextNotify {
public:
    Editing(CTextObjectTool& tool, CTextParams& params)
        : m_tool(tool), m_params(&params),
          editor(*params.GetWritableColumn()->GetStory(), *tool.m_owner->GetWnd(), *this) {}

    bool CanUndo() const { return GetOpenDocument()->GetCmdStack().UndoSize() > m_firstUndoSize; } // what was typed

    O2DLtPlanar GetStoryToProject() const { // as the renderer will place it
        const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(m_tool.m_text);
        const Kernel::CPtr<CTextParams> shown = m_params->Clone();
        double x = m_tool.m_text.GetTextEnvelope().GetSpatialScale(), y = x;
        shown->DoScale(x, y);
        shown->SetDIBFormat(geometry.GetFormat());
        return shown->GetTextTransform() + geometry.GetTransform();
    }

    void Execute(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection) override {
        ExecuteStoryCommand(command, selection);
    }
    void OnTextChanged() override { // the scroll bars reach all of it
        const CRect box = GetStoryToProject().ApplyToMaxRect(editor.GetTextBox());
        m_tool.m_preview.UpdateScrollRanges(&box, false);
    }
    void OnCaretMoved() override {
        const auto [top, bottom] = editor.GetSelection().GetCaretPosition();
        m_tool.m_preview.ScrollTo(GetStoryToProject().ApplyToMaxRect(CRect(top, bottom)));
    }

private:
    CTextObjectTool& m_tool;
    const Kernel::CPtr<const CTextParams> m_params;
    const int m_firstUndoSize = GetOpenDocument()->GetCmdStack().UndoSize();

public:
    InPlaceText editor;
};

CTextObjectTool::CTextObjectTool(CMotionToolClient& client, CTextObject& object, TitlePreview& preview)
    : CDrawObjectTool(client, object), m_text(object), m_preview(preview) {}

CTextObjectTool::~CTextObjectTool() = default;

UINT CTextObjectTool::GetTooltipId() const {
    return Text_TextTool;
}

void CTextObjectTool::StartEditing(bool selectAll) {
    CTextParams* const params = GetParamsAtCaret(m_text);
    if (!m_owner || !params) {
        return;
    }
    if (m_owner->IsOverlaySuspended()) { // nothing would be seen of it
        SendCommand(ID_PAUSE);
    }
    if (!m_editing) {
        CancelDrag();
        m_editing = std::make_unique<Editing>(*this, *params);
        m_preview.SetEditedSource(&m_text);
        m_editing->OnTextChanged();
    }
    const int end = m_editing->editor.GetStory().GetLength();
    m_editing->editor.GetSelection().Set(selectAll ? 0 : end, end);
    m_owner->GetWnd()->SetFocus();
}

void CTextObjectTool::TakeComposition() {
    if (m_editing && m_text.GetTimeline()) { // neither undone nor deleted
        m_editing->editor.TakeComposition();
    }
}

void CTextObjectTool::EndEditing(bool keep) {
    if (!m_editing) {
        return;
    }
    TakeComposition();
    const bool changed = m_editing->editor.HasChanged(), empty = m_editing->editor.GetStory().IsClientEmpty();
    m_editing.reset();
    m_preview.SetEditedSource(nullptr);
    if (!m_text.GetTimeline()) {
        return;
    }
    GetClient().UpdateTool();
    CKestravaDoc& document = *GetOpenDocument();
    if (changed) {
        document.SendTextChanged(m_text);
    }
    if (empty && !keep) {
        document.QueueForDeletion(&m_text);
    } else {
        const DrawObjectSelection edited(m_text);
        HintObject hint(Hint_TextEditingEnded, &edited);
        document.SendHint(hint);
    }
}

void CTextObjectTool::OnDeactivate() {
    EndEditing(false);
    CDrawObjectTool::OnDeactivate();
}

Story::CSelection* CTextObjectTool::GetTextSelection() const {
    return m_editing ? &m_editing->editor.GetSelection() : nullptr;
}

InPlaceText& CTextObjectTool::GetEditor() const {
    m_editing->editor.SetTransform(m_editing->GetStoryToProject() + m_owner->GetProjectToDevice(true));
    return m_editing->editor;
}

void CTextObjectTool::DrawFeedback(CDC* dc) {
    if (m_editing) {
        GetEditor().Draw(*dc);
    } else {
        CDrawObjectTool::DrawFeedback(dc);
    }
}

void CTextObjectTool::OnTimer(UINT_PTR id) {
    if (m_editing) {
        m_editing->editor.OnTimer(id);
    }
}

// --- Mouse -----------------------------------------------------------------------------------------------------------
// With Alt a click reaches the text below.
bool CTextObjectTool::OnClickInPlace(UINT flags, CPoint point) {
    const O2DDblPoint inProject = m_owner->GetDeviceToProject(true).ApplyTo(O2DDblPoint(point));
    if (GetKeyState(VK_MENU) < 0 || !VideoObjectGeometry::AtCaret(m_text).GetOutline().PtInQuad(inProject)) {
        return false;
    }
    StartEditing(false);
    if (m_editing) {
        GetEditor().GetMouse().OnLButtonDown(0, point);
        GetEditor().GetMouse().OnLButtonUp(flags, point);
    }
    return IsEditing();
}

void CTextObjectTool::OnLButtonDown(UINT flags, CPoint point) {
    if (!m_editing) {
        CDrawObjectTool::OnLButtonDown(flags, point);
    } else if (GetEditor().Contains(point)) {
        GetEditor().GetMouse().OnLButtonDown(flags, point);
    } else {
        EndEditing(false);
    }
}

void CTextObjectTool::OnLButtonUp(UINT flags, CPoint point) {
    if (m_editing) {
        GetEditor().GetMouse().OnLButtonUp(flags, point);
    } else {
        CDrawObjectTool::OnLButtonUp(flags, point);
    }
}

void CTextObjectTool::OnLButtonDblClk(UINT flags, CPoint point) {
    if (m_editing || OnClickInPlace(flags, point)) {
        GetEditor().GetMouse().OnLButtonDblClk(flags, point);
    } else {
        CDrawObjectTool::OnLButtonDblClk(flags, point);
    }
}

void CTextObjectTool::OnMouseMove(UINT flags, CPoint point) {
    if (m_editing) {
        GetEditor().GetMouse().OnMouseMove(flags, point);
    } else {
        CDrawObjectTool::OnMouseMove(flags, point);
    }
}

bool CTextObjectTool::OnSetCursor() {
    if (!m_editing) {
        return CDrawObjectTool::OnSetCursor();
    }
    CPoint pointer = GetCursorPos();
    m_owner->GetWnd()->ScreenToClient(&pointer);
    SetCursor(LoadCursorW(GetEditor().Contains(pointer) ? IDC_IBEAM : IDC_ARROW));
    return true;
}

bool CTextObjectTool::OnContextMenu(CPoint screen) {
    OUIMenuSession(m_editing ? u"Text" : u"TextObject")
        .TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, AfxGetMainWnd());
    return true;
}

// --- Keys, before they can stand for commands ------------------------------------------------------------------------
bool CTextObjectTool::PreTranslateMessage(MSG* message) {
    if (m_editing) {
        return TakeKeyWhileEditing(*message);
    }
    if (message->message != WM_KEYDOWN || IsDragging() ||
        (message->wParam != VK_RETURN && message->wParam != VK_DELETE) || GetKeyState(VK_SHIFT) < 0) {
        return false;
    }
    if (message->wParam == VK_RETURN) {
        StartEditing(false);
    } else {
        Delete();
    }
    return true;
}

bool CTextObjectTool::TakeKeyWhileEditing(const MSG& message) {
    const auto key = static_cast<UINT>(message.wParam);
    const UINT repeat = LOWORD(message.lParam), flags = HIWORD(message.lParam);
    if (message.message == WM_CHAR) {
        return m_editing->editor.OnChar(key, repeat, flags);
    }
    if (message.message != WM_KEYDOWN) {
        return false;
    }
    const bool control = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0; // both together write letters
    const bool isFunctionKey = key >= VK_F1 && key < VK_F1 + 24;
    const bool isClipboardKey = key == VK_INSERT || (key == VK_DELETE && GetKeyState(VK_SHIFT) < 0);
    if (key == VK_ESCAPE) {
        EndEditing(false);
    } else if (control && key == 'A') {
        OnCommand(ID_TEXT_SELECT_ALL);
    } else if (isFunctionKey || isClipboardKey) {
        return false;
    } else if (!m_editing->editor.OnKeyDown(key, repeat, flags)) {
        if (control) {
            return false; // saves, undoes, copies
        }
        TranslateMessage(&message); // Space is a letter now, and does not play
    }
    return true;
}

// --- Commands --------------------------------------------------------------------------------------------------------
bool CTextObjectTool::OnCommand(UINT id) {
    switch (id) {
    case ID_CENTRE_HORIZONTALLY:
    case ID_CENTRE_VERTICALLY:
        Align({&m_text}, id == ID_CENTRE_HORIZONTALLY, 0);
        return true;
    case ID_ALIGN_HORIZONTALLY:
    case ID_ALIGN_VERTICALLY:
        if (const CMotionParams* const motion = GetKeyMotion(m_text)) {
            std::vector<CDrawObject*> all;
            for (OrvanAV::CTreeIterator_Children<CDrawObject, CTimeObject> i(*m_text.GetParent()); i.Get(); i.Next()) {
                all.push_back(i.Get());
            }
            const bool across = id == ID_ALIGN_HORIZONTALLY;
            Align(all, across, across ? motion->GetPosX() : motion->GetPosY());
        }
        return true;
    case ID_EDIT_UNDO: // the document does it; the editor hears of what that changes
        if (m_editing && !m_editing->CanUndo()) {
            EndEditing(true);
        }
        return false;
    }
    return m_editing && m_editing->editor.OnCommand(id);
}

bool CTextObjectTool::OnUpdateCommand(CCmdUI* item) {
    switch (item->m_nID) {
    case ID_CENTRE_HORIZONTALLY:
    case ID_CENTRE_VERTICALLY:
        return item->Enable(true), true;
    case ID_ALIGN_HORIZONTALLY:
    case ID_ALIGN_VERTICALLY:
        return item->Enable(m_text.GetLeftSibling() || m_text.GetRightSibling()), true;
    }
    return m_editing && m_editing->editor.OnUpdateCommand(item);
}

void CTextObjectTool::Align(const std::vector<CDrawObject*>& objects, bool across, double position) const {
    CmdTransaction transaction(GetOpenDocument(), {});
    for (CDrawObject* const object : objects) {
        const CMotionParams* const old = GetKeyMotion(*object);
        if (old && (across ? old->GetPosX() : old->GetPosY()) != position) {
            const Kernel::CPtr<CMotionParams> motion = old->Clone();
            if (across) {
                motion->SetPosX(position);
            } else {
                motion->SetPosY(position);
            }
            transaction.Do(
                new ParamsCmd(KeyframeSelection(&GetMotionEnvelope(*object), {GetMotionKey(*object)}), *motion));
        }
    }
}

void CTextObjectTool::Delete() const {
    CDrawSource* const title = m_text.GetDrawSource();
    ExecuteCmd(new DeleteTimeObjectCmd(DrawObjectSelection(m_text)), GetOpenDocument());
    if (title) {
        SelectAndNotify(std::make_unique<SourceSelection>(*title));
    }
}
