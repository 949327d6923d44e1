#pragma once

// Shows what a camera sees now, in its own shape.

#include "platform/media/DecodedPicture.h"
#include "platform/windows/Wnd.h"

class CCaptureView : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);
    void Show(std::shared_ptr<const DecodedPicture> picture, double pixelAspect); // null: nothing, which is black

private:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    DECLARE_MESSAGE_MAP()

    CRect GetPicturePlace() const;

    std::shared_ptr<const DecodedPicture> m_picture;
    double m_pixelAspect = 1;
    std::vector<BYTE> m_pixels; // of the picture, as large as it is shown
};

// Where a control of the dialog lies that only holds the place for another. It goes.
CRect TakePlace(const CWnd& dialog, UINT id);
