#include "engine/foundation/Gain.h"

#include "platform/common/ArchiveHelpers.h"

#include <cmath>

namespace OrvanAV {
namespace {

const Persist::Class<CGain> enteredGain{"class OrvanAV::CGain", "CGain"};

constexpr double FaderRange = 60; // decibels at nine tenths of the way to an end

} // namespace

double FaderPosTodB20Safe(double position) {
    return position <= 0 ? FaderRange * std::log10(1 + position) : -FaderRange * std::log10(1 - position);
}
double dB20ToFaderPosSafe(double decibels) {
    return decibels <= 0 ? std::pow(10, decibels / FaderRange) - 1 : 1 - std::pow(10, -decibels / FaderRange);
}

double CGain::GetLinear() const {
    return std::pow(10, m_decibels / 20);
}
void CGain::SetLinear(double factor) {
    m_decibels = factor > 0 ? 20 * std::log10(factor) : GetMinusInf();
}

bool operator==(const CGain& a, const CGain& b) {
    return a.m_decibels == b.m_decibels || std::fabs(a.m_decibels - b.m_decibels) <= 0.000001;
}

void CGain::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_decibels);
}

} // namespace OrvanAV
