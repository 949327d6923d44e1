#include "app/edits/RippleCmd.h"

#include "app/document/Film.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/Companions.h"
#include "app/edits/Texts.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Timeline;

// --- What was edited -------------------------------------------------------------------------------------------------
// Pictures, or else sounds that belong to none.
static SourceSelection GetCounting(const SourceSelection& clips) {
    SourceSelection group = GetDecidingClips(clips), counting;
    const std::vector<CSource*> deciding = group.GetAll();
    AddLinkedClips(group);
    LinkedPictures pictures;
    for (CSource* clip : group) {
        pictures.Add(*clip, clip->GetTimelineRange());
    }
    for (CSource* clip : deciding) {
        if (!IsCaption(clip) && !pictures.FindFor(*clip, clip->GetTimelineRange())) {
            counting.Add(clip);
        }
    }
    return counting;
}

void RippleCmd::SetEditedSources(const SourceSelection& clips, Kind kind) {
    m_kind = kind;
    m_edited = clips;
    for (CSource* clip : clips) {
        auto* const track = static_cast<CTrack*>(clip->GetParent());
        m_before.emplace_back(track, Clip{clip, clip->GetTimelineRange(), true});
        m_tracks.Add(track);
    }
    TimeObjectSelection rows;
    for (CSource* clip : GetCounting(clips)) {
        rows.Add(clip->GetParent());
    }
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    for (const bool video : {false, true}) {
        for (const CTrack* track : all.Of(video)) {
            m_row = rows.Contains(track) ? track : m_row;
        }
    }
}

void RippleCmd::AddTrack(CTrack* track, const SourceSelection& staying) {
    m_tracks.Add(track);
    m_edited.AddAll(staying.GetAll());
}

std::vector<RippleCmd::Row> RippleCmd::GetFilm() const {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    LinkedPictures pictures;
    std::vector<Row> film;
    for (const bool video : {true, false}) {
        for (CTrack* track : all.Of(video)) {
            Row& row = film.emplace_back(track);
            for (const auto& [range, clip] : SourceRangeMap(*track)) {
                if (!m_edited.Contains(clip)) {
                    row.clips.push_back({clip, range, false});
                }
            }
            const auto others = std::ssize(row.clips);
            for (const auto& [place, clip] : m_before) {
                if (place == track) {
                    row.clips.push_back(clip);
                }
            }
            const auto order = [](const Clip& x) { return std::pair(x.was.GetLeft(), -x.was.Size()); };
            std::ranges::stable_sort(row.clips.begin() + others, row.clips.end(), {}, order);
            std::ranges::inplace_merge(row.clips, row.clips.begin() + others, {}, order);
        }
    }
    for (const Row& row : film) {
        for (const Clip& x : row.clips) {
            if (!x.IsGone()) {
                pictures.Add(*x.clip, x.was);
            }
        }
    }
    for (Row& row : film) {
        for (Clip& x : row.clips) {
            x.picture = pictures.FindFor(*x.clip, x.was);
        }
    }
    return film;
}

bool RippleCmd::IsReached(const CTrack& track) const {
    const int mode = GetAppAttributesMgr().GetInt(u"RippleMode");
    return mode == Mode_All || m_tracks.Contains(&track) ||
           (mode != Mode_Tracks &&
            std::ranges::any_of(m_tracks, [&](const CTrack* edited) { return track.IsChildOf(edited->GetParent()); }));
}

// --- How far others move ---------------------------------------------------------------------------------------------
// Where the next clip begins, after one that ends there now.
static CTPos GetNextStart(CTPos end, CTPos before) {
    return IsOnFrame(before) ? ToFrame(end) : end;
}

void RippleCmd::FindSteps(const std::vector<Row>& film) {
    if (!m_tracks.IsEmpty() && m_shift != 0) {
        m_steps.push_back(
            {nullptr, {m_start, m_start}, true, m_start, GetNextStart(m_start + m_shift, m_start) - m_start});
    }
    const auto row = std::ranges::find(film, m_row, &Row::track);
    if (row == film.end()) {
        return;
    }
    m_kind == Moves ? AddStepOfMoved(*row) : AddStepsOfResized(*row);
    const auto pictures = std::ranges::find(film, FindTrackFor(true), &Row::track);
    std::vector<Step> steps;
    std::swap(steps, m_steps);
    for (Step& step : steps) { // each after those before it
        step.shift = LimitToRoom(*row, step);
        if (pictures != film.end() && pictures != row && IsReached(*pictures->track)) {
            step.shift = LimitToRoom(*pictures, step);
        }
        m_steps.push_back(step);
    }
}

//   b ends at 6          a0-4 b4-8 c8-12    a0-4 b4-6 c6-10
//   b goes               a0-5 b4-9 c8-13    a0-5 c4-9
//   b lasts a second     a0-5 b4-9 c8-13    a0-5 b4-5 c4.5-9.5
void RippleCmd::AddStepsOfResized(const Row& row) {
    const auto getLength = [](const Clip& x) {
        return x.IsGone() ? CTDur() : x.isEdited ? x.clip->GetTimelineRange().Size() : x.was.Size();
    };
    CTPos covered; // by others
    CTDur moved;   // what follows, so far
    for (auto x = row.clips.begin(); x != row.clips.end(); ++x) {
        const CTRange& was = x->was;
        const CTDur length = getLength(*x);
        if (!x->isEdited) {
            covered = std::max(covered, was.GetRight());
            continue;
        }
        if (was.GetRight() < covered + Little || std::abs((length - was.Size()).GetSamples()) < Little.GetSamples()) {
            continue;
        }
        const auto next = std::ranges::find_if(
            x + 1, row.clips.end(), [&](const Clip& one) { return one.was.GetRight() > was.GetRight() - Little; });
        const CTPos cut = next != row.clips.end() ? next->was.GetLeft() : was.GetRight();
        CTDur overlap = was.GetRight() - cut; // below 0: a gap
        if (overlap < GetHalfFrame() && !CurrentFilm()->timeline->IsGap(was.GetRight(), cut)) {
            overlap = 0;
        } else if (overlap > 0) {
            const CTDur least = next->IsGone() ? length : std::min(length, getLength(*next));
            overlap = std::min(overlap, CTDur(least.GetSamples() / 2));
        }
        const CTDur shift = GetNextStart(was.GetLeft() + moved + length - overlap, cut) - (cut + moved);
        moved += shift;
        const CTRange now = x->IsGone() ? was : x->clip->GetTimelineRange();
        const bool isAtStart = std::abs((now.GetLeft() - was.GetLeft()).GetSamples()) > Little.GetSamples() &&
                               std::abs((now.GetRight() - was.GetRight()).GetSamples()) < Little.GetSamples();
        const CTPos from = was.GetLeft() + (shift < 0 ? -shift : GetFrame()); // a chapter there stays
        m_steps.push_back({x->clip, was, isAtStart, isAtStart ? from : cut, shift});
    }
}

void RippleCmd::AddStepOfMoved(const Row& row) {
    const auto first = std::ranges::find_if(row.clips, &Clip::isEdited);
    const CTPos start = first->was.GetLeft();
    const CTDur shift = first->clip->GetTimelineRange().GetLeft() - start;
    const auto next = std::ranges::find_if(first, row.clips.end(), [](const Clip& x) { return !x.isEdited; });
    const CTPos behind = next != row.clips.end() ? next->was.GetLeft() : first->was.GetRight();
    if (shift != 0) {
        m_steps.push_back({nullptr, first->was, true, shift < 0 ? behind : start, shift});
    }
}

// Pictures that follow come no farther than to the end of those that stay, or into a transition that was there.
CTDur RippleCmd::LimitToRoom(const Row& row, const Step& step) const {
    const auto next = std::ranges::find_if(row.clips, [&](const Clip& x) {
        return !x.IsGone() && !(x.isEdited && m_kind == Moves) && LiesBehind(x, row, step);
    });
    if (next == row.clips.end() || step.shift > 0) {
        return step.shift;
    }
    const auto toFrame = [isOnFrame = IsOnFrame(next->was.GetLeft())](CTPos position, QuantizeType type) {
        return isOnFrame ? ToFrame(position, type) : position;
    };
    const Clip* last = nullptr;
    CTPos end;
    for (const Clip& x : std::ranges::subrange(row.clips.begin(), next)) {
        if (x.isEdited) {
            continue;
        }
        const bool fades =
            row.track == m_row && x.was.GetLeft() < step.was.GetLeft() && x.was.GetRight() < step.was.GetRight();
        const CTDur fade = std::max(fades ? GetShared(x.was, step.was) : CTDur(), GetShared(x.was, next->was));
        const CTPos free =
            std::min(toFrame(x.was.GetRight(), Quantize_NearestDown),
                     toFrame(x.was.GetRight() - std::clamp(fade, CTDur(), CTDur(next->was.Size().GetSamples() / 2)),
                             Quantize_Up));
        if (free > end) {
            last = &x;
            end = free;
        }
    }
    const CTDur room = next->was.GetLeft() + GetShift(*next, row) - end - (last ? GetShift(*last, row) : CTDur());
    return std::max(step.shift, -std::max(room, CTDur()));
}

bool RippleCmd::LiesBehind(const Clip& x, const Row& row, const Step& step) const {
    const bool isOther = m_row && row.track != m_row; // what begins or ends together with the edited clip stays there
    const CTPos end = step.isAtStart ? step.was.GetLeft() : step.was.GetRight();
    return x.clip != step.clip && x.was.GetLeft() > step.was.GetLeft() + (isOther ? m_halfFrame : -m_halfFrame) &&
           x.was.GetRight() > end + (isOther ? Little : -Little);
}

CTDur RippleCmd::GetShift(const Clip& x, const Row& row) const {
    CTDur shift;
    for (const Step& step : m_steps) {
        shift += LiesBehind(x, row, step) ? step.shift : CTDur();
    }
    return shift;
}

// --- What moves ------------------------------------------------------------------------------------------------------
void RippleCmd::Collect() {
    std::vector<Row> film = GetFilm();
    FindSteps(film);
    if (m_steps.empty()) {
        return;
    }
    for (Row& row : film) {
        if (IsReached(*row.track)) {
            MoveRow(row);
        }
    }
    if (GetAppAttributesMgr().GetBool(u"Linking")) {
        MoveLinkedRows(film);
    }
    for (Row& row : film) {
        MoveWithPictures(row);
        FindHidden(row);
        if (row.ripples || std::ranges::any_of(row.clips, [](const Clip& x) { return x.by != 0; })) {
            for (const Step& step : m_steps | std::views::reverse) {
                MoveKeys(*row.track, step.cut, step.shift);
            }
        }
    }
    if (const int mode = GetAppAttributesMgr().GetInt(u"RippleMode");
        mode == Mode_RelatedAndMarkers || mode == Mode_All) {
        MoveMarkers();
    }
}

void RippleCmd::MoveRow(Row& row) {
    row.ripples = true;
    const Clip* longest = nullptr; // of those so far that were not edited, the one that ends last
    for (Clip& x : row.clips) {
        if (x.picture || x.IsGone() || (x.isEdited && m_kind == Moves)) {
            continue;
        }
        x.by = std::max(GetShift(x, row), -CTDur(x.was.GetLeft()));
        if (x.isEdited) { // an edit of the start leaves it where it began
            x.by += x.was.GetLeft() - x.clip->GetTimelineRange().GetLeft();
        } else if (!longest || x.was.GetRight() > longest->was.GetRight()) {
            longest = &x;
        } else if (x.by == 0) { // what lies on another one goes along
            x.by = longest->by;
        }
        if (x.by != 0) {
            Move(*x.clip, x.by);
        }
    }
}

void RippleCmd::MoveLinkedRows(std::vector<Row>& film) {
    std::set<std::int32_t> links;
    for (const Row& row : film) {
        for (const Clip& x : row.clips) {
            if (x.by != 0 && !x.isEdited && x.clip->GetMediaObject()->IsVideo()) {
                links.insert(x.clip->GetLinkID());
            }
        }
    }
    links.erase(CSource::NotLinked);
    for (Row& row : film) {
        if (!row.ripples &&
            std::ranges::any_of(row.clips, [&](const Clip& x) { return links.contains(x.clip->GetLinkID()); })) {
            MoveRow(row);
        }
    }
}

void RippleCmd::MoveWithPictures(Row& row) {
    for (Clip& x : row.clips) {
        const auto picture = m_shifts.find(x.picture);
        if (!x.picture || picture == m_shifts.end() || x.IsGone() || (x.isEdited && m_kind == Moves)) {
            continue;
        }
        x.by = picture->second;
        if (!x.clip->IsOtherStreamOf(*x.picture)) { // other sound is cut at the start of the film
            x.by = std::max(x.by, -CTDur(x.clip->GetTimelineRange().GetLeft()));
        }
        Move(*x.clip, x.by);
    }
}

//   b goes without B    a0-4 b4-8 c8-12 || A0-4 B4-8 C8-12    a0-4 c4-8 || B4-8 | A0-4 C4-8
//
// Not pictures: on a track above, what is left over would hide those of the next scene.
void RippleCmd::FindHidden(const Row& row) {
    if (row.track->IsVideoTrack()) {
        return;
    }
    std::vector<const Clip*> clips;
    for (const Clip& x : row.clips) {
        if (!x.isEdited) {
            clips.push_back(&x);
        }
    }
    std::ranges::stable_sort(clips, {}, [](const Clip* x) { return x->GetNow().GetLeft(); });
    const auto covers = [](const CTRange& a, const CTRange& b) {
        return GetShared(a, b) > std::min(a.Size(), b.Size()) - Little;
    };
    for (auto one = clips.begin(); one != clips.end(); ++one) {
        for (auto other = one + 1; other != clips.end() && (*other)->GetNow().GetLeft() < (*one)->GetNow().GetRight();
             ++other) {
            const Clip &a = **one, &b = **other;
            if (a.by == b.by || !covers(a.GetNow(), b.GetNow()) || covers(a.was, b.was)) {
                continue;
            }
            const Clip& leaving = !a.picture && (a.by == 0 || b.picture) ? a : b;
            if (!leaving.picture) {
                m_hidden.Add(leaving.clip);
            }
        }
    }
}

void RippleCmd::MoveMarkers() {
    for (CMarker* marker : CurrentFilm()->markers.GetAll()) {
        const CTPos was = marker->GetPos();
        CTPos now = was;
        for (const Step& step : m_steps | std::views::reverse) {
            now = now > step.cut - GetHalfFrame() ? now + step.shift : std::min(now, step.cut + step.shift);
        }
        if (now != was && !marker->GetSource() && !marker->IsFixedKind()) {
            m_markers.Add(marker);
            m_markerPositions.Keep(marker, marker->GetStoredPos() + (std::max(now, CTPos()) - was));
        }
    }
}

void RippleCmd::Move(CSource& clip, CTDur by) {
    m_selection.Add(&clip);
    m_shifts[&clip] = by;
}

// Keys of clips belong to what is shown, and move or stay with it.
void RippleCmd::MoveKeys(const CTrack& track, CTPos from, CTDur by) {
    struct Collector : CEnvelopeTraverser {
        Collector(RippleCmd& ripple, CTPos from, CTDur by) : ripple(ripple), from(from), by(by) {}
        Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override {
            CTRange keys = envelope->GetKeyRange();
            envelope->GetTimelineXForm().ApplyTo(keys, Round_Nearest);
            if (keys.GetRight() >= from + std::min(by, CTDur())) {
                ripple.m_envelopes.Add(envelope);
                ripple.m_movingKeys.push_back({envelope, from, by});
            }
            return Visit_Continue;
        }
        RippleCmd& ripple;
        const CTPos from;
        const CTDur by;
    };
    Collector(*this, from, by).Traverse(const_cast<CTrack*>(&track), 0);
}

// --- Moving it -------------------------------------------------------------------------------------------------------
CString RippleCmd::GetDescription(int) const {
    return DescribeEdit(Text_Ripple, Text_Ripple, m_selection);
}

bool RippleCmd::IsNoOp() const {
    return m_selection.IsEmpty() && m_markers.IsEmpty() && m_movingKeys.empty();
}

void RippleCmd::Change() {
    PositionsCmd::Change();
    for (Timeline::CEnvelope* envelope : m_envelopes) {
        m_keys.emplace_back(*envelope);
    }
    for (const auto& [envelope, from, by] : m_movingKeys) {
        const CTimeXForm toLocal = envelope->GetTimelineXForm().GetInverse();
        envelope->ShiftKeys(toLocal.ApplyTo(from, Round_Nearest), toLocal.ApplyTo(by, Round_Nearest));
    }
    ExchangeMarkerPositions();
}

void RippleCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        clip->Transform({1, m_shifts[clip].GetSamples()}, true);
    }
}

void RippleCmd::ExchangeMarkerPositions() {
    m_markerPositions.Exchange([](const CMarker& marker) { return marker.GetStoredPos(); },
                               [](CMarker& marker, CTPos position) { marker.SetStoredPos(position); });
}

void RippleCmd::Exchange() {
    PositionsCmd::Exchange();
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
    ExchangeMarkerPositions();
}

void RippleCmd::Notify(int hint) const {
    SendHint(hint, m_selection, HowChanged::OnlyMoved);
    SendHint(hint, m_envelopes);
    SendHint(hint, m_markers);
}
