#include "engine/audioeffects/Reverb.h"

#include "engine/audioeffects/EffectClasses.h"
#include "engine/foundation/Rounding.h"

#include <array>
#include <bit>
#include <numbers>
#include <numeric>
#include <optional>

namespace OrvanAV::Effects::Audio {

namespace {

// A few early reflections, and twelve delay lines that feed each other and lose a little on each round.
constexpr int Lines = 12;
constexpr int LineLengths[Lines] = {601, 691, 773, 839, 919, 997, 1061, 1093, 1129, 1151, 1171, 1187}; // samples

struct Reflection {
    double gain, seconds; // in a room of size 1
};
constexpr struct Ear {
    Reflection reflections[4];
    double signs[Lines]; // with which it hears the lines
} Ears[] = {
    {{{1.35, 0.009}, {-1.15, 0.0118}, {-1.14, 0.0213}, {1.15, 0.0205}}, {1, 1, -1, 1, 1, -1, -1, -1, 1, 1, -1, 1}},
    {{{1.35, 0.0145}, {-1.16, 0.01}, {-1.0, 0.0205}, {1.14, 0.023}}, {1, -1, -1, -1, 1, 1, -1, 1, 1, -1, -1, -1}},
};
constexpr double LinesBegin = 0.024; // seconds in a room of size 1
constexpr double LongestDelay = 1 + LinesBegin;

class DelayLine {
public:
    DelayLine() = default;
    explicit DelayLine(double longest) : m_samples(std::bit_ceil(static_cast<std::size_t>(longest) + 2)) {}
    void Write(double sample) { m_samples[++m_last & (m_samples.size() - 1)] = sample; }
    double Read(std::size_t beforeLast) const { return m_samples[(m_last - beforeLast) & (m_samples.size() - 1)]; }
    bool IsAudible() const {
        return std::ranges::any_of(m_samples, [](double sample) { return std::abs(sample) > Quietest; });
    }

private:
    std::vector<double> m_samples;
    std::size_t m_last = 0;
};

// What the settings come to; delays in samples.
struct Room {
    Room(const CReverbParams& params, double rate) {
        const auto delay = [&](double seconds) {
            return RoundHalfUp(rate * seconds * params.GetSize()) + RoundHalfUp(params.GetPreDelay() / 1000 * rate);
        };
        for (int ear = 0; ear < 2; ++ear) {
            std::ranges::transform(Ears[ear].reflections, reflections[ear], delay, &Reflection::seconds);
        }
        intoLines = std::max<std::int64_t>(delay(LinesBegin) - LineLengths[0], 0);

        const double time = params.GetReverbTime();
        const double ofHighs = 1 - std::min(params.GetHighDamping(), 0.8 * std::min(time / 5000, 1.0));
        double loudest = 1;
        for (int i = 0; i < Lines; ++i) {
            const double decades = -3000 * LineLengths[i] / (rate * time), gain = std::pow(10, decades);
            // From 1 on, as at low rates, it would grow instead of dying away.
            damping[i] = std::min(decades * std::numbers::ln10 / 4 * (1 - 1 / (ofHighs * ofHighs)), 0.95);
            gains[i] = gain * (1 - damping[i]);
            loudest += gain;
        }
        for (const Reflection& reflection : Ears[0].reflections) {
            loudest += std::abs(reflection.gain);
        }
        wet = params.GetMix() / loudest;
    }

    std::int64_t reflections[2][4], intoLines;
    double gains[Lines], damping[Lines], wet;
};

// Where a delay changes both are heard, more and more of the new one.
class CReverbOp : public CAudioEffectStateOp {
    bool ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool continues,
                       const CAudioBuffer& input, CAudioBuffer& output) override {
        const auto params = GetParams<CReverbParams>(envelope, range.GetLeft());
        if (!params) {
            return false;
        }
        const Room room(*params, GetSampleRate());
        if (!continues || !m_sound) {
            m_sound.emplace(GetSampleRate(), room);
        }
        const Room before = std::exchange(m_sound->room, room);
        for (std::uint32_t i = 0; i < output.GetSampleCount(); ++i) {
            const double part = (i + 1.0) / output.GetSampleCount();
            m_sound->Advance(before, part, *input.GetDataFloat(0, i));
            for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
                const double dry = (1 - Between(before.wet, room.wet, part)) * *input.GetDataFloat(channel, i);
                const double heard = channel < 2 ? m_sound->Hear(before, part, channel) : 0;
                *output.GetDataFloat(channel, i) = static_cast<float>(dry + heard);
            }
        }
        return true;
    }

    bool HasTail() const override {
        return m_sound && (m_sound->input.IsAudible() || std::ranges::any_of(m_sound->lines, &DelayLine::IsAudible));
    }

    // What is under way in the room.
    struct Sound {
        Sound(int rate, const Room& first) : room(first), input(rate * LongestDelay) {
            lines.fill(DelayLine(LineLengths[Lines - 1]));
        }

        // The part is how far it is from the room before to this one.
        void Advance(const Room& before, double part, double sample) {
            input.Write(sample + Inaudible);
            double sum = 0;
            for (int i = 0; i < Lines; ++i) {
                sum += ends[i] = Between(before.gains[i], room.gains[i], part) * lines[i].Read(LineLengths[i] - 1) +
                                 Between(before.damping[i], room.damping[i], part) * ends[i];
            }
            const double entering = Between(input.Read(before.intoLines), input.Read(room.intoLines), part);
            const double common = entering - sum * 2 / Lines; // a reflection: no energy is gained
            for (int i = 0; i < Lines; ++i) {
                lines[(i + 1) % Lines].Write(common + ends[i]);
            }
        }
        double Hear(const Room& before, double part, int ear) const {
            double sum = std::inner_product(ends.begin(), ends.end(), Ears[ear].signs, 0.0);
            for (int i = 0; i < 4; ++i) {
                sum += Ears[ear].reflections[i].gain *
                       Between(input.Read(before.reflections[ear][i]), input.Read(room.reflections[ear][i]), part);
            }
            return sum * Between(before.wet, room.wet, part);
        }

        Room room;
        DelayLine input;
        std::array<DelayLine, Lines> lines;
        std::array<double, Lines> ends{}; // what comes out of them, damped
    };
    std::optional<Sound> m_sound;
};

using CReverbEnvelope = CStateEnvelopeOf<CReverbOp>;
ENTER_WRAPPER(CReverbEnvelope)
ENTER_AUDIO_EFFECT(CReverbParams)

} // namespace

CAudioEffectEnvelopeWrapper* CReverbParams::CreateEnvelopeWrapper() const {
    return new CReverbEnvelope;
}

} // namespace OrvanAV::Effects::Audio
