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

#include <ranges>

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

void StoryboardSlotList::InsertSelection(SlotBoundary place, const SourceSelection& clips, bool isNew) {
    const std::optional<PastedClips> pasted = Classify(clips);
    if (!pasted) {
        AfxMessageBox(LoadResourceString(Text_TooManyTracks), MB_ICONWARNING);
        return;
    }
    if (pasted->pictures.IsEmpty()) {
        return InsertSongs(place, pasted->freeSounds);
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
            const CTPos start = now.FindRoomForMusic(copies.GetRange().GetLeft(), true);
            haveRoom = now.InsertSounds(pasted->freeSounds, Music, start);
        }
    }
    if (!haveRoom) {
        SayNoRoomForSounds();
    }
}

void StoryboardSlotList::InsertSongs(SlotBoundary place, const SourceSelection& songs) {
    if (songs.IsEmpty()) {
        return SayImpossible();
    }
    if (GetCount() == 0) {
        return ShowStatusMessage(Text_SoundsNeedPictures, 5000);
    }
    const int next = place.GetNext();
    if (!InsertSounds(songs, Music, FindRoomForMusic(IsSlot(next) ? At(next).range.GetLeft() : CTPos(), false))) {
        SayNoRoomForSounds();
    }
}

// They come in side by side, though they did not stand so. What was copied with them finds them by its time.
SourceSelection StoryboardSlotList::InsertPictures(SlotBoundary place, const PastedClips& pasted, bool isNew) {
    RowEdit edit(*this, DescribeEdit(Text_InsertOf, Text_Insert, pasted.pictures));
    const bool numbers = isNew && !dynamic_cast<const CFileSource*>(pasted.pictures.GetAt(0));
    const SourceSelection copies = edit.Insert(pasted.pictures, *m_track, {}, numbers);
    if (!pasted.captions.IsEmpty()) {
        edit.Insert(pasted.captions, EnsureTrack(edit.GetTransaction(), NamedTrack::Captions));
    }
    if (!pasted.linkedSounds.IsEmpty()) {
        CTrack* const partner = FindPartnerTrack(*m_track);
        edit.Insert(pasted.linkedSounds, partner ? *partner : AddTrack(edit.GetTransaction(), false));
    }
    std::vector<CSource*> pictures = copies.GetAll();
    std::ranges::stable_sort(pictures, {}, [](const CSource* clip) { return clip->GetTimelineRange().GetLeft(); });
    Row fresh;
    for (CSource* clip : pictures) {
        CTDur overlap;
        if (!fresh.empty()) {
            const CSource& before = *fresh.back().clip;
            overlap = before.GetTimelineRange().GetRight() - clip->GetTimelineRange().GetLeft();
            overlap = overlap < -GetFrame() ? GetNewOverlap(before, *clip) : overlap;
        }
        fresh.push_back({clip, overlap});
    }
    Row row = GetRow();
    Insert(row, std::min(static_cast<std::size_t>(place.GetNext()), row.size()), place.after, fresh);
    const bool haveSongs = isNew && !pasted.freeSounds.IsEmpty();
    return Finish(edit, row, haveSongs ? Sounds::Stay : Sounds::EndWithFilm) ? copies : SourceSelection();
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
    const bool fillsGap = IsSlot(place.GetNext()) && At(place.GetNext()).gapBefore;
    if (moving.empty() || (!fillsGap && moving.front() > before && (behind < 0 || moving.back() < behind))) {
        return; // they stand there already
    }
    Row row = GetRow(clips), moved;
    for (const int index : moving) {
        CSource* const clip = At(index).clip;
        moved.push_back({clip, GetNewOverlap(moved.empty() ? *clip : *moved.back().clip, *clip)});
    }
    const auto isBehind = [&](const FilmLayout::Place& one) { return Find(one.clip) == behind; };
    Insert(row, static_cast<std::size_t>(std::ranges::find_if(row, isBehind) - row.begin()), place.after, moved);
    RowEdit edit(*this, DescribeEdit(Text_MoveOf, Text_Move, clips));
    Finish(edit, row, Sounds::OnlyEndMusic);
}

void StoryboardSlotList::DeleteSelection(const SourceSelection& clips, bool isCut) {
    const SourceSelection selected = clips; // the user's own selection does not outlive them
    SourceSelection deleted = clips;
    deleted.AddAll(GetTitlesOver(clips).GetAll());
    if (!isCut) { // they were not copied
        deleted.AddAll(GetLayersOver(clips).GetAll());
    }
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
    bool isDone = true;
    {
        RowEdit edit(*this, DescribeEdit(Text_DeleteOf, Text_Delete, selected));
        edit.Delete(deleted);
        if (hasSlots) {
            isDone = Finish(edit, GetRow(clips));
            edit.Do(new DeleteMarkerCmd(markers));
        } else {
            edit.Finish();
        }
    }
    if (!isDone) { // they are there again
        SelectAndNotify(selected.Clone());
    }
}

void StoryboardSlotList::SetTransitionDuration(const SourceSelection& clips, CTDur duration) {
    TransitionSelection fades; // at cuts: no move would end them
    Row row = GetRow();
    for (FilmLayout::Place& place : row | std::views::drop(1)) {
        if (clips.Contains(place.clip)) {
            place.overlap = duration;
            CTransition* const transition = place.clip->GetInTransition();
            if (duration == 0 && !transition->IsOverlap() && transition->GetDuration() != 0) {
                fades.Add(transition);
            }
        }
    }
    RowEdit edit(*this, LoadResourceString(Text_TransitionDuration));
    edit.Do(new ChangeTransitionCmd(fades, nullptr, ChangeTransitionCmd::NoDuration));
    Finish(edit, row);
}

void StoryboardSlotList::MakeOverlaps(const SourceSelection& clips) {
    Row row = GetRow();
    for (std::size_t index = 1; index < row.size(); ++index) {
        if (clips.Contains(row[index].clip) && row[index].overlap < GetFrame()) {
            row[index].overlap = GetNewOverlap(*row[index - 1].clip, *row[index].clip);
        }
    }
    RowEdit edit(*this, LoadResourceString(Text_Storyboard));
    Finish(edit, row);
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
        RowEdit edit(*this, DescribeEdit(Text_StartEndOf, Text_StartEnd, clips));
        edit.Do(new DurationCmd(CTDur(AlignToFrames(CTPos(duration)))), resized);
        Finish(edit, GetRow());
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
    RowEdit edit(*this, LoadResourceString(Text_None)); // it is called as its first command
    if (!edit.Do(new CPlaySpeedCmd(speed), changed)) {
        edit.Abandon();
        SayImpossible();
        return false;
    }
    return Finish(edit, GetRow(), Sounds::EndWithFilm, clips);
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
    RowEdit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, SourceSelection(clip)));
    if (!edit.Trim(trimmed, range)) {
        edit.Abandon();
        return SayImpossible();
    }
    edit.Delete(GetCutOffSounds(sounds));
    Finish(edit, GetRow());
}

// It keeps its start, and ends before the next one.
void StoryboardSlotList::TrimSound(CSource& clip, const CTRange& range) {
    const CTPos start = clip.GetTimelineRange().GetLeft();
    const CTDur most = NextAudioClipStart(static_cast<const CTrack&>(*clip.GetParent()), start, &clip) - start;
    const SourceSelection trimmed(clip);
    Edit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, trimmed));
    if (!edit.Trim(trimmed, {range.GetLeft(), range.GetLeft() + std::min(range.Size(), most)}) ||
        !edit.Move(trimmed, start - clip.GetTimelineRange().GetLeft())) {
        edit.Abandon();
        return SayImpossible();
    }
    edit.Finish();
}
