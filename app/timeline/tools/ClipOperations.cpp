#include "app/timeline/tools/ClipOperations.h"

#include "app/document/SelectionCreators.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/LinkCmds.h"
#include "app/edits/Tracks.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/Texts.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/DC.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

namespace {

const CTDur LeastMedia(Seconds(0.01));
constexpr double LeastScale = 0.001;

double Ticks(const CTBase& time) {
    return static_cast<double>(time.GetSamples());
}

void AtLeast(CTDur& delta, CTDur least) {
    delta = std::max(delta, least);
}
void AtMost(CTDur& delta, CTDur most) {
    delta = std::min(delta, most);
}

// Of a clip that is dragged shorter: a frame.
CTDur GetLeastLength(const CTRange& clip) {
    return std::min(FilmTimes::GetFrame(), clip.Size());
}

const CFileSource* GetTimedFile(const CSource& clip) {
    return HasTimedMedia(clip) ? dynamic_cast<const CFileSource*>(&clip) : nullptr;
}

// The used part reaches no farther than the file does, if that is known.
void KeepInMedia(const CSource& clip, bool start, bool end, CTDur& delta) {
    const CFileSource* const file = GetTimedFile(clip);
    if (CTRange whole; file && file->GetWholeMediaRange(whole, true)) {
        clip.GetTimelineXForm().ApplyTo(whole, Round_Nearest);
        const CTRange used = file->GetTimelineMediaRange(true);
        if (start) {
            AtLeast(delta, whole.GetLeft() - used.GetLeft());
        }
        if (end) {
            AtMost(delta, whole.GetRight() - used.GetRight());
        }
    }
}

} // namespace

// --- Moving ----------------------------------------------------------------------------------------------------------
void CMoveOperation::Follow(const DragDelta& drag) {
    const CTimeObject* const own = m_clips.clicked.GetParent();
    m_trackOffset = m_tracks.RowDistance(m_tracks.TrackAt(own, GetStart().y + drag.y), own);
}

// Clips that only come along because they are linked keep their tracks.
CTrack& CMoveOperation::GetDestination(CSource& clip) const {
    CTrack* const other =
        m_clips.selected.Contains(&clip) ? m_tracks.TrackAtOffset(clip.GetParent(), m_trackOffset) : nullptr;
    return other ? *other : static_cast<CTrack&>(*clip.GetParent());
}

void CMoveOperation::Snap(Snapper& snapper, CTDur delta) {
    const ClipTargets& neighbours = GetNeighbours(GetDestination(m_clips.clicked));
    const CTPos start = m_range.GetLeft() + delta, end = m_range.GetRight() + delta;
    snapper.SnapToFixedTargets(start) || snapper.SnapToFixedTargets(end) ||
        snapper.SnapToClips(start, neighbours, true) || snapper.SnapToClips(end, neighbours, false);
}

void CMoveOperation::Clamp(CTDur& delta) const {
    if (m_trackOffset != 0 && IsHeld(VK_SHIFT)) {
        delta = 0;
    }
    AtLeast(delta, CTPos(0) - m_clips.all.GetRange().GetLeft());
}

Kernel::CPtr<SourceCmd> CMoveOperation::CreateCommand(CTDur delta) const {
    return new CMoveSizeCmd(CTimeXForm(1, delta.GetSamples()));
}

bool CMoveOperation::ShowInstead(CTDur delta) {
    std::vector<DragFrame> frames;
    if (m_trackOffset != 0) {
        for (CSource* clip : m_clips.all) {
            if (const TrackMediaStrip* const strip = m_clips.area.FindTrackStrip(&GetDestination(*clip))) {
                frames.push_back(FrameAround(*strip, clip->GetTimelineRange() + delta));
            }
        }
    }
    SetFrames(std::move(frames));
    return m_trackOffset != 0;
}

void CMoveOperation::SetFrames(std::vector<DragFrame> frames) {
    if (frames != m_frames) {
        m_frames = std::move(frames);
        m_clips.area.Invalidate();
    }
}

void CMoveOperation::DrawFeedback(CDC& dc) const {
    const CPoint origin =
        dc.OffsetViewportOrg(-m_clips.area.GetAncestorOffset().x, -m_clips.area.GetAncestorOffset().y);
    for (const DragFrame& frame : m_frames) {
        frame.Draw(dc);
    }
    dc.SetViewportOrg(origin);
}

// Sound fades into its neighbours if its pictures do. Where the pictures are laid over others as a cutaway, the sound
// of those below must go on.
bool CMoveOperation::FadesOthers(CSource& clip, const CTrack& pictures) const {
    const bool isCarried = !m_clips.selected.Contains(&clip) && !clip.GetMediaObject()->IsVideo();
    const bool isWithItsPictures = m_trackOffset == 0 && FindPartnerTrack(GetDestination(clip)) == &pictures;
    return isCarried && !isWithItsPictures && (m_trackOffset != 0 || GetDelta() != 0) &&
           WouldHideClips(GetDestination(clip), clip.GetTimelineRange() + GetDelta(), false, m_clips.all);
}

bool CMoveOperation::LeavesItsClip(CSource& caption) const {
    const auto newRange = [this](const CSource& clip) {
        return clip.GetTimelineRange() + (m_clips.all.Contains(&clip) ? GetDelta() : CTDur());
    };
    SourceSelection group(caption);
    AddLinkedClips(group);
    return group.GetCount() > 1 && std::ranges::none_of(group, [&](const CSource* clip) {
               return clip != &caption && newRange(*clip).Overlaps(newRange(caption));
           });
}

void CMoveOperation::Prepare(AutoXFadeEdit& edit) {
    SourceSelection free; // from now on: their clips would take them back
    for (CSource* clip : m_clips.selected) {
        if (IsCaption(clip) && LeavesItsClip(*clip)) {
            free.Add(clip);
        }
    }
    const Kernel::CPtr<FreeCaptionsCmd> unlink = new FreeCaptionsCmd;
    unlink->SetSelection(free);
    edit.GetTransaction().Do(unlink);

    const Kernel::CPtr<SourceParentCmd> toTracks = new SourceParentCmd;
    std::vector<std::pair<const CTrack*, CTRange>> taken; // by sounds of this drag
    for (CSource* clip : m_clips.all) {
        CTrack* track = &GetDestination(*clip);
        const SourceSelection dragged = GetGroup(*clip, m_clips.selected);
        const auto picture =
            std::ranges::find_if(dragged, [](const CSource* one) { return one->GetMediaObject()->IsVideo(); });
        if (picture != dragged.end() && FadesOthers(*clip, GetDestination(**picture))) {
            const CTrack& pictures = GetDestination(**picture);
            const CTRange time = clip->GetTimelineRange() + GetDelta();
            const std::vector<CTrack*> sounds = GetTracksForSoundOf(pictures);
            const auto free = std::ranges::find_if(sounds, [&](const CTrack* each) {
                return !WouldHideClips(*each, time, false, m_clips.all) &&
                       std::ranges::none_of(
                           taken, [&](const auto& one) { return one.first == each && one.second.Overlaps(time); });
            });
            track = free != sounds.end() ? *free : &AddTrack(edit.GetTransaction(), false);
            taken.emplace_back(track, time);
        }
        edit.AddTrack(track);
        toTracks->AddMove(clip, track);
    }
    edit.GetTransaction().Do(toTracks);
}

CString CMoveOperation::FormatStatus(CTDur delta) const {
    return FormatHint(Text_Moving, m_range.GetLeft() + delta, m_range.GetRight() + delta, delta);
}

// --- Stretching ------------------------------------------------------------------------------------------------------
double CSizeOperation::GetSpan() const {
    return Ticks(GetMovingEdge() - GetPivot());
}

void CSizeOperation::Snap(Snapper& snapper, CTDur delta) {
    const CTPos edge = GetMovingEdge() + delta;
    snapper.SnapToFixedTargets(edge) ||
        snapper.SnapToClips(edge, GetNeighbours(*m_clips.clicked.GetParent()), m_isStart) ||
        snapper.SnapToStretchLength(edge, m_clips.clicked, m_isStart);
}

void CSizeOperation::Clamp(CTDur& delta) const {
    double least = 0; // scale
    for (const CSource* clip : m_changed) {
        const CTRange range = clip->GetTimelineRange();
        least = std::max({least, LeastScale / clip->GetTimelineXForm().GetScale(),
                          Ticks(GetLeastLength(range)) / Ticks(range.Size())});
    }
    const auto deltaOf = [&](double scale, Round_Mode rounding) {
        return CTimeXForm(scale - 1, 0).ApplyTo(GetMovingEdge() - GetPivot(), rounding);
    };
    if (m_isStart) {
        AtMost(delta, deltaOf(least, Round_Down));
        AtLeast(delta, deltaOf(Ticks(GetPivot()) / Ticks(m_extent.Size()), Round_Up)); // they start at 0 then
    } else {
        AtLeast(delta, deltaOf(least, Round_Up));
    }
}

Kernel::CPtr<SourceCmd> CSizeOperation::CreateCommand(CTDur delta) const {
    CTimeXForm stretch;
    stretch.SetFromAB(1 + Ticks(delta) / GetSpan(), GetPivot(), GetPivot());
    return new CMoveSizeCmd(stretch, true);
}

CString CSizeOperation::FormatStatus(CTDur delta) const {
    const CTRange range = m_clips.clicked.GetTimelineRange();
    return FormatHint(m_isStart ? Text_StretchingStart : Text_StretchingEnd,
                      m_isStart ? range.GetLeft() : range.GetRight(), range.Size(),
                      1 / m_clips.clicked.GetTimeMap().GetScale(), delta);
}

// --- Ends ------------------------------------------------------------------------------------------------------------
const CFileSource* CRangeOperation::GetFile() const {
    return GetTimedFile(m_clips.clicked);
}

bool CRangeOperation::SnapToSurroundings(Snapper& snapper, CTPos edge) {
    return snapper.SnapToFixedTargets(edge) ||
           snapper.SnapToClips(edge, GetNeighbours(*m_clips.clicked.GetParent()), MovesStart());
}

void CRangeOperation::Clamp(CTDur& delta) const {
    for (const CSource* clip : GetLimitingClips()) {
        const CTRange range = clip->GetTimelineRange();
        if (MovesStart()) {
            const CTPos last = FilmTimes::AlignToFrames(range.GetRight() - GetLeastLength(range), Quantize_Down);
            AtMost(delta, std::max(last - range.GetLeft(), CTDur()));
            AtLeast(delta, CTPos(0) - range.GetLeft());
        } else {
            AtLeast(delta, GetLeastLength(range) - range.Size());
        }
    }
}

Kernel::CPtr<SourceCmd> CRangeOperation::CreateCommand(CTDur delta) const {
    RangeCmd* const command = NewRangeCommand();
    command->SetStartOrEnd(true, MovesStart() ? delta : 0);
    command->SetStartOrEnd(false, MovesEnd() ? delta : 0);
    return command;
}

CString CRangeOperation::FormatEdge(UINT startText, UINT endText, CTDur delta) const {
    const CTRange range = m_clips.clicked.GetTimelineRange();
    return FormatHint(MovesStart() ? startText : endText, MovesStart() ? range.GetLeft() : range.GetRight(),
                      range.Size(), delta) +
           GetRepeatText();
}

CString CRangeOperation::GetRepeatText() const {
    const CFileSource* const file = GetFile();
    return file ? FormatHint(Text_Repeat, Ticks(m_clips.clicked.GetTimelineRange().Size()) /
                                              Ticks(file->GetTimelineMediaRange(false).Size()))
                : CString();
}

void CStartEndOperation::Snap(Snapper& snapper, CTDur delta) {
    const CTPos edge = GetMovingEdge() + delta;
    SnapToSurroundings(snapper, edge) || snapper.SnapToOwnMarks(edge, m_clips.clicked, MovesStart()) ||
        (GetFile() && snapper.SnapToMediaLength(edge, *GetFile()));
}

CString CStartEndOperation::FormatStatus(CTDur delta) const {
    return FormatEdge(Text_DraggingStart, Text_DraggingEnd, delta);
}

void CTrimOperation::Snap(Snapper& snapper, CTDur delta) {
    const CTPos edge = GetMovingEdge() + delta;
    SnapToSurroundings(snapper, edge) || (GetFile() && snapper.SnapToMediaEnds(edge, *GetFile(), MovesStart()));
}

SourceSelection CTrimOperation::GetLimitingClips() const {
    const auto sounds = GetSoundsOfPictures(m_changed);
    SourceSelection others;
    for (CSource* clip : m_changed) {
        if (!sounds.contains(clip)) {
            others.Add(clip);
        }
    }
    return others;
}

void CTrimOperation::Clamp(CTDur& delta) const {
    CRangeOperation::Clamp(delta);
    for (const CSource* clip : GetDecidingClips(m_changed)) { // sound is often a little shorter than its pictures
        KeepInMedia(*clip, MovesStart(), MovesEnd(), delta);
    }
    if (MovesStart() && delta < 0) { // the media of a slow clip may begin between two frames
        const CTPos start = m_aligned.GetLeft();
        delta = std::min(FilmTimes::AlignToFrames(start + delta, Quantize_Up) - start, CTDur());
    }
}

CString CTrimOperation::FormatStatus(CTDur delta) const {
    return FormatEdge(Text_TrimmingStart, Text_TrimmingEnd, delta);
}

// --- The used part of the media --------------------------------------------------------------------------------------
void CInOutOperation::Snap(Snapper& snapper, CTDur delta) {
    if (GetFile() && m_ends != Both) {
        const CTRange used = GetFile()->GetTimelineMediaRange(true);
        const CTPos point = (MovesStart() ? used.GetLeft() : used.GetRight()) + delta;
        snapper.SnapToFixedTargets(point) || snapper.SnapToClipEdges(point, m_clips.clicked);
    }
}

void CInOutOperation::Clamp(CTDur& delta) const {
    for (const CSource* clip : m_changed) {
        KeepInMedia(*clip, MovesStart(), MovesEnd(), delta);
        if (const CFileSource* const file = GetTimedFile(*clip); file && m_ends != Both) {
            const CTDur spare = file->GetTimelineMediaRange(true).Size() - LeastMedia;
            if (MovesStart()) {
                AtMost(delta, spare);
            } else {
                AtLeast(delta, -spare);
            }
        }
    }
}

CString CInOutOperation::FormatStatus(CTDur delta) const {
    const CTRange used = GetFile() ? GetFile()->GetMediaRange(true) : CTRange();
    const CString text = m_ends == Start ? FormatHint(Text_DraggingIn, used.GetLeft(), delta)
                         : m_ends == End ? FormatHint(Text_DraggingOut, used.GetRight(), delta)
                                         : FormatHint(Text_Slipping, used.GetLeft(), used.GetRight(), delta);
    return text + GetRepeatText();
}

} // namespace TimelineUI
