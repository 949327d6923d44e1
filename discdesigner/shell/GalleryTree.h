#pragma once

#include "discdesigner/design/PageParts.h"
#include "platform/windows/TreeCtrl.h"

#include <functional>

// The folders of one gallery.
class GalleryTree : public CTreeCtrl {
public:
    bool Create(CWnd* parent, UINT id);

    void ShowPart(PagePart part); // and chooses its first folder
    PagePart GetPart() const { return m_part; }

    std::function<void(const GalleryFolder&)> onChosen;

protected:
    void OnSelectionChanged(NMHDR*, LRESULT*);
    DECLARE_MESSAGE_MAP()

private:
    void Insert(const std::vector<GalleryFolder>& folders, HTREEITEM parent);

    PagePart m_part = PagePart::Template;
    std::vector<GalleryFolder> m_folders;
    bool m_isFilling = false;
};
