// A page is lifted onto a cylinder that rolls over the stage. Seen from the side:
//
//          back                       eye
//        .-------. - - - flap
//       (         )
//  front '--.____________________ the page, still flat
//  =========|==================== what it uncovers
//        contact            way -->
//
// What the eye meets of it depends only on how far along the way it looks, so that is worked out once, as a profile.

#include "engine/transitions/Fields.h"
#include "engine/transitions/Transitions.h"
#include "platform/raster/PixelRows.h"

#include <numbers>

namespace OrvanAV::Compositors {

namespace {

using std::numbers::pi;

struct Roll {
    O2DDblPoint way;
    double radius, eye, contact;
    double shadow; // how far it reaches
    bool peels;
};

// What a ray of sight meets.
struct Hit {
    float along;    // the place on the flat page
    float nearness; // 1 on the stage, less above it: places across the way shrink by this to those on the page
    float depth;    // how far the ray passes within the roll's outline
    float light, white;
};

Hit Look(const Roll& roll, double along, bool atBack) {
    const double r = roll.radius, slant = along / roll.eye, ahead = along - roll.contact, length = 1 + slant * slant;
    const double aside = (ahead - slant * r) / std::sqrt(length); // of the axis
    const double root = std::sqrt(std::max(length * (r * r - aside * aside), 0.0));
    double height = (slant * ahead + r + (atBack ? root : -root)) / length;
    double angle = pi - std::atan2(slant * height - ahead, height - r), arc = r * angle;
    double depth = r - std::abs(aside);
    if (const double flap = ahead - slant * 2 * r; atBack && roll.peels && flap > 0) {
        height = 2 * r, angle = pi, arc = pi * r + flap, depth = r;
    } else if (atBack && roll.peels) {
        depth = r + aside;
    } else if (!atBack && ahead > 0) {
        height = angle = 0, arc = -ahead;
    }
    const double facing = std::abs(std::cos(angle));
    const double light = 0.35 + 0.65 * facing;
    // The back is paper that the picture shines through, with a streak of light.
    const double white = atBack ? 0.1 + 0.35 * facing + 0.3 * std::exp(-std::pow((angle - 0.85 * pi) / 0.22, 2)) : 0;
    return {float(roll.contact - arc), float(1 - height / roll.eye), float(depth), float(light), float(white)};
}

// The part is in 256ths.
DWORD Between(DWORD first, DWORD second, DWORD part) {
    DWORD alpha = first >> 24;
    if (alpha != second >> 24) { // the more transparent a pixel is, the less its colour counts
        const DWORD other = (second >> 24) * part, both = alpha * (256 - part) + other;
        alpha = both >> 8, part = both ? other * 256 / both : 0;
    }
    return alpha << 24 | MixColours(first, second, part);
}

DWORD Sample(const Picture& page, const CRect& frame, double x, double y) {
    const int across = std::clamp(int((x - 0.5 - frame.left) * 256), 0, (frame.Width() - 1) * 256);
    const int down = std::clamp(int((y - 0.5 - frame.top) * 256), 0, (frame.Height() - 1) * 256);
    const auto inRow = [&, left = frame.left + across / 256](int row) {
        return Between(page.GetPixel(left, row), page.GetPixel(left + 1, row), across % 256);
    };
    const int top = frame.top + down / 256;
    return Between(inRow(top), inRow(top + 1), down % 256);
}

// The front or the back of what is lifted.
class Side {
public:
    Side(const Stage& stage, const Roll& roll, bool isBack)
        : m_page(stage.a), m_frame(stage.frame), m_fromPixels(stage.ToPixels().GetInverse().GetMatrix()), m_toPixels(stage.ToPixels().GetMatrix()),
          m_way(roll.way), m_half(stage.bounds.right, stage.bounds.bottom), m_pixel(stage.GetPixelSize()),
          m_shadow(isBack && IsSolid(stage) ? roll.shadow : 0) {
        const double reach = stage.GetReach(roll.way), rim = m_shadow + m_pixel;
        const double last = std::min(isBack ? reach + m_pixel : roll.contact, reach + m_pixel);
        for (double along = -reach - m_pixel; along < last + m_pixel; along += m_pixel) {
            const Hit hit = Look(roll, along, isBack);
            if (hit.depth > -rim && hit.along > -reach - rim) {
                m_first = m_profile.empty() ? along : m_first;
                m_profile.push_back(hit);
            } else if (!m_profile.empty()) {
                break;
            }
        }
    }

    void DrawOver(const Run& run, DWORD* pixels) const {
        const Kernel::CMatrix& m = m_fromPixels;
        const HalfPlane steps{m_way.x * m.M11 / m_pixel, m_way.y * m.M22 / m_pixel,
                              (m_way.x * m.M13 + m_way.y * m.M23 - m_first) / m_pixel};
        const HalfPlane stepsLeft{-steps.perX, -steps.perY, double(m_profile.size()) - 1 - steps.atOrigin};
        const Run met = stepsLeft.Clip(steps.Clip(run, 0), 1e-3);
        if (m_profile.size() < 2 || met.Count() <= 0) {
            return;
        }
        const HalfPlane across{-m_way.y * m.M11, m_way.x * m.M22, m_way.x * m.M23 - m_way.y * m.M13};
        DWORD seen[Run::Longest];
        for (int x = met.left; x < met.right; ++x) {
            seen[x - met.left] = GetPixel(GetHit(float(steps.GetDepth(x, run.y))), float(across.GetDepth(x, run.y)));
        }
        GetBlendWay(::BlendMode::Normal).blend(pixels + (met.left - run.left), seen, met.Count(), 255);
    }

private:
    // Only a page without holes casts the shadow of a page.
    static bool IsSolid(const Stage& stage) {
        const CRect& all = stage.frame;
        return std::ranges::all_of(std::array{CPoint(1, 1), CPoint(31, 1), CPoint(16, 16), CPoint(1, 31), CPoint(31, 31)},
                                   [&](const CPoint& at) {
                                       return stage.a.GetPixel(all.left + all.Width() * at.x / 32,
                                                               all.top + all.Height() * at.y / 32) >> 31;
                                   });
    }

    Hit GetHit(float steps) const {
        const std::size_t i = std::min(static_cast<std::size_t>(int(steps)), m_profile.size() - 2);
        const Hit &first = m_profile[i], &next = m_profile[i + 1];
        const auto between = [&, part = steps - float(int(i))](float Hit::*value) {
            return first.*value + (next.*value - first.*value) * part;
        };
        return {between(&Hit::along), between(&Hit::nearness), between(&Hit::depth), first.light, first.white};
    }

    DWORD GetPixel(const Hit& hit, float across) const {
        const double x = m_way.x * hit.along - m_way.y * across * hit.nearness;
        const double y = m_way.y * hit.along + m_way.x * across * hit.nearness;
        const auto inside = float(std::min(m_half.x - std::abs(x), m_half.y - std::abs(y)));
        const float cover = Saturate(std::min(inside, hit.depth) / float(m_pixel) + 0.5f);
        float shade = 0;
        if (cover < 1 && m_shadow > 0) {
            const float beside = std::min(inside, 0.f), beyond = std::min(hit.depth, 0.f);
            const float near = Saturate(1 - std::sqrt(beside * beside + beyond * beyond) / float(m_shadow));
            shade = 0.5f * near * near * (1 - cover);
        }
        if (cover == 0) {
            return DWORD(int(shade * 255)) << 24;
        }
        const DWORD colour = Sample(m_page, m_frame, x * m_toPixels.M11 + m_toPixels.M13, y * m_toPixels.M22 + m_toPixels.M23);
        const float own = cover * float(colour >> 24), alpha = own + shade * 255, share = shade > 0 ? own / alpha : 1;
        return DWORD(int(alpha + 0.5f)) << 24 | Lit(colour, hit.light * share, hit.white * share);
    }

    Picture m_page;
    CRect m_frame;
    Kernel::CMatrix m_fromPixels, m_toPixels;
    O2DDblPoint m_way, m_half;
    double m_pixel, m_shadow;
    std::vector<Hit> m_profile; // a pixel apart
    double m_first = 0;         // where along the way it begins
};

} // namespace

Image CPageRollParams::Draw(const Stage& given) const {
    const Stage stage = IsReverse() ? given.Reversed() : given;
    Roll roll{Towards(GetAngle()) * (IsReverse() ? -1 : 1), GetRadius() * stage.bounds.Width(), 0, 0, 0, IsPagePeel()};
    roll.eye = GetEyeDistance(stage) + 2 * roll.radius;
    roll.shadow = roll.radius * 0.8;
    // It ends where the eye just loses the roll and its shadow.
    const double reach = stage.GetReach(roll.way), slant = reach / roll.eye;
    const double end = reach - slant * roll.radius + (roll.radius + roll.shadow) * std::hypot(1, slant);
    roll.contact = std::lerp(-reach, end, stage.progress);

    const auto wayX = float(roll.way.x), wayY = float(roll.way.y), contact = float(roll.contact);
    const auto pixel = float(stage.GetPixelSize());
    const Image flat = Wiped(stage.a, stage.b, MaskOf(stage, [=](float x, float y) {
                                 return Saturate((contact - wayX * x - wayY * y) / pixel);
                             }));
    return [flat, front = Side(stage, roll, false), back = Side(stage, roll, true)](const Run& run, DWORD* pixels) {
        flat(run, pixels);
        front.DrawOver(run, pixels);
        back.DrawOver(run, pixels);
    };
}

} // namespace OrvanAV::Compositors
