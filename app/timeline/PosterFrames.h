#pragma once

#include "app/timeline/MediaDisplay.h"
#include "engine/servers/PosterRequest.h"

#include <map>

namespace Timeline {
class CVideoObject;
}

namespace TimelineUI {

// Frames of a clip as the film shows them, spread evenly from its first to its last.
class PosterFrames : public MediaDisplay {
public:
    PosterFrames(Control& control, const Timeline::CSource& clip);
    ~PosterFrames() override;

    void Draw(CDC& dc, const CRect& rect) override;
    void OnViewChanged() override;
    void OnReady(std::int64_t frame) override;

private:
    struct Slot {
        std::int64_t frame;
        CRect rect;
    };
    std::vector<Slot> GetSlots(int top, int bottom, int visibleLeft, int visibleRight) const;
    const OrvanAV::CVideoStreamInfo* GetFilmFormat() const; // null outside a film

    const Kernel::CPtr<OrvanAV::CPosterServer> m_server;
    OrvanAV::CVideoRenderUser* const m_film;                                        // with only this clip
    std::map<std::int64_t, std::unique_ptr<OrvanAV::CVRUPosterRequest>> m_requests; // by frame
    int m_top = 0, m_bottom = 0;                                                    // where they were drawn last
};

} // namespace TimelineUI
