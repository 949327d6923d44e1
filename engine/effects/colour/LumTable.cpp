#include "engine/effects/colour/LumTable.h"

namespace OrvanAV::Effects {

namespace {

ENTER_EFFECT(CLumTableExplicitParams)
ENTER_EFFECT(CColourizeParams)
ENTER_EFFECT(CGradientMapParams)
ENTER_EFFECT(CThresholdParams)

template<class Function>
ColourList MakeList(Function entry) {
    ColourList list;
    for (int i = 0; i < 256; ++i) {
        list[i] = entry(i);
    }
    return list;
}

ColourList MakeGreys() {
    return MakeList([](int i) { return RGB(i, i, i); });
}

DWORD ToPixel(COLORREF colour) {
    return MakePixel(GetBValue(colour), GetGValue(colour), GetRValue(colour), 0);
}

CParams* TweenTables(double progress, const ColourList& from, const ColourList& to) {
    return new CLumTableExplicitParams(MakeList([&](int i) { return TweenColour(progress, from[i], to[i]); }));
}

PIXEL_LOOP void LookUp(DWORD* pixels, int count, const DWORD* table) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = table[Luminance(pixels[i])] | (pixels[i] & 0xFF000000);
    }
}

} // namespace

// --- The family ------------------------------------------------------------------------------------------------------
ColourList CLumTableParams::GetLumTable() const {
    ColourList table;
    MakeLumTable(table);
    return table;
}

CParams* CLumTableParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CLumTableParams*>(other);
    return to && typeid(*to) != typeid(*this) ? TweenTables(progress, GetLumTable(), to->GetLumTable()) : nullptr;
}

CParamsTarget* CLumTableParams::CreateTarget() const {
    return new CLumTableOp;
}
bool CLumTableParams::SetIntoTarget(CParamsTarget* target) const {
    return SetInto<CLumTableOp>(target, *this);
}

CEffectParams* CLumTableParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CColourMapParams*>(next);
    if (!other || !other->IsOnlyTable()) {
        return nullptr;
    }
    ColourList table = GetLumTable();
    other->MapColours(table);
    return new CLumTableExplicitParams(table);
}

void CLumTableParams::MapColours(ColourList& colours) const {
    const ColourList table = GetLumTable();
    for (COLORREF& colour : colours) {
        colour = table[Luminance(ToPixel(colour))];
    }
}

CLumTableOp::CLumTableOp() {
    SetTable(MakeGreys());
}
void CLumTableOp::SetTable(const ColourList& table) {
    std::ranges::transform(table, m_pixels.begin(), ToPixel);
}
void CLumTableOp::MapRow(DWORD* pixels, int count) const {
    LookUp(pixels, count, m_pixels.data());
}

// --- A table as it is ------------------------------------------------------------------------------------------------
CLumTableExplicitParams::CLumTableExplicitParams() : m_table(MakeGreys()) {}

CParams* CLumTableExplicitParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CLumTableParams*>(other);
    return to ? TweenTables(progress, m_table, to->GetLumTable()) : nullptr;
}

bool CLumTableExplicitParams::IsEqual(const CParams& other) const {
    return CParams::IsEqual(other) && m_table == static_cast<const CLumTableExplicitParams&>(other).m_table;
}

void CLumTableExplicitParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    for (COLORREF& colour : m_table) {
        OCFF::Serialize(archive, colour);
    }
}

// --- Colourize -------------------------------------------------------------------------------------------------------
void CColourizeParams::MakeLumTable(ColourList& table) const {
    table = MakeList([&](int i) {
        return Kernel::HSLToRGB(GetHue(), GetSaturation(), std::clamp(i / 255.0 + GetLuminanceOffset(), 0.0, 1.0));
    });
}

void CColourizeParams::Serialize(CArchive& archive) {
    std::int32_t schema = 11;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    m_Hue.Serialize(archive);
    m_Saturation.Serialize(archive);
    if (schema >= 11) {
        m_LuminanceOffset.Serialize(archive);
    }
}

// --- Gradient map ----------------------------------------------------------------------------------------------------
DWORD CGradientMapParams::GetColourAt(double position) const {
    return m_gradient ? m_gradient->GetQuadValueDword(position) : TweenColour(position, 0xFF000000, 0xFFFFFFFF);
}

void CGradientMapParams::MakeLumTable(ColourList& table) const {
    table = MakeList([&](int i) { return GetColourAt(i / 255.0); });
}

CParams* CGradientMapParams::TweenParams(double progress, const CParams* other) const {
    const auto* const to = dynamic_cast<const CGradientMapParams*>(other);
    if (!to) {
        return CLumTableParams::TweenParams(progress, other);
    }
    const auto tween = [&](double end) { return TweenColour(progress, GetColourAt(end), to->GetColourAt(end)); };
    auto* const between = new CGradientMapParams;
    between->m_gradient = std::make_unique<Kernel::CGradientSolid>(tween(0), tween(1));
    return between;
}

bool CGradientMapParams::IsEqual(const CParams& other) const {
    if (!CParams::IsEqual(other)) {
        return false;
    }
    const Kernel::CGradient* const theirs = static_cast<const CGradientMapParams&>(other).GetGradient();
    return m_gradient && theirs ? *m_gradient == *theirs : !m_gradient && !theirs;
}

void CGradientMapParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CEffectParams::Serialize(archive);
    if (archive.IsStoring()) {
        archive.WriteObject(GetGradient());
    } else {
        m_gradient = archive.ReadOwned<Kernel::CGradient>();
    }
}

// --- Threshold -------------------------------------------------------------------------------------------------------
void CThresholdParams::MakeLumTable(ColourList& table) const {
    const std::int64_t lastBlack = RoundHalfUp(255 * GetThreshold());
    table = MakeList([&](int i) { return i <= lastBlack ? RGB(0, 0, 0) : RGB(255, 255, 255); });
}

CEffectParams* CThresholdParams::Merge(const CEffectParams* next) const {
    const auto* const other = dynamic_cast<const CThresholdParams*>(next);
    return other ? (other->GetThreshold() >= 1 ? other : this)->Clone() : CLumTableParams::Merge(next);
}

} // namespace OrvanAV::Effects
