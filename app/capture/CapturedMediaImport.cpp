#include "app/capture/CapturedMediaImport.h"

#include "app/docking/PaneManager.h"
#include "app/document/AudioObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/Tracks.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

void Trim(CmdTransaction& edit, CSource& clip, bool in, CTPos to) {
    const Kernel::CPtr trim = new TrimCmd;
    trim->SetSelection(SourceSelection(clip));
    trim->SetPoint(in, to);
    edit.Do(trim);
}

// What would be left of a clip in less than a frame goes, too.
void ClearRange(CmdTransaction& edit, const CTrack& track, const CTRange& range) {
    const auto [start, end] = std::pair(range.GetLeft(), range.GetRight());
    const CTDur frame = track.GetTimeline()->GetVideoUnitDuration();
    for (const auto& [place, clip] : SourceRangeMap(track, range, 0)) {
        if (place.GetLeft() < start && place.GetRight() >= end + frame) {
            const Kernel::CPtr split = new CSplitCmd(end);
            split->SetSelection(SourceSelection(*clip));
            edit.Do(split);
        }
    }
    SourceSelection covered;
    for (const auto& [place, clip] : SourceRangeMap(track, range, 0)) {
        if (place.GetLeft() > start - frame && place.GetRight() < end + frame) {
            covered.Add(clip);
        } else {
            const bool isBehind = place.GetLeft() >= start;
            Trim(edit, *clip, isBehind, isBehind ? end : start);
        }
    }
    edit.Do(new DeleteTimeObjectCmd(covered));
}

void RemoveRecording(CmdTransaction& edit, const CTrack& track, const CString& path) {
    SourceSelection clips;
    for (const auto& [place, clip] : SourceRangeMap(track)) {
        const auto* const file = dynamic_cast<const CFileSource*>(clip);
        if (file && file->GetFileName() == path) {
            clips.Add(clip);
        }
    }
    edit.Do(new DeleteTimeObjectCmd(clips));
}

} // namespace

void ImportCapturedFiles(const std::vector<CString>& paths, bool alsoToTimeline) {
    if (paths.empty()) {
        return;
    }
    MediaPane& pane = *GetMediaPane();
    CKestravaDoc& film = *GetOpenDocument();
    if (alsoToTimeline && film.GetCaret() < film.GetExtent().GetRight()) { // or they would cover it
        film.Seek(film.GetExtent().GetRight());
    }
    for (const CString& path : paths) {
        pane.GetMediaBinGallery().AddFile(path, -1);
        if (alsoToTimeline) {
            pane.GetMediaBinGallery().AddToTimeline();
        }
    }
    pane.ShowMediaBin();
    GetPaneManager().ShowPane(Pane_Media);
    film.SendHint(Hint_MediaAdded);
}

NarrationPiece ImportNarration(const CString& path, const NarrationPlace& place,
                               const std::optional<NarrationPiece>& replaced) {
    CKestravaDoc& film = *GetOpenDocument();
    CAudioFileSource clip;
    clip.SetFileName(path);
    clip.SetName(OCFileName::GetFile(path));
    clip.RefreshFromFile(film.GetRenderEngine());
    const bool isReadable = clip.GetStreamInfo() && clip.GetMediaDuration() > 0;
    const bool canTakeBack = isReadable && replaced && replaced->filmState == film.GetCmdStack().GetState();
    if (canTakeBack) {
        film.GetCmdStack().UndoAndForget();
        film.UpdateModified();
    }
    ImportCapturedFiles({path});
    if (!isReadable) {
        return {path, place.from, place.start};
    }
    clip.SetMediaRange({0, CTPos(clip.GetMediaDuration())}, true);
    const CTPos end = clip.GetMediaRange(false).GetRight();
    clip.SetRange({0, place.latestEnd > place.start ? std::min(end, CTPos(place.latestEnd - place.start)) : end});
    clip.SetTimeMap({1, place.start.GetSamples()});

    const CTPos clipEnd = clip.GetTimelineRange().GetRight();
    CmdTransaction edit(&film, Translated(GetTrackName(NamedTrack::Narration)));
    CTrack& track = EnsureTrack(edit, NamedTrack::Narration);
    if (replaced && !canTakeBack) { // the film has been edited since
        RemoveRecording(edit, track, replaced->path);
    }
    ClearRange(edit, track, {place.from, clipEnd});
    edit.Do(new InsertTimeObjectCmd(SourceSelection(clip), false, &track));
    edit.Close();
    return {path, place.from, clipEnd, film.GetCmdStack().GetState()};
}
