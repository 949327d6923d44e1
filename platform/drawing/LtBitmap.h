#pragma once

#include "platform/drawing/Bitmap.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanGDI {

// The bitmap of pictures that are loaded, drawn and kept: rows from the top down, those of 32 bits without a gap.
class CLtBitmap : public PixelMemory<CBitmap> {
    DECLARE_SERIAL(CLtBitmap)
public:
    CLtBitmap() = default;
    CLtBitmap(int width, int height, int bitsPerPixel, int colourOrder = 1,
              Kernel::BitmapOrigin::Type origin = Kernel::BitmapOrigin::TopDown) {
        Create(width, height, bitsPerPixel, colourOrder, origin);
    }
    explicit CLtBitmap(const Kernel::CBaseBitmap& other) { CopyFrom(other); }
    CLtBitmap* Clone() const override { return new CLtBitmap(*this); }

    int GetDataSize() const { return GetBytesPerScanline() * Height(); }
    bool SetColourDepth(int bitsPerPixel); // converts; false when there is no memory
    void SetAlphaToValue(BYTE alpha);
    bool Resize(int width, int height, ResampleOption::Type option = ResampleOption::CubicSinc); // scales the picture

    void Serialize(CArchive& archive) override;

protected:
    DWORD ToPixel(DWORD colour) const override; // colours have red in the low byte here
};

} // namespace OrvanGDI
