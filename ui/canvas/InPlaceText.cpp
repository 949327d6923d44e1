#include "ui/canvas/InPlaceText.h"

#include "engine/text/TextRenderer.h"
#include "platform/base/Translation.h"
#include "platform/geometry/DblQuad.h"
#include "platform/windows/CommandIds.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Wnd.h"
#include "ui/program/Ids.h"

using Story::CEvent;

namespace {

constexpr UINT_PTR CaretTimer = 2051;
constexpr UINT BlinkPeriod = 500;
constexpr double FrameGap = 5; // pixels

// Light with dark edges, to be seen on every picture.
void DrawMark(OrvanAV::CGDIContext& context, const O2DPolyCurve& inWindow, double width, BYTE opacity) {
    const OrvanAV::CPen dark(width + 2, RGB(0, 0, 0)), light(width, RGB(255, 255, 255));
    for (const OrvanAV::CPen* const pen : {&dark, &light}) {
        context.PushPen(pen);
        context.PushOpacity(pen == &dark ? opacity / 2 : opacity);
        context.PolyCurve(inWindow);
        context.PopOpacity();
        context.PopPen();
    }
}

O2DDblPoint ToMiddleOfPixel(const O2DDblPoint& point) {
    return {std::floor(point.x) + 0.5, std::floor(point.y) + 0.5};
}

} // namespace

InPlaceText::InPlaceText(Story::CStory& story, CWnd& window, InPlaceTextNotify& notify)
    : m_story(&story), m_window(window), m_notify(notify), m_mouse(&window, &GetSelection(), &GetColumn()),
      m_firstRevision(story.GetRevision()) {
    Story::CRoot& root = story.GetRoot();
    root.GetEventRouter()->AddListener(CEvent::ShowCaret, OCCallbackR1(this, &InPlaceText::OnShowCaret));
    root.GetEventRouter()->AddListener(CEvent::StoryChanged, OCCallbackR1(this, &InPlaceText::OnStoryChanged));
    root.SetCurrentSelection(&GetSelection());
    m_window.SetTimer(CaretTimer, BlinkPeriod);
}

InPlaceText::~InPlaceText() {
    Story::CRoot& root = m_story->GetRoot();
    root.GetEventRouter()->RemoveListener(CEvent::ShowCaret, this);
    root.GetEventRouter()->RemoveListener(CEvent::StoryChanged, this);
    root.SetCurrentSelection(nullptr);
    if (m_window.GetSafeHwnd()) {
        m_window.KillTimer(CaretTimer);
        RemoveCaret(m_window.m_hWnd);
        m_window.Invalidate();
    }
}

// --- What is seen ----------------------------------------------------------------------------------------------------
void InPlaceText::SetTransform(const O2DLtPlanar& toWindow) {
    m_toWindow = toWindow;
    m_mouse.SetLtColumnToDevice(toWindow);
}

CRect InPlaceText::GetTextBox() const {
    GetColumn().Compose();
    return GetColumn().GetBBox();
}

O2DDblRect InPlaceText::GetFrame() const {
    const O2DLtScale scale = O2DLtGeneral(m_toWindow).GetScale().GetInverse();
    O2DDblRect frame = GetTextBox();
    frame.Inflate(FrameGap * scale.GetRx(), FrameGap * scale.GetRy());
    return frame;
}

bool InPlaceText::Contains(const CPoint& point) const {
    O2DDblQuad frame(GetFrame());
    frame.Transform(m_toWindow);
    return frame.PtInQuad(point);
}

void InPlaceText::Draw(CDC& dc) const {
    OrvanAV::CScreenContext context(dc);
    context.SetUPI(m_story->GetRoot().GetUnit().GetUnitsPerInch());
    context.PushDrawQuality(OrvanGDI::DraftQuality);
    OrvanAV::CTextRenderer(context, m_toWindow).RenderColumn(GetColumn());

    O2DArrayDblPoint corners;
    corners.AppendRect(GetFrame());
    for (O2DDblPoint& corner : corners) {
        corner = ToMiddleOfPixel(m_toWindow.ApplyTo(corner));
    }
    O2DPolyCurve frame;
    frame.AppendPolygon(corners);
    DrawMark(context, frame, 1, 150);
    if (m_blinkOn && GetSelection().empty() && CWnd::GetFocus() == &m_window) {
        const auto [top, bottom] = GetSelection().GetCaretPosition();
        O2DPolyCurve caret;
        caret.MoveTo(ToMiddleOfPixel(m_toWindow.ApplyTo(O2DDblPoint(top))));
        caret.LineTo(ToMiddleOfPixel(m_toWindow.ApplyTo(O2DDblPoint(bottom))));
        DrawMark(context, caret, 1, 255);
    }
    context.BlendToDevice(dc);

    OrvanAV::CTextSelectionRenderer selected(dc, m_toWindow);
    selected.SetSelection(&GetSelection());
    selected.RenderColumn(GetColumn());
    DrawComposition(dc);
}

CRect InPlaceText::GetCaretInWindow() const {
    const auto [top, bottom] = GetSelection().GetCaretPosition();
    CRect caret(CPoint(m_toWindow.ApplyTo(O2DDblPoint(top))), CPoint(m_toWindow.ApplyTo(O2DDblPoint(bottom))));
    caret.NormalizeRect();
    caret.right = std::max(caret.right, caret.left + 1);
    return caret;
}

// What an input method is putting together stands beside the caret, underlined, and belongs to the text only when it is
// finished.
void InPlaceText::DrawComposition(CDC& dc) const {
    constexpr int Least = 12; // pixels
    const CRect caret = GetCaretInWindow();
    SetCaretPlace(m_window.m_hWnd, caret);
    const CString words = GetComposition();
    if (words.IsEmpty() || CWnd::GetFocus() != &m_window) {
        return;
    }
    LOGFONTW description = GetSelection().GetTypingAtts().GetLogFont(1);
    description.lfHeight = std::max(caret.Height(), Least); // of the line
    const CFont font(description);
    CFont* const before = dc.SelectObject(&font);
    const COLORREF colour = dc.SetTextColor(RGB(0, 0, 0)), behind = dc.SetBkColor(RGB(255, 255, 255));
    const CRect place(caret.TopLeft(), dc.GetTextExtent(words));
    dc.TextOut(place.left, place.top, words);
    dc.FillSolidRect(place.left, place.bottom - 1, place.Width(), 1, RGB(0, 0, 0));
    dc.SetTextColor(colour);
    dc.SetBkColor(behind);
    dc.SelectObject(before);
}

void InPlaceText::TakeComposition() {
    const CString words = ::TakeComposition();
    for (int i = 0; i < words.GetLength(); ++i) {
        OnChar(words[i], 1, 0);
    }
}

void InPlaceText::OnTimer(UINT_PTR id) {
    if (id == CaretTimer) {
        m_blinkOn = !m_blinkOn;
        m_window.Invalidate();
    }
}

// A caret that has just moved is seen at once, for a whole period.
bool InPlaceText::OnShowCaret(const CEvent& event) {
    if (event.story == m_story) {
        m_blinkOn = event.shown;
        m_window.SetTimer(CaretTimer, BlinkPeriod);
        m_window.Invalidate();
    }
    return false;
}

bool InPlaceText::OnStoryChanged(const CEvent& event) {
    if (event.story == m_story) {
        m_notify.OnTextChanged();
        m_window.Invalidate();
    }
    return false;
}

// --- Keys and commands -----------------------------------------------------------------------------------------------
bool InPlaceText::Execute(const Kernel::CPtr<Story::CCmd>& command) {
    if (command) {
        m_notify.Execute(command, GetSelection());
        m_notify.OnCaretMoved();
    }
    return command != nullptr;
}

bool InPlaceText::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    return Execute(m_story->GetRoot().GetControllerKey().OnKeyDown(key, repeat, flags));
}

bool InPlaceText::OnChar(UINT character, UINT repeat, UINT flags) {
    return Execute(m_story->GetRoot().GetControllerKey().OnChar(character, repeat, flags));
}

// Cutting and pasting are undo steps like typing: the steps before them count on finding the text as they left it.
bool InPlaceText::OnCommand(UINT id) {
    switch (id) {
    case ID_TEXT_SELECT_ALL:
    case ID_EDIT_SELECT_ALL:
        GetSelection().SelectAll();
        return true;
    case ID_EDIT_COPY:
        return Execute(new Story::CCmdCopy);
    case ID_EDIT_CUT:
        Execute(new Story::CCmdCopy);
        [[fallthrough]];
    case ID_EDIT_DELETE:
        return GetSelection().empty() || Execute(new Story::CCmdDeleteText(1));
    case ID_EDIT_PASTE:
        return !Story::CCmdPaste::CanPaste() || Execute(new Story::CCmdPaste);
    }
    return false;
}

bool InPlaceText::OnUpdateCommand(CCmdUI* item) const {
    switch (item->m_nID) {
    case ID_EDIT_SELECT_ALL:
        item->SetText(Translated(u"Select All")); // not what it does to clips
        [[fallthrough]];
    case ID_TEXT_SELECT_ALL:
        return item->Enable(true), true;
    case ID_EDIT_COPY:
    case ID_EDIT_CUT:
    case ID_EDIT_DELETE:
        return item->Enable(!GetSelection().empty()), true;
    case ID_EDIT_PASTE:
        return item->Enable(Story::CCmdPaste::CanPaste()), true;
    }
    return false;
}
