#include "app/edits/SplitCmd.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

void Reset(CTransition& transition) {
    transition.SetDuration(0);
    transition.SetOverlap(false);
}

} // namespace

CString CSplitCmd::GetDescription(int) const {
    return DescribeEdit(Text_SplitOf, Text_Split, m_selection);
}

bool CSplitCmd::CrossesAny() const {
    return std::ranges::any_of(m_selection, [this](const CSource* clip) {
        const CTRange range = clip->GetTimelineRange();
        return range.GetLeft() < m_position && m_position < range.GetRight();
    });
}

// It looks as the clip did there, so its keys are not tied to the new end.
std::unique_ptr<CSource> CSplitCmd::CreatePart(const CSource& clip, CTPos at, bool left) const {
    std::unique_ptr<CSource> part = clip.CreateSplitPart(at, left);
    if (!part) {
        return nullptr;
    }
    part->GetMediaObject()->ResetRange();
    Reset(*part->GetTransition(left));
    CTransition& kept = *part->GetTransition(!left);
    if (kept.IsOverlap() && GetAppAttributesMgr().GetBool(u"AutoTransitions")) {
        Reset(kept); // the edit that splits makes it anew
    }
    std::erase_if(part->GetMarkers(), [&](CMarker* marker) {
        const bool belongs = (marker->GetStoredPos() < at) == left;
        if (!belongs) {
            delete marker;
        }
        return !belongs;
    });
    return part;
}

void CSplitCmd::Change() {
    LinkIdRemap rightLinks; // the left parts keep their links, also to clips that end before the cut
    SourceMarkerGetter oldMarkers, newMarkers;
    for (CSource* clip : m_selection) {
        const CTPos at = clip->GetTimelineXForm().GetInverse().ApplyTo(m_position, Round_Nearest);
        std::unique_ptr<CSource> left = CreatePart(*clip, at, true), right = CreatePart(*clip, at, false);
        if (!left || !right) {
            continue;
        }
        rightLinks.Remap(CurrentFilm()->timeline->GetLinkIDs(), *right);
        oldMarkers.VisitSource(clip);
        newMarkers.VisitSource(left.get());
        newMarkers.VisitSource(right.get());
        m_splitClips.Add(clip);
        m_parents.Add(clip->GetParent());
        m_parts.Add(left.get());
        m_parts.Add(right.get());
        m_rightParts.Add(right.get());
        clip->InsertRsibling(right.release());
        clip->InsertRsibling(left.release());
    }
    m_markerLists.Save();
    for (const CMarker* marker : oldMarkers.markers) {
        CurrentFilm()->markers.Remove(marker);
    }
    for (CMarker* marker : newMarkers.markers) {
        CurrentFilm()->markers.Add(marker);
    }
    m_clipsOut.TakeOut(m_splitClips.GetAll());
    FindClipsBehind(rightLinks);
    ExchangeLinksBehind();
    CurrentFilm()->timeline->TidyLinks(&m_links);
}

// What was linked and begins behind the cut belongs to the right parts, though it was not cut itself.
void CSplitCmd::FindClipsBehind(const LinkIdRemap& rightLinks) {
    SourceSelection all;
    SourceSelectionCreator(all).Traverse(CurrentFilm()->timeline.get());
    for (CSource* clip : all) {
        const std::int32_t link = rightLinks.Find(clip->GetLinkID());
        if (link != CSource::NotLinked && clip->GetTimelineRange().GetLeft() >= m_position) {
            m_linksBehind.emplace_back(clip, link);
        }
    }
}

void CSplitCmd::ExchangeLinksBehind() {
    for (auto& [clip, link] : m_linksBehind) {
        const std::int32_t now = clip->GetLinkID();
        clip->SetLinkID(link);
        link = now;
    }
}

SourceSelection CSplitCmd::GetPartsOf(const SourceSelection& clips, bool left) const {
    const TimeObjectSelection wanted(clips);
    SourceSelection parts;
    for (int i = 0; i < m_splitClips.GetCount(); ++i) {
        if (wanted.Contains(m_splitClips.GetAt(i))) {
            parts.Add(m_parts.GetAt(2 * i + (left ? 0 : 1)));
        }
    }
    return parts;
}

void CSplitCmd::Exchange() {
    m_markerLists.Exchange();
    if (m_clipsOut.IsOut()) {
        m_links.Revert();
        ExchangeLinksBehind();
        m_clipsOut.PutBack();
        m_partsOut.TakeOut(TimeObjectSelection(m_parts).GetAll());
    } else {
        m_partsOut.PutBack();
        m_clipsOut.TakeOut(m_splitClips.GetAll());
        ExchangeLinksBehind();
        m_links.Apply();
    }
}

void CSplitCmd::TellBefore() const {
    if (m_clipsOut.IsOut()) {
        Unselect(m_parts);
    } else {
        Unselect(m_selection);
    }
    SendHint(Hint_BeforeChange, m_parents);
}

void CSplitCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_parents, HowChanged::CameOrWent);
    SendHint(Hint_RowsChanged, m_parents);
}

// --- As the user means it --------------------------------------------------------------------------------------------
static std::optional<FadingClips> FindFadeOf(const CSource& clip, CTPos position) {
    const auto fading = FindTransition(static_cast<const CTrack&>(*clip.GetParent()), position);
    return fading && (fading->first == &clip || fading->second == &clip) ? fading : std::nullopt;
}

Kernel::CPtr<CSplitCmd> CreateSplitCmd(const SourceSelection& clips, CTPos position) {
    const CTDur halfFrame = FilmTimes::GetFrame().GetSamples() / 2;
    SourceSelection cut;
    for (CSource* clip : clips) {
        const std::optional<FadingClips> fading = FindFadeOf(*clip, position);
        if (!fading) {
            cut.Add(clip);
        } else if (position >= fading->second->GetTimelineRange().GetLeft() + halfFrame) {
            cut.AddAll({fading->first, fading->second});
        }
    }
    if (GetAppAttributesMgr().GetBool(u"Linking")) {
        AddClipsThatGoAlong(cut);
    }
    const Kernel::CPtr split = new CSplitCmd(position);
    split->SetSelection(cut);
    return split;
}

// In a transition the rest of the first clip would cover the second one. Where only the second one is cut, what has
// begun of it lies under the first.
//
//   heard    A0-6 B4-9      A is cut at 5: A0-5 B4-9      B is cut at 5: A0-6 B5-9
//
void SplitClips(CSplitCmd& split) {
    const SourceSelection& cut = *split.GetSelection();
    SourceSelection fadeOut, fadeIn;
    for (CSource* clip : cut) {
        if (const std::optional<FadingClips> there = FindFadeOf(*clip, split.GetPosition())) {
            cut.Contains(there->first) ? fadeOut.Add(there->first) : fadeIn.Add(there->second);
        }
    }
    AutoXFadeEdit edit;
    edit.AddSelection(*split.GetSelection());
    edit.GetTransaction().Do(&split);
    SourceSelection faded = split.GetPartsOf(fadeOut, false);
    faded.AddAll(split.GetPartsOf(fadeIn, true).GetAll());
    edit.GetTransaction().Do(Kernel::CPtr<DeleteTimeObjectCmd>(new DeleteTimeObjectCmd(faded)));
    edit.Finish();
}
