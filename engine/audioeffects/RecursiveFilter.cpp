#include "engine/audioeffects/RecursiveFilter.h"

#include "engine/audioeffects/EffectClasses.h"

#include <functional>
#include <numbers>
#include <span>

namespace OrvanAV::Effects::Audio {

using std::numbers::pi;

// --- Design ----------------------------------------------------------------------------------------------------------
// A Chebyshev filter: its poles lie on an ellipse. Each pair is made into a low pass with its edge at one radian a
// sample, and that edge is then moved.
static StageCoefficients DesignPolePair(double ratio, Side passed, double ripple, int poles, int pair) {
    const double angle = pi / (2 * poles) + pair * pi / poles;
    double real = -std::cos(angle), imaginary = std::sin(angle);
    if (ripple > 0) {
        const double depth = 1 / std::sqrt(std::pow(100 / (100 - ripple), 2) - 1);
        const double v = std::asinh(depth) / poles, k = std::cosh(std::acosh(depth) / poles);
        real *= std::sinh(v) / k;
        imaginary *= std::cosh(v) / k;
    }

    const double t = 2 * std::tan(0.5), m = (real * real + imaginary * imaginary) * t * t;
    const double y1 = (8 - 2 * m) / (4 - 4 * real * t + m), y2 = -(4 + 4 * real * t + m) / (4 - 4 * real * t + m);

    const double w = pi * ratio;
    const double k =
        passed == Side::High ? -std::cos(w + 0.5) / std::cos(w - 0.5) : std::sin(0.5 - w) / std::sin(0.5 + w);
    const double d = 1 + y1 * k - y2 * k * k;
    const double b1 = (2 * k + y1 + y1 * k * k - 2 * y2 * k) / d, b2 = (y2 - k * k - y1 * k) / d;

    // Both zeros lie at the far end of what is stopped; the far end of what passes stays as loud as it is.
    const double a = (1 - b1 - b2) / 4, sign = passed == Side::High ? -1 : 1;
    return {a, sign * 2 * a, a, sign * b1, b2};
}

Stages DesignStages(double ratio, Side passed, double ripple, int poles) {
    Stages stages;
    for (int pair = 0; pair < poles / 2; ++pair) {
        stages.push_back(DesignPolePair(std::clamp(ratio, LowestRatio, HighestRatio), passed, ripple, poles, pair));
    }
    return stages;
}

// A high shelf is the mirror image of a low one.
StageCoefficients DesignShelf(double ratio, Side raised, double decibels) {
    const double a = std::pow(10, std::clamp(decibels, -60.0, 60.0) / 40);
    const double w = 2 * pi * std::clamp(ratio, LowestRatio, HighestRatio), sign = raised == Side::High ? -1 : 1;
    const double c = sign * std::cos(w), s = std::sqrt(2 * a) * std::sin(w);
    const double above = (a + 1) - (a - 1) * c, below = (a + 1) + (a - 1) * c, d = below + s;
    return {a * (above + s) / d, sign * 2 * a * ((a - 1) - (a + 1) * c) / d, a * (above - s) / d,
            sign * 2 * ((a - 1) + (a + 1) * c) / d, (s - below) / d};
}

// --- As polynomials --------------------------------------------------------------------------------------------------
static std::vector<double> Multiply(const std::vector<double>& one, const std::vector<double>& other) {
    std::vector<double> product(one.size() + other.size() - 1);
    for (std::size_t i = 0; i < one.size(); ++i) {
        for (std::size_t k = 0; k < other.size(); ++k) {
            product[i + k] += one[i] * other[k];
        }
    }
    return product;
}

// The filter is a(z) / (1 - b(z)). This goes from b to the divisor, and back.
static std::vector<double> Invert(std::vector<double> b) {
    std::ranges::transform(b, b.begin(), std::negate());
    b.front() += 1;
    return b;
}

Polynomials CombineStages(const Polynomials& one, const Polynomials& other, bool series) {
    const std::vector<double> divisor = Invert(one.b), otherDivisor = Invert(other.b);
    Polynomials both{Multiply(one.a, series ? other.a : otherDivisor), Invert(Multiply(divisor, otherDivisor))};
    if (!series) {
        std::ranges::transform(both.a, Multiply(other.a, divisor), both.a.begin(), std::plus());
    }
    return both;
}

static Polynomials ToPolynomials(const Stages& stages) {
    Polynomials whole;
    for (const auto& [a0, a1, a2, b1, b2] : stages) {
        whole = CombineStages(whole, {{a0, a1, a2}, {0, b1, b2}}, true);
    }
    return whole;
}

Polynomials DesignPolynomial(double ratio, Side passed, double ripple, int poles) {
    return ToPolynomials(DesignStages(ratio, passed, ripple, poles));
}

Polynomials CRecursiveFilterParams::GetCoefficients(int sampleRate) const {
    if (IsIdentity(sampleRate)) {
        return {};
    }
    Polynomials sum{{0}, {0}};
    for (const Stages& stages : GetFilterStages(sampleRate)) {
        sum = CombineStages(sum, ToPolynomials(stages), false);
    }
    return sum;
}

// --- Running ---------------------------------------------------------------------------------------------------------
namespace {

// Of one channel.
class Filter {
public:
    explicit Filter(const FilterDesign& design = {}) {
        for (const Stages& stages : design) {
            m_chains.emplace_back(stages.begin(), stages.end());
        }
    }
    double Run(double sample) {
        double sum = 0;
        for (std::vector<Stage>& chain : m_chains) {
            double x = sample;
            for (Stage& stage : chain) {
                x = stage.Run(x);
            }
            sum += x;
        }
        return sum;
    }

private:
    struct Stage : StageCoefficients {
        Stage(const StageCoefficients& coefficients) : StageCoefficients(coefficients) {}
        double Run(double x) {
            const double y = a0 * x + a1 * x1 + a2 * x2 + Inaudible + b2 * y2 + b1 * y1;
            x2 = std::exchange(x1, x);
            y2 = std::exchange(y1, y);
            return y;
        }
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    };
    std::vector<std::vector<Stage>> m_chains;
};

// The filter is that of the middle of each buffer. When it changes, the new one first hears the sound that has just
// passed, so that it has settled, and then takes over from the old one in a short fade.
class CRecursiveFilterOp : public CSettledOp {
    static constexpr std::size_t Fade = 128; // samples

    bool ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool continues,
                       const CAudioBuffer& input, CAudioBuffer& output) override {
        const std::size_t count = output.GetSampleCount();
        const auto params =
            GetParams<CRecursiveFilterParams>(envelope, range.GetLeft() + CTDur(std::int64_t(count / 2)));
        const bool filters = params && !params->IsIdentity(GetSampleRate());
        const FilterDesign design = filters ? params->GetFilterStages(GetSampleRate()) : FilterDesign(1);
        const std::size_t before = input.GetSampleCount() - count;
        if (!continues || std::ssize(m_channels) != output.GetChannelCount()) {
            m_channels.assign(output.GetChannelCount(), {Filter(design), {}});
            m_design = design;
        }
        for (int i = 0; i < output.GetChannelCount(); ++i) {
            const float* const sound = input.GetDataFloat(i, 0);
            for (std::size_t k = 0; k < before; ++k) {
                m_channels[i].filter.Run(sound[k]);
            }
            Process(m_channels[i], design, {sound + before, count}, output.GetDataFloat(i, 0));
        }
        m_design = design;
        m_isAudible = false;
        for (int i = 0; i < output.GetChannelCount(); ++i) {
            m_isAudible |= std::any_of(output.GetDataFloat(i, 0), output.GetDataFloat(i, 0) + count,
                                       [](float sample) { return std::abs(sample) > Quietest; });
        }
        return true;
    }

    bool HasTail() const override { return m_isAudible; }

    struct Channel {
        Filter filter;
        std::vector<float> passed; // the last of its input
    };

    void Process(Channel& channel, const FilterDesign& design, std::span<const float> input, float* output) const {
        auto& [filter, passed] = channel;
        std::size_t i = 0;
        if (design != m_design) {
            Filter old = std::exchange(filter, Filter(design));
            for (const float sample : passed) {
                filter.Run(sample);
            }
            for (const std::size_t fade = std::min(Fade, input.size()); i < fade; ++i) {
                output[i] = static_cast<float>(std::lerp(old.Run(input[i]), filter.Run(input[i]), double(i) / fade));
            }
        }
        for (; i < input.size(); ++i) {
            output[i] = static_cast<float>(filter.Run(input[i]));
        }
        passed.insert(passed.end(), input.begin(), input.end());
        passed.erase(passed.begin(), passed.end() - std::min(passed.size(), Remembered));
    }

    FilterDesign m_design;
    std::vector<Channel> m_channels;
    bool m_isAudible = false; // what came out last
};

using CRecursiveFilterEnvelope = CStateEnvelopeOf<CRecursiveFilterOp>;
ENTER_WRAPPER(CRecursiveFilterEnvelope)

} // namespace

CAudioEffectEnvelopeWrapper* CRecursiveFilterParams::CreateEnvelopeWrapper() const {
    return new CRecursiveFilterEnvelope;
}

} // namespace OrvanAV::Effects::Audio
