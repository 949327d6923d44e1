#include "engine/effects/colour/ChromaKey.h"

#include "engine/effects/RowOps.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/PixelRows.h"

namespace OrvanAV::Effects {

namespace {

ENTER_EFFECT(CChromaKeyParams)

struct Key {
    int blue, green, red;
    int low, high; // distances
    bool invert, drainBlue, drainGreen;
};

// A matte says how much of each pixel stays.
PIXEL_LOOP void MakeMatte(BYTE* matte, const DWORD* pixels, int count, const Key key) {
    const float ramp = Larger(key.high - key.low, 1);
    const int flip = key.invert ? 255 : 0;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i];
        const int distance = Larger(std::abs(Blue(pixel) - key.blue),
                                    Larger(std::abs(Green(pixel) - key.green), std::abs(Red(pixel) - key.red)));
        matte[i] = static_cast<BYTE>(Limit(int((distance - key.low) * 255 / ramp + 0.5f), 0, 255) ^ flip);
    }
}

// What half stays is half the screen's colour, as on hair and at blurred edges. That part is taken out, or it would be
// a seam before the new background. What only the feather has made transparent has no screen in it.
PIXEL_LOOP void ApplyMatte(DWORD* pixels, const BYTE* matte, const BYTE* sharp, int count, const Key key) {
    const int spareBlue = key.drainBlue ? 0 : 255, spareGreen = key.drainGreen ? 0 : 255;
#pragma omp simd simdlen(32)
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i];
        const float gain = 255.f / Larger<int>(Larger(matte[i], sharp[i]), 1);
        const auto unmix = [gain](int seen, int screen) {
            return Limit(int(screen + 0.5f + (seen - screen) * gain), 0, 255);
        };
        const int blue = unmix(Blue(pixel), key.blue), green = unmix(Green(pixel), key.green);
        const int red = unmix(Red(pixel), key.red);
        const DWORD alpha = Div255(matte[i] * Alpha(pixel));
        const DWORD kept = MakePixel(Smaller(blue, green | spareBlue), Smaller(green, red | spareGreen), red, alpha);
        pixels[i] = alpha ? kept : 0;
    }
}

PIXEL_LOOP void ShowMatte(DWORD* pixels, const BYTE* matte, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = Div255(matte[i] * Alpha(pixels[i])) * 0x010101 | 0xFF000000;
    }
}

class CChromaKeyOp : public CEffectOp {
public:
    CChromaKeyOp() { Set({}); }
    void Set(const CChromaKeyParams& params) {
        const int blue = GetBValue(params.GetSeed()), green = GetGValue(params.GetSeed());
        const int red = GetRValue(params.GetSeed());
        m_key = {.blue = blue,
                 .green = green,
                 .red = red,
                 .low = static_cast<int>(RoundHalfUp(params.GetLow() * 255)),
                 .high = static_cast<int>(RoundHalfUp(params.GetHigh() * 255)),
                 .invert = params.IsInvert(),
                 .drainBlue = params.IsDrainSeed() && blue > green && blue > red,
                 .drainGreen = params.IsDrainSeed() && green > blue && green > red};
        m_feather = params.GetFeather();
        m_showMatte = params.IsMask();
    }

private:
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const int reach = CConvolver::GetGaussianRadius(m_feather);
        CRect read = work.requestedRect &= work.frameRect;
        if (read.IsRectEmpty()) {
            return CmdDone;
        }
        read.InflateRect(reach, reach);
        read &= work.frameRect;

        CBitmap matte(work.bitmap->GetAlloc());
        if (!AddAlpha(work, m_threadCount) ||
            !matte.CreateEx(read.Width(), read.Height(), PixelFormat::Grey8, false, true)) {
            return CmdFailed;
        }
        const PixelSurface picture = work.bitmap->GetSurface().Part(read - work.bitmapRect.TopLeft());
        const PixelSurface shares = matte.GetSurface();
        const auto pixelsAt = [&](int x, int y) { return reinterpret_cast<DWORD*>(picture.At(x, y)); };
        ForRows(m_threadCount, picture.height,
                [&](int y) { MakeMatte(shares.At(0, y), pixelsAt(0, y), picture.width, m_key); });

        const CRect written = work.requestedRect - read.TopLeft();
        CConvolver blur;
        blur.m_channels = CConvolver::Single;
        CBitmap soft(work.bitmap->GetAlloc());
        const bool isFeathered = blur.SetGaussian(m_feather) && blur.Convolve(soft, matte, written);
        const PixelView sharp = shares.Part(written), used = isFeathered ? soft.GetPixels() : sharp;
        ForRows(m_threadCount, used.height, [&](int y) {
            DWORD* const pixels = pixelsAt(written.left, written.top + y);
            if (m_showMatte) {
                ShowMatte(pixels, used.At(0, y), used.width);
            } else {
                ApplyMatte(pixels, used.At(0, y), sharp.At(0, y), used.width, m_key);
            }
        });
        return CmdDone;
    }

    Key m_key;
    double m_feather;
    bool m_showMatte;
};

} // namespace

CParamsTarget* CChromaKeyParams::CreateTarget() const {
    return new CChromaKeyOp;
}
bool CChromaKeyParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CChromaKeyOp>(target, *this);
}

CRect CChromaKeyParams::GetRequiredRect(const CRect& output) const {
    const int reach = output.IsRectEmpty() ? 0 : CConvolver::GetGaussianRadius(GetFeather());
    CRect required = output;
    required.InflateRect(reach, reach);
    return required;
}

void CChromaKeyParams::Serialize(CArchive& archive) {
    std::int32_t schema = 14;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    m_distances.Serialize(archive);
    m_Feather.Serialize(archive);
    m_seed.Serialize(archive);
    m_Mask.Serialize(archive);
    if (schema == 10 || schema == 11) {
        BYTE unused[sizeof(double) + 1];
        archive.ReadAll(unused, schema == 10 ? sizeof(std::int32_t) : sizeof unused);
    }
    if (schema >= 13) {
        m_DrainSeed.Serialize(archive);
    }
    if (schema >= 14) {
        m_Invert.Serialize(archive);
    }
}

} // namespace OrvanAV::Effects
