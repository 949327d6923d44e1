#include "engine/transitions/Cards.h"
#include "engine/transitions/Transitions.h"
#include "platform/raster/Convolver.h"
#include "platform/raster/Sampler.h"

namespace OrvanAV::Compositors {

namespace {

// Pixels for the time of one frame.
class Sheet {
public:
    explicit Sheet(const CSize& size) {
        CBitmapAllocator().CreateBitmap(m_bitmap, size.cx, size.cy, PixelFormat::Bgra32, false, 1);
    }
    explicit operator bool() const { return m_bitmap.Get(); } // false without memory

    void Fill(const Image& image, const CPoint& origin) const {
        if (Paint(image, m_bitmap->GetSurface(), origin)) {
            m_bitmap->SetPixelFormat(PixelFormat::Bgr32);
        }
    }
    void Fill(const PictureSampler& sampler) const {
        sampler.GetPixels(GetBounds(), reinterpret_cast<DWORD*>(m_bitmap->GetBits()));
    }
    PixelView GetPixels() const { return m_bitmap->GetPixels(); }
    CRect GetBounds() const { return {CPoint(), m_bitmap->Size()}; }

private:
    Kernel::CPtr<CBitmap> m_bitmap;
};

// The blur is made in a smaller picture, which is faster, and whose pixels are square.
Image Blurred(const Stage& stage, const Image& image, double sigma) {
    constexpr double Enough = 2;   // the sigma at which enlarging it again does not show
    constexpr double Scaling = 0.5; // the sigma that shrinking and enlarging add
    const double pixel = std::max(sigma / Enough, stage.GetPixelSize());
    const CSize size(std::max(RoundToInt(stage.bounds.Width() / pixel), 1),
                     std::max(RoundToInt(stage.bounds.Height() / pixel), 1));
    const Sheet whole(stage.frame.Size()), small(size), blurred(size);
    if (sigma < pixel / 4 || !whole || !small || !blurred) {
        return image;
    }
    whole.Fill(image, stage.frame.TopLeft());
    const bool shrinks = size != stage.frame.Size();
    const CRect all = small.GetBounds();
    if (shrinks) {
        small.Fill({whole.GetPixels(), O2DLtGeneral::FromTo(all, whole.GetBounds()), all, ResampleOption::Linear});
    }
    const double left = std::sqrt(std::max(std::pow(sigma / pixel, 2) - (shrinks ? Scaling * Scaling : 0), 0.06));
    blurred.Fill({(shrinks ? small : whole).GetPixels(), O2DLtTranslate(), all, left, false});

    const CRect part = all + stage.frame.TopLeft();
    const O2DLtGeneral enlarge = stage.ToPixels() + O2DLtGeneral::FromTo(part, stage.frame) + stage.ToPixels().GetInverse();
    const Image enlarged = Laid(stage, Flat(0), {{.picture{blurred.GetPixels(), part}, .pose = enlarge, .part = part}});
    return [enlarged, blurred](const Run& run, DWORD* pixels) { enlarged(run, pixels); }; // keeps its pixels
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
