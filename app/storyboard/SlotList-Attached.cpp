#include "app/document/MadeSources.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/LinkCmds.h"
#include "app/edits/MarkerCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/Texts.h"
#include "app/storyboard/EditSteps.h"

using namespace OrvanAV;
using namespace Storyboard;
using namespace Timeline;

// --- Captions --------------------------------------------------------------------------------------------------------
CSource* StoryboardSlotList::AddCaption(int index) {
    StoryboardSlot& slot = At(index);
    Edit edit(*this, Text_AddCaption);
    const std::unique_ptr<CDrawSource> title = CreateNewTitle(NewTextPoints);
    title->SetMatchingClip(true);
    slot.caption =
        edit.Insert(SourceSelection(*title), EnsureTrack(edit.GetTransaction(), NamedTrack::Captions), CTDur(), true)
            .GetAt(0);
    const SourceSelection both({slot.clip, slot.caption});
    if (slot.clip->GetLinkID() == CSource::NotLinked) {
        edit.Do(new CCreateLinkCmd, both);
    } else {
        edit.Do(new CAddLinkCmd, both);
    }
    FitCaptions(edit, {&slot});
    const auto& captions = static_cast<const CTrack&>(*slot.caption->GetParent());
    for (const auto& [range, title] : SourceRangeMap(captions, slot.caption->GetTimelineRange(), 0)) {
        if (title->GetLinkID() == CSource::NotLinked) { // it would fade into the caption
            MoveToFreeTrack(edit.GetTransaction(), *title);
        }
    }
    edit.Finish();
    return slot.caption;
}

void StoryboardSlotList::OnCaptionDurationChanged(CSource& caption, CTDur duration) {
    const int index = Find(&caption);
    if (index < 0) {
        return;
    }
    Edit edit(*this);
    if (duration == 0) {
        FitCaptions(edit, {&At(index)});
    } else {
        const CTPos end = caption.GetTimelineRange().GetLeft() + duration;
        edit.SetEnd(SourceSelection(caption), std::min(end, At(index).GetVisibleRange().GetRight()));
    }
    edit.Finish();
}

// --- Chapters --------------------------------------------------------------------------------------------------------
void StoryboardSlotList::AddChapterMarkers(const SourceSelection& clips) {
    MarkerSelection chapters;
    for (const StoryboardSlot& slot : m_slots) {
        if (clips.Contains(slot.clip) && !slot.clip->ShowsMarkers()) {
            auto chapter = std::make_unique<CMarker>(CTPos(), CMarker::KindChapter);
            chapter->SetSource(slot.clip);
            chapter->SetPos(slot.GetVisibleRange().GetLeft());
            chapter->SetName(slot.clip->GetName());
            // A clip may begin at a marker that is not its own: the others get their chapters all the same.
            if (const Kernel::CPtr<InsertMarkerCmd> alone = new InsertMarkerCmd(MarkerSelection(*chapter));
                alone->IsValid()) {
                chapters.Add(chapter.release());
            }
        }
    }
    if (chapters.IsEmpty() || !Edit(*this, Text_InsertMarker).Do(new InsertMarkerCmd(chapters))) {
        SayImpossible();
    }
    chapters.DeleteObjects();
}

// --- Narration and music ---------------------------------------------------------------------------------------------
void StoryboardSlotList::DropAudio(int index, const SourceSelection& sounds, AudioRow row) {
    if (IsSlot(index) && !InsertSounds(sounds, row, At(index).range.GetLeft())) {
        SayNoRoomForSounds();
    }
}

bool StoryboardSlotList::InsertSounds(const SourceSelection& sounds, AudioRow row, CTPos start) {
    Edit edit(*this, DescribeEdit(Text_InsertOf, Text_Insert, sounds));
    const bool haveRoom = AddSounds(edit, sounds, row, start);
    edit.Finish();
    return haveRoom;
}

bool StoryboardSlotList::AddSounds(Edit& edit, const SourceSelection& sounds, AudioRow row, CTPos start) {
    if (start >= GetFilmEnd()) {
        return false;
    }
    CTrack& track = EnsureTrack(edit.GetTransaction(), row == Music ? NamedTrack::Music : NamedTrack::Narration);
    const CTPos latest = ClearAudioRange(edit, track, start, nullptr);
    std::vector<CSource*> inOrder = sounds.GetAll(); // a track has those first that came last
    std::ranges::stable_sort(inOrder, {}, [](const CSource* sound) { return sound->GetTimelineRange().GetLeft(); });
    for (CSource* const sound : inOrder) {
        if (start >= latest) {
            return false;
        }
        const SourceSelection copy =
            edit.Insert(SourceSelection(*sound), track, start - sound->GetTimelineRange().GetLeft());
        edit.SetEnd(copy, std::min(latest, copy.GetRange().GetRight()));
        start = copy.GetRange().GetRight();
    }
    return true;
}

CTPos StoryboardSlotList::FindRoomForSound(AudioRow row, CTPos start, bool keepsAll) const {
    if (const CTrack* const track = m_audioTracks[row]) {
        for (const auto& [range, clip] : SourceRangeMap(*track)) {
            const bool isHeard = range.GetLeft() < start && range.GetRight() > GetAudioLimit(*track, start);
            if (range.GetLeft() == start || (keepsAll && isHeard)) {
                start = range.GetRight();
            }
        }
    }
    return start;
}

// Words wait until their picture is all there; music comes in with it.
void StoryboardSlotList::MoveAudioItem(int index, CSource& clip) {
    if (!IsSlot(index) || !IsAudioRow(clip.GetParent())) {
        return;
    }
    const auto& track = static_cast<const CTrack&>(*clip.GetParent());
    const CTPos start =
        (IsNamedTrack(&track, NamedTrack::Narration) ? At(index).GetVisibleRange() : At(index).range).GetLeft();
    Edit edit(*this, DescribeEdit(Text_MoveOf, Text_Move, SourceSelection(clip)));
    const CTPos latest = ClearAudioRange(edit, track, start, &clip);
    edit.Move(SourceSelection(clip), start - clip.GetTimelineRange().GetLeft());
    edit.SetEnd(SourceSelection(clip), std::min(latest, clip.GetTimelineEnd()));
    edit.Finish();
}

void StoryboardSlotList::TrimAudioItemEnd(int index, CSource& clip) {
    if (!IsSlot(index - 1) || !IsAudioRow(clip.GetParent())) {
        return;
    }
    const auto& track = static_cast<const CTrack&>(*clip.GetParent());
    CTPos end =
        std::min(At(index - 1).range.GetRight(), NextAudioClipStart(track, clip.GetTimelineRange().GetLeft(), &clip));
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    if (CTRange media;
        file && file->GetRepeatMode() == CFileSource::RepeatNone && file->GetWholeMediaRange(media, true)) {
        end = std::min(end, clip.GetTimelineXForm().ApplyTo(media.GetRight(), Round_Nearest));
    }
    Edit edit(*this, DescribeEdit(Text_TrimOf, Text_Trim, SourceSelection(clip)));
    edit.SetEnd(SourceSelection(clip), end);
    edit.Finish();
}
