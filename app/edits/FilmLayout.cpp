#include "app/edits/FilmLayout.h"

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/Companions.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/RippleCmd.h"
#include "app/edits/Tracks.h"
#include "engine/foundation/PictureUtilities.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Timeline;

// The pictures of a track.
class FilmLayout::Row {
public:
    void Add(Held& clip) { // by their starts
        const bool isLast = m_lasting.empty() || m_lasting.back()->was.GetRight() < clip.was.GetRight();
        m_clips.push_back(&clip);
        m_lasting.push_back(isLast ? &clip : m_lasting.back());
    }
    // That is seen there; in a transition the later one. Or null.
    Held* Find(CTPos position) const {
        for (std::size_t index = CountTo(position);
             index > 0 && m_lasting[index - 1]->was.GetRight() > position + Little; --index) {
            if (m_clips[index - 1]->was.GetRight() > position + Little) {
                return m_clips[index - 1];
            }
        }
        return nullptr;
    }
    Held* FindLast(CTPos position) const { // of those that begin before it, the one that ends last
        const std::size_t count = CountTo(position);
        return count > 0 ? m_lasting[count - 1] : nullptr;
    }

private:
    std::size_t CountTo(CTPos position) const {
        const auto end =
            std::ranges::partition_point(m_clips, [&](const Held* x) { return x->was.GetLeft() < position + Little; });
        return static_cast<std::size_t>(end - m_clips.begin());
    }

    std::vector<Held*> m_clips;
    std::vector<Held*> m_lasting; // up to each of them, the one that ends last
};

// --- Before the edit: what hangs on what -----------------------------------------------------------------------------
FilmLayout::FilmLayout(const SourceSelection& edited, Kind kind)
    : m_edited(edited), m_kind(kind), m_ripples(GetAppAttributesMgr().GetBool(u"Rippling")) {
    const LinkedClips links;
    const auto comesAlong = [&](CSource* clip) { // a cutaway that is linked: its neighbours stay over their pictures
        const auto* const track = static_cast<const CTrack*>(clip->GetParent());
        CSource* const deciding = links.GetDecidingFor({clip, track, clip->GetTimelineRange()}).clip;
        return track->IsVideoTrack() && deciding != clip && edited.Contains(deciding);
    };
    for (CSource* clip : kind == Changes ? GetDecidingClips(edited) : edited) {
        if (!IsCaption(clip) && !comesAlong(clip)) {
            m_rows.insert(clip->GetParent());
        }
    }
    for (const CSource* clip : edited) {
        m_groups.insert(clip->GetParent()->GetParent());
    }
    HoldFilm(links);
}

FilmLayout::FilmLayout(const Rows& rows, bool ripples) : m_ripples(ripples), m_rows(rows) {
    HoldFilm(LinkedClips());
}

void FilmLayout::HoldFilm(const LinkedClips& links, const SourceSelection* only) {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    Pictures pictures;
    std::ranges::reverse(all.tracks[true]);
    std::ranges::stable_partition(all.tracks[true], [](const CTrack* track) { return !IsNamedTrack(track); });
    for (const bool video : {true, false}) {
        for (const CTrack* track : all.tracks[video]) {
            HoldTrack(*track, only, links, pictures);
        }
    }
    if (only) {
        return;
    }
    for (CMarker* marker : CurrentFilm()->markers.GetAll()) {
        if (!marker->GetSource() && !marker->IsFixedKind()) {
            HoldMoment(marker->GetPos(), pictures).marker = marker;
        }
    }
    m_caret = &HoldMoment(GetOpenDocument()->GetCaret(), pictures);
}

FilmLayout::Held& FilmLayout::HoldMoment(CTPos position, const Pictures& pictures) {
    Held& x = m_clips.emplace_back();
    x.was = {position, position};
    FindHold(x, nullptr, nullptr, pictures);
    return x;
}

void FilmLayout::HoldTrack(const CTrack& track, const SourceSelection* only, const LinkedClips& links,
                           Pictures& pictures) {
    const bool isCaptions = IsNamedTrack(&track, NamedTrack::Captions);
    Row row;
    Held* before = nullptr;
    for (const auto& [range, clip] : SourceRangeMap(track)) {
        if (only && !only->Contains(clip)) {
            continue;
        }
        Held& x = m_clips.emplace_back();
        m_known[clip] = &x;
        x.clip = clip;
        x.track = &track;
        x.isVideo = track.IsVideoTrack();
        x.isCaption = isCaptions && IsCaption(clip);
        x.isEdited = m_edited.Contains(clip);
        x.was = range;
        x.map = clip->GetTimelineXForm();
        if (Held* const last = row.FindLast(range.GetLeft())) {
            x.fadeIn = std::max(last->was.GetRight() - range.GetLeft(), CTDur());
            if (x.isVideo && before->was.GetRight() < range.GetLeft() - GetHalfFrame()) {
                before = last; // the clip before x may lie within it
            }
        }
        const CSource* const deciding = links.GetDecidingFor({clip, &track, range}).clip;
        const bool isPicture = deciding != clip && deciding->GetMediaObject()->IsVideo() && !IsCaption(deciding);
        FindHold(x, before, isPicture ? Find(deciding) : nullptr, pictures);
        row.Add(x);
        before = x.isVideo || !x.isLinked ? &x : before; // music does not follow sound that goes with pictures
    }
    if (track.IsVideoTrack() && !isCaptions) {
        pictures.push_back(std::move(row));
    }
}

FilmLayout::Held* FilmLayout::Find(const CSource* clip) const {
    const auto found = m_known.find(clip);
    return found != m_known.end() ? found->second : nullptr;
}

void FilmLayout::Hang(Held& x, Held::Kind kind, Held* host, CTDur by) {
    if (x.kind == Held::End && x.host->next == &x) {
        x.host->next = nullptr;
    }
    x.kind = kind;
    x.host = host;
    x.by = by;
    x.isOverOthers = host && (host->track != x.track || host->isOverOthers);
    if (kind == Held::End && host->track == x.track) {
        host->next = &x;
    }
}

// On the first that there is:
//
//   the picture to which it is linked    B on b       a0-4 b4-8 || A0-4 B3-8
//   in a row that is edited, the one     b on a       a0-4 b4-8
//   that it touches
//   the picture below its start          v on b       v5-7 | a0-4 b4-8
//   the end of the film                  t on b       T: t8-12 | a0-4 b4-8
//   the one before it                    c on b       a0-4 b4-8 c9-12
void FilmLayout::FindHold(Held& x, Held* before, Held* picture, const Pictures& pictures) {
    const CTPos start = x.was.GetLeft();
    if (picture) {
        const CTDur distance = start - picture->was.GetLeft();
        const bool beginsWithIt = distance < 0 || (x.isCaption && distance < GetFrame() + picture->fadeIn);
        x.isLinked = true;
        x.isInStep =
            x.clip->IsOtherStreamOf(*picture->clip) &&
            std::abs((GetFileStart(*x.clip) - GetFileStart(*picture->clip)).GetSamples()) < TicksPerSecond / 1000;
        return Hang(x, beginsWithIt ? Held::Start : Held::Moment, picture, distance);
    }
    if (!x.isVideo && !m_rows.contains(x.track) && (x.isEdited || (before && before->isEdited))) {
        return; // music that is edited together with pictures
    }
    const bool standsInRow =
        before && !x.isCaption && m_rows.contains(x.track) && start < before->was.GetRight() + GetHalfFrame();
    if (x.isVideo) {
        x.lower = FindBelow(start, pictures);
    }
    if (x.isVideo && !standsInRow) {
        if (!x.lower.empty()) {
            return HangOverPictures(x);
        }
        if (!m_rows.contains(x.track)) { // behind the film, as credits are
            before = FindLastPicture(start, pictures, before);
        }
    }
    if (!before || before->isCaption) {
        return Hang(x, Held::Time, nullptr, CTDur(start));
    }
    if (before->was.GetRight() > x.was.GetRight() + Little) { // x lies within it
        return Hang(x, Held::Start, before, start - before->was.GetLeft());
    }
    const CTDur gap = start - before->was.GetRight(); // clips may end between two frames
    Hang(x, Held::End, before, std::abs(gap.GetSamples()) > GetHalfFrame().GetSamples() ? gap : CTDur());
    x.neighbour = before;
    x.neighbourBy = x.by;
}

void FilmLayout::HangOverPictures(Held& x) {
    if (!x.lower.empty()) {
        Held* const host = x.lower.front();
        x.lower.erase(x.lower.begin());
        Hang(x, Held::Moment, host);
    }
}

// The end of the film there; or else what comes before it on its own track.
FilmLayout::Held* FilmLayout::FindLastPicture(CTPos start, const Pictures& pictures, Held* otherwise) {
    Held* last = nullptr;
    for (const Row& row : pictures) {
        Held* const one = row.FindLast(start);
        last = one && (!last || last->was.GetRight() < one->was.GetRight()) ? one : last;
    }
    return last ? last : otherwise;
}

// The pictures over which something begins there, one of each track: those that are edited first, then the highest.
std::vector<FilmLayout::Held*> FilmLayout::FindBelow(CTPos start, const Pictures& pictures) const {
    std::vector<Held*> below;
    for (const Row& row : pictures | std::views::reverse) {
        if (Held* const picture = row.Find(start)) {
            below.push_back(picture);
        }
    }
    std::ranges::stable_partition(below, [this](const Held* one) { return m_rows.contains(one->track); });
    return below;
}

// --- After the edit: where it begins ---------------------------------------------------------------------------------
void FilmLayout::FindStarts() {
    for (Held& x : m_clips) {
        x.isGone = x.clip && !x.clip->GetParent();
        x.now = x.clip && !x.isGone ? x.clip->GetTimelineRange() : x.was;
    }
    if (m_ripples && m_kind == Drops) {
        ChangePlaces();
    }
    if (m_ripples && !m_isStoryboard && GetMode() != RippleCmd::Mode_Tracks) {
        TakeOthersAlong();
    }
    if (m_ripples && !m_isStoryboard) { // there they stay over their pictures, on tracks of their own
        KeepApart();
    }
    for (Held& x : m_clips) {
        GetStart(x);
    }
}

CTPos FilmLayout::GetStart(Held& x) {
    if (!x.start) {
        const CTPos start = FindStart(x);
        const CTPos now = x.now.GetLeft();
        const bool hasMoved = std::abs((start - now).GetSamples()) > Little.GetSamples();
        x.start = !hasMoved ? now : x.isVideo && x.clip ? std::max(ToFrame(start), CTPos()) : start;
    }
    return *x.start;
}

CTPos FilmLayout::FindStart(Held& x) {
    const CTPos now = x.now.GetLeft();
    if (x.kind == Held::Free || !(m_ripples || (x.isCaption && x.isLinked && !x.host->isGone))) {
        return now;
    }
    // Sound keeps the distance to its picture that the edit has left between them. Where the picture alone was moved,
    // the sound stays; where it only came along, or has changed places, the sound goes with it.
    if ((x.isInStep || (x.isLinked && x.isEdited && !x.host->isEdited)) && !x.host->isGone) {
        const Held* moved = x.host; // the first of those that were moved together
        while (moved->isEdited && moved->host && moved->host->isEdited) {
            moved = moved->host;
        }
        const bool goesAlong = m_kind != Changes && !x.isEdited && !IsMoved(*moved);
        return now + (GetStart(*x.host) - (goesAlong ? x.host->was : x.host->now).GetLeft());
    }
    return FindHeldStart(x) + (IsMoved(x) ? now - x.was.GetLeft() : CTDur());
}

CTPos FilmLayout::FindHeldStart(Held& x) {
    switch (x.kind) {
    case Held::Moment: {
        const CTPos start = FindStartOver(x, *x.host, x.lower);
        return m_isStoryboard ? KeepOutOfTransition(x, start) : start;
    }
    case Held::End:
        return FindStartBehind(x);
    case Held::Start:
        return GetStart(*x.host) + x.by;
    case Held::Time:
        return CTPos(x.by);
    case Held::Free:
        break;
    }
    return x.now.GetLeft();
}

bool FilmLayout::IsMoved(const Held& x) const {
    return x.isEdited && !x.hasNewPlace && (m_kind != Changes || x.isCaption) && !IsCarried(x);
}

bool FilmLayout::IsCarried(const Held& x) const { // what it hangs on moves already
    const Held* one = &x;
    while (one && !one->isTakenAlong) {
        one = one->host;
        if (one && m_kind != Changes && one->isEdited) {
            return true;
        }
    }
    return one != nullptr;
}

//   b goes           a0-4 b6-8 c8-12    a0-4 c6-10              a gap stays
//   b goes           a0-4 b3-7 c6-10    a0-4 c3-7               and so does a transition
//   b lasts a second a0-4 b3-7 c6-10    a0-4 b3.48-4.48 c4-8    as far as both have room
CTPos FilmLayout::FindStartBehind(const Held& x) {
    Held* host = x.host;
    CTDur gap = x.by;
    while (host->isGone) {
        if (host->kind == Held::End) {
            gap = JoinGaps(gap, host->by);
        } else if (host->kind == Held::Start) { // it lay within another clip
            gap = x.was.GetLeft() - host->host->was.GetRight();
        } else {
            return GetStart(*host) + std::max(gap, CTDur());
        }
        host = host->host;
    }
    CTPos start = GetEnd(*host) + gap;
    if (host == x.neighbour && gap == x.neighbourBy && !HasNewLength(*host) && !HasNewLength(x)) {
        start = GetEnd(*host) + (x.was.GetLeft() - host->was.GetRight()); // others stay as they are
    } else if (gap < 0) {
        start = std::max(start, ToFrame(GetEnd(*host) - GetMostOverlap(*host, x)));
    }
    // It begins when the clip before its neighbour has ended, unless these two overlapped: three pictures are not
    // mixed.
    if (host->kind == Held::End && !host->host->isGone) {
        Held& third = *host->host;
        const bool wereNeighbours = host == x.neighbour && &third == host->neighbour;
        const CTDur mixed = wereNeighbours ? third.was.GetRight() - x.was.GetLeft() : CTDur();
        start = std::max(start, GetEnd(third) - std::max(mixed, CTDur()));
    }
    return start;
}

CTDur FilmLayout::GetMostOverlap(const Held& x, const Held& later) {
    const auto getWanted = [](const Held* one) { // with the clip before it
        return one && one->kind == Held::End && !one->isGone ? std::max(-one->by, CTDur()) : CTDur();
    };
    return std::min(::GetMostOverlap(x.now.Size(), getWanted(&x)),
                    ::GetMostOverlap(later.now.Size(), getWanted(later.next)));
}

// With its moment. If that is cut off: over what is left of the picture, as near to its end as it was.
//
//   a ends at 2    v5-6 | a0-4 b4-8          v3-4 | a0-2 b2-6
//   b ends at 6    v7-7.4 | a0-4 b4-8        v5.6-6 | a0-4 b4-6
//   b ends at 6    v7-9 | a0-4 b4-8 c8-12    v5-7 | a0-4 b4-6 c6-10
CTPos FilmLayout::FindStartOver(Held& x, Held& host, std::span<Held* const> lower) {
    const CTPos start = GetStart(host);
    const CTPos same = start + (x.was.GetLeft() - host.was.GetLeft());
    if (host.isGone && lower.empty()) { // it stays at the cut, or still hides it
        x.isLost = true;
        if (x.was.GetRight() > host.was.GetRight() + Little) {
            return std::max(start - (host.was.GetRight() - x.was.GetLeft()), CTPos());
        }
        return x.clip && (!x.isVideo || m_isStoryboard) ? same : start;
    }
    if (!host.isGone && (host.isNew || !HasNewLength(host))) {
        return same;
    }
    const CTDur distance = GetMoment(*host.clip, host.map, x.was.GetLeft()) - host.now.GetLeft();
    const CTPos end = GetEnd(host);
    if (!host.isGone && distance >= -Little && start + distance < end - GetHalfFrame()) {
        return start + distance;
    }
    if (!lower.empty()) {
        return FindStartOver(x, *lower.front(), lower.subspan(1));
    }
    x.isLost = true;
    if (distance < 0) {
        return start;
    }
    CTPos oldEnd = host.was.GetRight(), newEnd = end; // of what is seen of it alone
    if (Held* const next = host.next) {
        oldEnd = std::min(oldEnd, next->was.GetLeft());
        newEnd = next->isGone ? end : std::min(end, GetStart(*next));
    }
    const bool reachesFarther = x.was.GetRight() > oldEnd + Little;
    return std::max(start, newEnd - (reachesFarther ? oldEnd - x.was.GetLeft() : x.was.Size()));
}

bool FilmLayout::HasNewLength(const Held& x) {
    return x.isNew || std::abs((x.now.Size() - x.was.Size()).GetSamples()) > Little.GetSamples();
}

bool FilmLayout::StandsInRow(const Held& x) {
    return x.kind == Held::Time || (x.kind == Held::End && x.host->track == x.track);
}

bool FilmLayout::StandsAlone(const Held& x) {
    const Held* one = &x;
    while (one->kind == Held::End && one->host->track == x.track) {
        one = one->host;
    }
    return one->kind == Held::Time;
}

// --- What moves ------------------------------------------------------------------------------------------------------
void FilmLayout::Apply(AutoXFadeEdit& edit) {
    const Kernel::CPtr<RippleCmd> ripple = new RippleCmd;
    Collect(*ripple);
    edit.AddMoving(*ripple->GetSelection());
    edit.GetTransaction().Do(ripple);
    FitCaptions(edit.GetTransaction());
    GoToFreeTracks(edit.GetTransaction());
}

void FilmLayout::Collect(RippleCmd& ripple) {
    FindStarts();
    const bool withMarkers =
        m_isStoryboard || GetMode() == RippleCmd::Mode_RelatedAndMarkers || GetMode() == RippleCmd::Mode_All;
    for (const Held& x : m_clips) {
        const CTDur by = *x.start - x.now.GetLeft();
        if (by == 0 || x.isGone) {
            continue;
        }
        if (x.clip) {
            ripple.Move(*x.clip, by);
        } else if (x.marker && withMarkers && m_ripples) {
            ripple.Move(*x.marker, by);
        }
    }
    if (!m_hasNewOrder) { // a curve over clips has no order of its own
        CollectKeys(ripple);
    }
}

CTPos FilmLayout::GetCaret() const {
    return *m_caret->start;
}

// Those of a track go with the clips above which they stand.
void FilmLayout::CollectKeys(RippleCmd& ripple) const {
    const auto getShift = [](const Held& x) { return *x.start - GetOldPlace(x); };
    const Held* later = nullptr;
    const auto add = [&](const Held* x) {
        const CTDur by = later ? getShift(*later) - (x && x->track == later->track ? getShift(*x) : CTDur()) : CTDur();
        if (std::abs(by.GetSamples()) > Little.GetSamples()) {
            ripple.MoveKeys(*later->track, std::max(GetOldPlace(*later), later->was.GetLeft()), by);
        }
        later = x;
    };
    for (const Held& x : m_clips | std::views::reverse) {
        if (x.clip && !x.isGone && !x.isNew) {
            add(&x);
        }
    }
    add(nullptr);
}

// Of what the clip begins with now: its start may have been cut off.
CTPos FilmLayout::GetOldPlace(const Held& x) {
    return x.isEdited ? x.map.ApplyTo(x.clip->GetRange().GetLeft(), Round_Nearest) : x.was.GetLeft();
}

// They end with their clips.
void FilmLayout::FitCaptions(CmdTransaction& edit) {
    const Kernel::CPtr<PlaceTitlesCmd> place = new PlaceTitlesCmd;
    for (Held& x : m_clips) {
        if (!x.isCaption || !x.isLinked || x.isEdited || x.isNew || x.isGone || x.host->isGone ||
            !HasNewLength(*x.host)) {
            continue;
        }
        const auto* const title = dynamic_cast<const CDrawSource*>(x.clip);
        const bool isMatching = title && title->IsMatchingClip();
        const CTDur longer = isMatching ? x.host->now.Size() - x.host->was.Size() : CTDur();
        const CTPos last = GetEnd(*x.host);
        const CTPos start = std::max(std::min(*x.start, last - GetFrame()), *x.host->start);
        const CTPos end = std::min(start + std::max(x.now.Size() + longer, GetFrame()), last);
        if (start != *x.start || end - start != x.now.Size()) {
            place->SetPlace(x.clip, {start, end});
        }
    }
    edit.Do(place);
}

// --- On the storyboard -----------------------------------------------------------------------------------------------
FilmLayout::FilmLayout(const CTrack& row) : m_isStoryboard(true), m_ripples(true), m_rows{&row} {
    HoldFilm(LinkedClips());
    HoldOverlays(row);
}

// A logo over three clips or more belongs to none of them, and music stays where it is.
void FilmLayout::HoldOverlays(const CTrack& row) {
    const PictureRow pictures(row);
    for (Held& x : m_clips) {
        const bool isOver = x.isVideo && x.kind == Held::Moment && x.host->track == &row;
        if (!x.isLinked && (!x.isVideo || (isOver && pictures.IsCrossedBy(x.was)))) {
            Hang(x, Held::Free, nullptr);
        } else if (isOver) {
            x.lower.clear(); // it belongs to its clip, whatever else lies between them
            const CTPos end = x.host->was.GetRight();
            const CTPos next = x.host->next ? x.host->next->was.GetLeft() : end;
            x.by = std::min(end, next) - x.was.GetLeft();
            x.isOverGap = next > end + GetHalfFrame() && x.was.GetRight() > end + GetHalfFrame();
        }
    }
}

// Its clips one after the other. What hangs on them comes along.
void FilmLayout::Arrange(std::span<const Place> row, CTDur later) {
    const Held* first = nullptr; // that the row had
    for (Held& x : m_clips) {
        x.start.reset();
        if (m_rows.contains(x.track)) {
            x.next = nullptr;
            first = !x.isNew && (!first || x.was.GetLeft() < first->was.GetLeft()) ? &x : first;
        }
    }
    Held* before = nullptr;
    for (const auto& [clip, overlap] : row) {
        Held& x = *Find(clip);
        if (before) {
            m_hasNewOrder |= !x.isNew && !before->isNew && x.was.GetLeft() < before->was.GetLeft();
            Hang(x, Held::End, before, -overlap);
        } else {
            // What its sound needed as room goes with it.
            const bool beganWithSound = std::ranges::any_of(m_clips, [first](const Held& sound) {
                return first && sound.host == first && !sound.isVideo && sound.was.GetLeft() < GetHalfFrame();
            });
            const CTDur start = first && !beganWithSound ? CTDur(first->was.GetLeft()) : CTDur();
            Hang(x, Held::Time, nullptr, start + later);
        }
        before = &x;
    }
}

// Sound may begin before its picture.
CTDur FilmLayout::FindMissingRoom(SourceSelection& others) {
    FindStarts();
    CTDur missing;
    for (const Held& x : m_clips) {
        if (x.isGone || !x.clip || !x.host || *x.start >= 0) {
            continue;
        }
        if (x.clip->IsOtherStreamOf(*x.host->clip)) {
            missing = std::max(missing, -CTDur(*x.start));
        } else {
            others.Add(x.clip);
        }
    }
    return missing;
}

void FilmLayout::Leave(const SourceSelection& clips) {
    for (const CSource* clip : clips) {
        Hang(*Find(clip), Held::Free, nullptr);
    }
}

// Where the next clip is seen already, the storyboard would take it for that one's. So it is if that clip has filled
// the gap below it, as a new background does.
CTPos FilmLayout::KeepOutOfTransition(const Held& x, CTPos start) {
    Held& host = *x.host;
    if (!x.isVideo || x.isNew || x.isOverGap || host.isGone || !host.next || !m_rows.contains(host.track)) {
        return start;
    }
    const CTPos end = GetStart(*host.next);
    const CTDur seen = std::max(std::min(x.was.Size(), x.by), GetFrame());
    return start < end - GetHalfFrame() ? start : std::max(end - seen, GetStart(host));
}
