#include "platform/drawing/LtBitmap.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/raster/Blend.h"

namespace OrvanGDI {

IMPLEMENT_SERIAL(CLtBitmap, CBitmap, 1 | CRuntimeClass::Versionable)

DWORD CLtBitmap::ToPixel(DWORD colour) const {
    return (colour & 0xFF00FF00) | (colour & 0xFF) << 16 | (colour >> 16 & 0xFF);
}

bool CLtBitmap::SetColourDepth(int bitsPerPixel) {
    if (bitsPerPixel == GetBitsPerPixel()) {
        return true;
    }
    CLtBitmap converted;
    if (!converted.Create(Width(), Height(), bitsPerPixel)) {
        return false;
    }
    converted.BitBlt(0, 0, Width(), Height(), *this, 0, 0);
    *this = std::move(converted);
    return true;
}

void CLtBitmap::SetAlphaToValue(BYTE alpha) {
    if (GetBitsPerPixel() == 32 && GetBits()) {
        BYTE* const bits = GetBits();
        for (int i = 3; i < GetDataSize(); i += 4) {
            bits[i] = alpha;
        }
    }
}

bool CLtBitmap::Resize(int width, int height, ResampleOption::Type option) {
    if (CSize(width, height) == Size()) {
        return true;
    }
    const int depth = GetBitsPerPixel();
    CLtBitmap scaled;
    if (width <= 0 || height <= 0 || !GetBits() || !scaled.Create(width, height, 32)) {
        return false;
    }
    const CRect from(CPoint(), Size()), to(0, 0, width, height);
    BlendPicture(scaled, to, *this, from, O2DLtGeneral::FromTo(to, from), option, BlendMode::Copy);
    *this = std::move(scaled);
    return SetColourDepth(depth);
}

// Width, height, bits per pixel, order of the rows, and the rows as they lie in memory.
void CLtBitmap::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    std::int32_t width = Width(), height = Height(), depth = GetBitsPerPixel(), origin = GetBitmapOrigin();
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, width);
    OCFF::Serialize(archive, height);
    OCFF::Serialize(archive, depth);
    OCFF::Serialize(archive, origin);
    if (archive.IsStoring()) {
        archive.Write(GetBits(), static_cast<UINT>(GetDataSize()));
        return;
    }
    Destroy();
    if (width <= 0 || height <= 0) {
        return;
    }
    // Rows must be there before memory is taken for them.
    archive.CheckCount(static_cast<std::uint64_t>(height), static_cast<std::uint64_t>(width) * (depth == 8    ? 1
                                                                                                : depth == 24 ? 3
                                                                                                              : 4));
    if (!Create(width, height, depth, 1, origin ? Kernel::BitmapOrigin::BottomUp : Kernel::BitmapOrigin::TopDown)) {
        archive.Fail(CArchiveException::badIndex);
    }
    archive.ReadAll(GetBits(), static_cast<UINT>(GetDataSize()));
}

} // namespace OrvanGDI
