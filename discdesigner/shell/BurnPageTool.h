#pragma once

#include "discdesigner/design/PageElements.h"
#include "discdesigner/templates/XmlPage.h"
#include "platform/uikit/TransformQuad.h"

class BurnDoc;
class BurnView;
class PageText;

// What the mouse and the keys do on a page: they select its title, names, pictures and buttons, move, size and turn
// them, and a double click lets the user type. Points are those of the view's window.
class BurnPageTool {
public:
    explicit BurnPageTool(BurnView& view);
    ~BurnPageTool();

    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave() { m_hot = {}; }
    void OnContextMenu(CPoint screen);
    void OnTimer(UINT_PTR id);
    bool PreTranslateMessage(MSG* message); // true: the key meant something
    void CancelDrag();                      // as if it had not begun

    bool IsTextSelected() const { return m_element.kind == PageElement::Title || m_element.kind == PageElement::Label; }
    void EditSelected();
    void EndEditing(bool keep = true);    // of a text; keep what was typed?
    void AddTyped(BurnDoc& design) const; // as if it had ended now
    bool OnEditCommand(UINT command);     // of the Edit menu; false: nothing is being typed

    void OnPageChanged(); // or its selection, or another page is shown
    void SetCursor() const;
    CString GetStatusText() const;

    // --- Over the page ---
    void DrawMarks(OrvanGDI::CLtBitmap& pixels, const CRect& clip) const; // red: a disc could not have it so
    void Draw(CDC& dc) const;                                             // outlines with handles
    // The page is drawn without a text that is being edited, and without names that lie under it.
    std::vector<Kernel::CPtr<DrawObject>> HideEdited(std::vector<Kernel::CPtr<DrawObject>> objects) const;

    PageElement HitTest(const CPoint& point) const;
    bool IsTyping() const { return m_text != nullptr; }

private:
    bool CanSelect(const PageDrawObjectPositions::Place& place) const;
    void SelectAt(const PageElement& element, UINT keys);
    void SelectNext(bool previous);
    void Open(const PageElement& element); // lets the user change what it says
    O2DDblQuad GetOutline(const PageElement& element) const;
    void StartEditing(const PageElement& element);
    bool OnKeyWithoutText(UINT key); // the same as PreTranslateMessage, while nothing is being typed

    BurnView& m_view;
    OUITransformQuad m_quad{9}; // of the element that was selected last
    PageElement m_element;      // that one
    PageElement m_hot;          // under the mouse
    PageSelection m_dragged;
    XmlPage m_before; // the page, and where all lay on it, when the drag began
    PageDrawObjectPositions m_positionsBefore;
    std::unique_ptr<PageText> m_text; // that is being typed; or null
    bool m_wasModified = false;       // the design, before that
    const HACCEL m_typingKeys;
};
