#include "engine/audioeffects/vst/VstEffect.h"

#include "engine/audioeffects/EffectClasses.h"
#include "engine/foundation/AudioUtils.h"

namespace OrvanAV::Effects::Audio {

namespace {

class CVstOp : public CAudioEffectStateOp {
    // Its output comes late, so it has to hear the sound that much earlier. Where it begins anew, the first of what it
    // answers is dropped instead.
    CTRange GetNeededRange(const CAudioEffectStateEnvelope& envelope, const CTRange& output) override {
        const bool continues = Continues(envelope, output);
        if (!continues && m_restartedAt != output.GetLeft()) {
            m_restartedAt = output.GetLeft();
            m_delay = Adjust(envelope, output) ? m_plugin->Restart() : 0;
        }
        return {output.GetLeft() + CTDur(continues ? m_delay : 0), output.GetRight() + CTDur(m_delay)};
    }

    bool ProcessBuffer(const CAudioEffectStateEnvelope& envelope, const CTRange& range, bool, const CAudioBuffer& input,
                       CAudioBuffer& output) override {
        m_restartedAt.reset();
        const std::uint32_t count = input.GetSampleCount(), length = output.GetSampleCount();
        const int channels = output.GetChannelCount();
        if (channels > 2 || !Adjust(envelope, range)) {
            CopyAudioBuffer(output, input, 0, length, 0);
            return true;
        }
        // A single channel goes into both inputs, and gets the mean of both outputs.
        const float* const inputs[] = {input.GetDataFloat(0, 0), input.GetDataFloat(channels - 1, 0)};
        m_left.resize(count);
        m_right.resize(count);
        float* const outputs[] = {m_left.data(), m_right.data()};
        const auto end = static_cast<double>((range.GetRight() + CTDur(m_delay)).GetSamples());
        m_plugin->Process(inputs, outputs, static_cast<int>(count), end - count);

        const std::uint32_t late = count - length;
        float* const first = output.GetDataFloat(0, 0);
        if (channels == 1) {
            std::transform(m_left.begin() + late, m_left.end(), m_right.begin() + late, first,
                           [](float left, float right) { return (left + right) / 2; });
        } else {
            std::copy(m_left.begin() + late, m_left.end(), first);
            std::copy(m_right.begin() + late, m_right.end(), output.GetDataFloat(1, 0));
        }
        const auto isAudible = [](float sample) { return std::abs(sample) > Quietest; };
        m_silence = std::any_of(first, first + length, isAudible) ? 0 : m_silence + length;
        return true;
    }

    // Plug-ins rarely say how long they echo.
    bool HasTail() const override {
        constexpr int LongestPause = 5; // seconds between two echoes
        return m_plugin && m_silence < LongestPause * std::int64_t{GetSampleRate()};
    }

    // The plug-in with the settings of this time. False when it is missing.
    bool Adjust(const CAudioEffectStateEnvelope& envelope, const CTRange& range) {
        const auto params = GetParams<CVstParams>(envelope, range.GetLeft());
        if (!params) {
            return false;
        }
        const std::int32_t id = params->GetInfo().id;
        if (m_id != id) {
            VstPluginInfo info;
            Kernel::CPtr<const CVstState> state;
            if (!CVstCatalogue::Instance().GetPluginInfo(id, info, state)) {
                return false; // it may still be found
            }
            m_id = id;
            m_plugin = CVstInstance::Open(info.path);
            if (m_plugin) {
                m_plugin->SetSampleRate(GetSampleRate());
            }
        }
        if (m_plugin && params->GetState()) {
            m_plugin->SetState(*params->GetState());
        }
        return m_plugin != nullptr;
    }

    std::optional<std::int32_t> m_id;
    Kernel::CPtr<CVstInstance> m_plugin; // null: it cannot be opened
    int m_delay = 0;                     // samples
    std::optional<CTPos> m_restartedAt;  // since the last buffer
    std::vector<float> m_left, m_right;
    std::int64_t m_silence = 0; // samples since it was last heard
};

using CVstEnvelope = CStateEnvelopeOf<CVstOp>;
ENTER_WRAPPER(CVstEnvelope)
ENTER_AUDIO_EFFECT(CVstParams)

} // namespace

void CVstParams::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CAudioEffectParams::Serialize(archive);
    OCFF::Serialize(archive, m_info.id);
    OCFF::Serialize(archive, m_info.path);
    OCFF::Serialize(archive, m_info.name);
    if (archive.IsStoring()) {
        archive << m_state.Get();
    } else {
        CVstState* state = nullptr;
        archive >> state;
        m_state = state;
    }
}

CParams* CVstParams::TweenParams(double progress, const CParams* other) const {
    const auto* const next = dynamic_cast<const CVstParams*>(other);
    const auto state = next && m_state && next->m_state ? m_state->Tween(progress, *next->m_state) : nullptr;
    if (!state) {
        return nullptr;
    }
    CVstParams* const between = Clone();
    between->m_state = state;
    return between;
}

CAudioEffectEnvelopeWrapper* CVstParams::CreateEnvelopeWrapper() const {
    return new CVstEnvelope;
}

} // namespace OrvanAV::Effects::Audio
