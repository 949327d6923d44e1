#pragma once

// A still of a clip with the rectangle of its crop, which is dragged by its inside, its edges or its corners; with Alt,
// about its centre. The parent gets a plain command when the user has let go.

#include "app/document/PosterImage.h"
#include "app/properties/crop/CropGeometry.h"
#include "platform/windows/Wnd.h"

#include <optional>

namespace Timeline {
class CVideoFileSource;
}

class CCropCtrl : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);

    void SetObject(const Timeline::CVideoFileSource* clip, OrvanAV::CTPos position); // in the clip's time; null: none
    void SetCrop(const O2DDblRect& rect);
    const O2DDblRect& GetCrop() const { return m_crop; }

    bool PreTranslateMessage(MSG* message) override;

private:
    CRect GetPictureRect() const;
    unsigned HitTest(CPoint point) const; // a sum of CropParts
    void ShowCursor(unsigned part) const;
    void DragTo(CPoint point);
    void Commit();

    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnEnable(bool) { Invalidate(false); }
    void OnLButtonDown(UINT, CPoint point);
    void OnLButtonUp(UINT, CPoint);
    void OnLButtonDblClk(UINT, CPoint);
    void OnMouseMove(UINT, CPoint point);
    void OnMouseLeave();
    void OnCaptureChanged(CWnd*);
    LRESULT OnPosterReady(WPARAM, LPARAM cookie);
    DECLARE_MESSAGE_MAP()

    const Timeline::CVideoFileSource* m_clip = nullptr;
    OrvanAV::CTPos m_position;
    double m_pictureShape = 4.0 / 3, m_frameShape = 4.0 / 3;
    std::optional<PosterImage> m_poster; // made when it is first seen: most of the time its section is folded away
    bool m_posterIsStale = true;

    O2DDblRect m_crop{0, 0, 1, 1};
    std::optional<CropDrag> m_drag;
    CPoint m_down;
};
