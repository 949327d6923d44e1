#include "app/document/KestravaDoc.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/SelectionHolder.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "engine/mining/Mine.h"
#include "ui/program/AppAttributesMgr.h"

// A long recording can be put into the film before all of it has been read, for as long as it seems to be. When its
// index is there, a clip that went to its end does so still.

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr CTDur Little = TicksPerSecond / 2;

struct ClipToEnd {
    CSource* clip;
    const CFileSource* file;
    bool isWhole; // it also begins with the file
};

std::vector<ClipToEnd> FindClipsToEnd(CKestravaDoc& document, const CString& path) {
    std::vector<ClipToEnd> found;
    for (CFileSource* const file : document.GetTimeline()->GetFileSources()) {
        const CTRange used = file->GetMediaRange(false);
        // What is cut off a clip comes from a stored film, which knew more of the file.
        if (file->GetFileName() == path && file->GetRepeatMode() == CFileSource::RepeatNone && !file->IsReversed() &&
            file->GetCutOff() == 0 && used.GetRight() > CTPos(file->GetMediaDuration()) - Little) {
            found.push_back({dynamic_cast<CSource*>(file->GetTimeObject()), file, used.GetLeft() < Little});
        }
    }
    return found;
}

void FitToEnd(const ClipToEnd& known) {
    CTRange whole;
    if (!known.clip || !known.file->GetWholeMediaRange(whole, false)) {
        return;
    }
    known.clip->GetTimelineXForm().ApplyTo(whole, Round_Nearest);
    const CTRange now = known.clip->GetTimelineRange();
    const CTPos end = FilmTimes::ToFrame(whole.GetRight(), Quantize_Down);
    const CTDur more = end - now.GetRight();
    if (end <= now.GetLeft() || (more > -Little && (more < Little || !known.isWhole))) {
        return;
    }
    if (IsStoryboardMode()) {
        return Storyboard::TrimClip(*known.clip, {now.GetLeft(), end});
    }
    const auto& track = dynamic_cast<const CTrack&>(*known.clip->GetParent());
    if (more > 0 && !GetAppAttributesMgr().GetBool(u"Rippling") &&
        SourceRangeMap(track, {now.GetRight(), end}, 0).GetCount() > 0) {
        return;
    }
    SourceSelection clips(*known.clip);
    AddFollowingClips(clips);
    RippleEdit edit(clips);
    const Kernel::CPtr<TrimCmd> trim = new TrimCmd;
    trim->SetSelection(edit.GetClips());
    trim->SetPoint(false, end);
    edit.GetTransaction().Do(trim);
    edit.Finish();
}

} // namespace

void NotifyIndexed(const CString& path, bool success) {
    InvalidateCachedFormats(path);
    if (CKestravaDoc* const document = GetOpenDocument()) {
        const std::vector<ClipToEnd> clips = FindClipsToEnd(*document, path);
        document->MediaFilesChanged({path});
        std::ranges::for_each(clips, FitToEnd);
        document->UpdateRender();
        GetMediaPane()->NotifyIndexed(path, success);
    }
}
