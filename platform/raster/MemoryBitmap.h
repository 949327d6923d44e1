#pragma once

// Bitmaps whose pixels lie in plain memory. Rows are padded to 4 bytes.

#include "platform/raster/BaseBitmap.h"

#include <cstdlib>
#include <memory>

// Adds the memory to any kind of bitmap.
template<class Base>
class PixelMemory : public Base {
public:
    bool Create(int width, int height, int bitsPerPixel, int /*colourOrder*/ = 1,
                Kernel::BitmapOrigin::Type origin = Kernel::BitmapOrigin::TopDown) override {
        Destroy();
        if (width < 0 || height < 0 || (bitsPerPixel != 8 && bitsPerPixel != 24 && bitsPerPixel != 32)) {
            return false;
        }
        const std::uint64_t size = std::uint64_t{RowBytes(width, bitsPerPixel)} * static_cast<unsigned>(height);
        // Fresh memory of the system is 0 already; calloc knows.
        m_memory.reset(size <= INT32_MAX ? static_cast<BYTE*>(std::calloc(size + 1, 1)) : nullptr);
        if (!m_memory) {
            return false;
        }
        Attach(m_memory.get(), width, height, bitsPerPixel, origin);
        return true;
    }
    void Destroy() {
        Attach(nullptr, 0, 0, 0, Kernel::BitmapOrigin::TopDown);
        m_memory.reset();
    }

    int Width() const override { return m_width; }
    int Height() const override { return m_height; }
    int GetBitsPerPixel() const override { return m_bitsPerPixel; }
    int GetScanlinePadding() const override {
        return static_cast<int>(RowBytes(m_width, m_bitsPerPixel)) - m_width * m_bitsPerPixel / 8;
    }
    Kernel::BitmapOrigin::Type GetBitmapOrigin() const override { return m_origin; }
    using Base::GetBits;
    const BYTE* GetBits() const override { return m_bits; }
    BYTE* GetBits() override { return m_bits; }
    CRect GetClipRect() const override { return m_clip; }
    CRect SetClipRect(const CRect& clip) override { return std::exchange(m_clip, clip); }
    PixelFormat GetPixelFormat() const override {
        return m_bitsPerPixel == 32   ? PixelFormat::Bgra32
               : m_bitsPerPixel == 24 ? PixelFormat::Bgr24
                                      : PixelFormat::Grey8;
    }

protected:
    PixelMemory() = default;
    PixelMemory(const PixelMemory& other) : Base(other) { CopyFrom(other); }
    PixelMemory& operator=(const PixelMemory& other) {
        if (this != &other) {
            CopyFrom(other);
        }
        return *this;
    }

    // Memory that stays somebody else's.
    void Attach(BYTE* bits, int width, int height, int bitsPerPixel, Kernel::BitmapOrigin::Type origin) {
        m_bits = bits;
        m_width = width;
        m_height = height;
        m_bitsPerPixel = bitsPerPixel;
        m_origin = origin;
        m_clip = {0, 0, width, height};
    }
    void CopyFrom(const Kernel::CBaseBitmap& other) { // 8, 24 or 32 bits a pixel, as the other has
        if (Create(other.Width(), other.Height(), other.GetBitsPerPixel(), 1, other.GetBitmapOrigin())) {
            this->BitBlt(0, 0, m_width, m_height, other, 0, 0);
        }
    }

private:
    static std::size_t RowBytes(int width, int bitsPerPixel) {
        return (static_cast<std::size_t>(width) * static_cast<unsigned>(bitsPerPixel) / 8 + 3) / 4 * 4;
    }

    struct Free {
        void operator()(BYTE* memory) const { std::free(memory); }
    };
    std::unique_ptr<BYTE, Free> m_memory; // empty when attached
    BYTE* m_bits = nullptr;
    int m_width = 0;
    int m_height = 0;
    int m_bitsPerPixel = 0;
    Kernel::BitmapOrigin::Type m_origin = Kernel::BitmapOrigin::TopDown;
    CRect m_clip;
};

// For work inside, and for pixels that somebody else keeps, such as those on the clipboard.
class CRasterMemoryBitmap : public PixelMemory<Kernel::CBaseBitmap> {
public:
    CRasterMemoryBitmap() = default;
    CRasterMemoryBitmap(int width, int height, int bitsPerPixel) { Create(width, height, bitsPerPixel); }
    explicit CRasterMemoryBitmap(const Kernel::CBaseBitmap& other) { CopyFrom(other); }
    CRasterMemoryBitmap* Clone() const override { return new CRasterMemoryBitmap(*this); }

    // The pixels behind a header. False for what is not plain pixels of 8, 24 or 32 bits.
    bool Attach(const BITMAPINFOHEADER& header, BYTE* bits);
};
