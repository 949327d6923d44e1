// Gaussian blur, unsharp mask, diffuse glow, motion blur.

#include "engine/effects/filters/FilterOp.h"
#include "engine/effects/filters/FilterParams.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/PixelRows.h"

namespace OrvanAV::Effects {

static CRect GrownByBlur(CRect rect, double blur) {
    const int radius = rect.IsRectEmpty() ? 0 : CConvolver::GetGaussianRadius(blur);
    rect.InflateRect(radius, radius);
    return rect;
}

// --- Gaussian blur -------------------------------------------------------------------------------------------------
static bool IsOpaque(const PixelView& pixels) {
    for (int y = 0; y < pixels.height && pixels.hasAlpha; ++y) {
        if (!PixelLoops::AreOpaque(reinterpret_cast<const DWORD*>(pixels.At(0, y)), pixels.width)) {
            return false;
        }
    }
    return true;
}

class CGaussianBlurOp : public TFilterOp<CGaussianBlurParams> {
    bool IsInPlace() const override { return false; }

    CmdResult ExecuteOutOfPlace(OUTOFPLACESTRUCT& work) override {
        const CRect picture = work.frameRect;
        const PlacedPixels input = ToRead(*work.input, work.inputBitmapRect);
        const PixelView pixels = input.Part(picture);
        // Around the picture its outermost pixels go on, but not those of a scaled picture: they are half transparent.
        CRect world = picture;
        if (pixels.hasAlpha && pixels.width > 2 && pixels.height > 2) {
            world.DeflateRect(1, 1);
        }
        // Where the picture reaches this, it either fits the frame, as few clips do to the pixel, or was cut for us.
        CRect border = m_params.GetScaledProjectRect();
        border.DeflateRect(border.Width() / 100 + 1, border.Height() / 100 + 1);
        const CRect needed = m_params.GetRequiredRect(work.requestedRect);
        border = {std::max(border.left, needed.left), std::max(border.top, needed.top),
                  std::min(border.right, needed.right), std::min(border.bottom, needed.bottom)};
        const bool spans = (picture.left <= border.left && picture.right >= border.right) ||
                           (picture.top <= border.top && picture.bottom >= border.bottom);
        const bool keepsEdges = spans && IsOpaque(input.Part(world));

        CRect made = picture;
        for (const auto& [side, outwards] : {std::pair{&CRect::left, -1}, std::pair{&CRect::top, -1},
                                             std::pair{&CRect::right, 1}, std::pair{&CRect::bottom, 1}}) {
            if (!keepsEdges && (border.*side - picture.*side) * outwards > 0) {
                world.*side = picture.*side + outwards;
                made.*side = m_params.GetAffectedRect(picture).*side;
            }
        }
        const bool fadesOut = made != picture;

        work.requestedRect &= made;
        if (fadesOut && !GiveFourBytes(work.output)) {
            return CmdFailed;
        }
        if (work.output->GetBytesPerPixel() == 4) {
            work.output->SetPixelFormat(fadesOut || pixels.hasAlpha ? PixelFormat::Bgra32 : PixelFormat::Bgr32);
        }
        BlurPicture(ToWrite(*work.output, work.outputBitmapRect).Part(work.requestedRect), pixels,
                    (work.requestedRect - picture.TopLeft()).TopLeft(),
                    {m_params.GetBlur(), world - picture.TopLeft()});
        return CmdDone;
    }
};
ENTER_FILTER(CGaussianBlurParams, CGaussianBlurOp)

bool CGaussianBlurParams::IsIdentity() const {
    return CConvolver::GetGaussianRadius(GetBlur()) <= 1;
}
CRect CGaussianBlurParams::GetRequiredRect(const CRect& output) const {
    return GrownByBlur(output, GetBlur());
}

// --- Unsharp mask --------------------------------------------------------------------------------------------------
// The amount is in 1024ths.
PIXEL_LOOP static void Sharpen(DWORD* pixels, const DWORD* blurred, int amount, int threshold, int count) {
    ForPixels(count, [=](int i) {
        const DWORD pixel = pixels[i], soft = blurred[i];
        pixels[i] = WithColours(pixel, [=](int shift) {
            const int change = (ByteAt(pixel, shift) - ByteAt(soft, shift)) * amount >> 10;
            return ToByte(ByteAt(pixel, shift) + change - Limit(change, -threshold, threshold));
        });
    });
}

class CUnsharpMaskOp : public TFilterOp<CUnsharpMaskParams> {
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CRect area = work.requestedRect &= work.frameRect;
        const Kernel::CPtr<CBitmap> bitmap = MakeBitmapBeside(*work.bitmap, area.Size(), PixelFormat::Bgra32);
        if (!bitmap || !GiveFourBytes(work.bitmap)) {
            return CmdFailed;
        }
        const PlacedPixels picture = ToWrite(*work.bitmap, work.bitmapRect), blurred = ToWrite(*bitmap, area);
        const PixelView sharp = picture.Part(work.frameRect);
        BlurPicture(blurred.pixels, sharp, (area - work.frameRect.TopLeft()).TopLeft(),
                    {m_params.GetBlur(), sharp.Bounds()});
        const int amount = RoundWithin(m_params.GetAmount() * 1024, 1 << 20);
        const int threshold = std::max(RoundWithin(m_params.GetThreshold() * 255, 1 << 20), 0);
        ForRows(m_threadCount, area.Height(), [&](int row) {
            const int y = area.top + row;
            Sharpen(picture.At(area.left, y), blurred.At(area.left, y), amount, threshold, area.Width());
        });
        return CmdDone;
    }
};
ENTER_FILTER(CUnsharpMaskParams, CUnsharpMaskOp)

// --- Diffuse glow --------------------------------------------------------------------------------------------------
namespace {

PIXEL_LOOP void TakeLuminance(BYTE* to, const DWORD* pixels, DWORD missingAlpha, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<BYTE>(Luminance(WithoutHiddenColours(pixels[i] | missingAlpha)));
    }
}

struct Glow {
    DWORD pixel;
    int threshold;
    int intensity; // in 1024ths
    DWORD opacity;
    DWORD missingAlpha;
};

PIXEL_LOOP void AddGlow(DWORD* pixels, const BYTE* luminance, const Glow glow, int count) {
    ForPixels(count, [=](int i) {
        const DWORD pixel = pixels[i];
        const DWORD strength =
            Div255(ToByte(((luminance[i] - glow.threshold) * glow.intensity + 512) >> 10) * glow.opacity);
        const bool replaces = ((pixel | glow.missingAlpha) >> 24 == 0) & (strength > 0); // what had no colour
        const DWORD part = replaces ? 255 : strength;
        pixels[i] = WithColours(pixel, [=](int shift) {
            return Div255((glow.pixel >> shift & 255) * part + (pixel >> shift & 255) * (255 - part));
        });
    });
}

} // namespace

class CDiffuseGlowOp : public TFilterOp<CDiffuseGlowParams> {
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CRect area = work.requestedRect &= work.frameRect;
        const CRect around = m_params.GetRequiredRect(area) & work.frameRect;
        const Kernel::CPtr<CBitmap> sharp = MakeBitmapBeside(*work.bitmap, around.Size(), PixelFormat::Grey8);
        const Kernel::CPtr<CBitmap> soft = MakeBitmapBeside(*work.bitmap, area.Size(), PixelFormat::Grey8);
        if (!sharp || !soft || !GiveFourBytes(work.bitmap)) {
            return CmdFailed;
        }
        const PlacedPixels picture = ToWrite(*work.bitmap, work.bitmapRect);
        const PixelSurface luminance = sharp->GetSurface(), spread = soft->GetSurface();
        ForRows(m_threadCount, around.Height(), [&](int row) {
            TakeLuminance(luminance.At(0, row), picture.At(around.left, around.top + row), picture.GetMissingAlpha(),
                          around.Width());
        });
        BlurPicture(spread, luminance, (area - around.TopLeft()).TopLeft(), {m_params.GetBlur(), luminance.Bounds()});
        const COLORREF colour = m_params.GetColour();
        const Glow glow{MakePixel(GetBValue(colour), GetGValue(colour), GetRValue(colour), 0), m_params.GetThreshold(),
                        RoundWithin(m_params.GetIntensity() * 1024, 1 << 20),
                        static_cast<DWORD>(RoundHalfUp(m_params.GetOpacity() * 255)), picture.GetMissingAlpha()};
        ForRows(m_threadCount, area.Height(), [&](int row) {
            AddGlow(picture.At(area.left, area.top + row), spread.At(0, row), glow, area.Width());
        });
        return CmdDone;
    }
};
ENTER_FILTER(CDiffuseGlowParams, CDiffuseGlowOp)

CEffectParams* CDiffuseGlowParams::Mix(double weight) const {
    auto* const weaker = new CDiffuseGlowParams(*this);
    weaker->SetOpacity(GetOpacity() * weight);
    return weaker;
}
CRect CDiffuseGlowParams::GetRequiredRect(const CRect& output) const {
    return GrownByBlur(output, GetBlur());
}

// --- Motion blur ---------------------------------------------------------------------------------------------------
ENTER_EFFECT(CMotionBlurParams)

CMotionBlurParams* CMotionBlurParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CMotionBlurParams*>(other);
    if (!to) {
        return nullptr;
    }
    auto* const between = new CMotionBlurParams;
    between->SetFrames(RoundWithin(std::trunc(TweenNumber(GetFrames(), to->GetFrames(), progress)), 1000));
    return between;
}

void CMotionBlurParams::GetRequiredFrames(std::vector<CTPos>& offsets, std::vector<double>& weights) const {
    const int count = GetFrames();
    for (int age = 0; age < count; ++age) {
        offsets.emplace_back(-age);
        weights.push_back(2.0 * (count - age) / (count * (count + 1)));
    }
}

} // namespace OrvanAV::Effects
