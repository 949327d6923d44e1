#include "app/timeline/tools/Snapper.h"

#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/FilmTimes.h"
#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/tools/Handler.h"
#include "ui/program/AppAttributesMgr.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CFileSource;
using Timeline::CSource;

namespace {

bool IsSet(const char16_t* setting) {
    return GetAppAttributesMgr().GetBool(setting);
}

CTDur GetLength(const char16_t* setting) {
    return GetAppAttributesMgr().GetLongLong(setting);
}

CTDur Abs(CTDur length) {
    return std::max(length, -length);
}

// The nearest of origin + n * step, but not before 0. Without a step there is none.
std::optional<CTPos> NearestMultiple(CTPos time, CTPos origin, CTDur step) {
    if (step <= 0) {
        return std::nullopt;
    }
    const std::int64_t size = step.GetSamples();
    const std::int64_t beyond = ((time - origin).GetSamples() % size + size) % size; // the one before it
    const CTPos nearest = time + CTDur(beyond < size - beyond ? -beyond : size - beyond);
    return nearest < 0 ? nearest + step : nearest;
}

} // namespace

ClipTargets::ClipTargets(const Timeline::CTrack& track, const SourceSelection& leftOut) {
    const CTDur overlap = IsSet(u"Snap To Default Overlap") ? GetLength(u"Overlap Duration") : 0;
    for (const Timeline::CTimeObject* child = track.GetChild(); child; child = child->GetRightSibling()) {
        if (child->IsSource() && !leftOut.Contains(static_cast<const CSource*>(child))) {
            const CTRange range = child->GetTimelineRange();
            m_starts.push_back(range.GetLeft());
            m_ends.push_back(range.GetRight());
            if (overlap != 0 && range.Size() > overlap) {
                m_starts.push_back(range.GetLeft() + overlap);
                m_ends.push_back(range.GetRight() - overlap);
            }
        }
    }
    std::ranges::sort(m_starts);
    std::ranges::sort(m_ends);
}

std::vector<CTPos> GetCuts(const SourceSelection& leftOut) {
    AVSourceGetter film;
    film.Traverse(GetOpenDocument()->GetTimeline());
    std::vector<CTPos> cuts;
    for (const SourceSelection* clips : {&film.sounds, &film.pictures}) {
        for (const CSource* const clip : *clips) {
            if (!leftOut.Contains(clip)) {
                const CTRange range = clip->GetTimelineRange();
                cuts.insert(cuts.end(), {range.GetLeft(), range.GetRight()});
            }
        }
    }
    std::ranges::sort(cuts);
    return cuts;
}

Snapper::Snapper(const BaseTimelineControl& control)
    : m_control(control), m_isOn(IsSnappingOn()),
      m_tolerance(control.PixelsToTime(GetAppAttributesMgr().GetInt(u"Snap Pixels"))) {}

bool Snapper::IsSnappingOn() {
    return IsSet(u"Snapping On") != IsHeld(VK_MENU);
}

// Of two targets that are equally near, the first one stays.
bool Snapper::TryTarget(CTPos time, CTPos target, bool ignoreTolerance) {
    const CTDur way = target - time;
    if (m_isOn && (!m_best || Abs(way) < Abs(*m_best)) && (ignoreTolerance || Abs(way) < m_tolerance)) {
        m_best = way;
    }
    return IsExact();
}

bool Snapper::TryMultiple(CTPos time, CTPos fixedEdge, CTDur length) {
    const std::optional<CTPos> target = NearestMultiple(time, fixedEdge, length);
    return target && *target != fixedEdge ? TryTarget(time, *target) : IsExact();
}

// --- What stands still -----------------------------------------------------------------------------------------------
bool Snapper::SnapTo(CTPos time, CTPos target) {
    return TryTarget(time, target);
}

bool Snapper::SnapToZero(CTPos time) {
    return IsSet(u"Snap To Zero") && TryTarget(time, 0);
}

bool Snapper::SnapToCaret(CTPos time) {
    return IsSet(u"Snap To Caret") && TryTarget(time, m_control.GetCaretPos());
}

bool Snapper::SnapToMarkers(CTPos time) {
    return IsSet(u"Snap To Markers") &&
           std::ranges::any_of(GetOpenDocument()->GetMarkers().GetAll(), [&](const Timeline::CMarker* marker) {
               return !marker->IsInfinitePos() && TryTarget(time, marker->GetPos());
           });
}

bool Snapper::SnapToGrid(CTPos time) {
    if (!IsSet(u"Snap To Grid")) {
        return false;
    }
    const CTPos origin(GetLength(u"Snap Grid Offset (ms)"));
    const auto line = NearestMultiple(time, origin, GetLength(u"Snap Grid Spacing (ms)"));
    return line && TryTarget(time, *line, true);
}

bool Snapper::SnapToFixedTargets(CTPos time) {
    return SnapToZero(time) || SnapToCaret(time) || SnapToMarkers(time) || SnapToGrid(time);
}

bool Snapper::SnapToClips(CTPos time, const ClipTargets& clips, bool toOtherEnds) {
    return SnapToCuts(time, toOtherEnds ? clips.m_ends : clips.m_starts);
}

bool Snapper::SnapToCuts(CTPos time, const std::vector<CTPos>& targets) {
    if (!IsSet(u"Snap To Objects")) {
        return false;
    }
    const auto behind = std::ranges::lower_bound(targets, time);
    return (behind != targets.begin() && TryTarget(time, behind[-1])) ||
           (behind != targets.end() && TryTarget(time, *behind));
}

bool Snapper::SnapToClipEdges(CTPos time, const CSource& clip) {
    const CTRange range = clip.GetTimelineRange();
    return TryTarget(time, range.GetLeft()) || TryTarget(time, range.GetRight());
}

// --- The dragged clip ------------------------------------------------------------------------------------------------
bool Snapper::SnapToOwnMarks(CTPos time, const CSource& clip, bool toStart) {
    if (const auto* const file = dynamic_cast<const CFileSource*>(&clip)) {
        const CTRange media = file->GetTimelineMediaRange(true);
        return clip.GetMediaObject()->HasTimedStream() && TryTarget(time, toStart ? media.GetLeft() : media.GetRight());
    }
    if (const auto* const made = dynamic_cast<const Timeline::CProcSource*>(&clip)) {
        const Timeline::CEnvelope& keys = made->GetParamsEnvelope();
        const CTimeXForm toTimeline = keys.GetTimelineXForm();
        for (int key = 0; key < keys.GetKeyCount(); ++key) {
            const KeyMode mode = keys.GetKeyMode(key);
            const bool movesAlong =
                mode == KeyMode_Proportional || mode == (toStart ? KeyMode_FromStart : KeyMode_FromEnd);
            if (!movesAlong && TryTarget(time, toTimeline.ApplyTo(keys.GetKeyTime(key), Round_Nearest))) {
                return true;
            }
        }
    }
    return false;
}

bool Snapper::SnapToMediaLength(CTPos time, const CFileSource& clip) {
    if (!clip.GetMediaObject()->HasTimedStream() || clip.GetRepeatMode() != CFileSource::RepeatLoop) {
        return false;
    }
    const CTRange media = clip.GetTimelineMediaRange(true);
    const std::optional<CTPos> target = NearestMultiple(time, media.GetLeft(), media.Size());
    return target && TryTarget(time, *target);
}

bool Snapper::SnapToMediaEnds(CTPos time, const CFileSource& clip, bool atStart) {
    CTRange whole;
    if (!clip.GetWholeMediaRange(whole, true)) {
        return false;
    }
    clip.GetTimeObject()->GetTimelineXForm().ApplyTo(whole, Round_Nearest);
    const CTPos farthest = atStart ? whole.GetLeft() : whole.GetRight();
    if (clip.GetRepeatMode() != CFileSource::RepeatLoop) {
        return TryTarget(time, farthest);
    }
    const CTRange used = clip.GetTimelineMediaRange(true);
    const CTPos fixedEdge = atStart ? used.GetRight() : used.GetLeft();
    return (atStart ? time < fixedEdge : time > fixedEdge) && TryMultiple(time, fixedEdge, Abs(farthest - fixedEdge));
}

bool Snapper::SnapToStretchLength(CTPos time, const CSource& clip, bool fromStart) {
    const CTRange range = clip.GetTimelineRange();
    return TryMultiple(time, fromStart ? range.GetRight() : range.GetLeft(), clip.GetRange().Size());
}

// --- Frames ----------------------------------------------------------------------------------------------------------
void QuantizeMove(CTPos edge, CTDur& delta) {
    delta = FilmTimes::AlignToFrames(edge + delta) - edge;
}

} // namespace TimelineUI
