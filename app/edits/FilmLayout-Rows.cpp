#include "app/edits/FilmLayout.h"

#include "app/edits/Companions.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/RippleCmd.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Timeline;

// Clips that come in between others, or change places with them, and how far other tracks go along.

// --- During the edit: what comes in ----------------------------------------------------------------------------------
void FilmLayout::Insert(const SourceSelection& clips, const CTrack& track, CTPos at) {
    const auto [before, behind] = FindNeighbours(track, at);
    const std::size_t first = m_clips.size();
    HoldFilm(LinkedClips(), &clips); // among themselves, as a little film
    Held* last = nullptr;            // to end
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
    // A single cutaway stays over its picture. If another touches its end, they are a row, and make room.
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
        } else {
            if (last->next) {
                HangOverPictures(*last->next);
            }
            Hang(x, Held::Free, nullptr);
        }
    }
    if (!rows.empty() && rows.front().first->was.GetLeft() < rows.front().first->now.GetLeft()) {
        std::ranges::reverse(rows); // none gets into the way of the next one
    }
    for (const auto& [first, last] : rows) {
        ChangePlace(*first, *last);
    }
}

FilmLayout::Openings FilmLayout::FindOpenings(CTDur by) {
    for (Held& x : m_clips) {
        x.now = x.isEdited ? x.was + by : x.was;
    }
    ChangePlaces();
    return m_openings;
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
//
//                     a0-4 b4-8 c8-12 d12-16
//   b to 12, or to 7  a0-4 c4-8 b8-12 d12-16
//   b to 5.8          as it was: c is in its way
//   c to 1            c0-4 a4-8 b8-12 d12-16
//   c to 7            a0-4 b4-8 c7-11 d11-15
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
        Held* const behind = before ? before->next : front;
        m_openings.emplace_back(first.track, behind ? behind->was.GetLeft() : before->was.GetRight());
        PutBetween(first, last, dropped, before, behind);
    } else if (next && dropped.GetRight() > next->was.GetLeft() + Little) { // as far as there is room before the next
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
//
//   b goes       a0-4 b4-8 c8-12 || m0-3 n9-12    a0-4 c4-8 || m0-3 n5-8
//   a ends at 2  a0-4 b4-8 || m1-20               a0-2 b2-6 || m1-20
//   v goes       v5-8 w20-21 | a0-4 c6-13         w19-20 | a0-4 c5-12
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

int FilmLayout::GetMode() {
    return GetAppAttributesMgr().GetInt(u"RippleMode");
}

bool FilmLayout::IsReached(const CTrack& track) const {
    return GetMode() == RippleCmd::Mode_All ||
           std::ranges::any_of(m_groups, [&](const CTimeObject* group) { return track.IsChildOf(group); });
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
