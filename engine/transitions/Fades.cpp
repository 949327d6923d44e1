#include "engine/transitions/Cards.h"
#include "engine/transitions/Transitions.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/Sampler.h"

namespace OrvanAV::Compositors {

namespace {

using Sheet = Kernel::CPtr<CBitmap>; // null without memory

Sheet MakeSheet(const CSize& size, PixelFormat format) {
    Sheet sheet;
    CBitmapAllocator().CreateBitmap(sheet, size.cx, size.cy, format, false, 1);
    return sheet;
}

// The blur is made in a smaller picture, which is faster, and whose pixels are square.
Image Blurred(const Stage& stage, const Image& image, double sigma) {
    constexpr double Enough = 2;    // the sigma at which enlarging it again does not show
    constexpr double Scaling = 0.5; // the sigma that shrinking and enlarging add
    const double pixel = std::max(sigma / Enough, stage.GetPixelSize());
    const CRect all(0, 0, std::max(RoundToInt(stage.bounds.Width() / pixel), 1),
                    std::max(RoundToInt(stage.bounds.Height() / pixel), 1));
    const bool shrinks = all.Size() != stage.frame.Size();
    CConvolver blur;
    const Sheet whole = MakeSheet(stage.frame.Size(), PixelFormat::Bgra32);
    if (!blur.SetGaussian(std::sqrt(std::max(std::pow(sigma / pixel, 2) - shrinks * Scaling * Scaling, 0.0))) ||
        !whole) {
        return image;
    }
    if (Paint(image, whole->GetSurface(), stage.frame.TopLeft())) {
        whole->SetPixelFormat(PixelFormat::Bgr32);
    }
    const Sheet small = shrinks ? MakeSheet(all.Size(), whole->GetPixelFormat()) : whole;
    if (small && shrinks) {
        const PixelView from = whole->GetPixels();
        PictureSampler(from, O2DLtGeneral::FromTo(all, from.Bounds()), all, ResampleOption::Linear)
            .GetPixels(all, reinterpret_cast<DWORD*>(small->GetBits()));
    }
    if (!small || !blur.Convolve(*small, *small, all)) {
        return image;
    }
    const CRect part = all + stage.frame.TopLeft();
    const O2DLtGeneral enlarge =
        stage.ToPixels() + O2DLtGeneral::FromTo(part, stage.frame) + stage.ToPixels().GetInverse();
    const Image enlarged = Laid(stage, Flat(0), {{.picture{small->GetPixels(), part}, .pose = enlarge, .part = part}});
    return [enlarged, small](const Run& run, DWORD* pixels) { enlarged(run, pixels); }; // keeps its pixels
}

} // namespace

Image CBlurFadeParams::Draw(const Stage& stage) const {
    // Blurring the mixture is the same as mixing the blurred.
    return Blurred(stage, Faded(stage.a, stage.b, stage.progress), GetSigma() * (1 - std::abs(2 * stage.progress - 1)));
}

Image CColourFadeParams::Draw(const Stage& stage) const {
    const double opacity = (GetColour() >> 24) / 255.0;
    // The less the colour hides, the longer the pictures take to change behind it.
    const Image behind = Faded(stage.a, stage.b, stage.GetMiddleProgress(1 - opacity));
    return Faded(behind, Flat(GetColour() | 0xFF000000), opacity * (1 - std::abs(2 * stage.progress - 1)));
}

} // namespace OrvanAV::Compositors
