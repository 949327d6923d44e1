#include "app/edits/FilmLayout.h"

#include "app/document/Film.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Tracks.h"

#include <ranges>

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Timeline;

// What lies over the pictures, and who goes to another track where there is no room.

// --- Over the pictures -----------------------------------------------------------------------------------------------
// Nothing covers others there that it did not cover before. What has lost its picture goes to the free place that is
// nearest to the cut; if it stood in a row, as of a second camera, what follows makes way:
//
//   v5-7 w9-11 | a0-4 b4-8 c8-12            without b    v3-5 w5-7 | a0-4 c4-8
//   v0-4 w4-8 x8-12 | a0-4 b4-8 c8-12       without b    v0-4 w4-8 x8-12 | a0-4 c4-8
void FilmLayout::KeepApart() {
    std::vector<Held*> over;
    CTPos filmEnd;
    for (Held& x : m_clips) {
        if (x.clip && x.isVideo && !x.isGone) {
            const CTPos end = GetEnd(x);
            if (x.isOverOthers || x.kind == Held::Free) {
                over.push_back(&x);
            } else {
                filmEnd = std::max(filmEnd, end);
            }
        }
    }
    const auto sort = [&] {
        std::ranges::stable_sort(over, {}, [](const Held* x) { return std::pair(*x->start, x->was.GetLeft()); });
    };
    const auto mayMove = [](const Held* x) { return !x->isLinked && !x->isEdited && !x->isNew; };
    sort();
    for (Held* x : over | std::views::filter(&Held::isLost) | std::views::filter(mayMove)) {
        const CTPos place = FindFreePlace(*x, over, filmEnd);
        x->late = place - *x->start;
        x->start = place;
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
        x->late += start - *x->start;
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

// Or where it is, if there is none.
CTPos FilmLayout::FindFreePlace(const Held& x, std::span<Held* const> over, CTPos filmEnd) {
    const CTPos wanted = *x.start;
    const CTDur length = x.now.Size();
    CTPos nearest = wanted, end;
    CTDur least(filmEnd);
    const auto tryBetween = [&](CTPos from, CTPos to) {
        const CTPos place = std::max(ToFrame(from, Quantize_Up), std::min(wanted, ToFrame(to - length, Quantize_Down)));
        const CTDur distance = std::abs((place - wanted).GetSamples());
        if (place + length <= to && distance < least) {
            nearest = place;
            least = distance;
        }
    };
    for (const Held* other : over) {
        const CTDur shared = GetShared(x.was, other->was);
        if (other->track == x.track && std::abs(shared.GetSamples()) < GetHalfFrame().GetSamples()) {
            return wanted; // they stand in a row
        }
        if (other != &x && shared <= 0) {
            tryBetween(end, *other->start);
            end = std::max(end, other->GetNewRange().GetRight());
        }
    }
    tryBetween(end, filmEnd);
    return nearest;
}

// --- Free tracks -----------------------------------------------------------------------------------------------------
// What has come to lie on others, and stands in no row with them: a little of it is a transition, more would be hidden.
//
//   v ends at 11    v5-7 w9-11 | a0-12    w9-11 | v5-11 | a0-12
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
    const auto isLeftOver = [](const Held& x) { return !x.isVideo && x.isLinked && x.host->isGone; };
    const auto mayLeave = [&, this](const Held& x, const Held& there) {
        if (x.kind == Held::Free || (!m_ripples && !x.isNew)) {
            return x.isNew || (m_ripples && x.isVideo); // dropped there
        }
        if (x.isVideo || StandsInRow(x)) {
            return !StandsInRow(x);
        }
        // Sound fades into its neighbours, but not into music.
        return isLeftOver(x) || there.clip->GetLinkID() == CSource::NotLinked || !StandsInRow(*x.host);
    };
    bool oneMay = mayLeave(one, other), otherMay = mayLeave(other, one);
    if (!oneMay && !otherMay && one.isVideo && one.isNew != other.isNew && one.host != &other && other.host != &one) {
        oneMay = otherMay = true; // what is pasted fades only into its neighbours
    }
    const auto rank = [&](const Held& x) {
        const bool hasMoved = x.isNew || std::abs((*x.start - x.was.GetLeft()).GetSamples()) > Little.GetSamples();
        return std::tuple(x.isCaption && x.isLinked, !isLeftOver(x), !hasMoved);
    };
    return oneMay && (!otherMay || rank(one) < rank(other)) ? &one : otherMay ? &other : nullptr;
}
