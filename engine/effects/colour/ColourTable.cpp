#include "engine/effects/colour/ColourTable.h"

#include "engine/effects/RowOps.h"

namespace OrvanAV::Effects {

namespace {

ENTER_EFFECT(CColourTableExplicitParams)
ENTER_EFFECT(CBrightnessContrastParams)
ENTER_EFFECT(CBrightnessParams)
ENTER_EFFECT(CContrastParams)
ENTER_EFFECT(CInvertParams)
ENTER_EFFECT(CSolarizeParams)
ENTER_EFFECT(CLevelsParams)
ENTER_EFFECT(CCurvesParams)

using Tables = CColourTableParams::Tables;

template<class Function>
void Fill(ChannelTable& table, Function entry) {
    for (int i = 0; i < 256; ++i) {
        table[i] = static_cast<BYTE>(std::clamp<std::int64_t>(RoundHalfUp(entry(i)), 0, 255));
    }
}

template<class Function>
Tables MakeTables(Function entry) {
    Tables tables;
    for (int channel = 0; channel < 3; ++channel) {
        Fill(tables[channel], [&](int i) { return entry(channel, i); });
    }
    return tables;
}

const Tables& GetIdentity() {
    static const Tables identity = MakeTables([](int, int i) { return i; });
    return identity;
}

CEffectParams* TweenTables(double progress, const Tables& from, const Tables& to) {
    return new CColourTableExplicitParams(
        MakeTables([&](int channel, int i) { return TweenNumber(from[channel][i], to[channel][i], progress); }));
}

double Invert(int value, double opacity) {
    return value + (255 - 2 * value) * opacity;
}

// Of two contrasts after each other.
double MergeContrasts(double first, double second) {
    return first * second + first + second;
}

class CColourTableOp : public CRowOp {
public:
    CColourTableOp() { SetTables(GetIdentity()); }
    void Set(const CColourTableParams& params) { SetTables(params.MakeColourTables()); }

private:
    void SetTables(const Tables& tables) {
        for (int channel = 0; channel < 3; ++channel) {
            for (int i = 0; i < 256; ++i) {
                m_tables[channel][i] = DWORD{tables[channel][i]} << 8 * channel;
            }
        }
    }
    void MapRow(DWORD* pixels, int count) const override {
        for (int i = 0; i < count; ++i) {
            const DWORD pixel = pixels[i];
            pixels[i] =
                m_tables[0][Blue(pixel)] | m_tables[1][Green(pixel)] | m_tables[2][Red(pixel)] | (pixel & 0xFF000000);
        }
    }

    DWORD m_tables[3][256]; // each entry where it lies in a pixel
};

} // namespace

// --- The family ------------------------------------------------------------------------------------------------------
Tables CColourTableParams::MakeColourTables() const {
    Tables tables;
    for (const Channel channel : {Blue, Green, Red}) {
        MakeColourTable(tables[channel], channel);
    }
    return tables;
}

CParams* CColourTableParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CColourTableParams*>(other);
    return to && typeid(*to) != typeid(*this) ? TweenTables(progress, MakeColourTables(), to->MakeColourTables())
                                              : nullptr;
}

CParamsTarget* CColourTableParams::CreateTarget() const {
    return new CColourTableOp;
}
bool CColourTableParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CColourTableOp>(target, *this);
}

bool CColourTableParams::IsIdentity() const {
    return MakeColourTables() == GetIdentity();
}

CEffectParams* CColourTableParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CColourTableParams*>(next);
    if (!other) {
        return nullptr;
    }
    const Tables first = MakeColourTables(), second = other->MakeColourTables();
    return new CColourTableExplicitParams(
        MakeTables([&](int channel, int i) { return second[channel][first[channel][i]]; }));
}

CEffectParams* CColourTableParams::Mix(double weight) const {
    return TweenTables(weight, GetIdentity(), MakeColourTables());
}

void CColourTableParams::MapColours(ColourList& colours) const {
    const Tables tables = MakeColourTables();
    for (COLORREF& colour : colours) {
        colour = RGB(tables[Red][GetRValue(colour)], tables[Green][GetGValue(colour)], tables[Blue][GetBValue(colour)]);
    }
}

// --- Tables as they are ----------------------------------------------------------------------------------------------
CColourTableExplicitParams::CColourTableExplicitParams() : m_tables(GetIdentity()) {}

CParams* CColourTableExplicitParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CColourTableParams*>(other);
    return to ? TweenTables(progress, m_tables, to->MakeColourTables()) : nullptr;
}

bool CColourTableExplicitParams::IsEqual(const CParams& other) const {
    return CParams::IsEqual(other) && m_tables == static_cast<const CColourTableExplicitParams&>(other).m_tables;
}

void CColourTableExplicitParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    if (archive.IsStoring()) {
        archive.Write(&m_tables, sizeof m_tables);
    } else {
        archive.ReadAll(&m_tables, sizeof m_tables);
    }
}

// --- Straight lines. Two of a kind merge into one line, so that the first cuts nothing off ---------------------------
void CBrightnessContrastParams::MakeColourTable(ChannelTable& table, Channel) const {
    Fill(table, [&](int i) {
        return 255 * (GetCentre() + (i / 255.0 + GetBrightness() - GetCentre()) * (1 + GetContrast()));
    });
}

CEffectParams* CBrightnessContrastParams::Merge(const CEffectParams* next) const {
    if (const auto* const other = dynamic_cast<const CBrightnessContrastParams*>(next)) {
        CBrightnessContrastParams both;
        const double contrast = MergeContrasts(GetContrast(), other->GetContrast());
        const double brightness = (other->GetBrightness() + GetCentre() - other->GetCentre()) / (GetContrast() + 1) +
                                  (other->GetCentre() - both.GetCentre()) / (contrast + 1) + GetBrightness() -
                                  GetCentre() + both.GetCentre();
        both.SetContrast(contrast);
        both.SetBrightness(brightness);
        if (contrast + 1 > 1e-6 && both.GetContrast() == contrast && both.GetBrightness() == brightness) {
            return both.Clone();
        }
    }
    return CColourTableParams::Merge(next);
}

void CBrightnessParams::MakeColourTable(ChannelTable& table, Channel) const {
    Fill(table, [&](int i) { return i + GetBrightness(); });
}

CEffectParams* CBrightnessParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CBrightnessParams*>(next);
    if (!other) {
        return CColourTableParams::Merge(next);
    }
    auto* const both = new CBrightnessParams;
    both->SetBrightness(static_cast<std::int16_t>(GetBrightness() + other->GetBrightness()));
    return both;
}

void CContrastParams::MakeColourTable(ChannelTable& table, Channel) const {
    const std::int64_t factor = RoundHalfUp(256 * (1 + GetContrast()));
    Fill(table, [&](int i) { return GetCentre() + factor * (i - GetCentre()) / 256.0; });
}

CEffectParams* CContrastParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CContrastParams*>(next);
    if (!other || other->GetCentre() != GetCentre()) {
        return CColourTableParams::Merge(next);
    }
    auto* const both = new CContrastParams;
    both->SetContrast(MergeContrasts(GetContrast(), other->GetContrast()));
    both->SetCentre(GetCentre());
    return both;
}

void CInvertParams::MakeColourTable(ChannelTable& table, Channel) const {
    Fill(table, [&](int i) { return Invert(i, GetOpacity()); });
}

CEffectParams* CInvertParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CInvertParams*>(next);
    if (!other) {
        return CColourTableParams::Merge(next);
    }
    auto* const both = new CInvertParams;
    both->SetOpacity(GetOpacity() + other->GetOpacity() - 2 * GetOpacity() * other->GetOpacity());
    return both;
}

CEffectParams* CInvertParams::Mix(double weight) const {
    auto* const weaker = new CInvertParams;
    weaker->SetOpacity(GetOpacity() * weight);
    return weaker;
}

// --- Other curves ----------------------------------------------------------------------------------------------------
void CSolarizeParams::MakeColourTable(ChannelTable& table, Channel) const {
    const std::int64_t first = RoundHalfUp(256 * GetThreshold());
    Fill(table, [&](int i) { return Invert(i, i < first ? 0 : GetOpacity()); });
}

double CLevelsParams::Levels::Apply(double value) const {
    if (value <= input.GetLow() || value > input.GetHigh()) {
        return value <= input.GetLow() ? output.GetLow() : output.GetHigh();
    }
    const double part = (value - input.GetLow()) / (input.GetHigh() - input.GetLow());
    return TweenNumber(output.GetLow(), output.GetHigh(), gamma == 1.0 ? part : std::pow(part, 1 / gamma.Get()));
}

void CLevelsParams::Levels::Tween(const Levels& from, const Levels& to, double progress) {
    input.Tween(from.input, to.input, progress);
    output.Tween(from.output, to.output, progress);
    gamma.Tween(from.gamma, to.gamma, progress);
}

void CLevelsParams::Levels::Serialize(CArchive& archive) {
    input.Serialize(archive);
    output.Serialize(archive);
    gamma.Serialize(archive);
}

bool CLevelsParams::IsLinear() const {
    return std::ranges::all_of(m_levels, [](const Levels& levels) { return levels.gamma == 1.0; });
}

void CLevelsParams::MakeColourTable(ChannelTable& table, Channel channel) const {
    Fill(table, [&](int i) { return 255 * m_levels[All].Apply(m_levels[channel].Apply(i / 255.0)); });
}

void CCurvesParams::TweenSpline(double progress, const Kernel::CSpline& from, const Kernel::CSpline& to,
                                Kernel::CSpline& result) {
    std::vector<Kernel::CSpline::Knot> knots = from.GetKnots();
    knots.insert(knots.end(), to.GetKnots().begin(), to.GetKnots().end());
    for (auto& [x, y] : knots) {
        y = TweenNumber(from.Interpolate(x), to.Interpolate(x), progress);
    }
    result.Set(std::move(knots));
}

void CCurvesParams::MakeColourTable(ChannelTable& table, Channel channel) const {
    ChannelTable own, all;
    m_curves[channel].CreateTable(own.data(), 256, 0, 1, 255, 0);
    m_curves[All].CreateTable(all.data(), 256, 0, 1, 255, 0);
    Fill(table, [&](int i) { return all[own[i]]; });
}

} // namespace OrvanAV::Effects
