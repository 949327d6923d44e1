#include "app/edits/Companions.h"
#include "app/edits/FilmTimes.h"
#include "app/storyboard/EditSteps.h"

#include <span>

using namespace OrvanAV;
using namespace Timeline;

// What somebody says goes with the picture over which it begins. Music stays where it is.
//
//   b goes to the end     a0-5 b5-10 c10-15 || n6-9 o11-13    a0-5 c5-10 b10-15 || o6-8 n11-14
//   x comes in before b   a0-5 b5-10 || n6-9                  a0-5 x5-8 b8-13 || n9-12

struct StoryboardSlotList::Words {
    CSource* clip;
    CTRange was;
    int slot;    // with which they go, in the new film; -1: it has gone
    CTPos start; // in the new film

    CTPos GetEnd() const { return start + was.Size(); }
};

void StoryboardSlotList::MoveNarration(Edit& edit, const StoryboardSlotList& now) const {
    if (GetCount() == 0 || now.GetCount() == 0 || m_track != FindTrackFor(true)) {
        return; // it belongs to the film, and not to what lies over that
    }
    std::vector<Words> all;
    for (const CTrack* track : m_audioTracks[Narration]) {
        for (const auto& [range, clip] : SourceRangeMap(*track)) {
            if (!BelongsToPicture(*clip)) {
                const int slot = FindPictureOf(range, now);
                const bool isBehindFilm = range.GetLeft() >= (*this)[slot].range.GetRight();
                if (isBehindFilm && HasLeftItsPlace(slot, now)) {
                    all.push_back({clip, range, now.GetCount(), range.GetLeft()});
                } else {
                    all.push_back({clip, range, now.Find((*this)[slot].clip), FollowPicture(range, slot, now)});
                }
            }
        }
    }
    KeepApart(all, now.m_filmEnd);
    auto* const move = new CMoveSizeCmd;
    SourceSelection moving;
    for (const Words& words : all) {
        const CTDur by = words.start - words.was.GetLeft();
        if (std::abs(by.GetSamples()) > FilmTimes::Little) {
            move->SetObjectTransform(words.clip, {1, by.GetSamples()});
            moving.Add(words.clip);
        }
    }
    edit.Do(move, moving);
}

int StoryboardSlotList::FindPictureOf(const CTRange& words, const StoryboardSlotList& now) const {
    int index = PositionToSlot(words.GetLeft()).index;
    while (HasLeftItsPlace(index, now) && IsSlot(index + 1) &&
           (*this)[index + 1].range.GetRight() <= words.GetRight()) {
        ++index; // who speaks on over other pictures stays with them
    }
    return index;
}

// To the same moment; if that was cut off, to what is left of the picture.
CTPos StoryboardSlotList::FollowPicture(const CTRange& words, int index, const StoryboardSlotList& now) const {
    const CTPos start = words.GetLeft();
    const StoryboardSlot& old = (*this)[index];
    if (now.Find(old.clip) < 0) {
        return start;
    }
    const StoryboardSlot& slot = now[now.Find(old.clip)];
    const CTPos moment = GetMoment(*slot.clip, old.map, start);
    const CTDur left = old.GetVisibleRange().GetRight() - start; // of the picture, when they begin
    if (start < old.range.GetLeft() || left <= 0) {
        return std::max(moment, CTPos());
    }
    const CTPos end = slot.GetVisibleRange().GetRight();
    return std::max(moment < end ? moment : end - std::min(left, words.Size()), slot.range.GetLeft());
}

// It has got other neighbours. Where a clip has come in or gone, only one of them is another.
bool StoryboardSlotList::HasLeftItsPlace(int index, const StoryboardSlotList& now) const {
    const auto getClip = [](const StoryboardSlotList& slots, int slot) {
        return slots.IsSlot(slot) ? slots[slot].clip : nullptr;
    };
    const int place = now.Find((*this)[index].clip);
    return place < 0 || (getClip(now, place - 1) != getClip(*this, index - 1) &&
                         getClip(now, place + 1) != getClip(*this, index + 1));
}

// Nobody is interrupted: who comes later waits, unless they spoke together. Those whose picture has gone speak where
// there is still room for them.
void StoryboardSlotList::KeepApart(std::vector<Words>& all, CTPos filmEnd) {
    std::ranges::stable_sort(
        all, {}, [](const Words& words) { return std::tuple(words.slot < 0, words.slot, words.was.GetLeft()); });
    for (auto words = all.begin(); words != all.end(); ++words) {
        const std::span others(all.begin(), words);
        if (words->slot < 0) {
            words->start = FindFreePlace(*words, others, filmEnd);
            continue;
        }
        for (const Words& other : others) {
            if (FilmTimes::GetShared(words->was, other.was) <= FilmTimes::Little) {
                words->start = std::max(words->start, other.GetEnd());
            }
        }
    }
}

// The nearest, or else behind the last one.
CTPos StoryboardSlotList::FindFreePlace(const Words& words, std::span<const Words> others, CTPos filmEnd) {
    const CTDur length = words.was.Size();
    std::vector<CTPos> places = {words.start, filmEnd - length};
    CTPos last;
    for (const Words& other : others) {
        places.insert(places.end(), {other.GetEnd(), other.start - length});
        last = std::max(last, other.GetEnd());
    }
    std::erase_if(places, [&](CTPos place) {
        return place < 0 || place + length > filmEnd || std::ranges::any_of(others, [&](const Words& other) {
                   return place < other.GetEnd() && place + length > other.start;
               });
    });
    const auto nearest =
        std::ranges::min_element(places, {}, [&](CTPos place) { return std::abs((place - words.start).GetSamples()); });
    return nearest != places.end() ? *nearest : last;
}
