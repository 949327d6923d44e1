#include "engine/video/RenderTimes.h"

namespace OrvanAV {

RenderTimes::RenderTimes() : m_transforms(1), m_clips(1) {
    m_clips[0].timeline.SetFull();
    m_clips[0].local.SetFull();
}

void RenderTimes::PushTransform(const CTimeXForm& transform) {
    m_transforms.push_back(transform + GetTransform());
}

// A pop too many leaves what was there at first.
void RenderTimes::PopTransform() {
    if (m_transforms.size() > 1) {
        m_transforms.pop_back();
    }
}

void RenderTimes::PushClip(const CTRange& range) {
    CTRange onTimeline = range;
    GetTransform().ApplyMax(onTimeline);
    m_clips.push_back({onTimeline & GetClip(), range});
}

void RenderTimes::PopClip() {
    if (m_clips.size() > 1) {
        m_clips.pop_back();
    }
}

} // namespace OrvanAV
