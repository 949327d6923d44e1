#include "engine/audioeffects/MaskEffect.h"

#include "engine/parameters/NumberEnvelope.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {
namespace {

constexpr std::uint32_t Step = 32;    // samples between two looks at the envelopes; in between gains move in a line
constexpr std::uint32_t Change = 512; // samples in which a sound gets from one level to that of a changed film

ChannelMatrix Between(const ChannelMatrix& a, const ChannelMatrix& b, double part) {
    return {std::lerp(a.leftFromLeft, b.leftFromLeft, part), std::lerp(a.leftFromRight, b.leftFromRight, part),
            std::lerp(a.rightFromLeft, b.rightFromLeft, part), std::lerp(a.rightFromRight, b.rightFromRight, part)};
}

} // namespace

ChannelMatrix operator*(const ChannelMatrix& a, const ChannelMatrix& b) {
    return {a.leftFromLeft * b.leftFromLeft + a.leftFromRight * b.rightFromLeft,
            a.leftFromLeft * b.leftFromRight + a.leftFromRight * b.rightFromRight,
            a.rightFromLeft * b.leftFromLeft + a.rightFromRight * b.rightFromLeft,
            a.rightFromLeft * b.leftFromRight + a.rightFromRight * b.rightFromRight};
}
ChannelMatrix operator*(double gain, const ChannelMatrix& a) {
    return {gain * a.leftFromLeft, gain * a.leftFromRight, gain * a.rightFromLeft, gain * a.rightFromRight};
}

double FaderGain(double position) {
    const double x = std::clamp(position, -1.0, 0.9);
    return x <= 0 ? std::pow(1 + x, 3) : 1 / std::pow(1 - x, 3);
}

ChannelMatrix PanMatrix(double position, std::int32_t mode) {
    const double p = std::clamp(position, -1.0, 1.0);
    const double centre = mode == 2 ? dB20ToFaderPosSafe(-3) : mode == 3 ? dB20ToFaderPosSafe(-6) : 0;
    ChannelMatrix m; // as positions of faders
    switch (mode) {
    case 0: // the louder side keeps its own sound and gets the other one's
        m = {p >= 0 ? -p : 0, std::max(-1 - p, -1.0), std::max(p - 1, -1.0), p <= 0 ? p : 0};
        break;
    case 4:
        m = {p >= 0 ? -p : 0, std::max(p - 1, -1.0), std::max(-1 - p, -1.0), p <= 0 ? p : 0};
        break;
    case 5:
        m = {-1, 0, -1, 0};
        break;
    case 6:
        m = {0, -1, 0, -1};
        break;
    case 7:
        m = {-1, 0, 0, -1};
        break;
    default: // the quieter side only loses
        m = {p < 0 ? centre * (p + 1) : centre - (centre + 1) * p, -1, -1,
             p < 0 ? centre + (centre + 1) * p : centre * (1 - p)};
    }
    return {FaderGain(m.leftFromLeft), FaderGain(m.leftFromRight), FaderGain(m.rightFromLeft),
            FaderGain(m.rightFromRight)};
}

CMaskEffect::CMaskEffect(const CMaskEffect& other) : Kernel::CRefCount(other) {
    Add(other);
}

void CMaskEffect::AddGain(const CGain& gain) {
    if (!gain.IsUnity()) {
        m_items.push_back({Item::Constant, gain.GetLinear(), nullptr, 0});
    }
}
void CMaskEffect::AddInversion() {
    m_items.push_back({Item::Constant, -1, nullptr, 0});
}
void CMaskEffect::AddVolume(const CEnvelope<double>* envelope) {
    if (!envelope) {
        return;
    }
    const auto* const keyed = dynamic_cast<const CTweenEnvelope<double, double>*>(envelope);
    if (keyed && keyed->GetKeyCount() == 0) {
        return;
    }
    const auto* const volume = dynamic_cast<const CVolumeEnvelope<double>*>(envelope);
    m_items.push_back({volume && !volume->IsCurve() ? Item::LinearVolume : Item::Volume, 1, envelope->Clone(), 0});
}
void CMaskEffect::AddPan(const CEnvelope<double>* envelope, std::int32_t mode) {
    m_items.push_back({Item::Pan, 1, envelope ? envelope->Clone() : nullptr, mode});
}
void CMaskEffect::AddChannelVolumes(const CEnvelope<double>& left, const CEnvelope<double>& right) {
    m_items.push_back({Item::LeftVolume, 1, left.Clone(), 0});
    m_items.push_back({Item::RightVolume, 1, right.Clone(), 0});
}
void CMaskEffect::Add(const CMaskEffect& other) {
    for (const Item& item : other.m_items) {
        m_items.push_back({item.kind, item.gain, item.envelope ? item.envelope->Clone() : nullptr, item.panMode});
    }
}

ChannelMatrix CMaskEffect::Item::At(CTPos sample) const {
    const double value = envelope ? envelope->Evaluate(sample) : 0;
    switch (kind) {
    case Constant:
        return gain * ChannelMatrix();
    case Volume:
        return FaderGain(value) * ChannelMatrix();
    case LinearVolume:
        return value * ChannelMatrix();
    case LeftVolume:
        return {.leftFromLeft = FaderGain(value)};
    case RightVolume:
        return {.rightFromRight = FaderGain(value)};
    case Pan:
        break;
    }
    return PanMatrix(value, panMode);
}

ChannelMatrix CMaskEffect::GetMatrix(CTPos sample) const {
    ChannelMatrix matrix;
    for (const Item& item : m_items) {
        matrix = item.At(sample) * matrix;
    }
    return matrix;
}

void CMaskEffect::Apply(CAudioBuffer& buffer, CTPos firstSample) const {
    if (IsIdentity() || buffer.GetChannelCount() < 1) {
        return;
    }
    float* const left = buffer.GetDataFloat(0, 0);
    float* const right = buffer.GetDataFloat(std::min(1, buffer.GetChannelCount() - 1), 0);
    const auto at = [&](std::uint32_t sample) {
        const ChannelMatrix matrix = GetMatrix(firstSample + CTDur(sample));
        return m_before && sample < Change ? Between(*m_before, matrix, double(sample) / Change) : matrix;
    };
    ChannelMatrix from = at(0);
    for (std::uint32_t first = 0; first < buffer.GetSampleCount(); first += Step) {
        const ChannelMatrix to = at(first + Step);
        const std::uint32_t count = std::min(Step, buffer.GetSampleCount() - first);
        for (std::uint32_t i = 0; i < count; ++i) {
            const ChannelMatrix m = Between(from, to, static_cast<double>(i) / Step);
            const double l = left[first + i], r = right[first + i];
            left[first + i] = static_cast<float>(m.leftFromLeft * l + m.leftFromRight * r);
            if (right != left) {
                right[first + i] = static_cast<float>(m.rightFromLeft * l + m.rightFromRight * r);
            }
        }
        from = to;
    }
}

void CMaskEffect::Serialize(CArchive& archive) const {
    for (const Item& item : m_items) {
        archive << static_cast<std::int32_t>(item.kind) << item.gain << item.panMode
                << static_cast<const CEnvelope<double>*>(item.envelope.get());
    }
}

} // namespace OrvanAV
