#include "platform/raster/LayerPaints.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/raster/Sampler.h"

#include <array>
#include <cmath>
#include <zlib.h>

namespace {

constexpr std::size_t PixelCount = std::size_t{LayerMirror::Size} * LayerMirror::Size;
constexpr DWORD Opaque = 0xFF000000;

} // namespace

// --- LayerGradient -------------------------------------------------------------------------------------------------
void LayerGradient::Draw(Kernel::CBaseBitmap& picture, const CRect& area) const {
    std::array<DWORD, 1024> pixels;
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        const double position = static_cast<double>(i) / (pixels.size() - 1);
        const DWORD colour = colours.GetQuadValueDword(position);
        pixels[i] = RGB(GetBValue(colour), GetGValue(colour), GetRValue(colour)) |
                    (opacities.GetQuadValueDword(position) & 0xFF) << 24;
    }
    const double wayX = std::cos(angle) * area.Width(), wayY = std::sin(angle) * area.Height();
    const double length = std::max(std::abs(wayX) + std::abs(wayY), 1e-9), last = pixels.size() - 1;
    for (int y = 0; y < picture.Height(); ++y) {
        auto* const row = reinterpret_cast<DWORD*>(picture.GetBits(CPoint(0, y)));
        const double down = GetPlace(y, area.top, area.bottom) * wayY;
        for (int x = 0; x < picture.Width(); ++x) {
            const double position = (down + GetPlace(x, area.left, area.right) * wayX) / length;
            row[x] = pixels[static_cast<std::size_t>(std::clamp((position + 1) / 2, 0.0, 1.0) * last + 0.5)];
        }
    }
}

bool LayerGradient::operator==(const LayerGradient& other) const {
    return isOn == other.isOn && colours.GetStops() == other.colours.GetStops() &&
           opacities.GetStops() == other.opacities.GetStops() && angle == other.angle;
}

void LayerGradient::Serialize(CArchive& archive) {
    OCFF::Serialize(archive, isOn);
    colours.Serialize(archive);
    opacities.Serialize(archive);
    OCFF::Serialize(archive, angle);
}

// --- LayerMirror ---------------------------------------------------------------------------------------------------
LayerMirror::LayerMirror(const Kernel::CBaseBitmap& picture) {
    const PixelView all = picture.GetPixels();
    if (all.Bounds().IsRectEmpty()) {
        return;
    }
    constexpr int Spare = 16; // which the sampler may write to
    std::vector<DWORD> pixels(PixelCount + Spare);
    const CRect square(0, 0, Size, Size);
    PictureSampler(all, O2DLtScale(all.width / double{Size}, all.height / double{Size}), square, ResampleOption::Linear)
        .GetPixels(square, pixels.data());
    pixels.resize(PixelCount);
    for (DWORD& pixel : pixels) {
        pixel |= Opaque;
    }
    m_pixels = std::make_shared<const std::vector<DWORD>>(std::move(pixels));
}

PixelView LayerMirror::GetPixels() const {
    return m_pixels ? PixelView{reinterpret_cast<const BYTE*>(m_pixels->data()), Size, Size, Size * 4} : PixelView();
}

bool LayerMirror::operator==(const LayerMirror& other) const {
    return m_pixels == other.m_pixels || (m_pixels && other.m_pixels && *m_pixels == *other.m_pixels);
}

// Its packed length, 0 for none, and the packed pixels.
void LayerMirror::Serialize(CArchive& archive) {
    constexpr uLong Bytes = PixelCount * sizeof(DWORD);
    std::vector<BYTE> packed;
    if (archive.IsStoring()) {
        uLongf length = m_pixels ? compressBound(Bytes) : 0;
        packed.resize(length);
        if (m_pixels && compress(packed.data(), &length, GetPixels().bits, Bytes) != Z_OK) {
            AfxThrowMemoryException();
        }
        archive << static_cast<std::uint32_t>(length);
        archive.Write(packed.data(), static_cast<UINT>(length));
        return;
    }
    m_pixels = nullptr;
    std::uint32_t length = 0;
    archive >> length;
    archive.CheckCount(length, 1);
    if (length == 0) {
        return;
    }
    packed.resize(length);
    std::vector<DWORD> pixels(PixelCount);
    uLongf unpacked = Bytes;
    if (archive.Read(packed.data(), length) != length ||
        uncompress(reinterpret_cast<BYTE*>(pixels.data()), &unpacked, packed.data(), length) != Z_OK ||
        unpacked != Bytes) {
        archive.Fail(CArchiveException::genericException);
    }
    m_pixels = std::make_shared<const std::vector<DWORD>>(std::move(pixels));
}
