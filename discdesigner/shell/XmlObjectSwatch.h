#pragma once

#include "discdesigner/design/PageParts.h"
#include "discdesigner/rendering/ASyncRenderer.h"
#include "platform/uikit/SwatchWnd.h"

class BurnDoc;
class Page;

// A gallery: each thing is shown as the active page would look with it. Pictures are drawn in the background, and only
// of cells that are seen.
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
    DECLARE_MESSAGE_MAP()

private:
    class Cell;
    void Order(const Cell& cell, const CSize& size);
    CSize GetCellSize(const XmlObject* object) const;

    BurnDoc& m_document;
    PagePart m_part = PagePart::Template;
    ASyncRenderer m_renderer;
    int m_revision = 0; // of the page: cells with an older picture order a new one
};
