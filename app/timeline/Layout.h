#pragma once

// The boxes of the timeline. All of them hear of the document's hints and share one time axis.

#include "engine/foundation/TimeRange.h"
#include "platform/uikit/Box.h"

class HintObject;

class Layout : public OUI::Box {
public:
    virtual void OnHint(HintObject& hint); // passes it on to the boxes inside
};

namespace TimelineUI {

class BaseTimelineControl;
class Control;

class TimelineLayout : public Layout {
protected:
    BaseTimelineControl& GetAxis() const;
    Control& GetTimeline() const; // only in the timeline itself
};

} // namespace TimelineUI
