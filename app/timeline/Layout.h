#pragma once

// The boxes of the timeline. All of them hear of the document's hints and share one time axis.

#include "app/timeline/Section.h"
#include "engine/foundation/TimeRange.h"
#include "platform/uikit/Box.h"

#include <optional>

class HintObject;
class SourceSelection;
struct DropTargetInfo;

namespace Timeline {
class CSelectionToken;
}
namespace TimelineUI {
class TrackMediaStrip;
} // namespace TimelineUI

class Layout : public OUI::Box {
public:
    virtual void OnHint(HintObject& hint); // passes it on to the boxes inside
};

// Says where something that is dragged would land, and with `perform` puts it there. These ask the parent. The boxes
// that take anything do so in tools/DropTargets.cpp.
class DropTargetLayout : public Layout {
public:
    virtual std::optional<DropTargetInfo> GetDropTarget(Timeline::CSelectionToken& token, CPoint point, bool perform,
                                                        bool copy);
    // New clips, laid out from 0 on. Those of the other medium go to the linked strip, or stay out.
    virtual std::optional<DropTargetInfo> GetDropTargetAtTime(const SourceSelection& clips, OrvanAV::CTPos time,
                                                              bool perform, TimelineUI::TrackMediaStrip* linked);
};

namespace TimelineUI {

class BaseTimelineControl;
class Control;

class TimelineLayout : public DropTargetLayout {
protected:
    BaseTimelineControl& GetAxis() const;
    Control& GetTimeline() const; // only in the timeline itself
};

} // namespace TimelineUI
