#include "app/edits/RippleCmd.h"

#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

void AddTracksOf(const SourceSelection& clips, PtrSelection<CTrack>& tracks) {
    for (CSource* clip : clips) {
        if (auto* const track = dynamic_cast<CTrack*>(clip->GetParent())) {
            tracks.Add(track);
        }
    }
}

void AddTracksBelow(CTimeObject* group, PtrSelection<CTrack>& tracks) {
    TrackEnum below;
    below.Traverse(group);
    for (const bool video : {false, true}) {
        tracks.AddAll(below.tracks[video]);
    }
}

// Titles and smaller pictures stay above the pictures over which they were laid, though they are not linked to them.
void AddTracksOver(const CTrack& pictures, PtrSelection<CTrack>& tracks) {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline->GetVideoMaster());
    bool isAbove = true;
    for (CTrack* track : all.tracks[true]) {
        isAbove = isAbove && track != &pictures;
        if (isAbove || IsNamedTrack(track, NamedTrack::Captions)) {
            tracks.Add(track);
        }
    }
}

bool IsLinking() {
    return GetAppAttributesMgr().GetBool(u"Linking");
}

} // namespace

// Sound may begin before its picture, and captions behind it. So that they stay together, pictures decide for the
// others: those on the track with the earliest one, each for what belongs to it.
class RippleCmd::LinkedGroup {
public:
    LinkedGroup(CSource& clip, const CTRange& range, CTrack& track) { Add(clip, range, track); } // pictures come first

    void Add(CSource& clip, const CTRange& range, CTrack& track) {
        m_members.push_back({&clip, &track, range, GetFileStart(clip)});
        const Member& first = m_members[m_first];
        const bool isEarlier = range.GetLeft() < first.range.GetLeft() ||
                               (range.GetLeft() == first.range.GetLeft() && range.Size() > first.range.Size());
        if (isEarlier && track.IsVideoTrack() == first.track->IsVideoTrack()) {
            m_first = m_members.size() - 1;
        }
    }
    void AddTracks(PtrSelection<CTrack>& tracks) const {
        for (const Member& member : m_members) {
            tracks.Add(member.track);
        }
    }
    // The range of the clip that decides for this one.
    const CTRange& GetDeciding(const CSource& clip) const {
        const Member* subject = &*std::ranges::find(m_members, &clip, &Member::clip);
        const auto isPictureOfMoment = [&](const Member& member) {
            return std::abs((member.fileStart - subject->fileStart).GetSamples()) < TicksPerSecond / 1000 &&
                   member.track->IsVideoTrack() && member.clip->IsOtherStreamOf(clip);
        };
        const auto decides = [this](const Member& member) { return member.track == m_members[m_first].track; };
        if (const Member* const picture = FindNearest(*subject, isPictureOfMoment)) {
            subject = picture;
        }
        return decides(*subject) ? subject->range : FindNearest(*subject, decides)->range;
    }

private:
    struct Member {
        CSource* clip;
        CTrack* track;
        CTRange range;
        CTPos fileStart; // where the first moment of its file would lie
    };
    template<class Test>
    const Member* FindNearest(const Member& to, Test test) const { // or null
        const Member* nearest = nullptr;
        CTDur most;
        for (const Member& member : m_members) {
            const CTDur shared = std::min(member.range.GetRight(), to.range.GetRight()) -
                                 std::max(member.range.GetLeft(), to.range.GetLeft()); // below 0: a distance
            if ((!nearest || shared > most) && test(member)) {
                nearest = &member;
                most = shared;
            }
        }
        return nearest;
    }

    std::vector<Member> m_members;
    std::size_t m_first = 0;
};

RippleCmd::LinkedGroups RippleCmd::FindLinkedGroups() {
    LinkedGroups groups;
    if (!IsLinking()) {
        return groups;
    }
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    for (const bool video : {true, false}) {
        for (CTrack* track : all.tracks[video]) {
            for (const auto& [range, clip] : SourceRangeMap(*track)) {
                if (clip->GetLinkID() == CSource::NotLinked) {
                    continue;
                }
                const auto [group, isNew] = groups.try_emplace(clip->GetLinkID(), *clip, range, *track);
                if (!isNew) {
                    group->second.Add(*clip, range, *track);
                }
            }
        }
    }
    return groups;
}

void RippleCmd::SetEditedSources(const SourceSelection& clips) {
    const CTRange range = clips.GetRange();
    m_start = range.GetLeft();
    m_end = m_noEndBound ? range.GetLeft() : range.GetRight();
    if (std::ranges::all_of(clips, IsCaption)) {
        return; // the pictures below it stay, and so does what was written over the others
    }
    PtrSelection<CTrack> tracks;
    AddTracksOf(clips, tracks);
    for (CTrack* track : tracks) {
        AddTrack(track, clips);
    }
}

CString RippleCmd::GetDescription(int) const {
    return DescribeEdit(Text_Ripple, Text_Ripple, m_selection);
}

// --- What moves ------------------------------------------------------------------------------------------------------
RippleCmd::Moving RippleCmd::Collect(bool withLinking) const {
    const auto mode = static_cast<Mode>(GetAppAttributesMgr().GetInt(u"RippleMode"));
    const SourceSelection none;
    const LinkedGroups groups = FindLinkedGroups();
    Moving moving;
    PtrSelection<CTrack> done, others;
    for (const EditedTrack& edited : m_tracks) {
        CollectTrack(*edited.track, edited.edited, groups, moving);
        done.Add(edited.track);
        if (mode == Mode_Related || mode == Mode_RelatedAndMarkers) {
            AddTracksBelow(edited.track->GetParent(), others);
        }
        if (withLinking && IsLinking() && edited.track->IsVideoTrack() && !IsNamedTrack(edited.track)) {
            AddTracksOver(*edited.track, others);
        }
    }
    if (mode == Mode_All) {
        AddTracksBelow(CurrentFilm()->timeline->GetVideoMaster(), others);
        AddTracksBelow(CurrentFilm()->timeline->GetAudioMaster(), others);
    }
    const auto collectOthers = [&] {
        for (CTrack* track : others) {
            if (done.Add(track)) {
                CollectTrack(*track, none, groups, moving);
            }
        }
    };
    collectOthers();
    for (int next = 0; withLinking && next < moving.clips.GetCount(); ++next) { // each track may bring more of them
        if (const auto group = groups.find(moving.clips.GetAt(next)->GetLinkID()); group != groups.end()) {
            group->second.AddTracks(others);
            collectOthers();
        }
    }
    if (mode == Mode_RelatedAndMarkers || mode == Mode_All) {
        for (CMarker* marker : CurrentFilm()->markers.GetAll()) {
            if (!marker->GetSource() && !marker->IsFixedKind() && marker->GetPos() >= m_end) {
                moving.markers.Add(marker);
            }
        }
    }
    return moving;
}

void RippleCmd::CollectTrack(CTrack& track, const SourceSelection& edited, const LinkedGroups& groups,
                             Moving& moving) const {
    for (const auto& [range, clip] : SourceRangeMap(track)) {
        const auto group = groups.find(clip->GetLinkID());
        const CTRange& deciding = group != groups.end() ? group->second.GetDeciding(*clip) : range;
        if ((m_fromStart || !edited.Contains(clip)) && deciding.GetLeft() >= m_start && deciding.GetRight() > m_end) {
            moving.clips.Add(clip);
        }
    }
    if (m_fromStart) {
        moving.clips.AddAll(edited.GetAll());
    }

    // Keys of clips belong to what is shown, and move or stay with it.
    struct Collector : CEnvelopeTraverser {
        Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override {
            CTRange keys = envelope->GetKeyRange();
            envelope->GetTimelineXForm().ApplyTo(keys, Round_Nearest);
            if (keys.GetRight() >= from) {
                envelopes->Add(envelope);
            }
            return Visit_Continue;
        }
        CTPos from;
        EnvelopeSelection* envelopes;
    } collector;
    collector.from = m_end;
    collector.envelopes = &moving.envelopes;
    collector.Traverse(&track, 0);
}

bool RippleCmd::IsNoOp() const {
    if (m_shift == 0 || m_tracks.empty()) {
        return true;
    }
    const Moving moving = Collect(false);
    return moving.clips.IsEmpty() && moving.envelopes.IsEmpty() && moving.markers.IsEmpty();
}

// --- Moving it -------------------------------------------------------------------------------------------------------
void RippleCmd::Do() {
    Moving moving = Collect(true);
    m_selection = std::move(moving.clips);
    m_envelopes = std::move(moving.envelopes);
    m_markers = std::move(moving.markers);
    if (m_owner) {
        std::exchange(m_owner, nullptr)->AddSelection(m_selection);
    }
    PositionsCmd::Do();
    CutBeforeZero();
}

void RippleCmd::Change() {
    PositionsCmd::Change();
    for (Timeline::CEnvelope* envelope : m_envelopes) {
        m_keys.emplace_back(*envelope);
        const CTimeXForm toLocal = envelope->GetTimelineXForm().GetInverse();
        envelope->ShiftKeys(toLocal.ApplyTo(m_end, Round_Nearest), toLocal.ApplyTo(m_shift, Round_Nearest));
    }
    MoveMarkers();
}

void RippleCmd::ChangePositions() {
    const CTDur least = CTDur(Seconds(0.001)) + 2;  // of each clip stays behind 0, also when it was rounded
    std::unordered_map<std::int32_t, CTDur> shifts; // linked clips stay together
    const auto getShift = [&](const CSource& clip) {
        const CTDur own = std::max(m_shift, least - CTDur(clip.GetTimelineEnd()));
        if (clip.GetLinkID() == CSource::NotLinked) {
            return own;
        }
        CTDur& shift = shifts.try_emplace(clip.GetLinkID(), own).first->second;
        return shift = std::max(shift, own);
    };
    std::ranges::for_each(m_selection, [&](const CSource* clip) { getShift(*clip); });
    for (CSource* clip : m_selection) {
        clip->Transform({1, getShift(*clip).GetSamples()}, true);
    }
}

void RippleCmd::MoveMarkers() {
    MarkerSelection removed;
    for (CMarker* marker : m_markers) {
        m_markerPositions.Keep(marker, marker->GetStoredPos());
        marker->SetPos(marker->GetPos() + m_shift);
        if (marker->GetPos() < 0) {
            removed.Add(marker);
        }
    }
    if (!removed.IsEmpty()) {
        Unselect(removed);
        m_markerLists.Save();
        for (const CMarker* marker : removed) {
            CurrentFilm()->markers.Remove(marker);
        }
        m_removedMarkers.Set(removed, true);
    }
}

void RippleCmd::Exchange() {
    PositionsCmd::Exchange();
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
    m_markerPositions.Exchange([](const CMarker& marker) { return marker.GetStoredPos(); },
                               [](CMarker& marker, CTPos position) { marker.SetStoredPos(position); });
    if (!m_removedMarkers.Get().IsEmpty()) {
        if (!m_removedMarkers.IsOut()) {
            Unselect(m_removedMarkers.Get());
        }
        m_markerLists.Exchange();
        m_removedMarkers.Exchange();
    }
}

// A command of its own, so that undo and redo find each step as it was.
void RippleCmd::CutBeforeZero() {
    SourceSelection early;
    for (CSource* clip : m_selection) {
        if (clip->GetTimelineRange().GetLeft() < 0) {
            early.Add(clip);
        }
    }
    if (!early.IsEmpty()) {
        const Kernel::CPtr<TrimCmd> cut = new TrimCmd;
        cut->SetSelection(early);
        cut->SetPoint(true, 0);
        ExecuteCmd(cut, GetOpenDocument());
    }
}

void RippleCmd::Notify(int hint) const {
    PositionsCmd::Notify(hint);
    SendHint(hint, m_envelopes);
    SendHint(hint, m_markers);
}
