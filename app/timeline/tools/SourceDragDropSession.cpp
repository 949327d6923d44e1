#include "app/timeline/tools/SourceDragDropSession.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Companions.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Paster.h"
#include "app/edits/Tracks.h"
#include "app/program/MainWindow.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/Handler.h"
#include "app/timeline/tools/Texts.h"
#include "app/timeline/tools/ToolLayout.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;
using namespace TimelineUI;

SourceDragDropSession::SourceDragDropSession(const SourceSelection& audio, const SourceSelection& video)
    : m_timeline(*GetTimelineControl()), m_audio{audio, SessionTarget(m_control)}, m_video{video,
                                                                                           SessionTarget(m_control)},
      m_length(std::max(audio.GetRange().GetRight(), video.GetRange().GetRight())) {}

SourceDragDropSession::~SourceDragDropSession() {
    m_timeline.StopAutoScroll();
    m_audio.clips.DeleteObjects();
    m_video.clips.DeleteObjects();
}

TrackMediaStrip* SourceDragDropSession::FindStrip(const CTrack* track) const {
    return m_timeline.GetToolLayout().FindTrackStrip(track);
}

// --- Where they would land -------------------------------------------------------------------------------------------
bool SourceDragDropSession::DragOver() {
    TrackMediaStrip* strip = nullptr;
    CTPos time;
    m_isBelow = false;
    if (const std::optional<CPoint> pointer = GetPointer()) {
        ToolLayout& rows = m_timeline.GetToolLayout();
        const CPoint point = rows.AutoScroll(rows.AncestorToLocal(*pointer));
        strip = dynamic_cast<TrackMediaStrip*>(rows.GetStripAt(point));
        time = m_timeline.XToTime(point.x);
        const StripsLayout& sounds = rows.GetStrips(Section::Audio);
        m_isBelow = sounds.GetFreeRect().PtInRect(rows.LocalToDescendant(point, sounds));
    } else {
        m_timeline.StopAutoScroll();
    }
    ChooseTracks(strip, time);
    m_isBelow = m_isBelow && !m_locked;
    m_time = std::max(FilmTimes::AlignToFrames(Snap(time), Quantize_NearestDown), CTPos(0));
    for (Medium* medium : {&m_audio, &m_video}) {
        TrackMediaStrip* const taker = FindStrip(medium->track);
        medium->target.Set(taker ? taker->GetDropTargetAtTime(medium->clips, m_time, false, nullptr) : std::nullopt);
    }
    if (m_isBelow) {
        m_audio.target.Set(GetPlaceBelow());
    }
    ShowStatus();
    return HasTarget();
}

DropTargetInfo SourceDragDropSession::GetPlaceBelow() const {
    const StripsLayout& sounds = m_timeline.GetToolLayout().GetStrips(Section::Audio);
    const CRect free = sounds.GetFreeRect();
    constexpr int Height = 72; // of a new track
    const auto toX = [&](CTPos time) { return m_timeline.TimeToX(time); };
    const CRect frame(toX(m_time), free.top + 2, toX(m_time + m_length), free.top + Height);
    return {nullptr, -1, {frame + sounds.GetAncestorOffset(), free + sounds.GetAncestorOffset()}};
}

void SourceDragDropSession::ChooseTracks(TrackMediaStrip* strip, CTPos time) {
    const bool locks = IsHeld(VK_SHIFT);
    if (!locks) {
        m_locked = nullptr;
    }
    for (Medium* medium : {&m_audio, &m_video}) {
        if (medium != m_locked) {
            const bool fits = strip && strip->GetDropTargetAtTime(medium->clips, time, false, nullptr);
            medium->track = fits ? &strip->GetTrack() : nullptr;
            if (fits && locks && !m_locked) {
                m_locked = medium;
            }
        }
    }
    for (const auto& [chosen, other] : {std::pair(&m_video, &m_audio), std::pair(&m_audio, &m_video)}) {
        if (!m_locked && chosen->track && !other->track && !other->clips.IsEmpty()) {
            other->track = FindPartner(*chosen->track);
        }
    }
}

CTrack* SourceDragDropSession::FindPartner(const CTrack& track) {
    const auto [entry, isNew] = m_partners.try_emplace(&track);
    if (isNew) {
        CTrack* const partner = FindPartnerTrack(track);
        entry->second = partner || track.IsVideoTrack() ? partner : FindTrackFor(true);
    }
    return entry->second;
}

CTPos SourceDragDropSession::Snap(CTPos time) {
    Snapper snapper(m_timeline);
    for (const Medium* medium : {&m_video, &m_audio}) {
        const ClipTargets* const there =
            FindStrip(medium->track)
                ? &m_neighbours.try_emplace(medium->track, *medium->track, SourceSelection()).first->second
                : nullptr;
        if (!there && !m_isBelow) {
            continue;
        }
        for (const CSource* clip : medium->clips) {
            const CTRange range = clip->GetTimelineRange() + time;
            if (snapper.SnapToFixedTargets(range.GetLeft()) || snapper.SnapToFixedTargets(range.GetRight()) ||
                (there && (snapper.SnapToClips(range.GetLeft(), *there, true) ||
                           snapper.SnapToClips(range.GetRight(), *there, false)))) {
                break;
            }
        }
    }
    if (!snapper.HasTarget()) {
        if (!m_cuts) {
            m_cuts = GetCuts({});
        }
        snapper.SnapToCuts(time, *m_cuts);
        snapper.SnapToCuts(time + m_length, *m_cuts);
    }
    snapper.ApplyToPosition(time);
    return time;
}

void SourceDragDropSession::ShowStatus() const {
    if (!HasTarget()) {
        ShowStatusMessage(Text_AddMedia, 0);
        return;
    }
    CString text = FormatHint(Text_AddMediaAt, m_time, m_time + m_length);
    if (!m_audio.clips.IsEmpty() && !m_video.clips.IsEmpty()) {
        text += LoadResourceString(Text_ShiftLocksTrack);
    }
    ShowStatusMessage(text, 0);
}

void SourceDragDropSession::DrawFeedback(CDC& dc) {
    m_audio.target.Draw(dc);
    m_video.target.Draw(dc);
}

// --- The end ---------------------------------------------------------------------------------------------------------
void SourceDragDropSession::Leave() {
    ShowStatusMessage(CString(), 0);
    m_timeline.StopAutoScroll();
    m_audio.target.Clear();
    m_video.target.Clear();
}

bool SourceDragDropSession::Drop() {
    TrackMediaStrip* const audio = m_audio.target.HasTarget() ? FindStrip(m_audio.track) : nullptr;
    TrackMediaStrip* const video = m_video.target.HasTarget() ? FindStrip(m_video.track) : nullptr;
    const bool isBelow = m_isBelow && m_audio.target.HasTarget();
    Leave();
    const Medium& aimed = video ? m_video : m_audio;
    const bool suits = (video || audio) && VPaster(aimed.clips, VPaster::TestOnly).SuitsTrack(aimed.track);
    const bool hidesOthers = (video && HidesOthers(m_video)) || (audio && HidesOthers(m_audio));
    if (isBelow || (!m_locked && (video || audio) && (!suits || hidesOthers))) {
        DropOnFreeTrack(suits && !isBelow ? aimed.track : nullptr);
        return true;
    }
    if (!audio && !video) {
        return false;
    }
    const bool getsTrack = video && !m_audio.track && !m_locked; // for the sound, when it is dropped
    SourceSelection clips = audio || getsTrack ? m_audio.clips : SourceSelection();
    clips.AddAll(video ? m_video.clips.GetAll() : SourceSelection::Items());
    if (!video || (!audio && !getsTrack)) { // their other halves stay out
        for (CSource* clip : clips) {
            clip->SetLinkID(CSource::NotLinked);
        }
    }
    (audio ? audio : video)->GetDropTargetAtTime(clips, m_time, true, audio ? video : nullptr);
    return true;
}

// Where others do not move out of the way, half a minute of a film would fade into what is dropped.
bool SourceDragDropSession::HidesOthers(const Medium& medium) const {
    return !GetAppAttributesMgr().GetBool(u"Rippling") &&
           WouldHideClips(*medium.track, medium.clips.GetRange() + CTDur(m_time), false);
}

// Pictures lie above others and below their captions, so neither among those nor below the rows is a place for them.
void SourceDragDropSession::DropOnFreeTrack(CTrack* aimed) {
    CmdTransaction edit(GetOpenDocument(), {});
    SourceSelection clips = m_audio.clips;
    clips.AddAll(m_video.clips.GetAll());
    VPaster paster(clips, VPaster::AsStored | VPaster::LinkAgain | VPaster::HideNothing | VPaster::NoRippling);
    paster.SetInsertPosition(m_time + CTDur(GetDecidingClips(clips).GetRange().GetLeft()));
    CTrack* const track = aimed                     ? aimed
                          : m_video.clips.IsEmpty() ? &AddSoundTrackBelowOthers(edit)
                                                    : FindTrackFor(true);
    (track ? *track : AddTrack(edit, true)).Accept(paster);
}
