#include "app/document/KestravaDoc.h"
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

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Storyboard;
using namespace Timeline;

struct StoryboardSlotList::PastedClips {
    SourceSelection pictures, captions, linkedSounds, freeSounds;
};

// Without the captions, the lower one of two tracks. Nothing when the pictures come from more.
std::optional<StoryboardSlotList::PastedClips> StoryboardSlotList::Classify(const SourceSelection& clips) {
    AVSourceGetter getter;
    clips.Traverse(getter);
    const SourceSelection& video = getter.pictures;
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
    for (CSource* sound : getter.sounds) {
        if (sound->GetLinkID() == CSource::NotLinked) {
            pasted.freeSounds.Add(sound);
        } else if (links.contains(sound->GetLinkID())) {
            pasted.linkedSounds.Add(sound);
        }
    }
    return pasted;
}

void StoryboardSlotList::InsertSelection(SlotBoundary place, const SourceSelection& clips, bool isNew) {
    const std::optional<PastedClips> pasted = Classify(clips);
    if (!pasted) {
        AfxMessageBox(LoadResourceString(Text_TooManyTracks), MB_ICONWARNING);
        return;
    }
    if (pasted->pictures.IsEmpty()) {
        const bool areWords = GetTrackForSounds(clips) == NamedTrack::Narration;
        return InsertOnlySounds(place, pasted->freeSounds, areWords ? Narration : Music);
    }
    bool haveRoom = true;
    {
        CmdTransaction step(GetOpenDocument(), DescribeEdit(Text_InsertOf, Text_Insert, pasted->pictures));
        const SourceSelection copies = InsertPictures(place, *pasted, isNew);
        if (copies.IsEmpty()) {
            return;
        }
        SelectAndNotify(copies.Clone());
        if (isNew && !pasted->freeSounds.IsEmpty()) { // songs that came with the pictures play to them
            StoryboardSlotList now(m_track);
            const CTPos start = now.FindRoomForSound(Music, copies.GetRange().GetLeft(), true);
            haveRoom = now.InsertSounds(pasted->freeSounds, Music, start);
        }
    }
    if (!haveRoom) {
        SayNoRoomForSounds();
    }
}

void StoryboardSlotList::InsertOnlySounds(SlotBoundary place, const SourceSelection& sounds, AudioRow row) {
    if (sounds.IsEmpty()) {
        return SayImpossible();
    }
    if (GetCount() == 0) {
        return ShowStatusMessage(Text_SoundsNeedPictures, 5000);
    }
    const int next = place.GetNext();
    const CTPos start = IsSlot(next)       ? At(next).range.GetLeft()
                        : row == Narration ? sounds.GetRange().GetLeft() // words come back where they were
                                           : CTPos();
    if (!InsertSounds(sounds, row, FindRoomForSound(row, start, row == Narration))) {
        SayNoRoomForSounds();
    }
}

SourceSelection StoryboardSlotList::InsertPictures(SlotBoundary place, const PastedClips& pasted, bool isNew) {
    Edit edit(*this, DescribeEdit(Text_InsertOf, Text_Insert, pasted.pictures));
    const bool numbers = isNew && !dynamic_cast<const CFileSource*>(pasted.pictures.GetAt(0));
    const SourceSelection copies = edit.Insert(pasted.pictures, *m_track, {}, numbers);
    if (!pasted.captions.IsEmpty()) {
        edit.Insert(pasted.captions, EnsureTrack(edit.GetTransaction(), NamedTrack::Captions));
    }
    SourceSelection sounds;
    if (!pasted.linkedSounds.IsEmpty()) {
        CTrack* const partner = FindPartnerTrack(*m_track);
        sounds = edit.Insert(pasted.linkedSounds, partner ? *partner : AddTrack(edit.GetTransaction(), false));
    }
    std::vector<StoryboardSlot> slots;
    for (CSource* clip : copies) {
        StoryboardSlot& slot = slots.emplace_back();
        slot.clip = clip;
        slot.range = clip->GetTimelineRange();
        slot.overlapBefore =
            clip->GetInTransition()->IsOverlap() ? clip->GetInTransition()->GetTimelineRange().Size() : CTDur();
        slot.markerAtStart = slot.FindMarkerAtStart();
    }
    std::ranges::stable_sort(slots, {}, [](const StoryboardSlot& slot) { return slot.range.GetLeft(); });
    PutIn(place, slots, true);
    CollectLinkedClips();
    if (!ApplyShifts(edit)) {
        return {};
    }
    for (CSource* sound : sounds) { // a comment that is linked to a picture would silence what is filmed
        const auto isOwnSoundOf = [=](const CSource* picture) { return sound->IsOtherStreamOf(*picture); };
        if (std::ranges::none_of(copies, isOwnSoundOf) &&
            WouldHideClips(static_cast<const CTrack&>(*sound->GetParent()), sound->GetTimelineRange(), false,
                           SourceSelection(*sound))) {
            MoveToFreeTrack(edit.GetTransaction(), *sound);
        }
    }
    FinishEdit(edit);
    return copies;
}

void StoryboardSlotList::MoveSelection(SlotBoundary place, const SourceSelection& clips) {
    int before = 0; // clips that stay, and come before the new place
    for (int index = 0; index < place.GetNext(); ++index) {
        before += !clips.Contains(At(index).clip);
    }
    const std::vector<StoryboardSlot> moving = TakeOut(clips);
    int old = before;
    if (std::ranges::all_of(moving, [&](const StoryboardSlot& slot) { return Find(slot.clip) == old++; })) {
        return; // they stand there already
    }
    const bool follows = before == GetCount() || (place.after && before > 0);
    PutIn({before - follows, follows}, moving, false);
    if (Edit edit(*this, DescribeEdit(Text_MoveOf, Text_Move, clips)); ApplyShifts(edit)) {
        FinishEdit(edit);
    }
}

void StoryboardSlotList::DeleteSelection(const SourceSelection& clips) {
    SourceSelection deleted = clips;
    const SourceSelection songs = GetSongsOf(clips);
    const std::vector<StoryboardSlot> leaving = TakeOut(clips);
    for (const StoryboardSlot& slot : leaving) {
        deleted.AddAll(slot.linked);
        if (slot.caption) {
            deleted.Add(slot.caption);
        }
    }
    Edit edit(*this, DescribeEdit(Text_DeleteOf, Text_Delete, clips));
    if (leaving.empty()) {
        edit.Delete(deleted);
        edit.Finish();
    } else if (ApplyShifts(edit)) {
        edit.Delete(deleted);
        FinishEdit(edit, songs);
    }
}

SourceSelection StoryboardSlotList::GetSongsOf(const SourceSelection& pictures) const {
    SourceSelection songs;
    for (const StoryboardAudioItem& item : m_audioItems[Music]) {
        const SlotPosition start = PositionToSlot(item.clip->GetTimelineRange().GetLeft());
        if (start.fraction < 1 && pictures.Contains((*this)[start.index].clip)) {
            songs.Add(item.clip);
        }
    }
    return songs;
}

void StoryboardSlotList::SetTransitionDuration(const SourceSelection& clips, CTDur duration) {
    TransitionSelection fades; // at cuts: no move would end them
    for (int index = 1; index < GetCount(); ++index) {
        const StoryboardSlot& slot = At(index);
        if (clips.Contains(slot.clip) && !slot.gapBefore) {
            SetOverlap(index, duration);
            CTransition* const transition = slot.clip->GetInTransition();
            if (duration == 0 && !transition->IsOverlap() && transition->GetDuration() != 0) {
                fades.Add(transition);
            }
        }
    }
    if (Edit edit(*this, Text_TransitionDuration); ApplyShifts(edit)) {
        edit.Do(new ChangeTransitionCmd(fades, nullptr, ChangeTransitionCmd::NoDuration));
        FinishEdit(edit);
    }
}

void StoryboardSlotList::MakeOverlaps(const SourceSelection& clips) {
    for (int index = 1; index < GetCount(); ++index) {
        if (clips.Contains(At(index).clip) && At(index).overlapBefore < GetFrame()) {
            SetOverlap(index, GetDefaultOverlap());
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
    SourceSelection resized;
    for (const StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip) && !HasTimedMedia(*slot.clip)) {
            resized.Add(slot.clip);
            resized.AddAll(slot.linked);
        }
    }
    if (!resized.IsEmpty()) {
        Edit edit(*this, DescribeEdit(Text_StartEndOf, Text_StartEnd, clips));
        edit.Do(new DurationCmd(CTDur(AlignToFrames(CTPos(duration), Quantize_NearestDown))), resized);
        FinishResizing(edit);
    }
}

bool StoryboardSlotList::SetPlaySpeed(const SourceSelection& clips, double speed) {
    SourceSelection changed = clips; // also narration or music
    for (const StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip) && HasTimedMedia(*slot.clip)) {
            changed.AddAll(slot.linked);
            const auto length = static_cast<double>(slot.range.Size().GetSamples());
            if (length / (speed * slot.clip->GetTimeMap().GetScale()) < static_cast<double>(GetFrame().GetSamples())) {
                SayImpossible();
                return false;
            }
        }
    }
    Edit edit(*this, Text_None); // it is called as its first command
    if (!edit.Do(new CPlaySpeedCmd(speed), changed)) {
        edit.Abandon();
        SayImpossible();
        return false;
    }
    return FinishResizing(edit);
}

void StoryboardSlotList::TrimClip(CSource& clip, const CTRange& range) {
    if (IsAudioRow(clip.GetParent())) {
        return TrimSound(clip, range);
    }
    if (clip.GetParent() != m_track) {
        return SayImpossible();
    }
    SourceSelection trimmed(clip);
    trimmed.AddAll(At(Find(&clip)).linked);
    const auto sounds = GetSoundsOfPictures(trimmed);
    Edit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, SourceSelection(clip)));
    if (!edit.Trim(trimmed, range)) {
        edit.Abandon();
        return SayImpossible();
    }
    edit.Delete(GetCutOffSounds(sounds));
    CollectLinkedClips();
    FinishResizing(edit);
}

// It keeps its start, and ends before the next one.
void StoryboardSlotList::TrimSound(CSource& clip, const CTRange& range) {
    const CTPos start = clip.GetTimelineRange().GetLeft();
    const CTPos latest = NextAudioClipStart(static_cast<const CTrack&>(*clip.GetParent()), start, &clip);
    const CTDur most = latest > start ? latest - start : range.Size(); // else it lies behind the film
    const SourceSelection trimmed(clip);
    Edit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, trimmed));
    if (!edit.Trim(trimmed, {range.GetLeft(), range.GetLeft() + std::min(range.Size(), most)}) ||
        !edit.Move(trimmed, start - clip.GetTimelineRange().GetLeft())) {
        edit.Abandon();
        return SayImpossible();
    }
    edit.Finish();
}
