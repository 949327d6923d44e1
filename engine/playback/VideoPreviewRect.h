#pragma once

#include "engine/playback/VideoPreviewHolder.h"

namespace OrvanAV {

// Shows the film in a part of a window, which paints around it.
class CVideoPreviewRect : public CVideoPreviewHolder {
public:
    void SetViewTransform(const O2DLtGeneral& view, bool repaint) override;
    void MoveRect(const CRect& rect, bool repaint) override;
    CRect GetRect() const override { return m_rect; }
    void Invalidate() override;
    void OnParentCreate(CWnd* parent, UINT id) override;
    void OnParentPaint(CDC* dc, const CRect& rect) override;

protected:
    HWND GetHWND() const override { return m_parent; }

private:
    void UpdateTransform(bool repaint);

    CRect m_rect;
    O2DLtGeneral m_view;
    HWND m_parent = nullptr;
};

} // namespace OrvanAV
