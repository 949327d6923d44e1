#include "app/edits/FilmLayout.h"

#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/Companions.h"
#include "app/edits/RippleCmd.h"
#include "app/edits/Tracks.h"
#include "engine/foundation/PictureUtilities.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr CTDur Little = TicksPerSecond / 100'000; // what rounding leaves

CTDur GetFrame() {
    return CurrentFilm()->timeline->GetVideoUnitDuration();
}
CTDur GetHalfFrame() {
    return GetFrame().GetSamples() / 2 + Little.GetSamples();
}

// If the user wants that. After half a frame the next clip begins too early rather than too late: an interlaced picture
// would be half black.
CTPos ToFrame(CTPos position, QuantizeType mode = Quantize_NearestDown) {
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames")) {
        position += mode == Quantize_Down ? Little : -Little;
        GetOpenDocument()->QuantizeToFrames(position, mode);
    }
    return position;
}

int GetMode() {
    return GetAppAttributesMgr().GetInt(u"RippleMode");
}

// Where a clip has gone, its neighbours meet: gaps stay, and of two transitions the shorter one.
CTDur JoinGaps(CTDur a, CTDur b) {
    return std::min(a, b) > 0 ? a + b : std::max(a, b);
}

CTDur GetTransition() { // that is made where clips come to meet
    return GetAppAttributesMgr().GetBool(u"AutoTransitions") ? GetAppAttributesMgr().GetLongLong(u"Overlap Duration")
                                                             : 0;
}

CTDur GetShared(const CTRange& a, const CTRange& b) {
    return std::min(a.GetRight(), b.GetRight()) - std::max(a.GetLeft(), b.GetLeft());
}

} // namespace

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
    for (const CSource* clip : kind == Changes ? GetDecidingClips(edited) : edited) {
        if (!IsCaption(clip)) {
            m_rows.insert(clip->GetParent());
        }
    }
    for (const CSource* clip : edited) {
        m_groups.insert(clip->GetParent()->GetParent());
    }
    HoldFilm();
}

FilmLayout::FilmLayout(const Rows& rows, bool ripples) : m_ripples(ripples), m_rows(rows) {
    HoldFilm();
}

void FilmLayout::HoldFilm(const SourceSelection* only) {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    const LinkedClips links;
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
            Held& x = m_clips.emplace_back();
            x.marker = marker;
            x.was = {marker->GetPos(), marker->GetPos()};
            FindHold(x, nullptr, nullptr, pictures);
        }
    }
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
    if (x.isVideo && !standsInRow) {
        x.lower = FindBelow(start, pictures);
        if (!x.lower.empty()) {
            Held* const host = x.lower.front();
            x.lower.erase(x.lower.begin());
            return Hang(x, Held::Moment, host);
        }
        if (!m_rows.contains(x.track)) { // behind the film, as credits are
            before = FindLastBelow(start, pictures, before);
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

// The end of the film there; or else what comes before it on its own track.
FilmLayout::Held* FilmLayout::FindLastBelow(CTPos start, const Pictures& pictures, Held* otherwise) {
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

// --- During the edit: what comes in ----------------------------------------------------------------------------------
void FilmLayout::Insert(const SourceSelection& clips, const CTrack& track, CTPos at) {
    const auto [before, behind] = FindNeighbours(track, at);
    const std::size_t first = m_clips.size();
    HoldFilm(&clips);     // among themselves, as a little film
    Held* last = nullptr; // to end
    CTPos end;
    for (Held& x : m_clips | std::views::drop(first)) {
        x.isNew = true;
        m_groups.insert(x.track->GetParent());
        if (x.track == &track && !x.isCaption && x.kind != Held::Moment) {
            x.isEdited = true;
            if (!last && before) {
                Hang(x, Held::End, before, x.was.GetLeft() - before->was.GetRight());
            }
            if (!last || x.was.GetRight() > end) {
                last = &x;
                end = x.was.GetRight();
            }
        } else if (x.kind == Held::Time || x.kind == Held::End) {
            Hang(x, Held::Free, nullptr); // it hangs on none of them
        }
        x.was.SetRight(x.was.GetLeft()); // it had no length
    }
    // A cutaway stays over its picture, but not a row of them.
    if (last && behind && (behind->kind != Held::Moment || (behind->next && behind->next->by < GetFrame()))) {
        Hang(*behind, Held::End, last, behind->was.GetLeft() - at);
    }
}

// In a transition, or where one begins or ends, its two clips.
std::pair<FilmLayout::Held*, FilmLayout::Held*> FilmLayout::FindNeighbours(const CTrack& track, CTPos at) {
    Held *before = nullptr, *behind = nullptr;
    for (Held& x : m_clips) {
        if (x.track != &track) {
            continue;
        }
        const bool fades = x.kind == Held::End && x.by < 0 && x.host->was.GetRight() < x.was.GetRight() - Little;
        if (fades && at > x.was.GetLeft() - GetHalfFrame() && at < x.was.GetLeft() - x.by + GetHalfFrame()) {
            return {x.host, &x};
        }
        if (x.was.GetLeft() < at - GetHalfFrame()) {
            before = &x;
        } else if (!behind) {
            behind = &x;
        }
    }
    return {before, behind};
}

void FilmLayout::MakeRoom(CTPos at, CTDur length, const SourceSelection& staying) {
    Rows done;
    for (Held& x : m_clips) {
        if (staying.Contains(x.clip)) {
            Hang(x, Held::Free, nullptr);
        } else if (m_rows.contains(x.track) && x.was.GetLeft() > at - GetHalfFrame() && !x.isLinked &&
                   x.kind != Held::Moment && done.insert(x.track).second) {
            x.by += length;
        }
    }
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
    const bool isEditedAlone = x.isLinked && x.isEdited && !x.host->isEdited; // as sound that is heard earlier
    if ((x.isInStep || isEditedAlone) && !x.host->isGone) {                   // the edit has put it there
        return now + (GetStart(*x.host) - x.host->now.GetLeft());
    }
    const CTPos start = x.kind == Held::Time    ? CTPos(x.by)
                        : x.kind == Held::Start ? GetStart(*x.host) + x.by
                        : x.kind == Held::End   ? FindStartBehind(x)
                        : m_isStoryboard        ? KeepOutOfTransition(x, FindStartOver(x, *x.host, x.lower))
                                                : FindStartOver(x, *x.host, x.lower);
    const bool isPlaced = x.isEdited && !x.hasNewPlace && (m_kind != Changes || x.isCaption) &&
                          !IsCarried(x); // the user has put it there
    return isPlaced ? start + (now - x.was.GetLeft()) : start;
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
    if (host->kind == Held::End && !host->host->isGone) { // never are three pictures mixed that were not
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
CTPos FilmLayout::FindStartOver(Held& x, Held& host, std::span<Held* const> lower) {
    const CTPos start = GetStart(host);
    const CTPos same = start + (x.was.GetLeft() - host.was.GetLeft());
    if (host.isGone && lower.empty()) { // it stays at the cut, or still hides it
        x.isLost = true;
        const bool hidCut = x.was.GetRight() > host.was.GetRight() + Little;
        const bool isOverCut = x.isVideo && !m_isStoryboard;
        return hidCut                 ? std::max(start - (host.was.GetRight() - x.was.GetLeft()), CTPos())
               : x.clip && !isOverCut ? same
                                      : start;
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

// --- Over the pictures -----------------------------------------------------------------------------------------------
// Nothing covers others there that it did not cover before. What has lost its picture goes to a free place beside the
// cut; where there is none, as on the track of a second camera, what follows makes way:
//
//   v5-7 w9-11 | a0-4 b4-8 c8-12            without b    v3-5 w5-7 | a0-4 c4-8
//   v0-4 w4-8 x8-12 | a0-4 b4-8 c8-12       without b    v0-4 w4-8 x8-12 | a0-4 c4-8
void FilmLayout::KeepApart() {
    std::vector<Held*> over;
    for (Held& x : m_clips) {
        if (x.clip && x.isVideo && !x.isGone) {
            GetStart(x);
            if (x.isOverOthers || x.kind == Held::Free) {
                over.push_back(&x);
            }
        }
    }
    const auto sort = [&] {
        std::ranges::stable_sort(over, {}, [](const Held* x) { return std::pair(*x->start, x->was.GetLeft()); });
    };
    const auto mayMove = [](const Held* x) { return !x->isLinked && !x->isEdited && !x->isNew; };
    sort();
    for (Held* x : over | std::views::filter(&Held::isLost) | std::views::filter(mayMove)) {
        x->start = FindFreePlace(*x, over);
    }
    sort();
    std::vector<const Held*> reaching; // as far as the next one
    for (Held* x : over) {
        CTPos start = *x->start + (x->host ? x->host->late : CTDur());
        std::erase_if(reaching, [&](const Held* other) { return other->GetNewRange().GetRight() <= start; });
        for (const Held* other : reaching) {
            if (mayMove(x) && !other->isEdited && Covers(*x, start, *other)) {
                start = ToFrame(other->GetNewRange().GetRight(), Quantize_Up);
            }
        }
        x->late = start - *x->start;
        x->start = start;
        reaching.push_back(x);
    }
}

CTRange FilmLayout::Held::GetNewRange() const {
    const CTPos end = *start + now.Size();
    const bool endsWithHost = isCaption && isLinked && !host->isGone;
    return {*start, endsWithHost ? std::clamp(*host->start + host->now.Size(), *start, end) : end};
}

bool FilmLayout::Covers(const Held& x, CTPos start, const Held& other) {
    const CTRange there(start, start + x.now.Size());
    const CTDur half = std::min(there.Size(), other.now.Size()).GetSamples() / 2, before = GetShared(x.was, other.was);
    const bool fades = x.track == other.track && !x.isLost && before < -GetHalfFrame(); // not in a row that touched
    return x.isCaption == other.isCaption &&
           GetShared(there, other.GetNewRange()) >
               std::max(before, fades ? std::min(half, GetTransition()) : CTDur()) + Little;
}

// Or where it is, if there is none so near that it would still touch its place.
CTPos FilmLayout::FindFreePlace(const Held& x, std::span<Held* const> over) {
    const CTPos wanted = *x.start;
    const CTDur length = x.now.Size();
    CTPos nearest = wanted, end;
    CTDur least = length;
    const auto tryBetween = [&](CTPos from, CTPos to) {
        const CTPos place = std::max(ToFrame(from, Quantize_Up), std::min(wanted, ToFrame(to - length, Quantize_Down)));
        const CTDur distance = std::abs((place - wanted).GetSamples());
        if (place + length <= to && distance < least) {
            nearest = place;
            least = distance;
        }
    };
    for (const Held* other : over) {
        if (other != &x && GetShared(x.was, other->was) <= 0) {
            tryBetween(end, *other->start);
            end = std::max(end, other->GetNewRange().GetRight());
        }
    }
    tryBetween(end, std::max(end, wanted) + length);
    return nearest;
}

// --- Dropped among others --------------------------------------------------------------------------------------------
// Clips that stand together are dropped together. Music stays where it is put, and so does what lies over the pictures,
// unless it comes from a row, as of a second camera, and would cover others.
void FilmLayout::ChangePlaces() {
    const auto coversOthers = [this](const CTRange& dropped, const CTrack* track) {
        return std::ranges::any_of(m_clips, [&](const Held& x) {
            return x.track == track && !x.isEdited && GetShared(x.was, dropped) > GetTransition();
        });
    };
    std::vector<std::pair<Held*, Held*>> rows;
    for (Held& x : m_clips) {
        if (!x.isEdited || !x.isVideo || x.isLinked || x.isCaption || (x.host && x.host->isEdited)) {
            continue;
        }
        Held *front = &x, *last = &x;
        while (front->kind == Held::End && front->host->track == x.track) {
            front = front->host;
        }
        while (last->next && last->next->isEdited) {
            last = last->next;
        }
        if (front->kind == Held::Time) {
            rows.emplace_back(&x, last);
        } else if ((front != &x || last->next) && coversOthers({x.now.GetLeft(), last->now.GetRight()}, x.track)) {
            MakeRow(*x.track);
            rows.emplace_back(&x, last);
        } else if (last->next) {
            Hang(*last->next, Held::Time, nullptr, CTDur(last->next->was.GetLeft()));
        }
    }
    if (!rows.empty() && rows.front().first->was.GetLeft() < rows.front().first->now.GetLeft()) {
        std::ranges::reverse(rows); // none gets into the way of the next one
    }
    for (const auto& [first, last] : rows) {
        ChangePlace(*first, *last);
    }
}

// Each clip hangs on the one before it, whatever lies below.
void FilmLayout::MakeRow(const CTrack& track) {
    Held* before = nullptr;
    for (Held& x : m_clips) {
        if (x.track == &track && !x.isLinked) {
            Hang(x, before ? Held::End : Held::Time, before,
                 x.was.GetLeft() - (before ? before->was.GetRight() : CTPos()));
            before = &x;
        }
    }
}

// Who aims at a cut drops the start there. Who covers most of the next clip changes places with it.
void FilmLayout::ChangePlace(Held& first, Held& last) {
    const CTRange dropped(first.now.GetLeft(), last.now.GetRight());
    Held *front = nullptr, *before = nullptr;
    for (Held& x : m_clips) {
        if (x.track == first.track && !x.isEdited && !x.isLinked && StandsInRow(x)) {
            front = front ? front : &x;
            before = x.was.Centre() < dropped.GetLeft() ? &x : before;
        }
    }
    Held* const next = last.next;
    if (before == first.host && next && next->was.Centre() < dropped.GetRight()) {
        before = next;
    }
    if (before != first.host) {
        m_hasNewOrder = true;
        if (next) {
            Hang(*next, first.kind, first.host, first.host ? JoinGaps(first.by, next->by) : first.by);
        }
        PutBetween(first, last, dropped, before, before ? before->next : front);
    } else if (next && dropped.GetRight() > next->was.GetLeft() + Little) { // it comes as near to that as it can
        const CTDur gap = std::max(first.by, CTDur()), wanted = first.by + (dropped.GetLeft() - first.was.GetLeft());
        first.hasNewPlace = true;
        first.by = std::min(wanted, gap + std::max(next->by, CTDur()));
        next->by -= std::max(first.by - gap, CTDur());
    }
}

// In free space they stay where they were dropped, and a little over the end of another clip they fade into it. In a
// transition, each of its clips fades into them.
void FilmLayout::PutBetween(Held& first, Held& last, const CTRange& dropped, Held* before, Held* behind) {
    const CTDur room = behind ? behind->by : CTDur();
    const CTDur wanted = dropped.GetLeft() - (before ? before->was.GetRight() : CTPos());
    const CTDur gap = room < 0 ? room : std::min(-wanted > GetTransition() ? CTDur() : wanted, room);
    first.hasNewPlace = true;
    Hang(first, before ? Held::End : Held::Time, before, gap);
    if (behind) {
        const CTDur rest = std::max(behind->was.GetLeft() - dropped.GetRight(), CTDur());
        Hang(*behind, Held::End, &last, std::min(rest, room - std::max(gap, CTDur())));
    }
}

// --- The other ripple modes ------------------------------------------------------------------------------------------
// What lies behind an edited clip on other tracks moves by as much as its own row does: pictures only together, music
// as far as it can.
void FilmLayout::TakeOthersAlong() {
    std::map<const CTrack*, std::vector<Held*>> others; // that no picture carries
    std::vector<Held*> edited;
    for (Held& x : m_clips) {
        if (x.isEdited && m_rows.contains(x.track)) {
            if (!x.hasNewPlace && !x.isLinked) {
                edited.push_back(&x);
            }
        } else if (x.clip && !m_rows.contains(x.track) && IsReached(*x.track) && StandsAlone(x)) {
            others[x.track].push_back(&x);
        }
    }
    std::ranges::stable_sort(edited, {}, [](const Held* x) { return x->was.GetLeft(); });
    CTDur soFar;
    for (Held* clip : edited) {
        Held* const follower = clip->next;
        const CTDur wanted =
            (follower ? GetStart(*follower) - follower->was.GetLeft() : GetEnd(*clip) - clip->was.GetRight()) - soFar;
        CTDur by = wanted;
        std::vector<std::pair<Held*, CTDur>> first; // of each track, and its room before it
        for (const auto& [track, row] : others) {
            const auto isBehind = [&](const Held* x) { return LiesBehind(*x, *clip, wanted); };
            if (const auto found = std::ranges::find_if(row, isBehind); found != row.end()) {
                const CTDur room = std::min((*found)->by, (*found)->was.GetLeft() - clip->was.GetLeft());
                first.emplace_back(*found, std::max(room, CTDur()));
                by = track->IsVideoTrack() ? std::max(by, -first.back().second) : by;
            }
        }
        for (auto& [x, room] : first) { // what stands behind it follows
            x->by += std::max(by, -room);
            x->isTakenAlong = true;
        }
        if (follower) {
            follower->by += by - wanted;
        }
        soFar += by;
        for (Held& x : m_clips) {
            x.start.reset();
        }
    }
}

bool FilmLayout::IsReached(const CTrack& track) const {
    return GetMode() == RippleCmd::Mode_All ||
           std::ranges::any_of(m_groups, [&](const CTimeObject* group) { return track.IsChildOf(group); });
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

bool FilmLayout::LiesBehind(const Held& x, const Held& clip, CTDur by) const {
    const CTPos start = x.was.GetLeft();
    if (m_kind != Changes) {
        return start > clip.was.GetLeft() - GetHalfFrame();
    }
    const bool isBehind = start > clip.was.GetRight() - GetHalfFrame();
    if (clip.isVideo && !x.isVideo) { // music that has begun goes on; what follows it at once has no room before it
        const Held* first = &x;
        while (by < 0 && first->kind == Held::End && first->by < GetFrame()) {
            first = first->host;
        }
        return isBehind && first->was.GetLeft() > clip.was.GetRight() - GetHalfFrame();
    }
    return isBehind ||
           (by < 0 && start > clip.was.GetLeft() + GetHalfFrame() && x.was.GetRight() > clip.was.GetRight() + Little);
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
        } else if (withMarkers && m_ripples) {
            ripple.Move(*x.marker, by);
        }
    }
    if (!m_hasNewOrder) { // a curve over clips has no order of its own
        CollectKeys(ripple);
    }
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

// What has come to lie on others, and stands in no row with them: a little of it is a transition, more would be hidden.
void FilmLayout::GoToFreeTracks(CmdTransaction& edit) const {
    const CTDur transition = GetTransition();
    const auto hidesMore = [&](const Held& a, const Held& b) {
        const CTRange one = a.clip->GetTimelineRange(), other = b.clip->GetTimelineRange();
        const CTDur half = std::min(one.Size(), other.Size()).GetSamples() / 2;
        const CTDur before = a.track == b.track ? GetShared(a.was, b.was) : CTDur();
        return GetShared(one, other) > std::max(before, std::min(half, transition)) + CTDur(TicksPerSecond / 1000);
    };
    SourceSelection leaving;
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    const auto compare = [&](const Held* a, const Held* b) {
        if (a && b && !leaving.Contains(a->clip) && !leaving.Contains(b->clip) && hidesMore(*a, *b)) {
            if (const Held* const x = FindLeaving(*a, *b)) {
                leaving.Add(x->clip);
            }
        }
    };
    for (const CTrack* track : all.tracks | std::views::join) {
        const SourceRangeMap row(*track);
        for (auto one = row.begin(); one != row.end(); ++one) {
            for (auto other = one + 1; other != row.end() && other->range.GetLeft() < one->range.GetRight(); ++other) {
                compare(Find(one->source), Find(other->source));
            }
        }
    }
    for (CSource* clip : leaving) {
        const Kernel::CPtr<SourceParentCmd> leave = new SourceParentCmd;
        leave->AddMove(clip, &EnsureFreeTrack(edit, *clip));
        edit.Do(leave);
    }
}

// Rather the one that has moved; a clip keeps its caption where the storyboard looks for it. Null: both have to stay.
const FilmLayout::Held* FilmLayout::FindLeaving(const Held& one, const Held& other) const {
    const auto mayLeave = [this](const Held& x, const Held& there) {
        if (x.kind == Held::Free || (!m_ripples && !x.isNew)) {
            return x.isNew;
        }
        if (x.isVideo || StandsInRow(x)) {
            return !StandsInRow(x);
        }
        // Sound fades into its neighbours, but not into music.
        return there.clip->GetLinkID() == CSource::NotLinked || !StandsInRow(*x.host);
    };
    bool oneMay = mayLeave(one, other), otherMay = mayLeave(other, one);
    if (!oneMay && !otherMay && one.isVideo && one.isNew != other.isNew && one.host != &other && other.host != &one) {
        oneMay = otherMay = true; // what is pasted fades only into its neighbours
    }
    const auto rank = [](const Held& x) {
        const bool hasMoved = x.isNew || std::abs((*x.start - x.was.GetLeft()).GetSamples()) > Little.GetSamples();
        return std::pair(x.isCaption && x.isLinked, !hasMoved);
    };
    return oneMay && (!otherMay || rank(one) < rank(other)) ? &one : otherMay ? &other : nullptr;
}

// --- On the storyboard -----------------------------------------------------------------------------------------------
FilmLayout::FilmLayout(const CTrack& row) : m_isStoryboard(true), m_ripples(true), m_rows{&row} {
    HoldFilm();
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
            x.by = (x.host->next ? std::min(end, x.host->next->was.GetLeft()) : end) - x.was.GetLeft();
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
            Hang(x, Held::Time, nullptr, later + (first ? CTDur(first->was.GetLeft()) : CTDur()));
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

// Where the next clip is seen already, the storyboard would take it for that one's.
CTPos FilmLayout::KeepOutOfTransition(const Held& x, CTPos start) {
    Held& host = *x.host;
    if (!x.isVideo || x.isNew || host.isGone || !host.next || !m_rows.contains(host.track)) {
        return start;
    }
    const CTPos end = GetStart(*host.next);
    const CTDur seen = std::max(std::min(x.was.Size(), x.by), GetFrame());
    return start < end - GetHalfFrame() ? start : std::max(end - seen, GetStart(host));
}
