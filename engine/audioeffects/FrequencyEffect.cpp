#include "engine/audioeffects/FrequencyEffect.h"

#include "engine/audioeffects/EffectClasses.h"

#include <numbers>

namespace OrvanAV::Effects::Audio {

namespace {

constexpr double FullTurn = 2 * std::numbers::pi;

// In place, of a power of two. Forward and back again gives the same.
void FFT(bool forward, std::vector<std::complex<double>>& data) {
    const std::size_t count = data.size();
    for (std::size_t i = 1, reversed = 0; i < count; ++i) {
        for (std::size_t bit = count / 2; !((reversed ^= bit) & bit);) {
            bit /= 2;
        }
        if (i < reversed) {
            std::swap(data[i], data[reversed]);
        }
    }
    for (std::size_t half = 1; half < count; half *= 2) {
        const auto step = std::polar(1.0, (forward ? -FullTurn : FullTurn) / static_cast<double>(2 * half));
        std::complex<double> turn = 1;
        for (std::size_t first = 0; first < half; ++first, turn *= step) {
            for (std::size_t i = first; i < count; i += 2 * half) {
                const std::complex<double> turned = turn * data[i + half];
                data[i + half] = data[i] - turned;
                data[i] += turned;
            }
        }
    }
    for (std::complex<double>& value : data) {
        value /= forward ? static_cast<double>(count) : 1;
    }
}

std::vector<double> MakeHannWindow(int length) {
    std::vector<double> window;
    for (int i = 0; i < length; ++i) {
        window.push_back((1 - std::cos(FullTurn * (i + 0.5) / length)) / 2);
    }
    return window;
}

} // namespace

CTRange CFrequencyEffectOp::GetNeededRange(const CAudioEffectStateEnvelope& envelope, const CTRange& output) {
    const CTDur start = Continues(envelope, output) ? WindowLength : Hop - WindowLength; // the first window over it
    return {output.GetLeft() + start, output.GetRight() + CTDur(WindowLength)};
}

bool CFrequencyEffectOp::ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool continues,
                                       const CAudioBuffer& input, CAudioBuffer& output) {
    m_channels.resize(continues ? m_channels.size() : 0);
    m_channels.resize(input.GetChannelCount());
    const int count = input.GetSampleCount(), before = count - output.GetSampleCount(); // make no output yet
    const CTPos inputStart = range.GetLeft() + CTDur(WindowLength - before);
    for (int number = 0; Channel & channel : m_channels) {
        const float* const from = input.GetDataFloat(number, 0);
        float* const to = output.GetDataFloat(number++, 0);
        for (int i = 0; i < count; ++i) {
            channel.input[WindowLength - Hop + channel.done] = from[i];
            if (i >= before) {
                to[i - before] = channel.output[channel.done];
            }
            if (++channel.done == Hop) {
                ProcessWindow(envelope, inputStart + CTDur(i + 1 - WindowLength / 2), channel);
            }
        }
    }
    return true;
}

bool CFrequencyEffectOp::HasTail() const {
    const auto isAudible = [](float sample) { return std::abs(sample) > Quietest; };
    return std::ranges::any_of(m_channels, [&](const Channel& channel) {
        return std::ranges::any_of(channel.input, isAudible) || std::ranges::any_of(channel.output, isAudible);
    });
}

void CFrequencyEffectOp::ProcessWindow(const CAudioEffectStateEnvelope& envelope, CTPos middle, Channel& channel) {
    static const std::vector<double> window = MakeHannWindow(WindowLength);
    constexpr double Gain = 1 / (Overlap * 3 / 8.0); // each sample has been in several windows, twice

    Spectrum data(WindowLength);
    std::ranges::transform(window, channel.input, data.begin(), std::multiplies());
    FFT(true, data);
    for (int bin = 0; bin < BinCount; ++bin) { // a tone beside the middle of its bin turns more or less than expected
        const double turned = std::arg(data[bin] * std::conj(channel.last.spectrum[bin])) / FullTurn;
        channel.last.frequencies[bin] = bin + Overlap * std::remainder(turned - double(bin) / Overlap, 1);
        channel.last.spectrum[bin] = data[bin];
    }

    data.assign(WindowLength, 0);
    ProcessSpectrum(envelope, middle, channel.last, data, channel.phaseSums);
    for (int bin = BinCount; bin < WindowLength; ++bin) {
        data[bin] = std::conj(data[WindowLength - bin]);
    }
    FFT(false, data);

    std::shift_left(channel.input.begin(), channel.input.end(), Hop);
    std::fill(std::shift_left(channel.output.begin(), channel.output.end(), Hop), channel.output.end(), 0.f);
    for (int i = 0; i < WindowLength; ++i) {
        channel.output[i] += static_cast<float>(Gain * window[i] * data[i].real());
    }
    channel.done = 0;
}

} // namespace OrvanAV::Effects::Audio
