#pragma once

#include "engine/foundation/TimeTransform.h"

#include <vector>

namespace OrvanAV {

// The times in force while a film is described: each transform maps local time to the timeline, each clip range limits
// what is inside it.
class RenderTimes {
public:
    RenderTimes();

    void PushTransform(const CTimeXForm& transform);
    void PopTransform();
    void PushClip(const CTRange& range);
    void PopClip();

    RenderTimes GetInnermost() const { // what a child begins with
        RenderTimes innermost;
        innermost.m_transforms = {m_transforms.back()};
        innermost.m_clips = {m_clips.back()};
        return innermost;
    }
    const CTimeXForm& GetTransform() const { return m_transforms.back(); } // local time to timeline
    const CTRange& GetClip() const { return m_clips.back().timeline; }
    const CTRange& GetLocalClip() const { return m_clips.back().local; } // the innermost as it was pushed

private:
    struct Clip {
        CTRange timeline;
        CTRange local; // in the time in which it was pushed
    };
    std::vector<CTimeXForm> m_transforms;
    std::vector<Clip> m_clips;
};

} // namespace OrvanAV
