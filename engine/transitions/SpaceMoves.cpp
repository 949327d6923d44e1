// Pictures as lit cards in space. z grows away from the eye, which looks at the middle of the stage.

#include "engine/transitions/Cards.h"
#include "engine/transitions/Transitions.h"

#include <numbers>

namespace OrvanAV::Compositors {

namespace {

using std::numbers::pi;
using Rotation = Kernel::CMatrix; // its columns are where x, y and z point afterwards

// By positive angles the lower edge goes away, the right edge goes away, and the card turns clockwise.
Rotation AboutX(double angle) {
    return {1, 0, 0, 0, std::cos(angle), -std::sin(angle), 0, std::sin(angle), std::cos(angle)};
}
Rotation AboutY(double angle) {
    return {std::cos(angle), 0, -std::sin(angle), 0, 1, 0, std::sin(angle), 0, std::cos(angle)};
}
Rotation AboutZ(double angle) {
    return {std::cos(angle), -std::sin(angle), 0, std::sin(angle), std::cos(angle), 0, 0, 0, 1};
}

struct Place {
    double x, y, z;
};

class Space {
public:
    Space(const Stage& stage, const C3DRectParams& params)
        : m_stage(stage), m_params(params), m_eye(params.GetEyeDistance(stage)) {}

    double GetEyeDistance() const { return m_eye; }

    // The picture is turned about the pivot, which then comes to a place.
    Card Put(const Picture& picture, const Rotation& r, const Place& at, const O2DDblPoint& pivot = {}) const {
        const Kernel::CMatrix seen{r.M11,         r.M12,         at.x, //
                                   r.M21,         r.M22,         at.y, //
                                   r.M31 / m_eye, r.M32 / m_eye, 1 + at.z / m_eye};
        return {picture, O2DLtTranslate(pivot * -1) + O2DLtPlanar(seen), 1, GetLighting(r)};
    }

    // A card with A on its front and B on its back, which has done a part of its turn about an axis.
    Card PutTurned(Rotation (*about)(double), double angle, const Place& at) const {
        const Rotation r = about(angle);
        const bool showsFront = r.M13 * at.x + r.M23 * at.y + r.M33 * (at.z + m_eye) > 0;
        return Put(showsFront ? m_stage.a : m_stage.b, showsFront ? r : about(angle + pi), at, {at.x, at.y});
    }

private:
    // The light comes from the eye, so a card at rest looks as it is. While it turns, it mirrors a lamp at the side:
    // a streak runs over it, where the mirrored ray of sight leaves the axis by a certain angle.
    Lighting GetLighting(const Rotation& r) const {
        constexpr double Lamp = 0.4, Width = 0.3; // as cosines
        const double perPlace = 2 * r.M33 / m_eye / Width;
        const Kernel::CMatrix m = m_stage.ToPixels().GetInverse().GetMatrix();
        const double perX = r.M13 * perPlace, perY = r.M23 * perPlace,
                     inMiddle = (2 * r.M33 * r.M33 - 1 - Lamp) / Width;
        return {std::lerp(std::abs(r.M33), 1.0, m_params.GetAmbient()),
                0.8 * m_params.GetSpecular(),
                {perX * m.M11, perY * m.M22, perX * m.M13 + perY * m.M23 + inMiddle}};
    }

    const Stage& m_stage;
    const C3DRectParams& m_params;
    const double m_eye;
};

} // namespace

double C3DParams::GetEyeDistance(const Stage& stage) const {
    const double fitting = std::max(stage.bounds.right, stage.bounds.bottom) / std::tan(GetPerspective() * pi / 360);
    return std::max(fitting, 1.05 * std::hypot(stage.bounds.right, stage.bounds.bottom)); // no corner may hit it
}

Image CFlipParams::Draw(const Stage& stage) const {
    const double angle = pi * stage.progress;
    const Place back{0, 0, stage.bounds.right * std::sin(angle)}; // the near edge stays in the frame
    return Laid(stage, Flat(0), {Space(stage, *this).PutTurned(AboutY, angle, back)});
}

Image C3DBlindsParams::Draw(const Stage& stage) const {
    using enum WipeDirection;
    const Space space(stage, *this);
    const int count = GetBlindCount();
    const bool areRows = GetDirection() == Down || GetDirection() == Up;
    const bool isForwards = GetDirection() == Down || GetDirection() == Right;
    const double delay = GetStagger() / count, duration = 1 - delay * (count - 1);
    const CRect grid(0, 0, areRows ? 1 : count, areRows ? count : 1);
    std::vector<Card> slats;
    for (int n = 0; n < count; ++n) {
        const int i = n % 2 ? count - 1 - n / 2 : n / 2; // from the outside in: those nearer to the eye come last
        const CRect part = MapPart(CRect(areRows ? CPoint(0, i) : CPoint(i, 0), CSize(1, 1)), grid, stage.frame);
        const double done =
            std::clamp((stage.progress - delay * (isForwards ? i : count - 1 - i)) / duration, 0.0, 1.0);
        const double angle = (pi + 2 * pi * GetSpins()) * done * (isForwards ? 1 : -1);
        const O2DDblPoint middle = stage.ToPixels().GetInverse().ApplyTo(O2DDblRect(part).CenterPoint());
        slats.push_back(space.PutTurned(areRows ? AboutX : AboutY, angle, {middle.x, middle.y, 0}));
        slats.back().part = part;
    }
    return Laid(stage, Flat(0), slats);
}

// Half way they stand side by side, far enough for both to be seen.
Image C3DSwapParams::Draw(const Stage& stage) const {
    const Space space(stage, *this);
    const auto put = [&](const Picture& picture, double angle) {
        const double aside = std::sin(angle), back = 1 - std::cos(angle);
        return space.Put(picture, AboutY(-0.55 * aside),
                         {stage.bounds.Width() * 0.52 * aside, 0, space.GetEyeDistance() * 1.2 * back});
    };
    const Card a = put(stage.a, -pi * stage.progress), b = put(stage.b, pi - pi * stage.progress);
    return Laid(stage, Flat(0), stage.progress < 0.5 ? std::vector{b, a} : std::vector{a, b});
}

Image CFlyInOutParams::Draw(const Stage& given) const {
    constexpr double Farthest = 12;    // times the distance of the eye
    constexpr double Appearing = 0.15; // of the time: it would be there all at once
    const Stage stage = GetDirection() == Out ? given.Reversed() : given;
    const Space space(stage, *this);
    const double rest = 1 - stage.progress, turn = 2 * pi * rest;
    // It grows evenly, and the position is where it is seen.
    const double far = 1 / std::lerp(1.0, 1 / (1 + Farthest * GetPositionZ()), rest);
    const Place at{GetPositionX() * stage.bounds.right * rest * far, GetPositionY() * stage.bounds.bottom * rest * far,
                   (far - 1) * space.GetEyeDistance()};
    Card card = space.Put(
        stage.b, AboutZ(turn * GetRotationsZ()) * AboutY(turn * GetRotationsY()) * AboutX(turn * GetRotationsX()), at);
    card.opacity = std::min(stage.progress / Appearing, 1.0);
    return Laid(stage, stage.a, {card});
}

} // namespace OrvanAV::Compositors
