#include "discdesigner/shell/BurnPageTool.h"

#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/design/PageCmds.h"
#include "discdesigner/rendering/BitmapTools.h"
#include "discdesigner/shell/BurnView.h"
#include "discdesigner/shell/Ids.h"
#include "discdesigner/shell/PageText.h"
#include "platform/base/Translation.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Input.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <ranges>

namespace {

constexpr int ReachAround = 4; // pixels: texts are small

void AddText(const PageText& text, BurnDoc& document) {
    if (text.GetElement().kind == PageElement::Title) {
        return CmdPageTitleText(document, text.GetText());
    }
    const int number = document.GetFirstChapter(document.GetActivePageIndex()) + text.GetElement().index;
    ChapterPoint chapter = *document.GetChapterPoint(number);
    chapter.text = text.GetText();
    CmdChapterPoint(document, number, chapter);
}

OUITransformQuad::Handles GetHandles(const PageElement& element) {
    return element.kind == PageElement::Button ? OUITransformQuad::Handles::None : OUITransformQuad::Handles::Corners;
}

} // namespace

BurnPageTool::BurnPageTool(BurnView& view) : m_view(view), m_typingKeys(LoadAccelerators(IDR_TYPING)) {
    m_quad.SetDistanceForRotate(24);
    m_quad.SetLeastSize(5 * MenuUnits::PerPixel);
}
BurnPageTool::~BurnPageTool() {
    DestroyAcceleratorTable(m_typingKeys);
}

O2DDblQuad BurnPageTool::GetOutline(const PageElement& element) const {
    const auto* const place = m_view.GetPositions().Find(element);
    return place ? place->quads.border : O2DDblQuad();
}

// --- Selecting -------------------------------------------------------------------------------------------------------
bool BurnPageTool::CanSelect(const PageDrawObjectPositions::Place& place) const {
    const PageElement::Kind kind = place.element.kind;
    return place.isVisible && (kind == PageElement::Button
                                   ? m_view.GetDoc().GetTarget(*m_view.GetPage(), place.element.GetAction()).has_value()
                                   : kind == PageElement::Title || place.hasChapter);
}

PageElement BurnPageTool::HitTest(const CPoint& point) const {
    const Page* const page = m_view.GetPage();
    if (!page) {
        return {};
    }
    const O2DLtGeneral toWindow = m_view.GetLogicalToDevice();
    for (const PageDrawObjectPositions::Place& place : m_view.GetPositions().GetPlaces() | std::views::reverse) {
        O2DDblQuad quad = place.quads.border;
        quad.Transform(toWindow);
        const O2DDblPoint middle = quad.GetMidPoint();
        // A little larger, about its middle.
        const double width = std::max(quad.GetWidth(), 1.0), height = std::max(quad.GetHeight(), 1.0);
        quad.Transform(O2DLtTranslate(middle * -1) +
                       O2DLtScale((width + 2 * ReachAround) / width, (height + 2 * ReachAround) / height) +
                       O2DLtTranslate(middle));
        if (CanSelect(place) && quad.PtInQuad(O2DDblPoint(point))) {
            return place.element;
        }
    }
    return {};
}

void BurnPageTool::SelectAt(const PageElement& element, UINT keys) {
    Page& page = *m_view.GetPage();
    PageSelection selection = page.GetSelection();
    if (element.kind == PageElement::None) {
        selection.Clear();
    } else if (keys & MK_CONTROL) {
        if (!selection.Remove(element)) {
            selection.Add(element);
        }
    } else {
        if (!selection.IsSelected(element)) {
            selection.Clear();
        }
        selection.Remove(element); // the last one has the handles
        selection.Add(element);
    }
    CmdPageSetSelection(m_view.GetDoc(), page, selection);
}

void BurnPageTool::SelectNext(bool previous) {
    std::vector<PageElement> elements;
    for (const PageDrawObjectPositions::Place& place : m_view.GetPositions().GetPlaces()) {
        if (CanSelect(place)) {
            elements.push_back(place.element);
        }
    }
    if (previous) {
        std::ranges::reverse(elements);
    }
    const auto selected = std::ranges::find(elements, m_element);
    if (!elements.empty()) {
        PageSelection next;
        next.Add(selected == elements.end() || selected + 1 == elements.end() ? elements.front() : selected[1]);
        CmdPageSetSelection(m_view.GetDoc(), *m_view.GetPage(), next);
    }
}

void BurnPageTool::OnPageChanged() {
    if (m_quad.IsDragging()) {
        return; // it follows the mouse by itself
    }
    const Page* const page = m_view.GetPage();
    m_element = page && !page->GetSelection().IsEmpty() ? *std::prev(page->GetSelection().end()) : PageElement();
    if (m_element.kind == PageElement::None || !m_view.GetPositions().Find(m_element)) {
        m_quad.Clear();
    } else {
        const O2DDblQuad outline = GetOutline(m_element);
        m_quad.SetHandles(GetHandles(m_element));
        m_quad.SetPoints(outline, outline.GetMidPoint());
    }
    m_view.Invalidate(false);
}

// --- Dragging --------------------------------------------------------------------------------------------------------
void BurnPageTool::OnLButtonDown(UINT keys, CPoint point) {
    if (m_text && m_text->GetEditor().Contains(point)) {
        return m_text->GetEditor().GetMouse().OnLButtonDown(keys, point);
    }
    EndEditing();
    if (!m_view.GetPage()) {
        return;
    }
    const O2DLtGeneral toWindow = m_view.GetLogicalToDevice();
    const UINT shift = keys & ~UINT{MK_CONTROL}; // Ctrl selects here
    m_quad.OnLButtonDown(toWindow, point, shift);
    if (!m_quad.IsDragging() || m_quad.IsHoldingBody()) {
        m_quad.OnDragCancel();
        const PageElement hit = HitTest(point);
        SelectAt(hit, keys);
        if (m_view.GetPage()->GetSelection().IsSelected(hit)) {
            m_quad.OnLButtonDown(toWindow, point, shift);
        }
    }
    if (m_quad.IsDragging()) {
        m_dragged = {};
        if (m_quad.IsHoldingBody()) { // all that is selected moves together
            m_dragged = m_view.GetPage()->GetSelection();
        } else {
            m_dragged.Add(m_element);
        }
        m_before = *m_view.GetPage();
        m_positionsBefore = m_view.GetPositions();
        m_view.SetCapture();
    }
}

void BurnPageTool::OnMouseMove(UINT keys, CPoint point) {
    if (!m_view.GetPage()) {
        return;
    }
    if (m_text) {
        m_text->GetEditor().GetMouse().OnMouseMove(keys, point);
        return SetCursor();
    }
    m_quad.OnMouseMove(m_view.GetLogicalToDevice(), point, keys & ~UINT{MK_CONTROL});
    if (!m_quad.IsDragging()) {
        m_hot = HitTest(point);
    } else if (m_quad.HasMoved()) {
        for (const PageElement& element : m_dragged) {
            TransformElement(m_view.GetDoc(), *m_view.GetPage(), m_before, m_positionsBefore, element,
                             m_quad.GetPlanarTransform());
        }
        m_view.ShowPage(true);
    }
    SetCursor();
}

void BurnPageTool::OnLButtonUp(UINT keys, CPoint point) {
    if (m_text) {
        return m_text->GetEditor().GetMouse().OnLButtonUp(keys, point);
    }
    if (!m_quad.IsDragging()) {
        return;
    }
    OnMouseMove(keys, point);
    m_quad.OnLButtonUp();
    ReleaseCapture();
    if (m_quad.HasMoved()) {
        for (const PageElement& element : m_dragged) {
            CmdPageTransform(m_view.GetDoc(), *m_view.GetPage(), element);
        }
    }
}

void BurnPageTool::CancelDrag() {
    if (m_quad.IsDragging()) {
        m_quad.OnDragCancel();
        static_cast<XmlPage&>(*m_view.GetPage()) = m_before;
        m_view.ShowPage(true);
    }
}

void BurnPageTool::OnLButtonDblClk(UINT keys, CPoint point) {
    if (m_text && m_text->GetEditor().Contains(point)) {
        return m_text->GetEditor().GetMouse().OnLButtonDblClk(keys, point);
    }
    Open(HitTest(point));
}

void BurnPageTool::Open(const PageElement& element) {
    if (element.kind == PageElement::Title || element.kind == PageElement::Label) {
        StartEditing(element);
    } else if (element.kind == PageElement::Thumbnail) {
        m_view.GetParentFrame()->PostMessage(WM_COMMAND, ID_CHAPTER_PROPERTIES);
    }
}

void BurnPageTool::OnContextMenu(CPoint screen) {
    CPoint point = screen;
    m_view.ScreenToClient(&point);
    if (m_text || m_quad.IsDragging() || !m_view.GetPage()) {
        return;
    }
    const PageElement hit = HitTest(point);
    SelectAt(hit, 0);
    OUIPopupMenu menu;
    if (IsTextSelected()) {
        menu.AddItem(ID_EDIT_PAGE_TEXT, Translated(u"Edit &Text"));
    }
    if (hit.kind == PageElement::Thumbnail || hit.kind == PageElement::Label) {
        menu.AddItem(ID_CHAPTER_PROPERTIES, Translated(u"&Edit Chapter Properties..."));
    }
    if (hit.kind != PageElement::None) {
        menu.AddItem(ID_RESET_PLACE, Translated(u"&Reset Position"));
        menu.TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, m_view.GetParentFrame());
    }
}

// --- Typing ----------------------------------------------------------------------------------------------------------
void BurnPageTool::StartEditing(const PageElement& element) {
    EndEditing();
    if (const DrawObject* const object = FindDrawObject(m_view.GetObjects(), element)) {
        m_text = std::make_unique<PageText>(m_view, element, *object);
        m_wasModified = m_view.GetDoc().IsModified();
        m_view.SetFocus();
        m_view.ShowPage(true); // without that text
    }
}

void BurnPageTool::EditSelected() {
    if (IsTextSelected()) {
        StartEditing(m_element);
    }
}

void BurnPageTool::EndEditing(bool keep) {
    if (!m_text) {
        return;
    }
    if (CWnd::GetCapture() == &m_view) {
        ReleaseCapture(); // some of the text was being selected
    }
    BurnDoc& document = m_view.GetDoc();
    if (keep) {
        m_text->GetEditor().TakeComposition();
    }
    if (keep && m_text->HasChanged()) {
        const std::unique_ptr<PageText> text = std::move(m_text);
        AddText(*text, document);
        return;
    }
    m_text = nullptr;
    if (!m_wasModified) {
        document.SetModifiedFlag(false);
    }
    m_view.ShowPage(true);
}

void BurnPageTool::AddTyped(BurnDoc& design) const {
    if (m_text && m_text->HasChanged()) {
        AddText(*m_text, design);
    }
}

void BurnPageTool::OnTimer(UINT_PTR id) {
    if (m_text) {
        m_text->GetEditor().OnTimer(id);
    }
}

bool BurnPageTool::PreTranslateMessage(MSG* message) {
    const auto key = static_cast<UINT>(message->wParam);
    const UINT repeats = LOWORD(message->lParam), flags = HIWORD(message->lParam);
    if (m_text && TranslateAccelerator(m_view.GetParentFrame()->m_hWnd, m_typingKeys, message)) {
        return true;
    }
    if (m_text && message->message == WM_CHAR) {
        return m_text->GetEditor().OnChar(key, repeats, flags);
    }
    if (message->message != WM_KEYDOWN) {
        return false;
    }
    const bool control = GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0; // both together write letters
    if (key == VK_ESCAPE && m_quad.IsDragging()) {
        ReleaseCapture(); // which takes the drag back
    } else if (!m_text) {
        return OnKeyWithoutText(key);
    } else if (key == VK_ESCAPE || (key == VK_RETURN && !control)) {
        EndEditing(key == VK_RETURN);
    } else if (key == VK_RETURN) {
        m_text->GetEditor().OnChar(u'\r', repeats, flags);
    } else {
        return m_text->GetEditor().OnKeyDown(key, repeats, flags);
    }
    return true;
}

bool BurnPageTool::OnKeyWithoutText(UINT key) {
    if (m_quad.IsDragging() || !m_view.GetPage() || GetKeyState(VK_CONTROL) < 0) {
        return false;
    }
    switch (key) {
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        SelectNext(key == VK_LEFT || key == VK_UP);
        return true;
    case VK_RETURN:
        Open(m_element);
        return true;
    default:
        return false;
    }
}

bool BurnPageTool::OnEditCommand(UINT command) {
    if (!m_text) {
        return false;
    }
    if (command == ID_EDIT_UNDO || command == ID_EDIT_REDO) {
        if (command == ID_EDIT_UNDO) {
            m_text->Undo();
        } else {
            m_text->Redo();
        }
        return true;
    }
    return m_text->GetEditor().OnCommand(command == ID_DESIGNER_SELECT_ALL ? UINT{ID_EDIT_SELECT_ALL} : command);
}

std::vector<Kernel::CPtr<DrawObject>> BurnPageTool::HideEdited(std::vector<Kernel::CPtr<DrawObject>> objects) const {
    if (m_text) {
        const CRect typed = m_text->GetBox().RoundOut();
        std::erase_if(objects, [&](const Kernel::CPtr<DrawObject>& object) {
            const PageElement element = GetElement(*object);
            return element == m_text->GetElement() ||
                   (element.kind == PageElement::Label &&
                    !(object->GetLogicalQuads().border.GetBBox().RoundOut() & typed).IsRectEmpty());
        });
    }
    return objects;
}

// --- What is seen ----------------------------------------------------------------------------------------------------
void BurnPageTool::SetCursor() const {
    if (m_text) {
        CPoint pointer = GetCursorPos();
        m_view.ScreenToClient(&pointer);
        ::SetCursor(LoadCursorW(m_text->GetEditor().Contains(pointer) ? IDC_IBEAM : IDC_ARROW));
        return;
    }
    const HCURSOR handle = m_quad.GetCursor(m_view.GetLogicalToDevice());
    const bool isOnHandle = m_quad.IsDragging() || handle != LoadCursorW(IDC_ARROW);
    ::SetCursor(isOnHandle ? handle : LoadCursorW(m_hot.kind == PageElement::None ? IDC_ARROW : IDC_SIZEALL));
}

CString BurnPageTool::GetStatusText() const {
    if (m_quad.IsDragging()) {
        return {};
    }
    if (m_text) {
        const bool isTitle = m_text->GetElement().kind == PageElement::Title;
        return LoadResourceString(isTitle ? Text_EditingTitle : Text_EditingLabel);
    }
    switch (m_hot.kind) {
    case PageElement::Title:
        return LoadResourceString(Text_OverTitle);
    case PageElement::Label:
        return LoadResourceString(Text_OverLabel);
    case PageElement::Thumbnail:
        return LoadResourceString(Text_OverThumbnail);
    default:
        return {};
    }
}

void BurnPageTool::DrawMarks(OrvanGDI::CLtBitmap& pixels, const CRect& clip) const {
    constexpr int Opacity = 127;
    const int width = static_cast<int>(3 * m_view.GetPixelScale());
    const O2DLtGeneral toPixels = m_view.GetLogicalToPixels();
    const auto getBox = [&](int index) {
        O2DDblQuad quad = GetOutline({PageElement::Thumbnail, index});
        quad.Transform(toPixels);
        return quad.GetBBox().Round();
    };
    const auto mark = [&](const CRect& box) { BlendFrame(pixels, box, width, clip, RGB(255, 0, 0), Opacity); };
    const PageDrawObjectPositions& positions = m_view.GetPositions();
    CRect overlapping; // all in one frame
    for (const int index : positions.GetOverlappingThumbnails()) {
        overlapping |= getBox(index);
    }
    mark(overlapping);
    const Page* const page = m_view.GetPage();
    const CRect safe = page ? m_view.GetDoc().GetRendererInfo(*page).logicalRect : CRect();
    for (const int index : positions.GetThumbnailsOutsideSafeArea(safe)) {
        mark(getBox(index));
    }
}

void BurnPageTool::Draw(CDC& dc) const {
    const Page* const page = m_view.GetPage();
    if (!page) {
        return;
    }
    if (m_text) {
        return m_text->GetEditor().Draw(dc);
    }
    const O2DLtGeneral toWindow = m_view.GetLogicalToDevice();
    for (const PageElement& element : page->GetSelection()) {
        if (element != m_element && m_view.GetPositions().Find(element)) {
            OUITransformQuad other(9);
            other.SetHandles(OUITransformQuad::Handles::None);
            other.SetPoints(GetOutline(element), GetOutline(element).GetMidPoint());
            other.Draw(dc, toWindow);
        }
    }
    m_quad.Draw(dc, toWindow);
}
