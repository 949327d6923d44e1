#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/MarkerCmds.h"
#include "app/edits/PastePlan.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/Texts.h"
#include "app/storyboard/EditSteps.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Storyboard;
using namespace Timeline;

namespace {

// Where two clips come to meet: the usual one, but no more than half of either.
CTDur GetNewOverlap(CTDur length, CTDur otherLength) {
    return std::min({StoryboardSlotList::GetDefaultOverlap(), Half(length), Half(otherLength)});
}

struct PastedClips {
    SourceSelection pictures, captions, linkedSounds, freeSounds;
};

// Without the captions, the lower one of two tracks. Nothing when the pictures come from more.
std::optional<PastedClips> ClassifyPasteSelection(const SourceSelection& clips) {
    AVSourceGetter getter;
    clips.Traverse(getter);
    const SourceSelection& video = getter.clips[true];
    std::vector<std::int32_t> tracks = clips.GetTrackOffsets(true);
    if (std::set(tracks.begin(), tracks.end()).size() > 2) {
        return std::nullopt;
    }
    tracks.resize(static_cast<std::size_t>(video.GetCount()));
    PastedClips pasted;
    pasted.captions = GetCopiedCaptions(clips);
    std::map<std::int32_t, SourceSelection> pictures; // by their tracks
    for (int index = 0; index < video.GetCount(); ++index) {
        if (!pasted.captions.Contains(video.GetAt(index))) {
            pictures[tracks[static_cast<std::size_t>(index)]].Add(video.GetAt(index));
        }
    }
    std::set<std::int32_t> links;
    if (!pictures.empty()) {
        pasted.pictures = pictures.rbegin()->second;
        for (const CSource* clip : pasted.pictures) {
            links.insert(clip->GetLinkID());
        }
    }
    for (CSource* sound : getter.clips[false]) {
        if (sound->GetLinkID() == CSource::NotLinked) {
            pasted.freeSounds.Add(sound);
        } else if (links.contains(sound->GetLinkID())) {
            pasted.linkedSounds.Add(sound);
        }
    }
    return pasted;
}

struct NewPlace {
    CTPos start;
    CTDur overlapAfter; // with the clip behind it
};

// Of clips that come between others. On the side that was aimed at they get a new overlap; the old one goes to their
// other end.
NewPlace FindPlace(const StoryboardSlotList& slots, SlotBoundary boundary, CTDur length) {
    if (!slots.IsSlot(boundary.index)) {
        return {};
    }
    const StoryboardSlot& slot = slots[boundary.index];
    const CTDur fresh = GetNewOverlap(slot.range.Size(), length), room = Half(length);
    if (!boundary.after) {
        return {slot.range.GetLeft() + std::max(slot.overlapBefore - room, CTDur()), fresh};
    }
    const int next = boundary.GetNext();
    return {slot.range.GetRight() - std::min(fresh, slot.range.Size() - slot.overlapBefore),
            slots.IsSlot(next) ? std::min(slot.range.GetRight() - slots[next].range.GetLeft(), room) : CTDur()};
}

} // namespace

void StoryboardSlotList::InsertSelection(SlotBoundary place, const SourceSelection& clips, bool isNew) {
    const std::optional<PastedClips> pasted = ClassifyPasteSelection(clips);
    if (!pasted) {
        AfxMessageBox(LoadResourceString(Text_TooManyTracks), MB_ICONWARNING);
        return;
    }
    const int next = place.GetNext();
    if (pasted->pictures.IsEmpty()) {
        if (pasted->freeSounds.IsEmpty()) {
            return SayImpossible();
        }
        if (GetCount() == 0) {
            return ShowStatusMessage(Text_SoundsNeedPictures, 5000);
        }
        return InsertSounds(pasted->freeSounds, Music,
                            FindRoomForMusic(IsSlot(next) ? At(next).range.GetLeft() : CTPos(), false));
    }

    const CTRange range = pasted->pictures.GetRange();
    auto [start, overlapAfter] = FindPlace(*this, place, range.Size());
    if (!pasted->linkedSounds.IsEmpty()) { // they may begin before their pictures
        start = std::max(start, CTPos(range.GetLeft() - pasted->linkedSounds.GetRange().GetLeft()));
    }
    start = AlignToFrames(start);
    if (IsSlot(next)) {
        ShiftFrom(next, start + range.Size() - overlapAfter - At(next).range.GetLeft());
    }

    SourceSelection copies;
    bool haveRoom = true;
    {
        Edit edit(*this, DescribeEdit(Text_InsertOf, Text_Insert, pasted->pictures));
        if (!ApplyShifts(edit)) {
            return;
        }
        const CTDur shift = start - range.GetLeft();
        const bool numbers = isNew && !dynamic_cast<const CFileSource*>(pasted->pictures.GetAt(0));
        copies = edit.Insert(pasted->pictures, *m_track, shift, numbers);
        if (!pasted->captions.IsEmpty()) {
            edit.Insert(pasted->captions, EnsureTrack(edit.GetTransaction(), NamedTrack::Captions), shift);
        }
        if (!pasted->linkedSounds.IsEmpty()) {
            CTrack* const partner = FindPartnerTrack(*m_track);
            edit.Insert(pasted->linkedSounds, partner ? *partner : AddTrack(edit.GetTransaction(), false), shift);
        }
        if (isNew && !pasted->freeSounds.IsEmpty()) { // songs that came with the pictures play to them
            haveRoom = AddSounds(edit, pasted->freeSounds, Music, FindRoomForMusic(start, true));
        }
        if (!FinishEdit(edit)) {
            return;
        }
    }
    SelectAndNotify(copies.Clone());
    if (!haveRoom) {
        SayNoRoomForSounds();
    }
}

void StoryboardSlotList::MoveSelection(SlotBoundary place, const SourceSelection& clips) {
    std::vector<int> moving;
    int before = -1, behind = -1; // the neighbours of the new place, of those that stay
    for (int index = 0; index < GetCount(); ++index) {
        if (clips.Contains(At(index).clip)) {
            moving.push_back(index);
        } else if (index < place.GetNext()) {
            before = index;
        } else if (behind < 0) {
            behind = index;
        }
    }
    if (moving.empty() || (moving.front() > before && (behind < 0 || moving.back() < behind))) {
        return; // they stand there already
    }
    ComputeCloseUpShifts(clips);

    const bool follows = behind < 0 || (place.after && before >= 0);
    const StoryboardSlot& target = At(follows ? before : behind);
    const CTDur firstLength = At(moving.front()).range.Size(), lastLength = At(moving.back()).range.Size();
    CTPos end = (follows ? target.range.GetRight() : target.range.GetLeft()) + target.shift; // of those placed so far
    CTDur lengthBefore = follows ? target.range.Size() : CTDur();
    CTDur kept; // the overlap that was at the new place
    if (before >= 0 && behind >= 0) {
        kept = (At(before).range.GetRight() + At(before).shift) - (At(behind).range.GetLeft() + At(behind).shift);
    }
    if (!follows) {
        end += std::max(kept - Half(firstLength), CTDur());
    }
    for (const int index : moving) {
        StoryboardSlot& slot = At(index);
        slot.shift = end - GetNewOverlap(lengthBefore, slot.range.Size()) - slot.range.GetLeft();
        end = slot.range.GetRight() + slot.shift;
        lengthBefore = slot.range.Size();
    }
    if (behind >= 0) {
        const StoryboardSlot& next = At(behind);
        const CTDur overlap = follows ? std::min(kept, Half(lastLength)) : GetNewOverlap(lastLength, next.range.Size());
        const CTDur by = end - overlap - (next.range.GetLeft() + next.shift);
        for (int index = behind; index < GetCount(); ++index) {
            At(index).shift += clips.Contains(At(index).clip) ? CTDur() : by;
        }
    }
    if (Edit edit(*this, DescribeEdit(Text_MoveOf, Text_Move, clips)); ApplyShifts(edit)) {
        FinishEdit(edit, Sounds::OnlyEndMusic);
    }
}

void StoryboardSlotList::DeleteSelection(const SourceSelection& clips) {
    const SourceSelection selected = clips; // the user's own selection does not outlive them
    SourceSelection deleted = clips;
    deleted.AddAll(GetTitlesOver(clips).GetAll());
    MarkerSelection markers;
    bool hasSlots = false;
    for (const StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip)) {
            hasSlots = true;
            markers.AddAll(slot.markers);
            deleted.AddAll(slot.linked);
            if (slot.caption) {
                deleted.Add(slot.caption);
            }
        }
    }
    ComputeCloseUpShifts(clips);
    bool isRefused = false;
    if (Edit edit(*this, DescribeEdit(Text_DeleteOf, Text_Delete, selected)); ApplyShifts(edit)) {
        edit.Delete(deleted);
        edit.Do(new DeleteMarkerCmd(markers));
        hasSlots ? void(isRefused = !FinishEdit(edit)) : edit.Finish();
    }
    if (isRefused) { // they are there again
        SelectAndNotify(selected.Clone());
    }
}

// Each clip starts at least a frame after the one before it, and ends so: their order must stay clear.
void StoryboardSlotList::SetTransitionDuration(const SourceSelection& clips, CTDur duration) {
    TransitionSelection fades; // at cuts: no move would end them
    CTDur previous;            // the new overlap before the slot before
    for (int index = 1; index < GetCount(); ++index) {
        StoryboardSlot &before = At(index - 1), &slot = At(index);
        CTDur overlap = slot.overlapBefore;
        slot.shift = before.shift;
        if (clips.Contains(slot.clip) && !slot.gapBefore) {
            overlap = std::min({duration, before.range.Size() - std::max(previous, GetFrame()),
                                slot.range.Size() - std::max(slot.overlapAfter, GetFrame())});
            overlap = std::max(overlap, CTDur());
            slot.shift += (before.range.GetRight() - slot.range.GetLeft()) - overlap;
            CTransition* const transition = slot.clip->GetTransition(false);
            if (overlap == 0 && !transition->IsOverlap() && transition->GetDuration() != 0) {
                fades.Add(transition);
            }
        }
        previous = overlap;
    }
    if (Edit edit(*this, Text_TransitionDuration); ApplyShifts(edit)) {
        edit.Do(new ChangeTransitionCmd(fades, nullptr, ChangeTransitionCmd::NoDuration));
        FinishEdit(edit);
    }
}

void StoryboardSlotList::MakeOverlaps(const SourceSelection& clips) {
    for (int index = 1; index < GetCount(); ++index) {
        StoryboardSlot &before = At(index - 1), &slot = At(index);
        slot.shift = before.shift;
        if (clips.Contains(slot.clip) && slot.overlapBefore < GetFrame()) {
            const CTDur overlap = GetNewOverlap(before.range.Size(), slot.range.Size());
            slot.shift += (before.range.GetRight() - slot.range.GetLeft()) - overlap;
        }
    }
    if (Edit edit(*this); ApplyShifts(edit)) {
        FinishEdit(edit);
    }
}

void StoryboardSlotList::SetClipDuration(const SourceSelection& clips, CTDur duration) {
    if (duration < GetFrame()) {
        return SayImpossible();
    }
    duration = CTDur(AlignToFrames(CTPos(duration)));
    SourceSelection resized;
    for (StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip) && !HasTimedMedia(*slot.clip)) {
            resized.Add(slot.clip);
            resized.AddAll(slot.linked);
            slot.length = duration;
        }
    }
    ComputeResizeShifts();
    if (Edit edit(*this, DescribeEdit(Text_StartEndOf, Text_StartEnd, clips));
        !resized.IsEmpty() && ApplyShifts(edit)) {
        edit.Do(new DurationCmd(duration), resized);
        FinishEdit(edit);
    }
}

bool StoryboardSlotList::SetPlaySpeed(const SourceSelection& clips, double speed) {
    SourceSelection changed = clips; // also narration or music
    for (StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip) && HasTimedMedia(*slot.clip)) {
            changed.AddAll(slot.linked);
            slot.length = CTDur(static_cast<std::int64_t>(static_cast<double>(slot.range.Size().GetSamples()) /
                                                          (speed * slot.clip->GetTimeMap().GetScale())));
            if (slot.length < GetFrame()) {
                SayImpossible();
                return false;
            }
        }
    }
    ComputeResizeShifts();
    Edit edit(*this, Text_None); // it is called as its first command
    if (!edit.Do(new CPlaySpeedCmd(speed), changed)) {
        edit.Abandon();
        SayImpossible();
        return false;
    }
    return ApplyShifts(edit) && FinishEdit(edit, Sounds::EndWithFilm, clips);
}

void StoryboardSlotList::TrimClip(CSource& clip, const CTRange& range) {
    const auto* const track = static_cast<const CTrack*>(clip.GetParent());
    const CTPos start = clip.GetTimelineRange().GetLeft();
    SourceSelection trimmed(clip);
    CTDur length = range.Size();
    if (IsAudioRow(track)) {
        length = std::min(length, NextAudioClipStart(*track, start, &clip) - start);
    } else if (track == m_track) {
        trimmed.AddAll(At(Find(&clip)).linked);
    } else {
        return SayImpossible();
    }
    Edit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, SourceSelection(clip)));
    auto* const trim = new TrimCmd;
    trim->SetPoint(true, range.GetLeft());
    trim->SetPoint(false, range.GetLeft() + length);
    if (!edit.Do(trim, trimmed) || !edit.Move(trimmed, start - clip.GetTimelineRange().GetLeft())) {
        edit.Abandon();
        return SayImpossible();
    }
    if (const int index = Find(&clip); index >= 0) {
        At(index).length = clip.GetTimelineRange().Size();
    }
    ComputeResizeShifts();
    if (ApplyShifts(edit)) {
        FinishEdit(edit);
    }
}
