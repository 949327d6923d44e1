#include "engine/playback/VideoPreviewRect.h"

#include "engine/playback/VideoDevice.h"
#include "platform/windows/DC.h"
#include "platform/windows/Wnd.h"

namespace OrvanAV {

void CVideoPreviewRect::OnParentCreate(CWnd* parent, UINT) {
    m_parent = parent ? parent->GetSafeHwnd() : nullptr;
}

void CVideoPreviewRect::SetViewTransform(const O2DLtGeneral& view, bool repaint) {
    m_view = view;
    UpdateTransform(repaint);
}

void CVideoPreviewRect::UpdateTransform(bool repaint) {
    CVideoPreviewHolder::SetViewTransform(m_view + O2DLtTranslate(m_rect.left, m_rect.top), repaint);
}

void CVideoPreviewRect::MoveRect(const CRect& rect, bool repaint) {
    if (repaint) {
        Invalidate();
    }
    m_rect = rect;
    UpdateTransform(false);
    if (repaint) {
        Invalidate();
    }
}

void CVideoPreviewRect::Invalidate() {
    if (CWnd* const parent = CWnd::FromHandle(m_parent)) {
        parent->InvalidateRect(&m_rect, false);
    }
}

// The frame on show, and white where there is none.
void CVideoPreviewRect::OnParentPaint(CDC* dc, const CRect& rect) {
    dc->FillSolidRect(&rect, RGB(255, 255, 255));
    if (CVideoWindowHandler* const video = GetVideoWindowHandler()) {
        video->RepaintFrame(m_parent, dc);
    }
}

} // namespace OrvanAV
