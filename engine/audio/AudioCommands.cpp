#include "engine/audio/AudioCommands.h"

#include "engine/audio/AudioLevelsCache.h"
#include "engine/foundation/AudioUtils.h"
#include "platform/common/ArchiveHelpers.h"

#include <numeric>

namespace OrvanAV::Cmd::Audio {

IMPLEMENT_DYNAMIC(CAudioData, CData)
IMPLEMENT_DYNAMIC(CAudioCmd, CAVCmd)
IMPLEMENT_DYNCREATE(CNullSource, CAudioCmd)
IMPLEMENT_DYNCREATE(CAdd, CAudioCmd)
IMPLEMENT_DYNCREATE(CMask, CAudioCmd)
IMPLEMENT_DYNCREATE(CMix, CAudioCmd)
IMPLEMENT_DYNCREATE(CAudioProcEffect, CAudioCmd)
IMPLEMENT_DYNCREATE(CMeter, CAudioCmd)
IMPLEMENT_DYNCREATE(CTerminateCmd, CAudioCmd)

// --- CAudioCmd -------------------------------------------------------------------------------------------------------

void CAudioCmd::Serialize(CArchive& archive) {
    CAVCmd::Serialize(archive);
    archive << m_range << std::int32_t{m_channelCount};
}

CmdResult CAudioCmd::Execute() {
    const Kernel::CPtr<CAudioFrame> frame = Produce();
    return frame && GetOutputPin(0)->SetData(new CAudioData(frame)) ? CmdDone : CmdFailed;
}

CAudioFrame* CAudioCmd::GetInput(int index) const {
    const auto* const data = dynamic_cast<const CAudioData*>(GetInputPin(index)->GetData());
    return data ? data->GetFrame() : nullptr;
}

Kernel::CPtr<CAudioFrame> CAudioCmd::GetChangeable(int index) const {
    CAudioFrame* const frame = GetInput(index);
    return frame && GetInputPin(index)->GetData()->IsShared() ? frame->Clone() : frame;
}

// --- The commands ----------------------------------------------------------------------------------------------------

Kernel::CPtr<CAudioFrame> CNullSource::Produce() {
    return CreateAudioFrame(m_range, m_channelCount);
}

Kernel::CPtr<CAudioFrame> CAdd::Produce() {
    const Kernel::CPtr<CAudioFrame> sum = CreateAudioFrame(m_range, m_channelCount);
    for (int i = 0; sum && i < GetInputCount(); ++i) {
        const CAudioFrame* const input = GetInput(i);
        for (int channel = 0; input && channel < m_channelCount; ++channel) {
            const float* const in = input->GetBuffer()->GetDataFloat(channel, 0);
            float* const out = sum->GetBuffer()->GetDataFloat(channel, 0);
            std::transform(out, out + sum->GetBuffer()->GetSampleCount(), in, out, std::plus());
        }
    }
    return sum;
}

void CMask::Serialize(CArchive& archive) {
    CAudioCmd::Serialize(archive);
    m_effect->Serialize(archive);
}

Kernel::CPtr<CAudioFrame> CMask::Produce() {
    const Kernel::CPtr<CAudioFrame> frame = GetChangeable(0);
    if (frame) {
        m_effect->Apply(*frame->GetBuffer(), m_range.GetLeft());
    }
    return frame;
}

void CMix::Serialize(CArchive& archive) {
    CAudioCmd::Serialize(archive);
    archive << static_cast<const CEnvelope<double>*>(m_envelope.get());
}

// The sound of this range. It may have been read with buffers before, as what follows it has been read now.
Kernel::CPtr<CAudioFrame> CMix::TakeInput() {
    const CAudioFrame* const input = GetInput(0);
    if (!input) {
        return nullptr;
    }
    const CTPos end = std::max(GetFrameRange(*input).GetRight(), m_range.GetRight());
    const Kernel::CPtr<CAudioFrame> known = CreateAudioFrame({m_range.GetLeft(), end}, m_channelCount);
    if (known && m_readAhead->sound) {
        CopyAudioFrame(*known, *m_readAhead->sound);
    }
    if (known) {
        CopyAudioFrame(*known, *input);
    }
    m_readAhead->sound = known;
    return known;
}

Kernel::CPtr<CAudioFrame> CMix::Produce() {
    const Kernel::CPtr<CAudioFrame> dry = TakeInput();
    const Kernel::CPtr<CAudioFrame> wet = GetChangeable(1);
    for (int channel = 0; dry && wet && channel < wet->GetBuffer()->GetChannelCount(); ++channel) {
        const float* const in = dry->GetBuffer()->GetDataFloat(channel, 0);
        float* const out = wet->GetBuffer()->GetDataFloat(channel, 0);
        float mix = 1;
        for (std::uint32_t i = 0; i < wet->GetBuffer()->GetSampleCount(); ++i) {
            if (i % 32 == 0) {
                mix = static_cast<float>(m_envelope->Evaluate(m_range.GetLeft() + CTDur(i)));
            }
            out[i] = in[i] + (out[i] - in[i]) * mix;
        }
    }
    return wet;
}

void CAudioProcEffect::Serialize(CArchive& archive) {
    CAudioCmd::Serialize(archive);
    archive << m_wrapper.Get();
}

Kernel::CPtr<CAudioFrame> CAudioProcEffect::Produce() {
    CAudioFrame* const input = GetInput(0);
    if (!input || m_wrapper->IsIdentity()) {
        return input ? CutAudioFrame(*input, m_range) : nullptr;
    }
    if (!m_op) {
        m_op = m_wrapper->CreateTarget();
    }
    Kernel::CPtr<CAudioFrame> output;
    if (m_op) {
        m_wrapper->SetIntoTarget(*m_op);
        m_op->Process(m_range, output, *input);
    }
    return output;
}

CMeter::CMeter(CAudioLevelsCache* levels, std::uint32_t source) : CAudioCmd(1), m_levels(levels), m_source(source) {}
CMeter::~CMeter() = default;

// In short pieces, so that a meter can follow.
Kernel::CPtr<CAudioFrame> CMeter::Produce() {
    constexpr std::uint32_t Piece = 1024;
    CAudioFrame* const frame = GetInput(0);
    const CAudioBuffer* const buffer = frame ? frame->GetBuffer() : nullptr;
    for (std::uint32_t begin = 0; buffer && begin < buffer->GetSampleCount(); begin += Piece) {
        const std::uint32_t end = std::min(begin + Piece, buffer->GetSampleCount());
        CAudioLevelsCache::SegLevel level;
        level.range = CTRange(m_range.GetLeft() + CTDur(begin), m_range.GetLeft() + CTDur(end));
        level.range.SetToStandardRate(m_sampleRate);
        for (int i = 0; i < 2; ++i) {
            const float* const samples = buffer->GetDataFloat(std::min(i, buffer->GetChannelCount() - 1), 0);
            level.peaks[static_cast<std::size_t>(i)] =
                std::accumulate(samples + begin, samples + end, 0.0F,
                                [](float peak, float sample) { return std::max(peak, std::abs(sample)); });
        }
        m_levels->AddToCache(m_source, level);
    }
    return frame;
}

// Whoever speaks on one side only is heard.
static Kernel::CPtr<CAudioFrame> MixToMono(const CAudioFrame& stereo, const CTRange& range) {
    const Kernel::CPtr<CAudioFrame> mono = CreateAudioFrame(range, 1);
    if (mono) {
        const CAudioBuffer& in = *stereo.GetBuffer();
        const float *const left = in.GetDataFloat(0, 0), *const right = in.GetDataFloat(1, 0);
        const std::uint32_t count = std::min(in.GetSampleCount(), mono->GetBuffer()->GetSampleCount());
        std::transform(left, left + count, right, mono->GetBuffer()->GetDataFloat(0, 0),
                       [](float a, float b) { return (a + b) / 2; });
    }
    return mono;
}

Kernel::CPtr<CAudioFrame> CTerminateCmd::Produce() {
    Kernel::CPtr<const CAudioFrame> input = GetInput(0);
    if (input && m_format.GetChannelCount() == 1 && input->GetBuffer()->GetChannelCount() == 2) {
        input = MixToMono(*input, m_range);
    }
    const Kernel::CPtr<CAudioBuffer> buffer = new CAudioBuffer;
    const auto length = static_cast<std::uint32_t>(m_range.Size().GetSamples());
    const auto type = static_cast<AudioSampleDataType>(m_format.GetBitsPerSample());
    if (!input || !buffer->Create(length, m_format.GetChannelCount(), type, AudioLayout_Interleaved, true)) {
        return nullptr;
    }
    CopyAudioBuffer(*buffer, *input->GetBuffer(), 0, std::min(length, input->GetBuffer()->GetSampleCount()), 0);
    const Kernel::CPtr<CAudioFrame> frame = new CAudioFrame;
    frame->SetBuffer(buffer);
    frame->SetValidRange({0, static_cast<std::int32_t>(length)});
    frame->SetSampleRate(m_format.GetSampleRate());
    return frame;
}

} // namespace OrvanAV::Cmd::Audio
