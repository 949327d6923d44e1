#pragma once

#include "discdesigner/shell/TextAttributeBar.h"
#include "discdesigner/shell/XmlObjectSwatch.h"
#include "platform/windows/View.h"

// What lies in one folder of a gallery, below the fields that belong to it: for the letters of a title, or for the
// user's own pictures.
class SwatchView : public CView {
public:
    void ShowFolder(PagePart part, const GalleryFolder& folder);

protected:
    void OnUpdate(CView* sender, LPARAM number, CObject* hint) override;
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT, int, int) { Arrange(); }
    void OnChosen();
    void OnAddPicture();
    void OnDeletePicture();
    DECLARE_MESSAGE_MAP()

private:
    BurnDoc& GetDoc() const;
    std::vector<Kernel::CPtr<XmlObject>> GetUserPictures() const;
    void Arrange();

    std::unique_ptr<XmlObjectSwatch> m_gallery;
    TextAttributeBar m_textBar;
    CButton m_add, m_delete;
    PagePart m_part = PagePart::Template;
    bool m_showsUserPictures = false;
};
