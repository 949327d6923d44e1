#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/FilmUpgrades.h"
#include "app/document/Transition.h"
#include "app/document/Visitor.h"
#include "engine/effects/TextParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/text/TextAttributes.h"

using namespace OrvanAV;
using namespace Timeline;
using Sources::CTextParams;

namespace {

constexpr int OpacitySlot = 0;

struct TextKey {
    CTPos time;
    Kernel::CPtr<CTextParams> text;
};

std::vector<TextKey> GetTextKeys(const CKeyframeEnvelope& envelope) { // in the order of time
    std::vector<TextKey> keys;
    for (const auto& key : envelope.GetFunction().GetKeys()) {
        if (const auto* const text = dynamic_cast<const CTextParams*>(key.value.Get())) {
            keys.push_back({key.time, text->Clone()});
            keys.back().text->SetDIBFormat(envelope.GetReferenceFormat());
        }
    }
    std::ranges::stable_sort(keys, {}, &TextKey::time);
    return keys;
}

void AddKey(CKeyframeEnvelope& envelope, CTPos time, CParams* params) {
    C1DKeyVal<Kernel::CPtr<CParams>> key;
    key.time = time;
    key.value = params;
    envelope.GetFunction().AddKey(key);
}

// Leaves the keys that count within a range, with their times from its start.
void LimitTo(Timeline::CEnvelope& envelope, const CTRange& range) {
    envelope.SortKeys();
    while (envelope.GetKeyCount() > 1 && envelope.GetKeyTime(1) <= range.GetLeft()) {
        envelope.RemoveKey(0);
    }
    while (envelope.GetKeyCount() > 1 && envelope.GetKeyTime(envelope.GetKeyCount() - 2) >= range.GetRight()) {
        envelope.RemoveKey(envelope.GetKeyCount() - 1);
    }
    envelope.TransformTimes({1, -range.GetLeft().GetSamples()});
    envelope.UpdateKeyOffsetsFromOwner();
}
void LimitTo(CEffectBase& effect, const CTRange& range) {
    LimitTo(effect.GetEnvelope(), range);
    for (CEffectBase* child = effect.GetChild(); child; child = child->GetRightSibling()) {
        LimitTo(*child, range);
    }
}

// It lies where its key had it aligned, and wanders to where the next one has its text.
std::unique_ptr<CTextObject> MakeText(CKeyframeEnvelope envelope, const TextKey& key, const TextKey* next,
                                      CTPos start) {
    const Kernel::CPtr<CTextParams> text = key.text->Clone();
    if (const CLayerEffects& effects = text->GetData().GetLayerEffects(); effects.IsAnyEnabled()) {
        Story::CStory& story = *text->GetWritableColumn()->GetStory(); // its letters carry them now
        story.Apply(0, story.GetLength() + 1, {Story::GlyphAtt::Effects, new CTextEffectsAtt(effects)});
    }
    envelope.GetFunction().RemoveAllKeys();
    AddKey(envelope, 0, text);
    auto object = std::make_unique<CTextObject>(envelope);

    CKeyframeEnvelope& motion = GetMotionEnvelope(*object);
    motion.GetFunction().RemoveAllKeys();
    for (const TextKey* const aligned : {&key, next}) {
        if (aligned) {
            const Kernel::CPtr place = new CMotionParams;
            place->SetComposed(aligned->text->ConvertAlignment(), {}, envelope.GetReferenceFormat(), place->NoRotation);
            AddKey(motion, aligned == next ? CTPos() + (next->time - start) : 0, place);
        }
    }
    return object;
}

std::unique_ptr<CDrawSource> MakeTitle(const CVideoProcSource& old, const CTRange& part, ScrollDirection scroll) {
    auto title = std::make_unique<CDrawSource>();
    title->SetRange({0, CTPos() + (part.GetRight() - part.GetLeft())});
    title->SetTimeMap(CTimeXForm(1, part.GetLeft().GetSamples()) + old.GetTimeMap());
    title->SetName(old.GetName());
    title->SetMuted(old.IsMuted());
    title->SetOpacity(old.GetOpacity());
    title->SetBlendMode(old.GetBlendMode());
    title->SetLinkID(old.GetLinkID());
    title->SetScrollDirection(scroll >= Scroll_Up && scroll <= Scroll_Right ? scroll : Scroll_None);
    if (old.GetStreamInfo()) {
        title->SetStreamInfo(*old.GetStreamInfo());
    }
    for (const int slot : {OpacitySlot, CMotionEnvelope::Kind}) {
        if (const Timeline::CEnvelope* const envelope = old.GetEnvelopeGroup()->GetEnvelope(slot)) {
            title->GetEnvelopeGroup()->SetEnvelopeCopy(*envelope);
            LimitTo(*title->GetEnvelopeGroup()->GetEnvelope(slot), part);
        }
    }
    for (const CEffectBase* effect = old.GetEffectGroup()->GetChild(); effect; effect = effect->GetRightSibling()) {
        title->GetEffectGroup()->AddEffect(effect->Clone());
    }
    LimitTo(*title->GetEffectGroup(), part);
    return title;
}

void Convert(CVideoProcSource* clip) {
    CTimeObject& track = *clip->GetParent();
    clip->Detach();
    const std::unique_ptr<const CVideoProcSource> old(clip);
    const std::vector<TextKey> keys = GetTextKeys(old->GetParamsEnvelope());
    std::vector<CDrawSource*> titles;
    for (const TextKey& key : keys) {
        const TextKey* const next = &key == &keys.back() ? nullptr : &key + 1;
        const CTRange all = old->GetRange();
        const CTPos start = std::max(all.GetLeft(), key.time);
        const CTPos end = next ? std::min(all.GetRight(), next->time) : all.GetRight();
        if (start < end) {
            titles.push_back(MakeTitle(*old, {start, end}, key.text->GetData().GetScroll()).release());
            track.Add1stChild(titles.back());
            titles.back()->AddChild(MakeText(old->GetParamsEnvelope(), key, next, start).release());
        }
    }
    if (!titles.empty()) {
        titles.front()->SetTransition(old->GetInTransition()->Clone(), false);
        titles.back()->SetTransition(old->GetOutTransition()->Clone(), true);
    }
}

} // namespace

bool ConvertTextSources(CTimeline& timeline) {
    struct Collector : CVisitor {
        using CVisitor::VisitVideoProcSource;
        Visit_Result VisitVideoProcSource(CVideoProcSource* clip) override {
            if (dynamic_cast<const CTextParams*>(clip->GetParamsEnvelope().GetDefaultParams())) {
                found.push_back(clip);
            }
            return Visit_SkipChildren;
        }
        std::vector<CVideoProcSource*> found;
    } collector;
    collector.Traverse(&timeline);
    std::ranges::for_each(collector.found, Convert);
    return !collector.found.empty();
}
