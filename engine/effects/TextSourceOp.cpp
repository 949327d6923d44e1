// Draws titles. Those that are not animated are kept as pictures, so that one which only moves is merely copied.

#include "engine/effects/TextParams.h"
#include "engine/text/TextRenderer.h"
#include "platform/kernel/ExpiryCache.h"

namespace OrvanAV::Sources {

namespace {

constexpr double PlacesInAPixel = 4; // across and down; no eye sees the steps between them
constexpr DWORD KeptBytes = 96 << 20;
constexpr DWORD MostKeptBytesOfOne = KeptBytes / 6; // long credits are drawn as far as they show

// The state of the text, how it is turned and scaled, where within a pixel it begins, and the quality.
using PictureKey = std::tuple<std::uint64_t, std::array<double, 6>, ResampleOption::Type>;
using Pictures = Kernel::CExpiryCache<Kernel::CPtr<const CBitmap>, PictureKey>;

Pictures& GetPictures() {
    static auto& pictures = *new Pictures(KeptBytes, 256); // its bitmaps must not end after their allocator
    return pictures;
}

} // namespace

O2DLtPlanar CTextSourceOp::GetPlacement() const {
    O2DLtPlanar placement = m_textTransform + m_sourceTransform + m_accepted;
    placement.Normalize();
    if (!placement.IsAffine()) {
        return placement;
    }
    Kernel::CMatrix m = placement.GetMatrix();
    m.M13 = std::round(m.M13 * PlacesInAPixel) / PlacesInAPixel;
    m.M23 = std::round(m.M23 * PlacesInAPixel) / PlacesInAPixel;
    return m;
}

CRect CTextSourceOp::GetDrawnRect() const {
    CBBoxContext context(true);
    Draw(context, GetPlacement());
    return context.GetBBox();
}

void CTextSourceOp::Draw(CGDIContext& context, const O2DLtPlanar& placement) const {
    context.SetUPI(m_column->GetDpi());
    if (m_animator) {
        const CRect frame = (m_textTransform + m_sourceTransform).GetInverse().ApplyToMaxRect(m_frameRect);
        m_animator->CreateRenderer(context, frame, m_column->GetTextBox(), placement)
            ->RenderColumn(*m_column->GetColumn());
    } else {
        CTextRenderer(context, placement).RenderColumn(*m_column->GetColumn());
    }
}

void CTextSourceOp::Draw(CBitmap& bitmap, const O2DLtPlanar& placement, CBitmapAllocator* allocator) const {
    CGDIContext context(allocator);
    context.SetDevice(&bitmap);
    context.SetResampling(m_resampling);
    context.PushDrawQuality(OrvanGDI::BestQuality);
    context.PushCurveAccuracy(0.25);
    Draw(context, placement);
}

bool CTextSourceOp::DrawKept(const SourceRenderTarget& target) const {
    const O2DLtPlanar placement = GetPlacement();
    if (m_animator || !placement.IsAffine()) {
        return false;
    }
    const CRect whole = GetDrawnRect();
    const double bytes = 4.0 * whole.Width() * whole.Height();
    if (whole.IsRectEmpty() || bytes > MostKeptBytesOfOne) {
        return false;
    }
    const O2DLtPlanar toPicture = placement + O2DLtTranslate(-whole.left, -whole.top);
    const Kernel::CMatrix m = toPicture.GetMatrix();
    const PictureKey key{m_column->GetStory()->GetRevision(), {m.M11, m.M12, m.M13, m.M21, m.M22, m.M23}, m_resampling};
    Kernel::CPtr<const CBitmap> picture;
    if (!GetPictures().Find(key, picture)) {
        Kernel::CPtr<CBitmap> drawn;
        if (!CBitmapAllocator().CreateBitmap(drawn, whole.Width(), whole.Height(), PixelFormat::Bgra32, true, 1)) {
            return false;
        }
        Draw(*drawn, toPicture, target.allocator);
        picture = drawn;
        GetPictures().Insert(key, picture, static_cast<DWORD>(bytes));
    }
    const CRect place = whole - target.bitmapRect.TopLeft();
    target.bitmap->BitBlt(place.left, place.top, place.Width(), place.Height(), *picture, 0, 0);
    return true;
}

CmdResult CTextSourceOp::RenderSource(SourceRenderTarget& target) {
    if (m_column && !target.rect.IsRectEmpty() && !DrawKept(target)) {
        Draw(*target.bitmap, GetPlacement() + O2DLtTranslate(-target.bitmapRect.left, -target.bitmapRect.top),
             target.allocator);
    }
    return CmdDone;
}

} // namespace OrvanAV::Sources
