#include "engine/transitions/Cards.h"

#include "engine/transitions/Fields.h"
#include "platform/geometry/Polygon.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/Sampler.h"

#include <list>

namespace OrvanAV::Compositors {

namespace {

// Opposite sides count together, so that what is thinner than a pixel becomes faint.
PIXEL_LOOP void Cover(BYTE* shares, int count, Slope left, Slope right, Slope top, Slope bottom, float full) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const float across = Saturate(Saturate(left(i) + 0.5f) + Saturate(right(i) + 0.5f) - 1);
        const float down = Saturate(Saturate(top(i) + 0.5f) + Saturate(bottom(i) + 0.5f) - 1);
        shares[i] = static_cast<BYTE>(static_cast<int>(across * down * full + 0.5f));
    }
}

PIXEL_LOOP void Light(DWORD* pixels, int count, float brightness, float sheen, Slope streak) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const float near = Saturate(1 - streak(i) * streak(i));
        pixels[i] = (pixels[i] & 0xFF000000) | Lit(pixels[i], brightness, sheen * near * near);
    }
}

// The pixels that a transform leads into a rectangle.
class Outline {
public:
    Outline(const Kernel::CMatrix& m, const O2DDblRect& rect) {
        const auto side = [&](double perX, double perY, double atOrigin, double border, double inwards) {
            const double x = perX - border * m.M31, y = perY - border * m.M32;
            const double toPixels = inwards / std::max(std::hypot(x, y), 1e-12);
            return HalfPlane{x * toPixels, y * toPixels, (atOrigin - border * m.M33) * toPixels};
        };
        m_sides = {side(m.M11, m.M12, m.M13, rect.left, 1), side(m.M11, m.M12, m.M13, rect.right, -1),
                   side(m.M21, m.M22, m.M23, rect.top, 1), side(m.M21, m.M22, m.M23, rect.bottom, -1)};
    }

    Run Clip(Run run, double leastDepth = -0.499) const { // by default, all that it touches
        for (const HalfPlane& side : m_sides) {
            run = side.Clip(run, leastDepth);
        }
        return run;
    }
    void GetShares(const Run& run, double opacity, BYTE* shares) const {
        const Run inside = Clip(run, 0.5);
        std::fill_n(shares + (inside.left - run.left), inside.Count(), static_cast<BYTE>(RoundToInt(opacity * 255)));
        for (const Run& rim : {Run{run.y, run.left, inside.left}, Run{run.y, inside.right, run.right}}) {
            Cover(shares + (rim.left - run.left), rim.Count(), {m_sides[0], rim}, {m_sides[1], rim}, {m_sides[2], rim},
                  {m_sides[3], rim}, float(opacity * 255));
        }
    }

private:
    std::array<HalfPlane, 4> m_sides;
};

// A picture may fill only some of its card. Where both end together, the card alone makes the edge.
O2DDblRect GetOwnEdges(const CRect& picture, const CRect& card) {
    const auto edge = [](int own, int ofCard, int outwards) { return own == ofCard ? own + outwards * 1e5 : own; };
    return {edge(picture.left, card.left, -1), edge(picture.top, card.top, -1), edge(picture.right, card.right, 1),
            edge(picture.bottom, card.bottom, 1)};
}

class LaidCard {
public:
    LaidCard(const Card& card, const CRect& part, const Kernel::CMatrix& toCard, const CRect& area)
        : m_opacity(card.opacity), m_lighting(card.lighting), m_area(area), m_outline(toCard, part) {
        const Picture picture = card.picture.Within(part);
        if (picture.rect.IsRectEmpty()) {
            return;
        }
        O2DLtPlanar toPicture = O2DLtPlanar(toCard) + O2DLtTranslate(-picture.rect.TopLeft());
        if (toPicture.IsAffine()) {
            toPicture.Normalize();
        }
        m_sampler.emplace(picture.pixels, toPicture, area, ResampleOption::Linear);
        if (picture.rect != part) {
            m_filled.emplace(toCard, GetOwnEdges(picture.rect, part));
        }
    }

    void Draw(const Run& run, DWORD* pixels) const {
        const int left = std::clamp(m_area.left, run.left, run.right);
        const Run covered = m_outline.Clip({run.y, left, std::clamp(m_area.right, left, run.right)});
        if (run.y < m_area.top || run.y >= m_area.bottom || covered.Count() <= 0) {
            return;
        }
        DWORD face[Run::Longest + PixelLoops::Padding];
        BYTE shares[Run::Longest];
        GetFace(covered, face);
        m_outline.GetShares(covered, m_opacity, shares);
        MixRow(pixels + (covered.left - run.left), face, shares, covered.Count());
    }

private:
    void GetFace(const Run& run, DWORD* face) const {
        const Run filled = !m_sampler ? Run{run.y, run.left, run.left} : m_filled ? m_filled->Clip(run) : run;
        DWORD* const first = std::fill_n(face, filled.left - run.left, 0);
        if (filled.Count() > 0) {
            m_sampler->GetRow(run.y, filled.left, filled.right, first);
            if (m_filled) {
                BYTE shares[Run::Longest];
                m_filled->GetShares(filled, 1, shares);
                PixelLoops::Weaken(first, filled.Count(), 255, shares);
            }
            if (m_lighting.brightness < 1 || m_lighting.sheen > 0) {
                Light(first, filled.Count(), float(m_lighting.brightness), float(m_lighting.sheen),
                      {m_lighting.streak, filled});
            }
        }
        std::fill(first + filled.Count(), face + run.Count(), 0);
    }

    const double m_opacity;
    const Lighting m_lighting;
    const CRect m_area; // around it
    const Outline m_outline;
    std::optional<Outline> m_filled;         // when the picture is smaller than the card
    std::optional<PictureSampler> m_sampler; // unless the card is empty
};

} // namespace

Image Laid(const Stage& stage, Image below, const std::vector<Card>& cards) {
    const auto laid = std::make_shared<std::list<LaidCard>>();
    for (const Card& card : cards) {
        const CRect part = card.part.value_or(stage.frame);
        const O2DLtPlanar fromCard = stage.ToPixels().GetInverse() + card.pose + stage.ToPixels();
        O2DPolyDblPolygon corners{O2DDblRect(part)};
        corners.Transform(fromCard);
        const O2DDblRect box = corners.GetBBox();
        const CRect area = box.RoundOut() & stage.frame;
        Kernel::CMatrix toCard;
        // A speck is not worth shrinking a whole picture into.
        if (std::min(box.Width(), box.Height()) > 0.25 && !area.IsRectEmpty() &&
            fromCard.GetMatrix().GetInverse(toCard)) {
            laid->emplace_back(card, part, toCard, area);
        }
    }
    return [below = std::move(below), laid](const Run& run, DWORD* pixels) {
        below(run, pixels);
        for (const LaidCard& card : *laid) {
            card.Draw(run, pixels);
        }
    };
}

} // namespace OrvanAV::Compositors
