#include "ui/fills/Gradients.h"

using namespace OrvanGDI;

namespace {

template<class Fill, class Transparency>
Cloned<CFillGradient> Create(bool transparency) {
    return Cloned<CFillGradient>(transparency ? new Transparency : new Fill);
}

} // namespace

GradientType GetGradientType(const CFillGradient& gradient) {
    return dynamic_cast<const CFillEllipse*>(&gradient)   ? GradientType::Ellipse
           : dynamic_cast<const CFillConical*>(&gradient) ? GradientType::Conical
                                                          : GradientType::Linear;
}

Cloned<CFillGradient> CreateGradient(GradientType type, bool transparency) {
    if (type == GradientType::Ellipse) {
        return Create<CFillEllipse, CTransparencyEllipse>(transparency);
    }
    if (type == GradientType::Conical) {
        return Create<CFillConical, CTransparencyConical>(transparency);
    }
    Cloned<CFillGradient> linear = Create<CFillLinear, CTransparencyLinear>(transparency);
    linear->SetControls({{0, 500}, {1000, 500}}); // through the middle, where its handles can be moved every way
    return linear;
}

Cloned<CFillGradient> ChangeType(const CFillGradient& gradient, GradientType type) {
    if (type == GetGradientType(gradient)) {
        return Cloned(gradient);
    }
    Cloned<CFillGradient> changed = CreateGradient(type, gradient.IsTransparency());
    changed->SetColourIntPairs(gradient.GetColourIntPairs());
    return changed;
}

Cloned<CFillGradient> CreateGradientFrom(const CFill& plain) {
    const auto* const solid = dynamic_cast<const CFillSolid*>(&plain);
    const COLORREF first = solid ? solid->GetLastColour().GetRGB() : RGB(255, 255, 255);
    const bool light = std::max({GetRValue(first), GetGValue(first), GetBValue(first)}) >= 128;
    Cloned<CFillGradient> gradient = CreateGradient(GradientType::Linear, plain.IsTransparency());
    gradient->SetColourIntPairs({{CRGBColour(first), 0}, {CMonoColour(light ? 0 : 255), GradientEnd}});
    return gradient;
}

Cloned<CFillGradient> ToFill(const Kernel::CGradientSolid& gradient, bool transparency) {
    ColourIntPairs pairs;
    const auto add = [&](DWORD colour, int position) {
        pairs.Add({transparency ? CColour(CMonoColour(GetRValue(colour))) : CRGBColour(colour & 0xFFFFFF), position});
    };
    for (const auto& [position, colour] : gradient.GetStops()) {
        if (pairs.empty() && position > 0) { // the dialogs want a stop at each end
            add(colour, 0);
        }
        add(colour, RoundToInt(position * GradientEnd));
    }
    if (pairs.back().GetInt() < GradientEnd) {
        add(gradient.GetStops().back().colour, GradientEnd);
    }
    Cloned<CFillGradient> fill = CreateGradient(GradientType::Linear, transparency);
    fill->SetColourIntPairs(pairs);
    return fill;
}

Kernel::CGradientSolid FromFill(const CFillGradient& fill) {
    std::vector<Kernel::CGradientSolid::Stop> stops;
    for (const CColourIntPair& pair : fill.GetColourIntPairs()) {
        stops.push_back({std::clamp(pair.GetInt(), 0, GradientEnd) / double{GradientEnd}, pair.GetColour().GetRGB()});
    }
    std::ranges::stable_sort(stops, {}, &Kernel::CGradientSolid::Stop::position);
    return stops.empty() ? Kernel::CGradientSolid() : Kernel::CGradientSolid(std::move(stops));
}

COLORREF GetUntinted(CColour colour) {
    return GetTinted(colour, 0).GetRGB();
}

CColour GetTinted(CColour colour, int tint) {
    colour.SetTint(tint);
    return colour;
}

int ToPercent(const CColour& level) {
    return RoundToInt((255 - GetRValue(level.GetRGB())) * 100 / 255.0);
}

CMonoColour FromPercent(int percent) {
    return CMonoColour(static_cast<BYTE>(255 - RoundToInt(std::clamp(percent, 0, 100) * 255 / 100.0)));
}
