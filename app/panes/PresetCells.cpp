#include "app/panes/PresetCells.h"

#include "app/document/MadeSources.h"
#include "app/document/VideoObjects.h"
#include "engine/audioeffects/vst/VstCatalogue.h"
#include "engine/audioeffects/vst/VstEffect.h"
#include "engine/description/RenderUsers.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Resources.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/VersionString.h"
#include "platform/windows/DC.h"
#include "ui/program/Program.h"

#include <numbers>

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum : UINT {
    TransitionHint = 485,
    EffectHint = 486,
    AnimationHint = 757,
    SampleTitle = 762,
    EnvelopeHint = 20'260,
};
constexpr Resources::Text Texts[] = {
    {TransitionHint, u"Add transition; Drag onto an existing transition or a clip end"},
    {EffectHint, u"Add effect; Drag onto a video clip or header"},
    {AnimationHint, u"Add animation; Drag onto an existing animation or a clip end"},
    {SampleTitle, u"%=ProductName%\n%=VersionName%"},
    {EnvelopeHint, u"Replace envelope; Drag onto a clip or header"},
};
const Resources::Add addTexts(Texts);

constexpr int LongestWait = 30'000; // for a sample
const CTRange PreviewRange(CTPos(Seconds(0)), CTPos(Seconds(3)));

// A clip of the sample that has this name in the settings; null when there is none.
std::unique_ptr<CVideoFileSource> CreateSample(const PreviewTarget& target, const char16_t* name) {
    CString path;
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)->Get(u"Misc", name, path);
    int index = -1;
    const bool isRead = !path.IsEmpty() && target.engine.GetFileFormats(streams, path, LongestWait);
    const CVideoStreamInfo* const stream = isRead ? streams->GetPrimaryVideo(&index) : nullptr;
    if (!stream) {
        return nullptr;
    }
    auto clip = std::make_unique<CVideoFileSource>();
    clip->SetFile(path, index);
    clip->SetStreamInfo(*stream);
    if (!stream->IsStatic()) {
        clip->SetMediaRange({CTPos(0), CTPos(stream->GetDuration())}, true);
    }
    clip->SetRange(PreviewRange);
    return clip;
}

// The sample is a still picture. For effects that mix frames it turns.
auto CreateSpin() {
    auto motion = std::make_unique<CParamsEnvelope<CMotionParams, CParamsTarget>>();
    for (const double turns : {0.0, 1.0}) {
        C1DKeyVal<Kernel::CPtr<CMotionParams>> key;
        key.time = turns == 0 ? PreviewRange.GetLeft() : PreviewRange.GetRight();
        key.value = new CMotionParams;
        key.value->SetS(O2DLtScale(1.7, 1.7));
        key.value->SetRotation((turns - 0.5) * std::numbers::pi);
        motion->SetDefaultParams(key.value);
        motion->AddKey(key);
    }
    return motion;
}

} // namespace

CString CParamsCell::GetText(int column) const {
    return column != 0                              ? CString()
           : m_label.IsEmpty() && GetParentFolder() ? GetParentFolder()->GetLabel()
                                                    : GetLabel();
}

HCURSOR CParamsCell::GetCursorAndHint(CPoint, CString& hint) {
    hint = LoadResourceString(GetDragHintId());
    return nullptr;
}

// --- Transitions -----------------------------------------------------------------------------------------------------
UINT TransitionCell::GetDragHintId() const {
    return TransitionHint;
}

std::optional<Preview> TransitionCell::BuildPreview(const PreviewTarget& target) {
    const auto from = CreateSample(target, u"TransAMedia"), to = CreateSample(target, u"TransBMedia");
    if (!from || !to) {
        return {};
    }
    std::unique_ptr<CTransition> transition = m_object->Clone();
    transition->SetDuration(PreviewRange.Size());
    to->SetTransition(std::move(transition), false);
    to->GetInTransition()->GetEnvelope()->FitToOwner();
    return PreviewClips(target, {from.get(), to.get()});
}

// --- Animations ------------------------------------------------------------------------------------------------------
UINT AnimationCell::GetDragHintId() const {
    return AnimationHint;
}

// A title that comes in the first half of the time and goes in the second.
std::optional<Preview> AnimationCell::BuildPreview(const PreviewTarget& target) {
    constexpr int Points = 100;
    const CTDur half(Seconds(5));
    CVideoProcSource title(*CreateTextEnvelope(OCVersionString::Expand(LoadResourceString(SampleTitle)), Points));
    title.SetClipRange({CTPos(0), CTPos(half + half)});
    const bool comesAndGoes = m_object->GetPlace() != EndAttribute::Everywhere;
    for (const bool out : {false, true}) {
        auto animation = comesAndGoes || !out ? m_object->Clone() : nullptr;
        if (animation) {
            animation->SetDuration(half);
        }
        title.SetAnimation(std::move(animation), out);
    }
    return PreviewClips(target, {&title});
}

// --- Effects ---------------------------------------------------------------------------------------------------------
UINT EffectCell::GetDragHintId() const {
    return EffectHint;
}

// On one track, a later clip would replace the other.
std::optional<Preview> EffectCell::AddTrack(const PreviewTarget& target, CSource& clip) {
    std::optional<Preview> preview;
    if (CVideoRenderUser* const track = target.video.BeginComposite(nullptr)) {
        preview = PreviewClips({target.engine, *track, target.audio}, {&clip});
        track->EndComposite();
    }
    return preview;
}

// Somebody before a screen, the right half of which has given way to the sample.
std::optional<Preview> EffectCell::BuildKeyPreview(const PreviewTarget& target, COLORREF colour) {
    const auto sample = CreateSample(target, u"EffectsMedia"), person = CreateSample(target, u"KeyMedia");
    if (!sample || !person) {
        return {};
    }
    const Kernel::CPtr<Sources::CColourParams> half = new Sources::CColourParams;
    const OrvanGDI::CFillSolid fill(colour);
    half->SetFill(&fill);
    half->SetCutOutRect({0.5, 0, 1, 1});
    CVideoProcSource screen(CKeyframeEnvelope(nullptr, half, {}));
    screen.SetClipRange(PreviewRange);
    return AddTrack(target, *sample) && AddTrack(target, screen) ? AddTrack(target, *person) : std::nullopt;
}

std::optional<Preview> EffectCell::BuildPreview(const PreviewTarget& target) {
    const CKeyframeEnvelope& keys = m_object->GetEnvelope();
    const CParams* const first = keys.GetKeyCount() > 0 ? keys.GetKeyParams(0) : keys.GetDefaultParams();
    if (const auto* const key = dynamic_cast<const Effects::CChromaKeyParams*>(first)) {
        return BuildKeyPreview(target, key->GetSeed()); // the sample has no screen to take away
    }
    const auto sample = CreateSample(target, u"EffectsMedia");
    const auto mask = m_masked ? CreateSample(target, u"EffectsMask") : nullptr;
    if (!sample || (m_masked && !mask)) {
        return {};
    }
    CVideoEffectGroup2 effects;
    auto effect = std::make_unique<CVideoEffect2>(*m_object);
    effect->GetEnvelope().MultiplyScale(0.2); // in true proportion, little would be seen in so small a picture
    const auto* const params = dynamic_cast<const CEffectParams*>(first);
    const auto motion = params && params->IsTemporal() ? CreateSpin() : nullptr;
    effects.AddEffect(std::move(effect));
    effects.ApplyKeyModes(PreviewRange);
    effects.PushEffects(&target.video);
    std::optional<Preview> preview;
    if (CVideoRenderUser* const layers = target.video.BeginComposite(nullptr)) {
        const PreviewTarget inside{target.engine, *layers, target.audio};
        layers->PushMotionEnvelope(motion.get());
        preview = AddTrack(inside, *sample);
        layers->PopMotionEnvelope();
        if (mask) {
            layers->PushBlendMode(LayerBlend_LuminanceMask);
            AddTrack(inside, *mask);
            layers->PopBlendMode();
        }
        layers->EndComposite();
    }
    effects.PopEffects(&target.video);
    return preview;
}

UINT AudioEffectCell::GetDragHintId() const {
    return EffectHint;
}

// Names of plug-ins begin with their maker's, which is left out here: else there is no room for the rest.
CString AudioEffectCell::GetText(int column) const {
    const CString text = PresetCellOf::GetText(column);
    const auto* const plugin =
        dynamic_cast<const Effects::Audio::CVstParams*>(m_object->GetEnvelope().GetDefaultParams());
    if (!plugin || column != 0 || !GetLabel().IsEmpty()) {
        return text;
    }
    const CString& name = plugin->GetInfo().name;
    const CString maker = name.Left(name.Find(u' ') + 1);
    int alike = 0;
    for (const int id : CVstCatalogue::Instance().GetPluginIds()) {
        VstPluginInfo info;
        Kernel::CPtr<const CVstState> state;
        alike += CVstCatalogue::Instance().GetPluginInfo(id, info, state) && info.name.Left(maker.GetLength()) == maker;
    }
    return alike > 1 ? name.Mid(maker.GetLength()) : name;
}

void AudioEffectCell::DrawIcon(CDC& dc, const CRect& rect) {
    DrawPicture(dc, AudioPicture, rect);
}

// --- Envelopes -------------------------------------------------------------------------------------------------------
UINT EnvelopeCell::GetDragHintId() const {
    return EnvelopeHint;
}

std::optional<Preview> EnvelopeCell::BuildPreview(const PreviewTarget& target) {
    const bool isVideo = dynamic_cast<const CVideoEnvelope*>(&GetEnvelope());
    const auto sample = isVideo ? CreateSample(target, u"EnvelopesMedia") : nullptr;
    if (!sample) {
        return {};
    }
    std::unique_ptr<Timeline::CEnvelope> envelope = GetEnvelope().Clone();
    envelope->ApplyKeyModes(PreviewRange);
    sample->GetEnvelopeGroup()->SetEnvelope(std::move(envelope));
    return PreviewClips(target, {sample.get()});
}

void NodeEnvelopeCell::DrawIcon(CDC& dc, const CRect& rect) {
    const auto envelope = Copy(*m_object);
    envelope->ApplyKeyModes(PreviewRange);
    const double seconds = std::max(envelope->GetKeyRange().GetRight(), PreviewRange.GetRight()).GetSeconds();
    CRect area = rect;
    area.DeflateRect(3, rect.Height() / 8);
    std::vector<POINT> curve;
    for (int x = 0; x <= area.Width(); ++x) {
        const double height =
            envelope->GetMapper().ToNormal(envelope->Evaluate(CTPos(Seconds(seconds * x / area.Width()))));
        curve.push_back({area.left + x, area.bottom - static_cast<int>(std::lround(height * area.Height()))});
    }
    dc.FillSolidRect(&rect, RGB(40, 140, 200));
    const CPen pen(PS_SOLID, 1, RGB(255, 255, 255));
    CPen* const before = dc.SelectObject(&pen);
    dc.Polyline(curve.data(), static_cast<int>(curve.size()));
    dc.SelectObject(before);
}
