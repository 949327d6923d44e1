#pragma once

// What a clip looks or sounds like, drawn over its part of the strip: frames of its picture, or the waveform of its
// sound. Both come from servers that work in the background. A display asks for what shows, calls off what does not,
// and draws again what has come.

#include "engine/foundation/TimeTransform.h"
#include "engine/servers/ServerMessages.h"
#include "platform/base/Rect.h"

#include <memory>

class CDC;

namespace Timeline {
class CSource;
}

namespace TimelineUI {

class Control;

class MediaDisplay {
public:
    MediaDisplay(Control& control, const Timeline::CSource& clip) : m_control(control), m_clip(clip) {}
    virtual ~MediaDisplay() = default;
    MediaDisplay(const MediaDisplay&) = delete;
    MediaDisplay& operator=(const MediaDisplay&) = delete;

    virtual void Draw(CDC& dc, const CRect& rect) = 0; // of the clip; its sides may lie outside the strip
    virtual void OnViewChanged() = 0;                  // another part of the film shows, or at another scale
    virtual void OnReady(std::int64_t place) = 0;      // as the server said: a frame's time, a pixel

protected:
    // Where a time is drawn, however far outside the window.
    double TimeToX(OrvanAV::CTPos position) const;
    double GetTicksPerPixel() const;
    // The window gets the clip back with each message, and looks for its display.
    OrvanAV::ServerClient GetClient() const;

    Control& m_control;
    const Timeline::CSource& m_clip;
};

std::unique_ptr<MediaDisplay> CreateMediaDisplay(Control& control, const Timeline::CSource& clip);

} // namespace TimelineUI
