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

namespace {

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

    // They come in side by side, though they did not stand so.
    std::vector<CSource*> pictures = pasted->pictures.GetAll();
    std::ranges::stable_sort(pictures, {}, [](const CSource* clip) { return clip->GetTimelineRange().GetLeft(); });
    Row fresh;
    for (CSource* clip : pictures) {
        const CTRange range = clip->GetTimelineRange();
        CTDur overlap;
        if (!fresh.empty()) {
            const CTRange before = fresh.back().clip->GetTimelineRange();
            overlap = before.GetRight() - range.GetLeft();
            overlap = overlap < -GetFrame() ? GetNewOverlap(before.Size(), range.Size()) : overlap;
        }
        fresh.push_back({clip, range.Size(), overlap});
    }
    Row row = GetRow();
    const std::size_t at = std::min(static_cast<std::size_t>(next), row.size());
    Insert(row, at, place.after, fresh);
    LayOut(row);
    const auto getShift = [&](const CSource& clip) { // each goes with its picture, or with the one that it lay over
        const auto isLinked = [&](const CSource* picture) {
            return picture == &clip ||
                   (clip.GetLinkID() != CSource::NotLinked && picture->GetLinkID() == clip.GetLinkID());
        };
        const auto beginsLater = [&](const CSource* picture) {
            return picture->GetTimelineRange().GetLeft() > clip.GetTimelineRange().GetLeft();
        };
        auto picture = std::ranges::find_if(pictures, isLinked);
        if (picture == pictures.end()) {
            picture = std::ranges::find_if(pictures, beginsLater);
            picture -= picture != pictures.begin();
        }
        const Place& placed = row[at + static_cast<std::size_t>(picture - pictures.begin())];
        return AlignToFrames(placed.start) - (*picture)->GetTimelineRange().GetLeft();
    };
    CTPos earliest; // sound may begin before its picture
    for (const CSource* sound : pasted->linkedSounds) {
        earliest = std::min(earliest, sound->GetTimelineRange().GetLeft() + getShift(*sound));
    }
    if (earliest < 0) {
        row[at].overlap += CTDur(earliest);
        LayOut(row);
    }
    const CTPos start = AlignToFrames(row[at].start);

    SourceSelection copies;
    bool haveRoom = true;
    {
        Edit edit(*this, DescribeEdit(Text_InsertOf, Text_Insert, pasted->pictures));
        if (!ApplyShifts(edit)) {
            return;
        }
        const auto insert = [&](const SourceSelection& some, CTrack& track, bool numbers = false) {
            std::map<CTDur, SourceSelection> together;
            for (CSource* clip : some) {
                together[getShift(*clip)].Add(clip);
            }
            SourceSelection inserted;
            for (const auto& [shift, group] : together) {
                inserted.AddAll(edit.Insert(group, track, shift, numbers).GetAll());
            }
            return inserted;
        };
        const bool numbers = isNew && !dynamic_cast<const CFileSource*>(pasted->pictures.GetAt(0));
        copies = insert(pasted->pictures, *m_track, numbers);
        if (!pasted->captions.IsEmpty()) {
            insert(pasted->captions, EnsureTrack(edit.GetTransaction(), NamedTrack::Captions));
        }
        if (!pasted->linkedSounds.IsEmpty()) {
            CTrack* const partner = FindPartnerTrack(*m_track);
            insert(pasted->linkedSounds, partner ? *partner : AddTrack(edit.GetTransaction(), false));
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
    Row row = GetRow(clips), moved;
    for (const int index : moving) {
        const CTDur length = At(index).range.Size();
        moved.push_back({At(index).clip, length, GetNewOverlap(moved.empty() ? length : moved.back().length, length)});
    }
    const auto isBehind = [&](const Place& one) { return Find(one.clip) == behind; };
    Insert(row, static_cast<std::size_t>(std::ranges::find_if(row, isBehind) - row.begin()), place.after, moved);
    LayOut(row);
    if (Edit edit(*this, DescribeEdit(Text_MoveOf, Text_Move, clips)); ApplyShifts(edit)) {
        FinishEdit(edit, Sounds::OnlyEndMusic);
    }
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
    LayOut(GetRow(clips));
    bool isRefused = false;
    if (Edit edit(*this, DescribeEdit(Text_DeleteOf, Text_Delete, selected)); ApplyShifts(edit)) {
        edit.Delete(deleted);
        edit.Do(new DeleteMarkerCmd(markers));
        if (hasSlots) {
            isRefused = !FinishEdit(edit);
        } else {
            edit.Finish();
        }
    }
    if (isRefused) { // they are there again
        SelectAndNotify(selected.Clone());
    }
}

void StoryboardSlotList::SetTransitionDuration(const SourceSelection& clips, CTDur duration) {
    TransitionSelection fades; // at cuts: no move would end them
    Row row = GetRow();
    for (Place& place : row | std::views::drop(1)) {
        if (clips.Contains(place.clip) && !At(Find(place.clip)).gapBefore) {
            place.overlap = duration;
            place.isNew = true;
            CTransition* const transition = place.clip->GetInTransition();
            if (duration == 0 && !transition->IsOverlap() && transition->GetDuration() != 0) {
                fades.Add(transition);
            }
        }
    }
    LayOut(row);
    if (Edit edit(*this, Text_TransitionDuration); ApplyShifts(edit)) {
        edit.Do(new ChangeTransitionCmd(fades, nullptr, ChangeTransitionCmd::NoDuration));
        FinishEdit(edit);
    }
}

void StoryboardSlotList::MakeOverlaps(const SourceSelection& clips) {
    Row row = GetRow();
    for (std::size_t index = 1; index < row.size(); ++index) {
        if (clips.Contains(row[index].clip) && row[index].overlap < GetFrame()) {
            row[index].overlap = GetNewOverlap(row[index - 1].length, row[index].length);
            row[index].isNew = true;
        }
    }
    LayOut(row);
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
    LayOut(GetRow());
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
    LayOut(GetRow());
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
    const auto sounds = GetSoundsOfPictures(trimmed);
    auto* const trim = new TrimCmd;
    trim->SetPoint(true, range.GetLeft());
    trim->SetPoint(false, range.GetLeft() + length);
    const bool isTrimmed = edit.Do(trim, trimmed);
    for (CSource* sound : GetCutOffSounds(sounds)) {
        edit.Delete(SourceSelection(*sound));
        trimmed.Remove(sound);
        std::erase(At(Find(&clip)).linked, sound);
    }
    if (!isTrimmed || !edit.Move(trimmed, start - clip.GetTimelineRange().GetLeft())) {
        edit.Abandon();
        return SayImpossible();
    }
    if (const int index = Find(&clip); index >= 0) {
        At(index).length = clip.GetTimelineRange().Size();
    }
    LayOut(GetRow());
    if (ApplyShifts(edit)) {
        FinishEdit(edit);
    }
}
