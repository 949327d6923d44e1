#include "engine/effects/filters/FilterOp.h"
#include "engine/effects/filters/FilterParams.h"
#include "platform/raster/Blend.h"

#include <array>
#include <numbers>

namespace OrvanAV::Effects {

namespace {

class Relief {
public:
    explicit Relief(double contrast) {
        for (int difference = -255; difference <= 255; ++difference) {
            m_shades[static_cast<std::size_t>(difference + 255)] =
                static_cast<BYTE>(ToByte(RoundWithin(difference * contrast / 100, 255) + 128));
        }
    }

    // Between the neighbours away from the light and towards it.
    DWORD Shade(DWORD away, DWORD towards, DWORD withAlpha) const {
        return WithColours(withAlpha, [&](int shift) {
            return DWORD{m_shades[static_cast<std::size_t>(ByteAt(towards, shift) - ByteAt(away, shift) + 255)]};
        });
    }
    DWORD Shade(DWORD away, DWORD towards) const {
        return Shade(away, towards, ((away >> 24) + (towards >> 24)) << 23);
    }

private:
    std::array<BYTE, 511> m_shades;
};

} // namespace

class CEmbossOp : public TFilterOp<CEmbossParams> {
    static constexpr DWORD Grey = 0x808080;

    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CRect area = work.requestedRect &= work.frameRect;
        const int kept = std::max(RoundWithin(m_params.GetBlendSource() * 255 / 100, 255), 0);
        if (kept == 255) {
            return CmdDone;
        }
        const Kernel::CPtr<CBitmap> relief =
            GiveFourBytes(work.bitmap) ? MakeBitmapBeside(*work.bitmap, area.Size(), work.bitmap->GetPixelFormat())
                                       : nullptr;
        if (!relief) {
            return CmdFailed;
        }
        if (IsDrawnWithAlpha(work.bitmap->GetPixelFormat())) {
            HideColours(ToWrite(*work.bitmap, work.bitmapRect), work.bitmapRect & work.frameRect);
        }
        Draw(ToWrite(*relief, area), area, ToRead(*work.bitmap, work.bitmapRect), work.frameRect);
        if (kept == 0) {
            work.bitmap = relief;
            work.bitmapRect = area;
        } else {
            const CRect inBitmap = area - work.bitmapRect.TopLeft();
            BlendPicture(*work.bitmap, inBitmap, *relief, CRect(CPoint(), area.Size()),
                         O2DLtTranslate(-inBitmap.left, -inBitmap.top), ResampleOption::Nearest, BlendMode::Normal,
                         255 - kept);
        }
        return CmdDone;
    }

    // The colours of what can't be seen would show in the relief around it.
    void HideColours(const PlacedPixels<BYTE>& pixels, const CRect& area) const {
        ForRows(m_threadCount, area.Height(), [&](int row) {
            DWORD* const first = pixels.At(area.left, area.top + row);
            std::replace_if(
                first, first + area.Width(), [](DWORD pixel) { return pixel >> 24 == 0; }, Grey);
        });
    }

    void Draw(const PlacedPixels<BYTE>& to, const CRect& area, const PlacedPixels<const BYTE>& from,
              const CRect& picture) const {
        const Relief relief(m_params.GetContrast());
        const CPoint offset = m_params.GetOffset();
        const CRect inner = (picture + offset) & (picture - offset); // has both neighbours
        const auto shadeAtEdge = [&](const CPoint& at) {             // beside the picture it is grey
            const auto read = [&](const CPoint& point) { return *from.At(point.x, point.y); };
            const CPoint away = at + -offset, towards = at + offset;
            return picture.PtInRect(away)      ? relief.Shade(read(away), Grey, read(away))
                   : picture.PtInRect(towards) ? relief.Shade(Grey, read(towards), read(towards))
                                               : relief.Shade(Grey, Grey, read(at));
        };
        ForRows(m_threadCount, area.Height(), [&](int row) {
            const int y = area.top + row;
            const CRect middle = CRect(area.left, y, area.right, y + 1) & inner;
            for (int x = area.left; x < area.right;) {
                DWORD* const pixels = to.At(x, y);
                if (!middle.PtInRect({x, y})) {
                    *pixels = shadeAtEdge({x++, y});
                    continue;
                }
                const DWORD* const away = from.At(x - offset.x, y - offset.y);
                std::transform(away, away + middle.Width(), from.At(x + offset.x, y + offset.y), pixels,
                               [&](DWORD a, DWORD b) { return relief.Shade(a, b); });
                x = middle.right;
            }
        });
    }
};
ENTER_FILTER(CEmbossParams, CEmbossOp)

CPoint CEmbossParams::GetOffset() const {
    const double angle = GetAngle() * std::numbers::pi / 180;
    return {RoundWithin(std::cos(angle) * GetDepth() / 2, 10000),
            -RoundWithin(std::sin(angle) * GetDepth() / 2, 10000)};
}

CRect CEmbossParams::GetRequiredRect(const CRect& output) const {
    CRect needed = output;
    needed.InflateRect(std::abs(GetOffset().x), std::abs(GetOffset().y));
    return needed;
}

// For a film that is made in another size. However small, the neighbours stay apart, or all would be grey.
bool CEmbossParams::Scale(double factor) {
    SetDepth(std::max(GetDepth() * factor, std::min(GetDepth(), 1.5)));
    return true;
}

} // namespace OrvanAV::Effects
