#pragma once

// The bitmap of frames. Its memory is counted and comes from an allocator, so it can be shared and is used again.

#include "engine/foundation/MemBlock.h"
#include "platform/drawing/Bitmap.h"
#include "platform/kernel/Persist.h"

#include <memory>

class DecodedPicture;

namespace OrvanAV {

class CBitmap : public OrvanGDI::CBitmap, public CPersist {
public:
    explicit CBitmap(CMemAllocator* allocator = nullptr); // null: the one of the whole process
    ~CBitmap() override;
    CBitmap(const CBitmap&) = delete;
    CBitmap& operator=(const CBitmap&) = delete;

    // A compressed DV frame has 720 x 480 or 720 x 576 pixels. Memory that is given must be large enough. False when
    // the bitmap cannot be made.
    bool CreateEx(int width, int height, PixelFormat format, bool zero, bool topDown, CMemBlock* memory = nullptr);
    bool Create(int width, int height, int bitsPerPixel, int colourOrder = 1,
                Kernel::BitmapOrigin::Type origin = Kernel::BitmapOrigin::TopDown) override;
    bool CreateUninit(int width, int height, PixelFormat format); // rows from the bottom up

    CBitmap* Clone() const override;
    CBitmap* Fresh(const CSize& size, bool zero) const; // of the same kind, with pixels of its own

    // The pixels become those of a picture, scaled to the bitmap. They are made when somebody first asks for them, on
    // whichever thread that is; a frame that only goes on to an encoder never needs any. Whoever gets the memory to
    // write to it parts it from the picture.
    void SetPicture(std::shared_ptr<const DecodedPicture> picture);
    const std::shared_ptr<const DecodedPicture>& GetPicture() const { return m_picture; } // null when there is none

    static int GetRequiredPadding(int width, int bitsPerPixel);
    static std::size_t GetRequiredBufferSize(int width, int height, int bitsPerPixel);

    CMemAllocator* GetAlloc() const { return m_allocator; }
    std::size_t GetByteCount() const; // of the memory

    int Width() const override { return m_width; }
    int Height() const override { return m_height; }
    int GetBitsPerPixel() const override { return BitsPerPixel(m_format); }
    int GetScanlinePadding() const override { return GetRequiredPadding(m_width, GetBitsPerPixel()); }
    PixelFormat GetPixelFormat() const override { return m_format; }
    void SetPixelFormat(PixelFormat format) { m_format = format; } // of as many bits
    Kernel::BitmapOrigin::Type GetBitmapOrigin() const override { return m_origin; }
    bool IsTopDown() const { return m_origin == Kernel::BitmapOrigin::TopDown; }
    bool IsBottomUp() const { return !IsTopDown(); }
    void SetTopDown(bool topDown);
    CRect GetClipRect() const override { return m_clip; }
    CRect SetClipRect(const CRect& clip) override { return std::exchange(m_clip, clip); }
    using CBaseBitmap::GetBits;
    const BYTE* GetBits() const override;
    BYTE* GetBits() override;

    // What is transparent shows squares, as in an editor.
    void BlendOverChecker(CDC& dc, const CRect& destination, const CRect& source) const;

    void Serialize(CArchive& archive) override;

private:
    void MakePixels() const;
    void Load(CArchive& archive);

    CMemAllocator* m_allocator;
    int m_width = -1;
    int m_height = -1;
    PixelFormat m_format{-1};
    Kernel::BitmapOrigin::Type m_origin = Kernel::BitmapOrigin::TopDown;
    CRect m_clip;

    mutable std::mutex m_lock; // while pixels are made from the picture
    mutable std::atomic<bool> m_needsPixels = false;
    mutable Kernel::CPtr<CMemBlock> m_memory;
    std::shared_ptr<const DecodedPicture> m_picture;
};

} // namespace OrvanAV
