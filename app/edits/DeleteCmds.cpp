#include "app/edits/DeleteCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

#include <map>
#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

// --- DeleteTimeObjectCmd ---------------------------------------------------------------------------------------------
DeleteTimeObjectCmd::DeleteTimeObjectCmd(const Selection& objects) {
    TimeObjectSelectionCreator creator(m_objects);
    objects.Traverse(creator);
    for (CTimeObject* object : m_objects) {
        m_parents.Add(object->GetParent());
    }
}

CString DeleteTimeObjectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteOf, Text_Delete, m_objects);
}

void DeleteTimeObjectCmd::Change() {
    SourceMarkerGetter getter;
    for (CTimeObject* object : m_objects) {
        if (CKestravaDoc* const document = GetOpenDocument()) {
            document->UnqueueForDeletion(object);
        }
        getter.Traverse(object);
    }
    m_markers = MarkerSelection(getter.markers);
    m_markerLists.Save();
    for (const CMarker* marker : m_markers) {
        CurrentFilm()->markers.Remove(marker);
    }
    m_out.TakeOut(m_objects.GetAll());
    CurrentFilm()->timeline->TidyLinks(&m_links);
}

void DeleteTimeObjectCmd::Exchange() {
    m_markerLists.Exchange();
    m_out.Exchange(m_objects.GetAll());
    if (m_out.IsOut()) {
        m_links.Apply();
    } else {
        m_links.Revert();
    }
}

void DeleteTimeObjectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_objects);
    }
    Notify(Hint_BeforeChange);
    SendHint(Hint_BeforeChange, m_markers);
}

void DeleteTimeObjectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_parents, HowChanged::CameOrWent);
    SendHint(Hint_AfterChange, m_markers);
    Notify(Hint_RowsChanged);
    if (!m_links.IsEmpty()) {
        Notify(Hint_AfterLinking);
    }
}

void IdleDeletePending(CKestravaDoc& film) {
    if (const auto queued = film.TakeQueuedForDeletion(); !queued.empty()) {
        ExecuteCmd(new DeleteTimeObjectCmd(TimeObjectSelection(std::vector(queued.begin(), queued.end()))), &film);
    }
}

// --- DeleteSourceCmd -------------------------------------------------------------------------------------------------
void DeleteSourceCmd::Do() {
    AutoXFadeEdit edit;
    edit.AddSelection(m_clips);
    const std::vector<Kernel::CPtr<RippleCmd>> ripples = CreateGapRipples();
    DeleteTimeObjectCmd::Do();
    for (const auto& ripple : ripples) {
        ripple->SetOwner(&edit);
        edit.GetTransaction().Do(ripple);
    }
    edit.Finish();
}

// What the neighbours shared with the clips that go. They keep one transition of it: else each clip that is deleted
// would make the next one longer.
static CTDur GetSharedTime(const SourceSelection& deleted, const CTRange& range) {
    std::map<const CTrack*, CTDur> shared;
    for (const CSource* clip : deleted) {
        shared[dynamic_cast<const CTrack*>(clip->GetParent())] = 0;
    }
    for (auto& [track, most] : shared) {
        for (const auto& [other, clip] : SourceRangeMap(*track, range, 0)) {
            if (deleted.Contains(clip)) {
                continue;
            }
            if (other.GetLeft() < range.GetLeft()) {
                most = std::max(most, std::min(other.GetRight(), range.GetRight()) - range.GetLeft());
            } else if (other.GetRight() > range.GetRight()) {
                most = std::max(most, range.GetRight() - other.GetLeft());
            }
        }
    }
    return std::ranges::min(shared | std::views::values);
}

// One for each gap, from the last to the first, so that none moves what another one still has to find.
std::vector<Kernel::CPtr<RippleCmd>> DeleteSourceCmd::CreateGapRipples() const {
    std::vector<Kernel::CPtr<RippleCmd>> ripples;
    if (!GetAppAttributesMgr().GetBool(u"Rippling")) {
        return ripples;
    }
    struct Leaving {
        const CTimeObject* track;
        CTRange range;
        CSource* clip;
    };
    std::vector<Leaving> clips;
    for (CSource* clip : RippleCmd::GetLeaders(m_clips)) {
        clips.push_back({clip->GetParent(), clip->GetTimelineRange(), clip});
    }
    std::ranges::sort(clips, std::greater(), [](const Leaving& one) { return one.range.GetRight(); });
    while (!clips.empty()) {
        const CTimeObject* const track = clips.front().track;
        const CTPos end = clips.front().range.GetRight();
        CTPos start = clips.front().range.GetLeft();
        SourceSelection inGap, withLinked;
        const auto staysBehind = [&](CTPos position) { // between two that go: each leaves a gap of its own
            const SourceRangeMap there(static_cast<const CTrack&>(*track), {position, end}, 0);
            return std::ranges::any_of(there, [&](const SourceRangeMap::Entry& clip) {
                return clip.range.GetLeft() >= position && clip.range.GetRight() <= end &&
                       !m_clips.Contains(clip.source);
            });
        };
        std::erase_if(clips, [&](const Leaving& one) {
            if (one.track != track || one.range.GetRight() < start ||
                (!inGap.IsEmpty() && staysBehind(one.range.GetLeft()))) {
                return false;
            }
            start = std::min(start, one.range.GetLeft());
            inGap.Add(one.clip);
            withLinked.AddAll(GetGroup(*one.clip, m_clips).GetAll());
            return true;
        });
        ripples.push_back(new RippleCmd);
        ripples.back()->SetLeaving(inGap, withLinked);
        ripples.back()->SetShift(GetSharedTime(inGap, inGap.GetRange()) - inGap.GetRange().Size());
    }
    return ripples;
}

// --- DeleteEffectCmd -------------------------------------------------------------------------------------------------
DeleteEffectCmd::DeleteEffectCmd(const Selection& effects) {
    EffectBaseSelectionCreator creator(m_effects);
    effects.Traverse(creator);
    for (CEffectBase* effect : m_effects) {
        m_owners.Add(effect->GetOwnerObject());
    }
}

CString DeleteEffectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteEffectOf, Text_DeleteEffects, m_effects);
}

void DeleteEffectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_effects);
    }
    Notify(Hint_BeforeChange);
}

void DeleteEffectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_owners, HowChanged::CameOrWent);
    Notify(Hint_RowsChanged);
}
