#include "engine/audio/AudioRenderTree.h"

#include "engine/audio/FileSource.h"
#include "engine/description/ConstEnvelope.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/ProxyManager.h"
#include "engine/video/DuplicateCmd.h"

#include <optional>

namespace OrvanAV {

// --- The context -----------------------------------------------------------------------------------------------------

CAudioRenderContext::CAudioRenderContext(RenderServices& engine) : CRenderContext(engine) {}
CAudioRenderContext::~CAudioRenderContext() = default;

void CAudioRenderContext::Begin(const CTRange& range) {
    SetFrameRange(range);
    m_root = std::make_unique<CAudioRenderTree>(*this, range);
    m_root->InitStacks();
}

// Only when there are as many sounds as before: else nobody knows which is which.
void CAudioRenderContext::GoOnFromLevelsBefore() {
    const CTRange& range = GetFrameRange();
    const bool goesOn =
        m_hasFilmChanged && m_levelsBefore->end == range.GetLeft() && m_levelsBefore->levels.size() == m_levels.size();
    std::vector<ChannelMatrix> atEnd;
    for (const Kernel::CPtr<CMaskEffect>& level : m_levels) {
        if (goesOn && m_levelsBefore->levels[atEnd.size()] != level->GetMatrix(range.GetLeft())) {
            level->GoOnFrom(m_levelsBefore->levels[atEnd.size()]);
        }
        atEnd.push_back(level->GetMatrix(range.GetRight()));
    }
    *m_levelsBefore = {range.GetRight(), std::move(atEnd)};
}

void CAudioRenderContext::End() {
    m_root->Finish();
    if (m_levelsBefore) {
        GoOnFromLevelsBefore();
    }
    EnsureOutput();
    m_root.reset();
}

Cmd::CPin* CAudioRenderContext::AddMeter(Cmd::CPin* sound, const CTRange& range, std::uint32_t source) {
    CAudioLevelsCache* const levels = GetEngine().GetAudioLevelsCache();
    if (!m_isMetering || !levels) {
        return sound;
    }
    auto* const meter = new Cmd::Audio::CMeter(levels, source);
    meter->m_range = range;
    meter->m_sampleRate = m_format.GetSampleRate();
    return AddCommand(meter, {sound});
}

CRenderTree* CAudioRenderContext::GetRenderTree() const {
    return m_root.get();
}

Cmd::CCmd* CAudioRenderContext::CreateNullSource() const {
    auto* const source = new Cmd::Audio::CNullSource;
    source->m_range = GetFrameRange();
    source->m_channelCount = m_format.GetChannelCount();
    return source;
}

// --- Effects ---------------------------------------------------------------------------------------------------------

// All of its curve matters: an effect that follows may read ahead, and what went into the group is kept for that long.
void CAudioEffectGroup::PushMixEnvelope(const CEnvelope<double>* envelope) {
    if (!envelope) {
        m_mixes.push_back(nullptr); // all of the effects is heard
        return;
    }
    const std::shared_ptr<CEnvelope<double>> mix = envelope->Clone();
    mix->TransformTimes(m_tree.GetLocalToFrame());
    mix->Simplify();
    const bool isFull = mix->GetKeyCount() < 2 && mix->Evaluate(0) == 1;
    m_mixes.push_back(isFull ? nullptr : mix);
}

void CAudioEffectGroup::AddEffect(const CEnvelope<CAudioEffectParams*>* params, std::uint32_t key) {
    const auto* const envelope = dynamic_cast<const CAudioEffectEnvelope*>(params);
    if (!envelope || !envelope->GetDefaultParams()) {
        return;
    }
    auto own = std::make_unique<CAudioEffectEnvelope>(*envelope);
    own->TransformTimes(m_tree.GetLocalToFrame());
    const CPCMFormat& format = m_tree.GetAudioContext().GetFormat();
    const Kernel::CPtr<CAudioEffectEnvelopeWrapper> wrapper = own->GetDefaultParams()->CreateEnvelopeWrapper();
    wrapper->Attach(std::move(own), key, &m_tree.GetContext().GetEngine(), format.GetSampleRate(),
                    format.GetChannelCount(), m_tree.GetLocalToFrame());
    if (!wrapper->IsIdentity()) {
        m_effects.push_back({wrapper, m_mixes});
    }
}

CTRange CAudioEffectGroup::GetNeededRange(const CTRange& output) const {
    CTRange needed = output;
    for (auto effect = m_effects.rbegin(); effect != m_effects.rend(); ++effect) {
        needed = effect->wrapper->GetNeededRange(needed);
    }
    return needed;
}

// Only effects that go on are asked what they need: a plug-in that begins would be opened for that.
bool CAudioEffectGroup::IsRinging(CTRange output) const {
    for (auto effect = m_effects.rbegin(); effect != m_effects.rend() && effect->wrapper->Continues(output); ++effect) {
        if (effect->wrapper->HasTail()) {
            return true;
        }
        output = effect->wrapper->GetNeededRange(output);
    }
    return false;
}

Cmd::CPin* CAudioEffectGroup::Append(Cmd::CPin* input, CTRange output) const {
    std::vector<CTRange> outputs(m_effects.size()); // of each effect, from the last one back
    for (std::size_t i = m_effects.size(); i-- > 0;) {
        outputs[i] = output;
        output = m_effects[i].wrapper->GetNeededRange(output);
    }
    CRenderContext& context = m_tree.GetContext();
    const auto isInGroup = [this](std::size_t effect, const auto& mix) {
        return effect < m_effects.size() && std::ranges::count(m_effects[effect].mixes, mix) > 0;
    };
    struct Dry {
        Cmd::CPin* sound;
        Kernel::CPtr<SoundReadAhead> readAhead;
    };
    std::vector<Dry> dry; // what went into the groups that have begun
    for (std::size_t i = 0; i < m_effects.size(); ++i) {
        const Effect& effect = m_effects[i];
        for (const auto& mix : effect.mixes) {
            if (mix && (i == 0 || !isInGroup(i - 1, mix))) {
                auto* const both = new Cmd::CDuplicateCmd;
                input = context.AddCommand(both, {input});
                dry.push_back({both->GetOutputPin(1), context.GetEngine().GetAudioEffectCache()->GetReadAhead(
                                                          effect.wrapper->GetKey(), dry.size())});
            }
        }
        Cmd::Audio::CAudioCmd* command;
        if (effect.wrapper->IsMaskEffect()) {
            command = new Cmd::Audio::CMask(effect.wrapper->CreateMask());
        } else {
            command = new Cmd::Audio::CAudioProcEffect(effect.wrapper);
        }
        command->m_range = outputs[i];
        input = context.AddCommand(command, {input});
        for (auto mix = effect.mixes.rbegin(); mix != effect.mixes.rend(); ++mix) {
            if (*mix && !isInGroup(i + 1, *mix)) {
                auto* const blend = new Cmd::Audio::CMix((*mix)->Clone(), dry.back().readAhead);
                blend->m_range = outputs[i];
                input = context.AddCommand(blend, {dry.back().sound, input});
                dry.pop_back();
            }
        }
    }
    return input;
}

// --- The tree --------------------------------------------------------------------------------------------------------

CAudioRenderTree::CAudioRenderTree(CAudioRenderContext& context, const CTRange& range)
    : CRenderTree(context, range), m_context(context), m_sections(1) {
    m_sections.front().range = range;
}
CAudioRenderTree::~CAudioRenderTree() = default;

std::unique_ptr<CEnvelope<double>> CAudioRenderTree::ToSamples(const CEnvelope<double>* envelope) const {
    if (!envelope) {
        return nullptr;
    }
    CTRange local = GetNeededRange();
    GetFrameToLocal().ApplyMax(local);
    return envelope->ExtractRange(GetLocalToFrame(), local);
}

void CAudioRenderTree::PushGain(const CGain& gain) {
    const auto level = new CMaskEffect;
    level->AddGain(gain);
    PushLevel(level);
}
void CAudioRenderTree::PushInvert(bool invert) {
    const auto level = new CMaskEffect;
    if (invert) {
        level->AddInversion();
    }
    PushLevel(level);
}
void CAudioRenderTree::PushVolumeEnvelope(const CEnvelope<double>* envelope) {
    const auto level = new CMaskEffect;
    level->AddVolume(ToSamples(envelope).get());
    PushLevel(level);
}
void CAudioRenderTree::PushStereoPan(double pan) {
    const CConstEnvelope<double> envelope(pan);
    PushStereoPanEnvelope(&envelope);
}
void CAudioRenderTree::PushStereoPanEnvelope(const CEnvelope<double>* envelope) {
    const auto level = new CMaskEffect;
    const std::int32_t mode = m_panModes.empty() ? 0 : m_panModes.back();
    if (envelope || MovesChannels(mode)) {
        level->AddPan(ToSamples(envelope).get(), mode);
    }
    PushLevel(level);
}

void CAudioRenderTree::AddSound(Cmd::CPin* sound) {
    const Kernel::CPtr<CMaskEffect> all = new CMaskEffect;
    const auto& levels = m_sections.back().levels;
    for (auto level = levels.rbegin(); level != levels.rend(); ++level) { // the one pushed last is the nearest
        all->Add(**level);
    }
    m_context.NoteLevel(all);
    const bool isUnchanged = all->IsIdentity() && !m_context.HasFilmChanged();
    m_sections.back().sounds.push_back(
        isUnchanged ? sound : m_context.AddCommand(Prepare(new Cmd::Audio::CMask(all)), {sound}));
}

Cmd::CPin* CAudioRenderTree::Sum(const Section& section) {
    if (section.sounds.size() < 2) {
        return section.sounds.empty() ? nullptr : section.sounds.front();
    }
    auto* const add = new Cmd::Audio::CAdd(static_cast<int>(section.sounds.size()));
    add->m_range = section.range;
    Cmd::CPin* const output = m_context.AddCommand(add);
    for (std::size_t i = 0; i < section.sounds.size(); ++i) {
        Cmd::ConnectPins(add->GetInputPin(static_cast<int>(i)), section.sounds[i]);
    }
    return output;
}

void CAudioRenderTree::Finish() {
    SetCurrentOutput(Sum(m_sections.front()));
}

CAudioRenderUser* CAudioRenderTree::BeginComposite(const CTRange* range) {
    auto* const child = new CAudioRenderTree(m_context, GetNeededRange());
    AddChild(child);
    child->InitStacks();
    child->m_panModes = m_panModes;
    if (range) {
        child->PushClipRange(*range);
    }
    return child;
}

void CAudioRenderTree::EndComposite(std::int32_t meterKey) {
    auto* const parent = static_cast<CAudioRenderTree*>(GetParent());
    if (Cmd::CPin* const sound = Sum(m_sections.front())) {
        const auto source = static_cast<std::uint32_t>(meterKey);
        parent->AddSound(source == Cmd::Audio::CMeter::Master ? sound
                                                              : m_context.AddMeter(sound, GetNeededRange(), source));
    }
    delete this;
}

static std::optional<CAudioStreamInfo> GetFormat(const CRenderContext& context, const CProxyManager::Stream& file) {
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    const auto* const formats =
        context.GetFileFormats(streams, file.path) ? streams->GetAudioStream(file.number) : nullptr;
    const CAudioStreamInfo* const first =
        formats && formats->GetFormatCount() > 0 ? formats->GetAudioFormat(0) : nullptr;
    return first ? std::optional(*first) : std::nullopt;
}

// Where one clip ends and the next begins within a sample, only one of them has it.
CTRange CAudioRenderTree::GetAudible() const {
    CTRange samples = GetTimes().GetClip();
    m_context.GetTimelineToFrame().ApplyTo(samples, Round_Nearest);
    samples.Normalize();
    samples.SetBoundary(true, false);
    return samples;
}

void CAudioRenderTree::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd,
                               bool repeat, const CAudioStreamInfo* streamInfo, std::int32_t requestTag,
                               bool mediaTime) {
    const CTRange audible = GetAudible();
    if (!HasFrameToLocal() || !audible.Overlaps(GetNeededRange())) {
        return;
    }
    CProxyManager::Stream file{fileName, stream};
    std::optional<CAudioStreamInfo> found = GetFormat(m_context, file);
    if (!found) {
        return;
    }
    CTRange used(sourceStart, std::max(sourceEnd, sourceStart + CTDur(1)));
    double rate = (streamInfo ? *streamInfo : *found).GetPCMFormat().GetSampleRate(); // as the user wants it played
    if (CProxyManager::Stream proxy;
        CProxyManager::Instance().LookUp(file, m_context.IsUsingProxies(), found->GetModifiedTime(), proxy)) {
        if (const std::optional<CAudioStreamInfo> own = GetFormat(m_context, proxy)) {
            used = ToProxyTime(used, mediaTime, *found, *own);
            rate = rate * own->GetPCMFormat().GetSampleRate() / found->GetPCMFormat().GetSampleRate();
            found = own;
            file = proxy;
        }
    }
    auto* const source = Prepare(new Cmd::Audio::CFileSource);
    source->m_fileName = file.path;
    source->m_stream = file.number;
    source->m_info = *found;
    source->m_tag = static_cast<std::uint32_t>(requestTag);
    source->m_audible = audible;
    source->m_repeat = repeat;
    source->m_toSource = GetFrameToLocal();
    source->m_source = used;
    if (!mediaTime) {
        const double scale = GetScaleFromStandard(rate);
        source->m_source.SetFromStandardRate(rate);
        const auto begin = static_cast<double>(used.GetLeft().GetSamples()) * scale;
        const double begun = repeat ? 0 : begin - static_cast<double>(source->m_source.GetLeft().GetSamples());
        source->m_toSource += CTimeXForm(scale, CDouble128(begun));
    }
    if (std::fabs(std::fabs(source->m_toSource.GetScale()) - 1) < 1e-9) {
        // Moved by less than a sample, which nobody hears, it needs no filter. Parts of one clip move by the same: what
        // is left of their times counts for nothing.
        constexpr double Half = 0.501;
        source->m_toSource.Set(source->m_toSource.GetScale() > 0 ? 1 : -1,
                               (source->m_toSource.GetTranslate() + CDouble128(Half)).Floor());
    }
    source->m_source.SetRight(std::min(source->m_source.GetRight(), found->GetMediaEnd()));
    AddSound(m_context.AddCommand(source));
}

CAudioEffectUser* CAudioRenderTree::CreateEffectsComposite() {
    return m_effects.emplace_back(std::make_shared<CAudioEffectGroup>(*this)).get();
}

void CAudioRenderTree::ReleaseEffectsComposite(CAudioEffectUser* effects) {
    std::erase_if(m_effects, [effects](const auto& known) { return known.get() == effects; });
}

void CAudioRenderTree::PushEffects(CAudioEffectUser* effects) {
    const auto known = std::find_if(m_effects.begin(), m_effects.end(),
                                    [effects](const auto& candidate) { return candidate.get() == effects; });
    Section section;
    if (known != m_effects.end() &&
        (GetAudible().Overlaps(GetNeededRange()) || (*known)->IsRinging(GetNeededRange()))) {
        section.effects = *known;
    }
    section.range = section.effects ? section.effects->GetNeededRange(GetNeededRange()) : GetNeededRange();
    m_sections.push_back(std::move(section));
}

void CAudioRenderTree::PopEffects() {
    const Section section = std::move(m_sections.back());
    m_sections.pop_back();
    Cmd::CPin* sound = Sum(section);
    if (!sound && section.effects && section.effects->IsRinging(GetNeededRange())) { // a room goes on echoing
        auto* const silence = new Cmd::Audio::CNullSource;
        silence->m_range = section.range;
        sound = m_context.AddCommand(silence);
    }
    if (sound) {
        AddSound(section.effects ? section.effects->Append(sound, GetNeededRange()) : sound);
    }
}

} // namespace OrvanAV
