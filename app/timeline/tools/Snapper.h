#pragma once

// Times that the mouse chooses lock into what is near. A snapper lives for one step of a drag: it is asked to look
// around one or more times, keeps the shortest way to a target, and in the end adds that to the drag:
//
//   Snapper snapper(control);
//   snapper.SnapToFixedTargets(edge + delta) || snapper.SnapToClips(edge + delta, neighbours, true);
//   snapper.AddCorrection(delta);
//
// Each search answers true once a target is hit exactly, so that no other needs to be asked. The user says which kinds
// of targets count; Alt turns snapping off while it is on, and on while it is off.

#include "app/document/Selections.h"
#include "engine/foundation/PictureUtilities.h"

namespace Timeline {
class CFileSource;
}

namespace TimelineUI {

class BaseTimelineControl;

// The ends of the clips of a track, in order. Made once for a drag: a track may hold thousands.
class ClipTargets {
public:
    ClipTargets(const Timeline::CTrack& track, const SourceSelection& leftOut);

private:
    friend class Snapper;
    // Each with the place where a neighbour would overlap by the usual length, if the user wants that.
    std::vector<OrvanAV::CTPos> m_starts, m_ends;
};

// Where the clips of all rows begin and end, in order.
std::vector<OrvanAV::CTPos> GetCuts(const SourceSelection& leftOut);

class Snapper {
public:
    explicit Snapper(const BaseTimelineControl& control); // as near as the user wants
    static bool IsSnappingOn();

    // --- What stands still ---
    bool SnapToZero(OrvanAV::CTPos time);
    bool SnapToCaret(OrvanAV::CTPos time);
    bool SnapToMarkers(OrvanAV::CTPos time);
    bool SnapToGrid(OrvanAV::CTPos time);         // however far away its next line is
    bool SnapToFixedTargets(OrvanAV::CTPos time); // all four
    // A start that is dragged looks for the ends of others, an end for their starts.
    bool SnapToClips(OrvanAV::CTPos time, const ClipTargets& clips, bool toOtherEnds);
    bool SnapToClipEdges(OrvanAV::CTPos time, const Timeline::CSource& clip);
    // Titles and music meet the cuts of the pictures. To be asked once nothing was found on the clip's own track.
    bool SnapToCuts(OrvanAV::CTPos time, const std::vector<OrvanAV::CTPos>& cuts);
    bool SnapTo(OrvanAV::CTPos time, OrvanAV::CTPos target);

    // --- The clip whose start or end is dragged ---
    bool SnapToOwnMarks(OrvanAV::CTPos time, const Timeline::CSource& clip, bool toStart); // its media, or its keys
    bool SnapToMediaLength(OrvanAV::CTPos time, const Timeline::CFileSource& clip);        // whole rounds of a loop
    bool SnapToMediaEnds(OrvanAV::CTPos time, const Timeline::CFileSource& clip, bool atStart);   // of the whole file
    bool SnapToStretchLength(OrvanAV::CTPos time, const Timeline::CSource& clip, bool fromStart); // 1, 1/2, 1/3 speed

    bool HasTarget() const { return m_best.has_value(); }
    void AddCorrection(OrvanAV::CTDur& delta) const { delta += m_best.value_or(0); }
    void ApplyToPosition(OrvanAV::CTPos& time) const { time += m_best.value_or(0); }

private:
    bool IsExact() const { return m_best == OrvanAV::CTDur(0); }
    bool TryTarget(OrvanAV::CTPos time, OrvanAV::CTPos target, bool ignoreTolerance = false);
    bool TryMultiple(OrvanAV::CTPos time, OrvanAV::CTPos fixedEdge, OrvanAV::CTDur length);

    const BaseTimelineControl& m_control;
    const bool m_isOn;
    const OrvanAV::CTDur m_tolerance;
    std::optional<OrvanAV::CTDur> m_best; // from a time to its target
};

// Changes a drag so that it brings an edge onto the nearest frame.
void QuantizeMove(OrvanAV::CTPos edge, OrvanAV::CTDur& delta);

} // namespace TimelineUI
