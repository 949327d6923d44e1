#include "engine/audio/AudioHash.h"

#include "engine/audioeffects/AudioEffect.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {
namespace {

bool IsConstant(const HashEnvelope<double>& envelope, const CTRange& range) {
    double value = 0;
    return !envelope || envelope->IsConstantOver(range, value);
}

bool IsUnity(const ChannelMatrix& m) {
    const auto near = [](double a, double b) { return std::fabs(a - b) <= 1e-6; };
    return near(m.leftFromLeft, 1) && near(m.leftFromRight, 0) && near(m.rightFromLeft, 0) && near(m.rightFromRight, 1);
}

} // namespace

void CAudioEffectHashGroup::AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t) {
    if (params) {
        m_effects.push_back({Retimed(params, {}), m_mixes.back()});
    }
}

// --- Everything that is heard ----------------------------------------------------------------------------------------
void CAudioHash::CollectKeyTimes(std::set<CTPos>& times) const {
    CRenderHash::CollectKeyTimes(times);
    for (const Step& step : m_steps) {
        OrvanAV::CollectKeyTimes(step.volume, times);
        OrvanAV::CollectKeyTimes(step.pan, times);
        for (const auto& effect : step.effects) {
            OrvanAV::CollectKeyTimes(effect.params, times);
            OrvanAV::CollectKeyTimes(effect.mix, times);
        }
    }
    times.insert({GetClip().GetLeft(), GetClip().GetRight()});
}

void CAudioHash::CountOperations(const CTRange& range, int& count) const {
    for (const Step& step : m_steps) {
        count += static_cast<int>(step.effects.size());
    }
    CRenderHash::CountOperations(range, count);
}

void CAudioHash::Hash(CArchive& archive, const HashSegment& segment) const {
    archive << static_cast<std::int32_t>(m_steps.size());
    for (const Step& step : m_steps) {
        archive << step.gain << step.panMode << static_cast<std::int32_t>(step.effects.size());
        OrvanAV::Hash(archive, step.volume, segment);
        OrvanAV::Hash(archive, step.pan, segment);
        for (const auto& effect : step.effects) {
            OrvanAV::Hash(archive, effect.params, segment);
            OrvanAV::Hash(archive, effect.mix, segment);
        }
    }
    CRenderHash::Hash(archive, segment);
}

// The levels are put together as the renderer does it, so that both agree on what an envelope's numbers mean.
bool CAudioHash::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    const auto leavesSoundAlone = [&](const Step& step) {
        CMaskEffect levels;
        levels.AddVolume(step.volume.get());
        if (step.pan || step.panMode != 0) {
            levels.AddPan(step.pan.get(), step.panMode);
        }
        return step.effects.empty() && IsConstant(step.volume, range) && IsConstant(step.pan, range) &&
               IsUnity(step.gain * levels.GetMatrix(range.GetLeft()));
    };
    return CRenderHash::GetSingleSource(range, info) &&
           (info.path.IsEmpty() || std::ranges::all_of(m_steps, leavesSoundAlone));
}

// --- Files -----------------------------------------------------------------------------------------------------------
void CAudioHashFileSource::CountOperations(const CTRange& range, int& count) const {
    ++count;
    CAudioHash::CountOperations(range, count);
}

bool CAudioHashFileSource::FindOrigin(const CTRange&, CTPos& origin) const {
    origin = m_file.GetOrigin(GetTimes());
    return true;
}

void CAudioHashFileSource::Hash(CArchive& archive, const HashSegment& segment) const {
    CAudioHash::Hash(archive, segment);
    m_file.Hash(archive, segment, GetTimes());
}

bool CAudioHashFileSource::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    return m_file.DescribeAsSingle(info, GetTimes()) && CAudioHash::GetSingleSource(range, info);
}

// --- Composites ------------------------------------------------------------------------------------------------------
void CAudioHashComposite::Hash(CArchive& archive, const HashSegment& segment) const {
    CAudioHash::Hash(archive, segment);
    const CPCMFormat& format = m_output.GetPCMFormat();
    archive << std::int32_t{format.GetSampleRate()} << std::int32_t{format.GetChannelCount()};
}

template<class T>
T* CAudioHashComposite::Adopt(std::unique_ptr<T> child) {
    T* const adopted = child.get();
    adopted->m_steps = m_current;
    AddChild(std::move(child));
    return adopted;
}

CAudioRenderUser* CAudioHashComposite::BeginComposite(const CTRange* range) {
    CAudioHashComposite* const child = Adopt(std::make_unique<CAudioHashComposite>(m_output));
    child->m_panModes = {m_panModes.back()};
    if (range) {
        child->PushClipRange(*range);
    }
    return child;
}

void CAudioHashComposite::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd,
                                  bool repeat, const CAudioStreamInfo* streamInfo, std::int32_t, bool mediaTime) {
    Adopt(std::make_unique<CAudioHashFileSource>())->m_file = {
        fileName, stream, CTRange(sourceStart, sourceEnd), repeat, streamInfo ? streamInfo->Clone() : nullptr,
        mediaTime};
}

void CAudioHashComposite::PushGain(const CGain& gain) {
    m_current.push_back({.gain = gain.GetLinear()});
}

void CAudioHashComposite::PushVolumeEnvelope(const CEnvelope<double>* envelope) {
    m_current.push_back({.volume = Retimed(envelope, GetTimes().GetTransform())});
}

void CAudioHashComposite::PushStereoPan(double pan) {
    const CConstEnvelope<double> envelope(pan);
    PushStereoPanEnvelope(&envelope);
}

void CAudioHashComposite::PushStereoPanEnvelope(const CEnvelope<double>* envelope) {
    const std::int32_t mode = m_panModes.back();
    m_current.push_back(
        {.pan = Retimed(envelope, GetTimes().GetTransform()), .panMode = envelope || MovesChannels(mode) ? mode : 0});
}

CAudioEffectUser* CAudioHashComposite::CreateEffectsComposite() {
    return m_described.emplace_back(std::make_unique<CAudioEffectHashGroup>()).get();
}

void CAudioHashComposite::ReleaseEffectsComposite(CAudioEffectUser* effects) {
    std::erase_if(m_described, [=](const auto& group) { return group.get() == effects; });
}

void CAudioHashComposite::PushEffects(CAudioEffectUser* effects) {
    Step& step = m_current.emplace_back();
    const CTimeXForm& toTimeline = GetTimes().GetTransform();
    if (effects) {
        for (const auto& effect : static_cast<CAudioEffectHashGroup*>(effects)->GetEffects()) {
            step.effects.push_back({Retimed(effect.params.get(), toTimeline), Retimed(effect.mix.get(), toTimeline)});
        }
    }
}

} // namespace OrvanAV
