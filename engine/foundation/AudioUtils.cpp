#include "engine/foundation/AudioUtils.h"

#include "platform/raster/FilterKernel.h"

#include <algorithm>

namespace OrvanAV {
namespace {

float ReadSample(const BYTE* sample, AudioSampleDataType type) {
    switch (type) {
    case AudioSample_8u:
        return (static_cast<float>(*sample) - 128) / 128;
    case AudioSample_16i: {
        std::int16_t value;
        std::memcpy(&value, sample, sizeof value);
        return static_cast<float>(value) / 32'768;
    }
    case AudioSample_24i:
        return static_cast<float>(
                   static_cast<std::int32_t>(sample[0] << 8 | sample[1] << 16 | DWORD(sample[2]) << 24)) /
               2'147'483'648.0f;
    case AudioSample_32i: {
        std::int32_t value;
        std::memcpy(&value, sample, sizeof value);
        return static_cast<float>(value) / 2'147'483'648.0f;
    }
    case AudioSample_Float:
        break;
    }
    float value;
    std::memcpy(&value, sample, sizeof value);
    return value;
}

// What is too loud stays at the end of the range; what is no number is silence.
void WriteSample(BYTE* sample, AudioSampleDataType type, float value) {
    const double held = std::isnan(value) ? 0 : std::clamp<double>(value, -1, 1);
    const auto whole = [held](double full) {
        return static_cast<std::int64_t>(std::lround(std::min(held * full, full - 1)));
    };
    switch (type) {
    case AudioSample_8u:
        *sample = static_cast<BYTE>(whole(128) + 128);
        break;
    case AudioSample_16i: {
        const auto number = static_cast<std::int16_t>(whole(32'768));
        std::memcpy(sample, &number, sizeof number);
        break;
    }
    case AudioSample_24i: {
        const std::int64_t number = whole(8'388'608);
        std::memcpy(sample, &number, 3);
        break;
    }
    case AudioSample_32i: {
        const auto number = static_cast<std::int32_t>(whole(2'147'483'648.0));
        std::memcpy(sample, &number, sizeof number);
        break;
    }
    case AudioSample_Float:
        std::memcpy(sample, &value, sizeof value);
    }
}

} // namespace

Kernel::CPtr<CAudioFrame> CreateAudioFrame(const CTRange& range, int channelCount) {
    const Kernel::CPtr<CAudioBuffer> buffer = new CAudioBuffer;
    const auto length = static_cast<std::int32_t>(range.Size().GetSamples());
    if (length <= 0 || !buffer->Create(static_cast<std::uint32_t>(length), channelCount, AudioSample_Float,
                                       AudioLayout_Separate, true)) {
        return nullptr;
    }
    const Kernel::CPtr<CAudioFrame> frame = new CAudioFrame;
    frame->SetBuffer(buffer);
    frame->SetValidRange({0, length});
    frame->SetDevicePos(static_cast<std::int32_t>(range.GetLeft().GetSamples()));
    return frame;
}

CTRange GetFrameRange(const CAudioFrame& frame) {
    const CAudioFrame::Range& valid = frame.GetValidRange();
    return {CTPos(frame.GetDevicePos()), CTPos(frame.GetDevicePos() + valid.GetRight() - valid.GetLeft())};
}

void CopyAudioFrame(CAudioFrame& destination, const CAudioFrame& source) {
    const CTRange to = GetFrameRange(destination), from = GetFrameRange(source);
    const std::int64_t first = std::max(from.GetLeft(), to.GetLeft()).GetSamples();
    const std::int64_t end = std::min(from.GetRight(), to.GetRight()).GetSamples();
    if (first < end) {
        const auto inBuffer = [first](const CAudioFrame& frame, const CTRange& range) {
            return static_cast<std::uint32_t>(frame.GetValidRange().GetLeft() + first - range.GetLeft().GetSamples());
        };
        CopyAudioBuffer(*destination.GetBuffer(), *source.GetBuffer(), inBuffer(destination, to),
                        static_cast<std::uint32_t>(end - first), inBuffer(source, from));
    }
}

Kernel::CPtr<CAudioFrame> CutAudioFrame(const CAudioFrame& frame, const CTRange& range) {
    const CTRange held = GetFrameRange(frame);
    if (held.GetLeft() == range.GetLeft() && held.GetRight() == range.GetRight() &&
        frame.GetValidRange().GetLeft() == 0) {
        return frame.Share();
    }
    const Kernel::CPtr<CAudioFrame> part = CreateAudioFrame(range, frame.GetBuffer()->GetChannelCount());
    if (part) {
        CopyAudioFrame(*part, frame);
    }
    return part;
}

void CopyAudioBuffer(CAudioBuffer& destination, const CAudioBuffer& source, std::uint32_t destinationSample,
                     std::uint32_t count, std::uint32_t sourceSample, double gain) {
    const AudioSampleDataType from = source.GetSampleType(), to = destination.GetSampleType();
    const std::size_t fromStep = static_cast<std::size_t>(source.GetSampleStride()) * ((from & 0xFF) / 8);
    const std::size_t toStep = static_cast<std::size_t>(destination.GetSampleStride()) * ((to & 0xFF) / 8);
    const bool isCopy = from == to && std::fabs(gain - 1) <= 1e-6;
    for (int channel = 0; channel < destination.GetChannelCount(); ++channel) {
        const BYTE* in = source.GetData(std::min(channel, source.GetChannelCount() - 1), sourceSample);
        BYTE* out = destination.GetData(channel, destinationSample);
        if (isCopy && fromStep == toStep && source.GetSampleStride() == 1) {
            std::memcpy(out, in, count * fromStep);
            continue;
        }
        for (std::uint32_t i = 0; i < count; ++i, in += fromStep, out += toStep) {
            WriteSample(out, to, ReadSample(in, from) * static_cast<float>(gain));
        }
    }
}

static CFilterKernel GetFilter(double step) {
    constexpr double Fastest = 1'000; // that anybody can set; damaged films may say more, and the table grows with it
    const double speed = std::clamp(std::fabs(step), 1.0, Fastest);
    CFilterKernel filter(CFilterKernel::Sinc);
    filter.SetLobes(speed <= 2 ? 16 : 4); // with fewer, false tones are heard; who listens faster does not mind
    filter.SetScale(speed);               // what would be too high to hear goes
    return filter;
}

int SoundResampler::GetReach(double step) {
    return static_cast<int>(std::ceil(GetFilter(step).GetSupport() / 2));
}

SoundResampler::SoundResampler(double step) : m_reach(GetReach(step)) {
    const CFilterKernel filter = GetFilter(step);
    m_weights.resize(static_cast<std::size_t>((Phases + 1) * 2 * m_reach));
    for (int phase = 0; phase <= Phases; ++phase) {
        float* const weights = m_weights.data() + phase * 2 * m_reach;
        double sum = 0;
        for (int i = 0; i < 2 * m_reach; ++i) {
            weights[i] = static_cast<float>(filter.GetValue(i - (m_reach - 1) - static_cast<double>(phase) / Phases));
            sum += weights[i];
        }
        for (int i = 0; i < 2 * m_reach && std::fabs(sum) > 1e-6; ++i) {
            weights[i] = static_cast<float>(weights[i] / sum);
        }
    }
}

void SoundResampler::Resample(CAudioBuffer& output, std::uint32_t first, std::uint32_t count, const CDouble128& place,
                              double step, const CAudioBuffer& source, std::int64_t sourceFirst) const {
    const auto length = static_cast<std::int64_t>(source.GetSampleCount());
    std::vector<float> atEnd(static_cast<std::size_t>(2 * m_reach));
    for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
        const int sourceChannel = std::min(channel, source.GetChannelCount() - 1);
        const float* const in = source.GetDataFloat(sourceChannel, 0);
        float* const out = output.GetDataFloat(channel, first);
        for (std::uint32_t k = 0; k < count; ++k) {
            const CDouble128 at = place + CDouble128(step * k);
            const std::int64_t whole = at.Floor();
            const double fraction = static_cast<double>(at.GetInteger() - whole) + at.GetFraction();
            const float* const weights = WeightsAt(fraction);
            const std::int64_t begin = whole - sourceFirst - (m_reach - 1);
            const bool isInside = begin >= 0 && begin + 2 * m_reach <= length;
            for (std::int64_t i = 0; !isInside && i < 2 * m_reach; ++i) {
                atEnd[i] = in[std::clamp<std::int64_t>(begin + i, 0, length - 1)];
            }
            const float* const around = isInside ? in + begin : atEnd.data();
            float sum = 0;
#pragma omp simd reduction(+ : sum)
            for (int i = 0; i < 2 * m_reach; ++i) {
                sum += weights[i] * around[i];
            }
            out[k] = sum;
        }
    }
}

} // namespace OrvanAV
