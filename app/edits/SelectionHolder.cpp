#include "app/edits/SelectionHolder.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SelectionVisitor.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

using namespace Timeline;

namespace {

SelectionHolder* current = nullptr;

void Tell(int hint, const Selection* selection) {
    if (CKestravaDoc* const document = GetOpenDocument()) {
        HintObject object(hint, selection);
        document->SendHint(object);
    }
}

// Calls use(joined, other) with both as the kind that they are.
template<class F>
class SameKind : public SelectionVisitor {
public:
    SameKind(Selection& joined, F use) : m_joined(joined), m_use(use) {}
#define JOIN(Kind)                                                                                                     \
    bool Visit##Kind(const Kind& other) override {                                                                     \
        return Join(other);                                                                                            \
    }
    JOIN(SourceSelection)
    JOIN(TrackSelection)
    JOIN(GroupSelection)
    JOIN(DrawObjectSelection)
    JOIN(EffectSelection)
    JOIN(EffectGroupSelection)
    JOIN(TransitionSelection)
    JOIN(MarkerSelection)
    JOIN(KeyframeSelection)
    JOIN(NodeSelection)
#undef JOIN

private:
    template<class Kind>
    bool Join(const Kind& other) {
        m_use(static_cast<Kind&>(m_joined), other);
        return true;
    }
    Selection& m_joined;
    F m_use;
};

// Addresses of objects: as CTimeObject, COwnable or CMarker.
struct AddressCollector : CVisitor {
    explicit AddressCollector(std::unordered_set<const void*>& addresses) : addresses(addresses) {}
    Visit_Result VisitTimeObject(CTimeObject* object) override { return Add(object); }
    Visit_Result VisitOwnable(COwnable* object) override { return Add(object); }
    Visit_Result VisitMarker(CMarker* marker) override { return Add(marker); }
    Visit_Result Add(const void* object) {
        addresses.insert(object);
        return Visit_Continue;
    }
    std::unordered_set<const void*>& addresses;
};

// Takes the objects that it meets out of their addresses.
struct ReturnedFinder : CEnvelopeTraverser {
    explicit ReturnedFinder(std::unordered_set<const void*>& addresses) : addresses(addresses) {}
    Visit_Result VisitTimeObject(CTimeObject* object) override { return Take(object); }
    Visit_Result VisitOwnable(COwnable* object) override { return Take(object); }
    template<class T>
    Visit_Result Take(T* object) {
        return addresses.erase(object) != 0 ? object->Accept(found) : Visit_Continue;
    }
    std::unordered_set<const void*>& addresses;
    SelectionResolver found;
};

// Finds what is one of the objects, or belongs to one, or lies below one.
class DescendantFinder : public CVisitor {
public:
    explicit DescendantFinder(const Selection& objects) {
        AddressCollector collector(m_objects);
        objects.Traverse(collector);
    }
    Visit_Result VisitTimeObject(CTimeObject* object) override { return Find(object); }
    Visit_Result VisitOwnable(COwnable* attribute) override {
        return Contains(attribute) ? Visit_Stop : Find(attribute->GetOwnerObject());
    }
    Visit_Result VisitEffectBase(CEffectBase* effect) override {
        const CEffectBase* above = effect;
        while (above && !Contains(static_cast<const COwnable*>(above))) {
            above = above->GetParent();
        }
        return above ? Visit_Stop : VisitOwnable(effect);
    }
    Visit_Result VisitMarker(CMarker* marker) override {
        return Contains(marker) ? Visit_Stop : Find(marker->GetSource());
    }

private:
    bool Contains(const void* object) const { return m_objects.contains(object); }
    Visit_Result Find(const CTimeObject* object) const {
        while (object && !Contains(object)) {
            object = object->GetParent();
        }
        return object ? Visit_Stop : Visit_Continue;
    }

    std::unordered_set<const void*> m_objects;
};

} // namespace

SelectionHolder::SelectionHolder() {
    current = this;
}
SelectionHolder::~SelectionHolder() {
    if (current == this) {
        current = nullptr;
    }
}
SelectionHolder* SelectionHolder::Current() {
    return current;
}

Selection* SelectionHolder::Get() const {
    return m_current && !m_current->IsEmpty() ? m_current.get() : nullptr;
}

void SelectionHolder::Set(std::unique_ptr<Selection> selection) {
    m_current = std::move(selection);
    m_withLinked.reset();
}

void SelectionHolder::Select(std::unique_ptr<Selection> selection, int flags, bool addMode) {
    Tell(Hint_BeforeSelectionChange, Get());
    if (!selection) {
        if (!(flags & Combine)) {
            Set(nullptr);
        }
    } else if (!(flags & ExtendRange) || !ExtendTo(*selection)) {
        const bool sameKind = Get() && typeid(*Get()) == typeid(*selection);
        if (!sameKind || !(addMode || (flags & Combine)) || !selection->CanExtend()) {
            Set(std::move(selection));
        } else if (Get()->IsCompatible(*selection)) {
            Join(*selection, addMode);
        }
    }
    Tell(Hint_SelectionChanged, Get());
}

void SelectionHolder::Join(const Selection& selection, bool addMode) {
    SameKind joining(*Get(), [addMode](auto& joined, const auto& others) {
        for (auto item : others.GetAll()) {
            if (addMode) {
                joined.Add(item);
            } else {
                joined.Toggle(item);
            }
        }
    });
    selection.Accept(joining);
    m_withLinked.reset();
}

// From the nearest selected clip of the track before the clicked one, or else behind it, up to that one.
bool SelectionHolder::ExtendTo(const Selection& selection) {
    const auto* const clicked = dynamic_cast<const SourceSelection*>(&selection);
    auto* const selected = dynamic_cast<SourceSelection*>(Get());
    CSource* const clip = clicked ? clicked->GetSingle() : nullptr;
    const auto* const track = clip ? dynamic_cast<const CTrack*>(clip->GetParent()) : nullptr;
    if (!selected || !track) {
        return false;
    }
    std::vector<CSource*> row;
    for (const SourceRangeMap::Entry& entry : SourceRangeMap(*track)) {
        row.push_back(entry.source);
    }
    const auto isSelected = [&](const CSource* other) { return selected->Contains(other); };
    const auto at = std::ranges::find(row, clip);
    const auto before = std::find_if(std::make_reverse_iterator(at), row.rend(), isSelected);
    const auto behind = std::find_if(at, row.end(), isSelected);
    if (before == row.rend() && behind == row.end()) {
        return false;
    }
    selected->Add(clip);
    selected->AddAll(before != row.rend() ? std::vector(before.base(), at) : std::vector(at, behind));
    m_withLinked.reset();
    return true;
}

void SelectionHolder::Unselect(const Selection* selection) {
    if (!Get() || (selection && selection->IsEmpty())) {
        return;
    }
    const int count = Get()->GetCount();
    Tell(Hint_BeforeSelectionChange, Get());
    if (selection) {
        AddressCollector collector(m_left);
        Get()->Traverse(collector);
        DescendantFinder finder(*selection);
        m_current->RemoveWhere(finder);
    } else {
        m_current.reset();
    }
    if (!Get() || Get()->GetCount() != count) {
        m_withLinked.reset();
        Tell(Hint_SelectionChanged, Get());
        Tell(Hint_Selected, nullptr);
    }
}

void SelectionHolder::RunSteps(const std::function<void()>& steps) {
    TakeReturned();
    steps();
    std::unique_ptr<Selection> returned = TakeReturned();
    if (returned && !Get()) {
        Select(std::move(returned));
        Tell(Hint_Selected, nullptr);
    }
}

std::unique_ptr<Selection> SelectionHolder::TakeReturned() {
    if (m_left.empty()) {
        return nullptr;
    }
    ReturnedFinder finder(m_left);
    finder.Traverse(GetOpenDocument()->GetTimeline());
    for (CMarker* marker : GetOpenDocument()->GetMarkers().GetAll()) {
        finder.Take(marker);
    }
    return finder.found.Take();
}

void AddClipsThatGoAlong(SourceSelection& clips) {
    std::vector<CSource*> leading = clips.GetAll();
    std::erase_if(leading, IsCaption);
    SourceSelection linked(leading);
    AddLinkedClips(linked);
    clips.AddAll(linked.GetAll());
}

const SourceSelection* SelectionHolder::GetSourceSelection(bool withLinked) const {
    const auto* const clips = dynamic_cast<const SourceSelection*>(Get());
    if (!clips || !withLinked || !(m_alwaysLinked || GetAppAttributesMgr().GetBool(u"Linking"))) {
        return clips;
    }
    if (!m_withLinked) {
        m_withLinked = std::make_unique<SourceSelection>(*clips);
        AddClipsThatGoAlong(*m_withLinked);
    }
    return m_withLinked.get();
}

void Unselect(const Selection& selection) {
    if (SelectionHolder* const holder = SelectionHolder::Current()) {
        holder->Unselect(&selection);
    }
}
