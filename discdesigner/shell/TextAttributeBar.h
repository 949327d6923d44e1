#pragma once

#include "discdesigner/design/PageParts.h"
#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/FontCombos.h"
#include "ui/controls/PngHotButton.h"

class BurnDoc;

// Face, size and style of the letters of a page's title, or of the names of its chapters.
class TextAttributeBar : public CWnd {
public:
    static constexpr int Height = 68;

    bool Create(CWnd* parent, UINT id);
    void Show(BurnDoc& document, PagePart part); // as the active page has them

protected:
    void OnSize(UINT, int width, int);
    void OnFace();
    void OnPointSize();
    void OnStyle(UINT command);
    DECLARE_MESSAGE_MAP()

private:
    BurnDoc* m_document = nullptr;
    PagePart m_part = PagePart::Title;
    CFontPreviewCombo m_face;
    CFontSizeCombo m_size;
    OUIHotButtonBar m_bar;
    PngHotButton m_bold, m_italic;
};
