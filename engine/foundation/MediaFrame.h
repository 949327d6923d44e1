#pragma once

// What travels through the engine: a picture or a stretch of sound. References are counted; who shares a frame must not
// change it. Share() gives another frame with the same media, Clone() one with a copy, Fresh() one with new memory.
// Each comes with nobody holding it: put it into a pointer at once.

#include "engine/foundation/AudioBuffer.h"
#include "engine/foundation/Bitmap.h"
#include "engine/foundation/ContextCount.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/geometry/Transforms.h"

#include <vector>

namespace OrvanAV {

class CMediaFrame : public Kernel::CRefCount, public CContextCount {
public:
    // Something that a frame carries along; its copies carry copies.
    class Tag {
    public:
        virtual ~Tag() = default;
        virtual std::unique_ptr<Tag> Clone() const = 0;
    };

    virtual CMediaFrame* Clone() const = 0;
    virtual int GetDataSize() const = 0; // bytes of media

    void AttachTag(std::unique_ptr<Tag> tag) { m_tags.push_back(std::move(tag)); }
    int GetTagCount() const { return static_cast<int>(m_tags.size()); }
    const Tag* GetTag(int index) const { return m_tags.at(static_cast<std::size_t>(index)).get(); }
    void DeleteTag(int index) { m_tags.erase(m_tags.begin() + index); }

protected:
    CMediaFrame() = default;
    CMediaFrame(const CMediaFrame& other);
    CMediaFrame& operator=(const CMediaFrame& other);

private:
    std::vector<std::unique_ptr<Tag>> m_tags;
};

// Which lines of a picture a frame holds.
struct CFieldInfo {
    enum Instant : std::int32_t { First = 0, Second = 1, Both = 2 };

    CFieldInfo(InterlaceType type = Interlace_None) : interlacing(type) {}

    bool isWholeFrame = true; // as decoded, or put together again; not made from single fields
    Field field = WholeFrame;
    Instant time = Both; // which of the two that an interlaced picture shows
    InterlaceType interlacing;

    // Whether neighbouring lines show the same instant.
    bool IsVerticalCoherence() const { return isWholeFrame ? interlacing == Interlace_None : field == WholeFrame; }
};

class CVideoFrame : public CMediaFrame {
public:
    const CBitmap* GetBitmap() const { return m_bitmap; }
    CBitmap* GetBitmap() { return m_bitmap; }
    void SetBitmap(CBitmap* bitmap) { m_bitmap = bitmap; }

    // What the picture stands for, in the coordinates of whoever made it, and where that lies in the bitmap.
    const CRect& GetLogicalRect() const { return m_logicalRect; }
    void SetLogicalRect(const CRect& rect) { m_logicalRect = rect; }
    const CRect& GetValidRect() const { return m_validRect; }
    void SetValidRect(const CRect& rect) { m_validRect = rect; }
    CRect ToBitmap(const CRect& logical) const { return logical - m_logicalRect.TopLeft() + m_validRect.TopLeft(); }
    const CRect& GetHighResRect() const { return m_highResRect; } // the same in the full size of the film
    void SetHighResRect(const CRect& rect) { m_highResRect = rect; }
    double GetPixelAspectRatio() const { return m_pixelAspect; }
    void SetPixelAspectRatio(double aspect) { m_pixelAspect = aspect; }
    const CFieldInfo& GetFieldInfo() const { return m_fieldInfo; }
    void SetFieldInfo(const CFieldInfo& info) { m_fieldInfo = info; }
    bool IsVerticalCoherence() const { return m_fieldInfo.IsVerticalCoherence(); }

    int GetDataSize() const override;
    CVideoFrame* Share() const { return new CVideoFrame(*this); }
    CVideoFrame* Clone() const override;
    CVideoFrame* Fresh(const CRect& logicalRect, bool zero) const;

    // Each answers the rectangle that was painted. Blending shows squares where the picture is transparent; a
    // BlendToDevice shows what was there before.
    CRect PaintToDevice(CDC& dc, const CRect& destination, bool blend) const;
    CRect PaintToDevice(CDC& dc, const O2DLtGeneral& transform, bool blend) const; // of the high-resolution rectangle
    CRect BlendToDevice(CDC& dc, const CRect& destination) const;
    // In its own shape in the middle of the destination.
    CRect PaintFitted(CDC& dc, const CRect& destination, bool squarePixels, bool blend) const;
    CRect BlendFitted(CDC& dc, const CRect& destination, bool squarePixels) const;

private:
    bool CanPaint() const { return m_bitmap && m_bitmap->Height() > 0; }
    CRect Fit(const CRect& destination, bool squarePixels) const;

    CRect m_validRect;
    Kernel::CPtr<CBitmap> m_bitmap;
    CFieldInfo m_fieldInfo;
    CRect m_logicalRect;
    CRect m_highResRect;
    double m_pixelAspect = 1;
};

class CAudioFrame : public CMediaFrame {
public:
    using Range = Kernel::CInterval<std::int32_t>;

    const CAudioBuffer* GetBuffer() const { return m_buffer; }
    CAudioBuffer* GetBuffer() { return m_buffer; }
    void SetBuffer(CAudioBuffer* buffer) { m_buffer = buffer; }

    const Range& GetValidRange() const { return m_validRange; } // the samples of the buffer that count
    void SetValidRange(const Range& range) { m_validRange = range; }
    std::int32_t GetDevicePos() const { return m_devicePos; } // of the first of them, in samples
    void SetDevicePos(std::int32_t position) { m_devicePos = position; }
    std::int32_t GetSampleRate() const { return m_sampleRate; }
    void SetSampleRate(std::int32_t rate) { m_sampleRate = rate; }
    const CTRange& GetLogicalRange() const { return m_logicalRange; }
    void SetLogicalRange(const CTRange& range) { m_logicalRange = range; }

    bool GetPCMFormat(CPCMFormat& format) const; // false without buffer
    int GetDataSize() const override { return m_buffer ? m_buffer->GetDataSize() : 0; }
    CAudioFrame* Share() const { return new CAudioFrame(*this); }
    CAudioFrame* Clone() const override;
    CAudioFrame* Fresh() const; // as long as the valid range

private:
    Kernel::CPtr<CAudioBuffer> m_buffer;
    Range m_validRange;
    std::int32_t m_devicePos = 0;
    std::int32_t m_sampleRate = 0;
    CTRange m_logicalRange;
};

} // namespace OrvanAV
