#include "app/edits/RipplePlan.h"

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/RippleCmd.h"
#include "app/edits/Tracks.h"
#include "engine/foundation/PictureUtilities.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// If the user wants that. After half a frame the next clip begins too early rather than too late: an interlaced picture
// would be half black.
CTPos ToFrame(CTPos position) {
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames")) {
        GetOpenDocument()->QuantizeToFrames(position, Quantize_NearestDown);
    }
    return position;
}

void AddTracksBelow(CTimeObject* group, PtrSelection<CTrack>& tracks) {
    TrackEnum below;
    below.Traverse(group);
    for (const bool video : {false, true}) {
        tracks.AddAll(below.tracks[video]);
    }
}

} // namespace

RipplePlan::RipplePlan(const RippledEdit& edit)
    : m_edit(edit), m_mode(GetAppAttributesMgr().GetInt(u"RippleMode")), m_shift(edit.shift) {
    m_all.Traverse(CurrentFilm()->timeline.get());
    FindFirstBehind();
    FindTracks();
    FitShift();
    FindLinkedTracks();
    PtrSelection<CTrack> tracks = m_reached;
    tracks.AddAll(m_above.GetAll());
    if (!m_above.IsEmpty()) {
        tracks.AddAll(m_all.tracks[false]); // with the sound of what lies above
    }
    for (CTrack* track : tracks) {
        Collect(*track);
    }
    CollectMarkers();
}

// --- Where -----------------------------------------------------------------------------------------------------------
void RipplePlan::FindFirstBehind() {
    m_firstBehind = m_edit.end;
    for (const CTrack* row : m_edit.rows) {
        for (const auto& [range, clip] : SourceRangeMap(*row)) {
            if (range.GetLeft() >= m_edit.start && range.GetRight() > m_edit.end && !m_edit.clips.Contains(clip)) {
                m_firstBehind = std::min(m_firstBehind, range.GetLeft());
            }
        }
    }
}

void RipplePlan::FindTracks() {
    m_reached = m_edit.tracks;
    if (m_mode == RippleCmd::Mode_Related || m_mode == RippleCmd::Mode_RelatedAndMarkers) {
        for (const CTrack* track : m_edit.tracks) {
            AddTracksBelow(const_cast<CTimeObject*>(track->GetParent()), m_reached);
        }
    } else if (m_mode == RippleCmd::Mode_All) {
        AddTracksBelow(CurrentFilm()->timeline.get(), m_reached);
    }
    FindRows();
    const PtrSelection<CTrack> edited = m_rows;
    if (m_mode != RippleCmd::Mode_Tracks) {
        m_rows = m_reached;
    }
    for (int next = 0; next < m_rows.GetCount(); ++next) { // sound is where its pictures are
        CTrack* const row = m_rows.GetAt(next);
        for (const auto& [range, clip] : SourceRangeMap(*row)) {
            m_rows.Add(const_cast<CTrack*>(m_links.GetDecidingFor({clip, row, range}).track));
        }
    }
    m_reached.AddAll(m_rows.GetAll());
    if (GetAppAttributesMgr().GetBool(u"Linking")) {
        FindTracksAbove(edited);
    }
    m_rows.RemoveAll(m_above);
    m_reached.RemoveAll(m_above);
}

// Of clips that come in, the lowest make room.
void RipplePlan::FindRows() {
    m_rows = m_edit.rows;
    if (m_edit.kind == RippledEdit::Inserts && !m_edit.clips.IsEmpty()) {
        m_rows = {};
        for (CSource* clip : GetLowestClips(GetDecidingClips(m_edit.clips))) {
            m_rows.Add(static_cast<CTrack*>(clip->GetParent()));
        }
    }
}

// The lowest pictures that move take along what lies over them.
void RipplePlan::FindTracksAbove(const PtrSelection<CTrack>& edited) {
    bool isAbove = false;
    for (CTrack* track : m_all.tracks[true] | std::views::reverse) {
        if ((isAbove || IsNamedTrack(track, NamedTrack::Captions)) && !edited.Contains(track)) {
            m_above.Add(track);
        }
        isAbove = isAbove || (track->GetChild() && !IsNamedTrack(track) && m_reached.Contains(track));
    }
}

// Clips that move take along what is linked to them, and so what else lies there.
void RipplePlan::FindLinkedTracks() {
    for (int next = 0; next < m_reached.GetCount(); ++next) {
        CTrack* const track = m_reached.GetAt(next);
        for (const auto& [range, clip] : SourceRangeMap(*track)) {
            const PlacedClip deciding = m_links.GetDecidingFor({clip, track, range});
            if (!m_above.Contains(deciding.track) && GetShiftInRow(*deciding.track, deciding.range) != 0) {
                PtrSelection<CTrack> linked;
                m_links.AddTracksOf(*clip, linked);
                linked.RemoveAll(m_above);
                m_reached.AddAll(linked.GetAll());
            }
        }
    }
}

// Clips that lie over other pictures stay there, unless they stand in a row with those that are edited. What comes in
// is `length` long, and the next one may begin a little behind it.
void RipplePlan::FindReach(const CTrack& row, CTDur length) {
    CTPos end = m_edit.end;
    for (const SourceRangeMap::Entry& clip : GetFollowers(row)) {
        const CTDur gap = clip.range.GetLeft() - end;
        if ((end == m_edit.end ? length : m_shift) <= gap && MayStay(row, clip, gap)) {
            m_reach[&row] = clip.range.GetLeft();
            return;
        }
        end = std::max(end, clip.range.GetRight());
    }
}

// How much room what comes in needs before the next clip of the row.
CTDur RipplePlan::GetNeeded(const CTrack& row, CTDur length) const {
    const std::vector<SourceRangeMap::Entry> followers = GetFollowers(row);
    if (followers.empty() || !row.IsVideoTrack()) {
        return length;
    }
    const CTDur gap = followers.front().range.GetLeft() - m_edit.end;
    return MayStay(row, followers.front(), gap) ? length - gap : length;
}

bool RipplePlan::MayStay(const CTrack& row, const SourceRangeMap::Entry& clip, CTDur gap) const {
    const CTDur halfFrame = CurrentFilm()->timeline->GetVideoUnitDuration().GetSamples() / 2;
    return gap > halfFrame && FindPictureUnder(row, clip.range.GetLeft());
}

std::optional<PlacedClip> RipplePlan::FindPictureUnder(const CTrack& row, CTPos position) const {
    const std::vector<CTrack*>& all = m_all.tracks[true];
    for (const CTrack* track : std::ranges::subrange(std::next(std::ranges::find(all, &row)), all.end())) {
        const SourceRangeMap::Entry* const below = GetPictures(*track).Find(position);
        if (below && !IsNamedTrack(track) &&
            !GetPictures(row).IsCrossedBy(below->range)) { // that would be a background
            return PlacedClip{below->source, track, below->range};
        }
    }
    return std::nullopt;
}

std::vector<SourceRangeMap::Entry> RipplePlan::GetFollowers(const CTrack& row) const {
    std::vector<SourceRangeMap::Entry> followers;
    for (const SourceRangeMap::Entry& clip : SourceRangeMap(row)) {
        if (Follows(row, clip.range) && !m_edit.clips.Contains(clip.source)) {
            followers.push_back(clip);
        }
    }
    return followers;
}

// --- How far ---------------------------------------------------------------------------------------------------------
void RipplePlan::FitShift() {
    if (m_edit.kind == RippledEdit::Resizes) {
        FitToResized();
    }
    if (m_mode == RippleCmd::Mode_Tracks) {
        const CTDur length = m_shift;
        if (length > 0 && !m_rows.IsEmpty()) {
            m_shift = 0;
            for (const CTrack* row : m_rows) {
                m_shift = std::max(m_shift, GetNeeded(*row, length));
            }
        }
        for (const CTrack* row : m_rows) {
            if (row->IsVideoTrack()) {
                FindReach(*row, length);
            }
        }
    }
    for (const CTrack* row : m_rows) {
        if (m_shift < 0) {
            LimitTo(*row);
        }
    }
    if (m_shift != 0) {
        AlignToFrames();
    }
}

// Its transitions get shorter where it has no room for them any more: else its neighbours would pass it.
void RipplePlan::FitToResized() {
    const CSource& clip = *m_edit.clips.GetAt(0);
    const CTRange range = clip.GetTimelineRange();
    m_ownShift = m_edit.start - range.GetLeft();
    m_shift = range.Size() - (m_edit.end - m_edit.start);
    if (m_shift > 0) {
        m_shift = std::max(m_shift - m_edit.spare, CTDur());
    } else if (m_shift < 0) {
        const auto& row = static_cast<const CTrack&>(*clip.GetParent());
        const SourceRangeMap clips(row, {m_edit.start, m_edit.end}, 0);
        const auto next = std::ranges::find_if(clips, [&](const SourceRangeMap::Entry& other) {
            return other.source != &clip && Follows(row, other.range);
        });
        const CTDur before = m_edit.transition;
        const CTDur after = next != clips.end() ? m_edit.end - next->range.GetLeft() : CTDur();
        m_transitionBehind = std::min(after, GetMostOverlap(range.Size(), before));
        const CTDur least = std::max(before - GetMostOverlap(range.Size(), after), CTDur());
        const CTDur later = least > 0 ? ToFrame(m_edit.start + least) - m_edit.start : least;
        m_ownShift += later;
        m_shift += later + after - m_transitionBehind;
        m_shift = std::min(m_shift, CTDur());
    }
}

CTPos RipplePlan::GetMovedFrom() const {
    if (m_edit.kind != RippledEdit::Resizes) {
        return m_edit.end;
    }
    const CTRange range = m_edit.clips.GetAt(0)->GetTimelineRange();
    const CTDur halfFrame = CurrentFilm()->timeline->GetVideoUnitDuration().GetSamples() / 2;
    const bool hasLostStart = std::abs((range.GetRight() - m_edit.end).GetSamples()) <= halfFrame.GetSamples();
    return hasLostStart ? std::max(range.GetLeft(), m_edit.start) : m_edit.end;
}

// What moves comes no nearer to what stays than in a transition that was there.
void RipplePlan::LimitTo(const CTrack& row) {
    const bool closesGap = m_edit.kind == RippledEdit::Removes && m_edit.rows.Contains(&row);
    const CTDur kept = closesGap ? m_edit.end - m_edit.start + m_edit.shift : CTDur();
    std::optional<CTPos> before, end; // of what stays: before the edit, and in its range
    for (const auto& [range, clip] : SourceRangeMap(row)) {
        if (m_edit.clips.Contains(clip) || m_links.GetDecidingFor({clip, &row, range}).clip != clip) {
            continue;
        }
        if (!Follows(row, range)) {
            std::optional<CTPos>& last = range.GetLeft() < m_edit.start ? before : end;
            const bool isResized = m_edit.ends && m_edit.ends->contains(clip); // what follows it has its turn later
            const CTPos right = isResized ? m_edit.ends->at(clip) : range.GetRight();
            last = std::max(last.value_or(right), right);
            continue;
        }
        if (before) {
            m_shift = std::max(m_shift, std::min(*before - range.GetLeft() - kept, CTDur()));
        }
        if (end) {
            m_shift = std::max(m_shift, std::min(*end - range.GetLeft(), CTDur()));
        }
        m_shift = std::max(m_shift, GetShiftInRow(row, range));
    }
}

// The clip behind the edit starts on a frame, also when the edited one ends between two.
void RipplePlan::AlignToFrames() {
    CTPos next = ToFrame(m_edit.end);
    for (const CTrack* row : m_edit.rows) {
        const SourceRangeMap clips(*row);
        const auto found = std::ranges::find_if(clips, [&](const SourceRangeMap::Entry& clip) {
            return Follows(*row, clip.range) && !m_edit.clips.Contains(clip.source);
        });
        if (found != clips.end()) {
            next = found->range.GetLeft();
            break;
        }
    }
    // What is left of a frame between the two is no gap, and half a frame that both share no transition.
    const CTDur frame = CurrentFilm()->timeline->GetVideoUnitDuration();
    const bool isNext = next - m_edit.end < frame && m_edit.end - next <= CTDur(frame.GetSamples() / 2 + 1);
    m_shift = ToFrame((isNext ? m_edit.end : next) + m_shift) - next;
}

// --- What ------------------------------------------------------------------------------------------------------------
void RipplePlan::Collect(CTrack& track) {
    for (const auto& [range, clip] : SourceRangeMap(track)) {
        const PlacedClip deciding = m_links.GetDecidingFor({clip, &track, range});
        if (const CTDur by = GetShiftOf(deciding); by != 0) {
            m_clips.push_back({clip, deciding.clip, by});
        }
        const bool isInRow =
            m_rows.Contains(deciding.track) && !IsBeyondReach(*deciding.track, deciding.range.GetLeft());
        if (!isInRow && !m_edit.clips.Contains(clip)) {
            m_freeClips.Add(clip);
        }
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
    if (m_shift != 0 && (m_reached.Contains(&track) || m_above.Contains(&track))) {
        collector.from = GetMovedFrom() + std::min(m_shift, CTDur());
        collector.envelopes = &m_envelopes;
        collector.Traverse(&track, 0);
    }
}

void RipplePlan::CollectMarkers() {
    if (m_shift != 0 && (m_mode == RippleCmd::Mode_RelatedAndMarkers || m_mode == RippleCmd::Mode_All)) {
        for (CMarker* marker : CurrentFilm()->markers.GetAll()) {
            if (!marker->GetSource() && !marker->IsFixedKind()) {
                if (const CTDur by = GetShiftOfMarker(marker->GetPos()); by != 0) {
                    m_markers.emplace_back(marker, by);
                }
            }
        }
    }
}

// Of all that this clip decides for.
CTDur RipplePlan::GetShiftOf(const PlacedClip& deciding) const {
    if (m_edit.clips.Contains(deciding.clip)) {
        return m_ownShift;
    }
    if (m_above.Contains(deciding.track)) {
        const std::optional<PlacedClip> below = FindPictureBelow(deciding);
        return below ? GetShiftOf(*below) : GetShiftOverEdit(deciding);
    }
    if (IsBeyondReach(*deciding.track, deciding.range.GetLeft())) {
        const std::optional<PlacedClip> below = FindPictureBelow(deciding);
        return below                               ? GetShiftOf(*below)
               : m_edit.kind == RippledEdit::Moves ? m_shift // it was over a clip that has moved
                                                   : CTDur();
    }
    return m_reached.Contains(deciding.track) ? GetShiftInRow(*deciding.track, deciding.range) : CTDur();
}

bool RipplePlan::IsBeyondReach(const CTrack& track, CTPos start) const {
    const auto reach = m_reach.find(&track);
    return reach != m_reach.end() && start >= reach->second;
}

// Music that has begun under the edited pictures goes on behind them, and so does the song that follows it at once:
// else the film would have no room to close a gap.
CTPos RipplePlan::GetEndOfSongs(const CTrack& track) const {
    const auto [known, isNew] = m_endsOfSongs.try_emplace(&track, 0);
    if (isNew) {
        const CTDur frame = CurrentFilm()->timeline->GetVideoUnitDuration();
        CTPos& end = known->second;
        for (const auto& [range, clip] : SourceRangeMap(track)) {
            const bool goesOn =
                range.GetLeft() < m_edit.end ? range.GetRight() > m_edit.end : end > 0 && range.GetLeft() < end + frame;
            if (goesOn && clip->GetLinkID() == CSource::NotLinked) {
                end = std::max(end, range.GetRight());
            }
        }
    }
    return known->second;
}

bool RipplePlan::Follows(const CTrack& track, const CTRange& range) const {
    CTPos first = m_edit.start;
    if (!m_edit.rows.Contains(&track)) {
        const CTDur halfFrame = CurrentFilm()->timeline->GetVideoUnitDuration().GetSamples() / 2;
        first = m_shift > 0 ? m_firstBehind : std::min(CTPos(m_edit.start + halfFrame), m_edit.end);
        if (!track.IsVideoTrack() && !m_edit.rows.IsEmpty() && m_edit.rows.GetAt(0)->IsVideoTrack()) {
            first = std::max(m_shift > 0 ? first : m_edit.end, GetEndOfSongs(track));
        }
    }
    return range.GetLeft() >= first && range.GetRight() > m_edit.end && !IsBeyondReach(track, range.GetLeft());
}

CTDur RipplePlan::GetShiftInRow(const CTrack& track, const CTRange& range) const {
    if (!Follows(track, range)) {
        return 0;
    }
    return m_edit.kind == RippledEdit::Moves ? m_shift : std::max(m_shift, m_edit.start - range.GetLeft());
}

// Of what lies over an edited clip: it goes with its moment. If that was cut off, it stays over the pictures below, or
// goes with what is left of the clip.
CTDur RipplePlan::GetShiftOverEdit(const PlacedClip& clip) const {
    const CTRange& range = clip.range;
    if (!IsAboveEdit(*clip.track)) {
        const bool isReached =
            m_mode == RippleCmd::Mode_All || (m_mode != RippleCmd::Mode_Tracks && m_edit.rows.GetAt(0)->IsVideoTrack());
        return isReached ? GetShiftInRow(*clip.track, range) : CTDur();
    }
    if (range.GetLeft() < m_edit.start || range.GetLeft() >= m_edit.end) {
        return GetShiftInRow(*clip.track, range);
    }
    if (m_edit.kind == RippledEdit::Removes) {
        return 0;
    }
    const CSource& edited = *m_edit.clips.GetAt(0);
    const CTPos end = edited.GetTimelineEnd() - m_transitionBehind;
    const CTPos moment = GetMoment(edited, m_edit.map, range.GetLeft());
    if (moment < edited.GetTimelineRange().GetLeft() || moment >= end) {
        if (const std::optional<PlacedClip> below = FindPictureUnder(*m_edit.rows.GetAt(0), range.GetLeft())) {
            return GetShiftOf(*below);
        }
    }
    const CTPos place = GetPlaceOver(edited, m_edit.map, range, m_firstBehind, end);
    return ToFrame(place + m_ownShift) - range.GetLeft();
}

// It stays with its picture. If that has gone, it is where the film goes on.
CTDur RipplePlan::GetShiftOfMarker(CTPos position) const {
    if (const std::optional<PlacedClip> picture = FindPicture(position, m_all.tracks[true])) {
        return GetShiftOf(*picture);
    }
    if (position >= m_edit.end) {
        return m_shift;
    }
    if (position < m_edit.start || !m_edit.rows.GetAt(0)->IsVideoTrack()) {
        return 0;
    }
    return m_edit.kind == RippledEdit::Removes
               ? m_edit.start - position
               : GetShiftOverEdit({m_edit.clips.GetAt(0), m_edit.rows.GetAt(0), {position, position}});
}

const PictureRow& RipplePlan::GetPictures(const CTrack& track) const {
    return m_pictures.try_emplace(&track, track).first->second;
}

// Over which the clip began before the edit: one of the edited tracks first. Others may lie over it, or serve it as a
// background. Nothing: it was one that is edited, or there was none.
std::optional<PlacedClip> RipplePlan::FindPictureBelow(const PlacedClip& clip) const {
    const std::vector<CTrack*>& all = m_all.tracks[true];
    const bool isCaption = IsNamedTrack(clip.track, NamedTrack::Captions);
    return FindPicture(clip.range.GetLeft(),
                       {isCaption ? all.begin() : std::next(std::ranges::find(all, clip.track)), all.end()});
}

bool RipplePlan::IsAboveEdit(const CTrack& track) const {
    const std::vector<CTrack*>& all = m_all.tracks[true];
    const auto lower = std::ranges::subrange(std::ranges::find(all, &track), all.end());
    return IsNamedTrack(&track, NamedTrack::Captions)
               ? m_edit.rows.GetAt(0)->IsVideoTrack()
               : std::ranges::any_of(lower, [this](const CTrack* other) { return m_edit.rows.Contains(other); });
}

std::optional<PlacedClip> RipplePlan::FindPicture(CTPos start, std::span<CTrack* const> tracks) const {
    const bool isAboveEdit =
        std::ranges::any_of(tracks, [this](const CTrack* track) { return m_edit.rows.Contains(track); });
    for (const bool isEdited : {true, false}) {
        for (const CTrack* track : tracks) {
            if (m_edit.rows.Contains(track) != isEdited || IsNamedTrack(track)) {
                continue;
            }
            if (const SourceRangeMap::Entry* const found = GetPictures(*track).Find(start, m_edit.clips)) {
                // In its transition with the one that moves, that one was seen.
                if (m_edit.kind == RippledEdit::Moves && isEdited && m_edit.rows.GetCount() == 1 &&
                    start >= m_edit.start && start < m_edit.movingEnd && found->range.GetLeft() < m_edit.start) {
                    return std::nullopt;
                }
                return PlacedClip{found->source, track, found->range};
            }
        }
        if (isAboveEdit && start >= m_edit.start && start < m_edit.end) {
            return std::nullopt;
        }
    }
    return std::nullopt;
}
