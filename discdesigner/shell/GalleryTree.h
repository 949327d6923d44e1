#pragma once

#include "discdesigner/design/PageParts.h"
#include "platform/windows/TreeCtrl.h"

#include <functional>

// The name of a gallery, and below it its folders.
class GalleryTree : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);

    void ShowPart(PagePart part); // and chooses its first folder
    PagePart GetPart() const { return m_part; }

    std::function<void(const GalleryFolder&)> onChosen;

protected:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnSize(UINT, int width, int height);
    void OnSelectionChanged(NMHDR*, LRESULT*);
    DECLARE_MESSAGE_MAP()

private:
    void Insert(const std::vector<GalleryFolder>& folders, HTREEITEM parent);

    CTreeCtrl m_tree;
    PagePart m_part = PagePart::Template;
    std::vector<GalleryFolder> m_folders;
    bool m_isFilling = false;
};
