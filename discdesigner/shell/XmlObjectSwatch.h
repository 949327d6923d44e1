#pragma once

#include "discdesigner/design/PageParts.h"
#include "discdesigner/rendering/ASyncRenderer.h"
#include "platform/uikit/SwatchWnd.h"

class BurnDoc;
class Page;

// A gallery: each thing is shown as the page would look with it. Pictures are drawn in the background, and only
// of cells that are seen. The user sizes the cells by the lower right corner of any, or with Ctrl and the wheel.
class XmlObjectSwatch : public OUISwatchWnd {
public:
    explicit XmlObjectSwatch(BurnDoc& document) : m_document(document) {}

    bool Create(CWnd* parent, UINT id);
    void ShowObjects(PagePart part, const std::vector<Kernel::CPtr<XmlObject>>& objects);
    void Refresh();                             // the page looks different now
    void SelectCurrent();                       // what the page has
    const XmlObject* GetSelectedObject() const; // null: none

protected:
    LRESULT OnRendered(WPARAM, LPARAM id);
    void OnPaint();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnCaptureChanged(CWnd*) { m_sizedFrom.reset(); }
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    class Cell;
    const Page* GetShownPage() const;
    std::vector<Kernel::CPtr<DrawObject>> MakeObjects(const Page& page, const XmlObject& chosen) const;
    void MeasureMargins(const Page& page);
    void Order(const Cell& cell, const CSize& size); // in pixels of the screen

    struct CellKind { // cells of one kind have one size in all galleries
        CSize size;   // as long as the user has not changed it
        int& width;
    };
    CellKind GetCellKind() const;
    void SetCellWidth(int width); // in the same shape
    void EndSizing();             // it stays so
    bool IsOnCorner(const CPoint& point) const;

    BurnDoc& m_document;
    PagePart m_part = PagePart::Template;
    ASyncRenderer m_renderer;
    int m_revision = 0;  // of the page: cells with an older picture order a new one
    CRect m_margins;     // around samples on each side, in units of the page
    int m_measured = -1; // the revision that they are for

    struct Sizing {
        int x, width; // when it began
    };
    std::optional<Sizing> m_sizedFrom;
};
