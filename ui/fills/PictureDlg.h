#pragma once

// Chooses a picture that shiny letters mirror: one category at a time, as swatches. The categories are folders, beside
// the program and among the user's settings.

#include "platform/drawing/LtBitmap.h"
#include "platform/uikit/SwatchWnd.h"
#include "platform/windows/Dialog.h"

#include <vector>

class PictureDlg : public CDialog {
public:
    static constexpr UINT TemplateId = 1429;
    enum : UINT { SwatchesId = 1004, CategoryId = 1010 };

    explicit PictureDlg(CWnd* parent = nullptr) : CDialog(TemplateId, parent) {}
    const OrvanGDI::CLtBitmap* GetBitmap() const { return m_bitmap; } // opaque, with 32 bits a pixel; null: none chosen

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void ShowCategory();
    DECLARE_MESSAGE_MAP()

    std::vector<CString> m_categories;
    CComboBox m_category;
    OUISwatchWnd m_swatches;
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_bitmap;
};
