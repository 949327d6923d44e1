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
#include "platform/raster/Sampler.h"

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

// The page, lying flat on the stage.
struct Page {
    float wayX, wayY;
    float middleX, middleY, halfWidth, halfHeight;
    float toPlacesX, toPlacesY; // from lengths to 256ths of its pixels
    float pixel, shadow;
};

// What a run shows of the page.
struct Seen {
    PixelLoops::Place places[Run::Longest];
    float cover[Run::Longest], shade[Run::Longest], light[Run::Longest], white[Run::Longest];
};

PIXEL_LOOP void FollowRays(const Hit* profile, Slope steps, Slope across, const Page page, Seen& seen, int count) {
    const auto least = [](float a, float b) { return a < b ? a : b; };
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const Hit& hit = profile[int(steps(i) + 0.5f)];
        const float x = page.wayX * hit.along - page.wayY * across(i) * hit.nearness - page.middleX;
        const float y = page.wayY * hit.along + page.wayX * across(i) * hit.nearness - page.middleY;
        const float inX = page.halfWidth - std::abs(x), inY = page.halfHeight - std::abs(y);
        const float outX = least(inX, 0), outY = least(inY, 0), beyond = least(hit.depth, 0);
        const float near = Saturate(1 - std::sqrt(outX * outX + outY * outY + beyond * beyond + 1e-6f) / page.shadow);
        const float cover = Saturate(least(least(inX, inY), hit.depth) / page.pixel + 0.5f);
        seen.places[i].x = int((x + page.halfWidth) * page.toPlacesX);
        seen.places[i].y = int((y + page.halfHeight) * page.toPlacesY);
        seen.cover[i] = cover;
        seen.shade[i] = 0.5f * near * near * (1 - cover);
        seen.light[i] = hit.light;
        seen.white[i] = hit.white;
    }
}

// The shadow is black, and lies beside the page.
PIXEL_LOOP void Shade(DWORD* pixels, const Seen& seen, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const float own = seen.cover[i] * float(int(pixels[i] >> 24)), alpha = own + seen.shade[i] * 255;
        const float share = own / (alpha + 1e-6f);
        pixels[i] = DWORD(int(alpha + 0.5f)) << 24 | Lit(pixels[i], seen.light[i] * share, seen.white[i] * share);
    }
}

// Only a page without holes casts the shadow of a page.
bool IsSolid(const PixelView& page) {
    constexpr CPoint Probes[] = {{1, 1}, {31, 1}, {16, 16}, {1, 31}, {31, 31}}; // in 32nds
    return !page.hasAlpha || std::ranges::all_of(Probes, [&](const CPoint& at) {
        return page.At(page.width * at.x / 32, page.height * at.y / 32)[3] == 255;
    });
}

// The front or the back of what is lifted.
class Side {
public:
    Side(const Stage& stage, const Roll& roll, bool isBack) {
        const O2DLtGeneral fromPixels = stage.ToPixels().GetInverse();
        const Kernel::CMatrix m = fromPixels.GetMatrix();
        const O2DDblRect page = fromPixels.ApplyTo(O2DDblRect(stage.a.rect));
        const O2DDblPoint way = roll.way, middle = page.CenterPoint();
        const double pixel = stage.GetPixelSize(), shadow = isBack && IsSolid(stage.a.pixels) ? roll.shadow : 1e-6;
        m_page = {float(way.x),
                  float(way.y),
                  float(middle.x),
                  float(middle.y),
                  float(page.Width() / 2),
                  float(page.Height() / 2),
                  float(256 / m.M11),
                  float(256 / m.M22),
                  float(pixel),
                  float(shadow)};

        const double step = pixel / 4, reach = stage.GetReach(way) + pixel, rim = shadow + pixel;
        const double end = isBack ? reach : std::min(roll.contact + step, reach);
        double first = 0;
        for (double along = -reach; along < end; along += step) {
            if (const Hit hit = Look(roll, along, isBack); hit.depth > -rim && hit.along > -reach - rim) {
                first = m_profile.empty() ? along : first;
                m_profile.push_back(hit);
            } else if (!m_profile.empty()) {
                break;
            }
        }
        m_steps = {way.x * m.M11 / step, way.y * m.M22 / step, (way.x * m.M13 + way.y * m.M23 - first) / step};
        m_stepsLeft = {-m_steps.perX, -m_steps.perY, double(m_profile.size()) - 1 - m_steps.atOrigin};
        m_across = {-way.y * m.M11, way.x * m.M22, way.x * m.M23 - way.y * m.M13};
    }

    void DrawOver(const Run& run, DWORD* pixels, const PlaceSampler& page) const {
        const Run met = m_stepsLeft.Clip(m_steps.Clip(run, 0), 0);
        if (met.Count() <= 0) {
            return;
        }
        Seen seen;
        DWORD colours[Run::Longest];
        FollowRays(m_profile.data(), {m_steps, met}, {m_across, met}, m_page, seen, met.Count());
        page.GetPixels(seen.places, colours, met.Count());
        Shade(colours, seen, met.Count());
        GetBlendWay(BlendMode::Normal).blend(pixels + (met.left - run.left), colours, met.Count(), 255);
    }

private:
    Page m_page;
    std::vector<Hit> m_profile;
    HalfPlane m_steps, m_stepsLeft; // how far into the profile a pixel is, from either end
    HalfPlane m_across;             // its place across the way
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
    const Image flat =
        Wiped(stage.a, stage.b,
              MaskOf(stage, [=](float x, float y) { return Saturate((contact - wayX * x - wayY * y) / pixel); }));
    if (stage.a.rect.IsRectEmpty()) {
        return flat;
    }
    return [flat, page = PlaceSampler(stage.a.pixels), front = Side(stage, roll, false),
            back = Side(stage, roll, true)](const Run& run, DWORD* pixels) {
        flat(run, pixels);
        front.DrawOver(run, pixels, page);
        back.DrawOver(run, pixels, page);
    };
}

} // namespace OrvanAV::Compositors
