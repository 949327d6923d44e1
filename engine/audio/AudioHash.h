#pragma once

// Recognises stretches of a film that sound the same, and those that are one file's sound and nothing else. See
// RenderHash.h.

#include "engine/foundation/StreamInfo.h"
#include "engine/video/EffectHash.h"

namespace OrvanAV {

// Effects as they were described. The keys that tell them apart while they render do not count.
class CAudioEffectHashGroup : public CAudioEffectUser {
public:
    struct Effect {
        HashEnvelope<CAudioEffectParams*> params;
        HashEnvelope<double> mix;
    };
    const std::vector<Effect>& GetEffects() const { return m_effects; } // in the times in which they were described

    CAudioEffectUser* BeginComposite() override { return this; }
    void EndComposite() override {}
    void PushMixEnvelope(const CEnvelope<double>* envelope) override { m_mixes.push_back(Retimed(envelope, {})); }
    void PopMixEnvelope() override { m_mixes.pop_back(); }
    void AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) override;

private:
    std::vector<Effect> m_effects;
    std::vector<HashEnvelope<double>> m_mixes{nullptr};
};

// Something that is heard, with all that is done to its sound.
class CAudioHash : public CRenderHash {
public:
    void CollectKeyTimes(std::set<CTPos>& times) const override;
    void CountOperations(const CTRange& range, int& count) const override;
    bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const override;

protected:
    // One thing that was pushed. What it does not use leaves the sound alone.
    struct Step {
        double gain = 1; // negative: inverted
        HashEnvelope<double> volume = {};
        HashEnvelope<double> pan = {};
        std::int32_t panMode = 0;
        std::vector<CAudioEffectHashGroup::Effect> effects = {};
    };
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    friend class CAudioHashComposite;

    std::vector<Step> m_steps; // from the outermost on
};

class CAudioHashFileSource : public CAudioHash {
public:
    void CountOperations(const CTRange& range, int& count) const override;
    bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const override;

protected:
    bool FindOrigin(const CTRange& range, CTPos& origin) const override;
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    friend class CAudioHashComposite;

    HashedFile m_file;
};

// The root stands for the whole description: make it, replay the description onto it, ask.
class CAudioHashComposite : public CAudioHash, public CAudioRenderUser {
public:
    explicit CAudioHashComposite(const CAudioStreamInfo& output) : m_output(output) {}

    CAudioRenderUser* BeginComposite(const CTRange* range) override;
    void EndComposite(std::int32_t) override {}
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CAudioStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;

    void PushGain(const CGain& gain) override;
    void PopGain() override { m_current.pop_back(); }
    void PushInvert(bool invert) override { m_current.push_back({.gain = invert ? -1.0 : 1.0}); }
    void PopInvert() override { m_current.pop_back(); }
    void PushVolumeEnvelope(const CEnvelope<double>* envelope) override;
    void PopVolumeEnvelope() override { m_current.pop_back(); }
    void PushStereoPan(double pan) override;
    void PopStereoPan() override { m_current.pop_back(); }
    void PushStereoPanEnvelope(const CEnvelope<double>* envelope) override;
    void PopStereoPanEnvelope() override { m_current.pop_back(); }
    void PushPanMode(std::int32_t mode) override { m_panModes.push_back(mode); }
    void PopPanMode() override { m_panModes.pop_back(); }

    CAudioEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CAudioEffectUser* effects) override;
    void PushEffects(CAudioEffectUser* effects) override;
    void PopEffects() override { m_current.pop_back(); }

protected:
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    template<class T>
    T* Adopt(std::unique_ptr<T> child); // gives it the steps in force

    const CAudioStreamInfo m_output;
    std::vector<Step> m_current;
    std::vector<std::int32_t> m_panModes{0};
    std::vector<std::unique_ptr<CAudioEffectHashGroup>> m_described; // created and not released yet
};

} // namespace OrvanAV
