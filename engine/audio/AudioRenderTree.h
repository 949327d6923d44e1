#pragma once

// Makes of a description the graph of commands that renders one buffer of its sound.
//
// Sounds are added up. Those placed under an effect stack are added first, each with the levels (gain, volume, pan,
// inversion) that were pushed after the effects; the effects run once over the sum; then come the levels pushed before
// them.

#include "engine/audio/AudioCommands.h"
#include "engine/video/RenderContext.h"
#include "engine/video/RenderTree.h"

namespace OrvanAV {

class CAudioRenderTree;

// How loud each sound was when a buffer ended, in the order of their description. It goes from one buffer to the next.
struct LevelsAtEnd {
    CTPos end;
    std::vector<ChannelMatrix> levels;
};

// Settings of a render, and its graph.
class CAudioRenderContext : public CRenderContext {
public:
    explicit CAudioRenderContext(RenderServices& engine);
    ~CAudioRenderContext() override;

    void SetFormat(const CPCMFormat& format) { m_format = format; }
    const CPCMFormat& GetFormat() const { return m_format; }

    // Notes how loud all of it is, and each composite that has a key.
    void SetMetering(bool isMetering) { m_isMetering = isMetering; }
    Cmd::CPin* AddMeter(Cmd::CPin* sound, const CTRange& range, std::uint32_t source); // its output

    // While the film plays. When it has changed since the buffer before, its levels change without a step.
    void SetLevelsBefore(LevelsAtEnd* levels, bool hasFilmChanged) {
        m_levelsBefore = levels;
        m_hasFilmChanged = hasFilmChanged;
    }
    bool HasFilmChanged() const { return m_hasFilmChanged; }
    void NoteLevel(CMaskEffect* level) { m_levels.emplace_back(level); } // of the next sound

    void Begin(const CTRange& range); // then describe on the root
    void End();                       // the graph is complete
    CAudioRenderTree* GetRoot() const { return m_root.get(); }

    CRenderTree* GetRenderTree() const override;
    Cmd::CCmd* CreateNullSource() const override;
    CTDur GetLongestEcho() const override { return 10 * m_format.GetSampleRate(); }

private:
    void GoOnFromLevelsBefore();

    std::unique_ptr<CAudioRenderTree> m_root;
    CPCMFormat m_format{48'000, 16, 2};
    bool m_isMetering = false;
    LevelsAtEnd* m_levelsBefore = nullptr;
    bool m_hasFilmChanged = false;
    std::vector<Kernel::CPtr<CMaskEffect>> m_levels;
};

// A stack of effects, and the nested groups in it.
class CAudioEffectGroup : public CAudioEffectUser {
public:
    explicit CAudioEffectGroup(CAudioRenderTree& tree) : m_tree(tree) {}

    CAudioEffectUser* BeginComposite() override { return this; } // nesting changes nothing for sound
    void EndComposite() override {}
    void PushMixEnvelope(const CEnvelope<double>* envelope) override;
    void PopMixEnvelope() override { m_mixes.pop_back(); }
    void AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) override;

    Cmd::CPin* Append(Cmd::CPin* input, CTRange output) const; // the effects' commands
    CTRange GetNeededRange(const CTRange& output) const;
    bool IsRinging(CTRange output) const; // there, of sound that ended before

private:
    // How much is heard of what each group makes, from the outermost in. Null: all of it.
    using Mixes = std::vector<std::shared_ptr<const CEnvelope<double>>>;
    struct Effect {
        Kernel::CPtr<CAudioEffectEnvelopeWrapper> wrapper;
        Mixes mixes; // of the groups around it
    };

    CAudioRenderTree& m_tree;
    std::vector<Effect> m_effects;
    Mixes m_mixes;
};

class CAudioRenderTree : public CRenderTree, public CAudioRenderUser {
public:
    CAudioRenderTree(CAudioRenderContext& context, const CTRange& range);
    ~CAudioRenderTree() override;

    CAudioRenderUser* BeginComposite(const CTRange* range) override;
    void EndComposite(std::int32_t meterKey) override;
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CAudioStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;

    void PushGain(const CGain& gain) override;
    void PopGain() override { PopLevel(); }
    void PushInvert(bool invert) override;
    void PopInvert() override { PopLevel(); }
    void PushVolumeEnvelope(const CEnvelope<double>* envelope) override;
    void PopVolumeEnvelope() override { PopLevel(); }
    void PushStereoPan(double pan) override;
    void PopStereoPan() override { PopLevel(); }
    void PushStereoPanEnvelope(const CEnvelope<double>* envelope) override;
    void PopStereoPanEnvelope() override { PopLevel(); }
    void PushPanMode(std::int32_t mode) override { m_panModes.push_back(mode); }
    void PopPanMode() override { m_panModes.pop_back(); }

    CAudioEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CAudioEffectUser* effects) override;
    void PushEffects(CAudioEffectUser* effects) override;
    void PopEffects() override;

    CAudioRenderContext& GetAudioContext() const { return m_context; }
    void Finish(); // of the root: its sound becomes the graph's output
    // An envelope over local time, as one over samples of the render.
    std::unique_ptr<CEnvelope<double>> ToSamples(const CEnvelope<double>* envelope) const;
    // A new command for the range that is needed where the description stands now.
    template<class Command>
    Command* Prepare(Command* command) const {
        command->m_range = GetNeededRange();
        return command;
    }

private:
    // What stands between two effect stacks: sounds to be added, and the levels in force.
    struct Section {
        std::shared_ptr<CAudioEffectGroup> effects; // over all of it; null for the first
        CTRange range;                              // that these effects need
        std::vector<Kernel::CPtr<CMaskEffect>> levels;
        std::vector<Cmd::CPin*> sounds;
    };

    const CTRange& GetNeededRange() const override { return m_sections.back().range; }
    CTRange GetAudible() const; // of the clip, in samples of the render
    void PushLevel(CMaskEffect* level) { m_sections.back().levels.emplace_back(level); }
    void PopLevel() { m_sections.back().levels.pop_back(); }
    void AddSound(Cmd::CPin* sound); // with the levels in force
    Cmd::CPin* Sum(const Section& section);

    CAudioRenderContext& m_context;
    std::vector<Section> m_sections;
    std::vector<std::int32_t> m_panModes;
    std::vector<std::shared_ptr<CAudioEffectGroup>> m_effects; // created and not released
};

} // namespace OrvanAV
