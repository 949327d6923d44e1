#include "engine/foundation/MediaFrame.h"

#include "engine/foundation/PictureUtilities.h"

namespace OrvanAV {

CMediaFrame::CMediaFrame(const CMediaFrame& other) : CRefCount(other), CContextCount(other) {
    *this = other;
}
CMediaFrame& CMediaFrame::operator=(const CMediaFrame& other) {
    std::vector<std::unique_ptr<Tag>> tags;
    for (const auto& tag : other.m_tags) {
        tags.push_back(tag->Clone());
    }
    m_tags = std::move(tags);
    return *this;
}

// --- Pictures ------------------------------------------------------------------------------------------------------
int CVideoFrame::GetDataSize() const {
    return m_bitmap ? static_cast<int>(m_bitmap->GetByteCount()) : 0;
}

CVideoFrame* CVideoFrame::Clone() const {
    CVideoFrame* const clone = Share();
    clone->m_bitmap = m_bitmap ? m_bitmap->Clone() : nullptr;
    return clone;
}
CVideoFrame* CVideoFrame::Fresh(const CRect& logicalRect, bool zero) const {
    CVideoFrame* const fresh = Share();
    fresh->m_bitmap = m_bitmap ? m_bitmap->Fresh(logicalRect.Size(), zero) : nullptr;
    fresh->m_logicalRect = logicalRect;
    fresh->m_validRect = CRect(CPoint(), logicalRect.Size());
    return fresh;
}

CRect CVideoFrame::PaintToDevice(CDC& dc, const CRect& destination, bool blend) const {
    if (!CanPaint() || destination.IsRectEmpty()) {
        return {};
    }
    if (blend) {
        m_bitmap->BlendOverChecker(dc, destination, m_validRect);
    } else {
        std::as_const(*m_bitmap).PaintToDevice(dc, destination, m_validRect);
    }
    return destination;
}
CRect CVideoFrame::PaintToDevice(CDC& dc, const O2DLtGeneral& transform, bool blend) const {
    return PaintToDevice(dc, transform.ApplyTo(m_highResRect), blend);
}
CRect CVideoFrame::BlendToDevice(CDC& dc, const CRect& destination) const {
    if (!CanPaint() || destination.IsRectEmpty()) {
        return {};
    }
    std::as_const(*m_bitmap).BlendToDevice(dc, destination, m_validRect);
    return destination;
}

CRect CVideoFrame::Fit(const CRect& destination, bool squarePixels) const {
    CRect picture;
    GetFrameMovieRect(squarePixels ? 1 : m_pixelAspect, m_validRect.Size(), destination, picture);
    return picture;
}
CRect CVideoFrame::PaintFitted(CDC& dc, const CRect& destination, bool squarePixels, bool blend) const {
    return PaintToDevice(dc, Fit(destination, squarePixels), blend);
}
CRect CVideoFrame::BlendFitted(CDC& dc, const CRect& destination, bool squarePixels) const {
    return BlendToDevice(dc, Fit(destination, squarePixels));
}

// --- Sound ---------------------------------------------------------------------------------------------------------
bool CAudioFrame::GetPCMFormat(CPCMFormat& format) const {
    if (!m_buffer) {
        return false;
    }
    format = CPCMFormat(m_sampleRate, m_buffer->GetBitsPerSample(), m_buffer->GetChannelCount());
    return true;
}

CAudioFrame* CAudioFrame::Clone() const {
    CAudioFrame* const clone = Share();
    clone->m_buffer = m_buffer ? m_buffer->Clone() : nullptr;
    return clone;
}
CAudioFrame* CAudioFrame::Fresh() const {
    CAudioFrame* const fresh = Share();
    const std::int32_t length = std::max(m_validRange.GetRight() - m_validRange.GetLeft(), 0);
    fresh->m_buffer = m_buffer ? m_buffer->Fresh(static_cast<std::uint32_t>(length)) : nullptr;
    fresh->m_validRange = Range(0, length);
    fresh->m_devicePos = 0;
    return fresh;
}

} // namespace OrvanAV
