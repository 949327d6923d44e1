#pragma once

// What a clip looks or sounds like, drawn over its part of a strip: frames of its picture, or the waveform of its
// sound. Both come from servers that work in the background. A display asks for what it draws, calls off what has
// scrolled away, and says where to draw again what has come.

#include "engine/foundation/TimeTransform.h"
#include "engine/servers/ServerMessages.h"
#include "platform/base/Rect.h"

#include <vector>

class CDC;

namespace Timeline {
class CSource;
}

namespace TimelineUI {

class BaseTimelineControl;

class MediaDisplay {
public:
    enum Extent { Clip, WholeFile };
    struct Delivery {
        std::int32_t order; // its id at the server
        std::int64_t place; // a frame, or the first pixel of a tile
    };

    virtual ~MediaDisplay() = default;
    MediaDisplay(const MediaDisplay&) = delete;
    MediaDisplay& operator=(const MediaDisplay&) = delete;

    virtual void Draw(CDC& dc, const CRect& body) = 0; // whose sides may have been cut off outside the strip
    virtual bool KeepVisible(const CRect& strip) = 0;  // after scrolling or zooming. False: nothing of it shows
    virtual CRect OnReceived(const Delivery& delivery, const CRect& strip) = 0; // what must be drawn again
    // Instead of frames at equal distances these ones, in their order, where they are. Of sound it changes nothing.
    virtual void ShowFrames(std::vector<std::int64_t> /*frames*/) {}

protected:
    MediaDisplay(BaseTimelineControl& control, const Timeline::CSource& clip, Extent extent)
        : m_control(control), m_clip(clip), m_extent(extent) {}

    OrvanAV::CTRange GetRange() const;             // on the timeline
    double TimeToX(OrvanAV::CTPos position) const; // however far outside the window
    double GetTicksPerPixel() const;
    // The window gets the clip back with each message, and looks for its display.
    OrvanAV::ServerClient GetClient() const;

    BaseTimelineControl& m_control;
    const Timeline::CSource& m_clip;
    const Extent m_extent;
};

// On the timeline. A file whose length is not known counts as long as its clip.
OrvanAV::CTRange GetExtentRange(const Timeline::CSource& clip, MediaDisplay::Extent extent);
// Of a range that repeats in both directions: the round that holds the time.
OrvanAV::CTRange GetRoundAt(const OrvanAV::CTRange& round, OrvanAV::CTPos time);

} // namespace TimelineUI
