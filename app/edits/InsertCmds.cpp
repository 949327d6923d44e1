#include "app/edits/InsertCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "engine/effects/filters/OldFilm.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Would the objects, taken out and put before `before`, stand where they are now? Null: at the end.
template<class T>
bool IsInPlace(const PtrSelection<T>& objects, T& target, const T* before) {
    std::vector<T*> row, others;
    for (T* child = target.GetChild(); child; child = child->GetRightSibling()) {
        row.push_back(child);
        if (!objects.Contains(child)) {
            others.push_back(child);
        }
    }
    while (before && objects.Contains(const_cast<T*>(before))) {
        before = before->GetRightSibling();
    }
    others.insert(std::ranges::find(others, before), objects.begin(), objects.end());
    return others == row;
}

bool IsNameTaken(const CTimeline& timeline, const CString& name) {
    struct Finder : CVisitor {
        Visit_Result VisitTimeObject(const CTimeObject* object) override {
            return object->GetStoredName() == name ? Visit_Stop : Visit_Continue;
        }
        CString name;
    } finder;
    finder.name = name;
    return finder.Traverse(&timeline) == Visit_Stop;
}

void RemapLinks(CTimeObject* object, LinkIdRemap& map) {
    struct Mapper : CVisitor {
        explicit Mapper(LinkIdRemap& map) : map(map) {}
        Visit_Result VisitSource(CSource* clip) override {
            map.Remap(CurrentFilm()->timeline->GetLinkIDs(), *clip);
            return Visit_SkipChildren;
        }
        LinkIdRemap& map;
    };
    Mapper(map).Traverse(object);
}

} // namespace

// --- Time objects ----------------------------------------------------------------------------------------------------
InsertTimeObjectCmd::InsertTimeObjectCmd(const Selection& objects, bool skipIfInPlace, CTimeObject* target, CTPos shift,
                                         bool freshNames)
    : m_target(target), m_shift(shift), m_skipIfInPlace(skipIfInPlace), m_freshNames(freshNames) {
    TimeObjectSelectionCreator creator(m_objects);
    objects.Traverse(creator);
    if (target) {
        m_targetSelection.Add(target);
    }
}

void InsertTimeObjectCmd::SetInsertBefore(CTimeObject* sibling) {
    m_before = sibling;
}
void InsertTimeObjectCmd::SetInsertAfter(CTimeObject* sibling) {
    m_before.reset();
    if (sibling) {
        m_before = sibling->GetRightSibling();
    }
}

CString InsertTimeObjectCmd::GetDescription(int) const {
    return DescribeEdit(Text_InsertOf, Text_Insert, m_objects);
}

bool InsertTimeObjectCmd::IsNoOp() const {
    return m_skipIfInPlace && m_shift == 0 &&
           IsInPlace(m_objects, *m_target, m_before ? *m_before : m_target->GetChild());
}

void InsertTimeObjectCmd::Change() {
    TimeObjectSelection copies;
    SourceMarkerGetter getter;
    for (const CTimeObject* object : m_objects) {
        CTimeObject* const copy = object->Clone().release();
        if (m_freshNames && IsNameTaken(*CurrentFilm()->timeline, copy->GetStoredName())) {
            copy->SetName(CreateTimeObjectName(*CurrentFilm()->timeline, copy->GetStoredName()));
        }
        if (m_linkMap) {
            RemapLinks(copy, *m_linkMap);
        }
        getter.Traverse(copy);
        copies.Add(copy);
    }
    m_linkMap = nullptr;
    m_objects = copies;
    Place();
    for (CTimeObject* copy : m_objects) {
        copy->Transform({1, m_shift.GetSamples()}, true);
        if (CMediaObject* const media = copy->GetMediaObject()) {
            media->UpdateRange(copy->GetAttributeRange());
        }
    }
    m_markers = MarkerSelection(getter.markers);
    m_markerLists.Save();
    for (CMarker* marker : m_markers) {
        CurrentFilm()->markers.Add(marker);
    }
}

void InsertTimeObjectCmd::Place() {
    CTimeObject* const before = m_before ? *m_before : m_target->GetChild();
    for (CTimeObject* copy : m_objects) {
        if (before) {
            before->InsertLsibling(copy);
        } else {
            m_target->AddChild(copy);
        }
    }
}

void InsertTimeObjectCmd::Exchange() {
    m_markerLists.Exchange();
    m_out.Exchange(m_objects.GetAll());
}

void InsertTimeObjectCmd::Undo() {
    Unselect(m_objects);
    CKestravaCmd::Undo();
}

void InsertTimeObjectCmd::TellBefore() const {
    SendHint(Hint_BeforeChange, m_markers);
    SendHint(Hint_BeforeChange, m_targetSelection, HowChanged::CameOrWent);
}

void InsertTimeObjectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_markers);
    SendHint(Hint_AfterChange, m_targetSelection, HowChanged::CameOrWent);
    SendHint(Hint_RowsChanged, m_targetSelection, HowChanged::CameOrWent);
}

std::unique_ptr<Selection> InsertTimeObjectCmd::CreateResultSelection() const {
    SelectionResolver resolver;
    m_objects.Traverse(resolver);
    return resolver.Take();
}

// --- Effects ---------------------------------------------------------------------------------------------------------
// Two clips with the same old film would have their scratches in the same places.
static void WearAnew(CEffectBase& effect) {
    auto* const envelope = dynamic_cast<CKeyframeEnvelope*>(&effect.GetEnvelope());
    if (!envelope) {
        return;
    }
    const std::uint32_t seed = Effects::CEffectRandom::MakeSeed();
    const auto reseeded = [=](const CParams* params) {
        const auto* const film = dynamic_cast<const Effects::COldFilmParams*>(params);
        const Kernel::CPtr<Effects::COldFilmParams> copy = film ? new Effects::COldFilmParams(*film) : nullptr;
        if (copy) {
            copy->SetSeed(seed);
        }
        return copy;
    };
    if (const auto params = reseeded(envelope->GetDefaultParams())) {
        envelope->GetFunction().SetDefaultParams(params);
    }
    for (int i = 0; i < envelope->GetKeyCount(); ++i) {
        if (const auto params = reseeded(envelope->GetKeyParams(i))) {
            envelope->SetKeyParams(i, *params);
        }
    }
}

InsertEffectCmd::InsertEffectCmd(const Selection& effects, bool skipIfInPlace, bool freshCopies, CEffectGroup* target)
    : m_target(target), m_skipIfInPlace(skipIfInPlace), m_freshCopies(freshCopies) {
    EffectBaseSelectionCreator creator(m_effects);
    effects.Traverse(creator);
}

CString InsertEffectCmd::GetDescription(int) const {
    return DescribeEdit(Text_InsertEffectOf, Text_InsertEffects, m_effects);
}

bool InsertEffectCmd::IsNoOp() const {
    return m_skipIfInPlace && IsInPlace<CEffectBase>(m_effects, *m_target, m_before);
}

void InsertEffectCmd::Change() {
    EffectBaseSelection copies;
    for (const CEffectBase* effect : m_effects) {
        CEffectBase* const copy = effect->Clone().release();
        if (m_freshCopies) {
            copy->SetName(m_target->Top()->CreateEffectName(copy->GetStoredName()));
            WearAnew(*copy);
        }
        if (const CTimeObject* const owner = m_target->GetOwnerObject()) {
            PlaceInTime(*copy, *owner);
        }
        copy->SetOwner(m_target);
        if (m_before) {
            m_before->InsertLsibling(copy);
        } else {
            m_target->AddChild(copy);
        }
        copy->ApplyKeyModes(copy->GetAttributeRange());
        copies.Add(copy);
    }
    m_effects = copies;
}

// Keys of effects that come from a clip, or from the gallery, keep their distance to its start.
void InsertEffectCmd::PlaceInTime(CEffectBase& effect, const CTimeObject& owner) const {
    const bool fromClip = m_pastePosition >= 0 && owner.IsSource();
    if (fromClip) {
        effect.GetEnvelope().TransformTimes({1, -m_pastePosition.GetSamples()});
    }
    effect.GetEnvelope().RetimeForTarget(owner, fromClip || m_freshCopies);
    for (CEffectBase* child = effect.GetChild(); child; child = child->GetRightSibling()) {
        PlaceInTime(*child, owner);
    }
}

void InsertEffectCmd::Undo() {
    Unselect(m_effects);
    CKestravaCmd::Undo();
}

void InsertEffectCmd::TellBefore() const {
    if (m_target->GetOwnerObject()) {
        SendHint(Hint_BeforeChange, TimeObjectSelection(*m_target->GetOwnerObject()), HowChanged::CameOrWent);
    }
}

void InsertEffectCmd::TellAfter() const {
    if (m_target->GetOwnerObject()) {
        const TimeObjectSelection owner(*m_target->GetOwnerObject());
        SendHint(Hint_AfterChange, owner, HowChanged::CameOrWent);
        SendHint(Hint_RowsChanged, owner, HowChanged::CameOrWent);
    }
}

std::unique_ptr<Selection> InsertEffectCmd::CreateResultSelection() const {
    SelectionResolver resolver;
    m_effects.Traverse(resolver);
    return resolver.Take();
}
