#include "app/timeline/PosterFrames.h"

#include "app/document/Media.h"
#include "app/shell/Shell.h"
#include "app/timeline/TimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/DC.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;

constexpr int gap = 6, leastWidth = 10;

// The last server is that of the timeline.
static CPosterServer* GetServer() {
    CRenderEngine* const engine = ::GetRenderEngine();
    return engine->GetPosterServer(engine->GetPosterServerCount() - 1);
}

PosterFrames::PosterFrames(Control& control, const Timeline::CSource& clip)
    : MediaDisplay(control, clip), m_server(GetServer()), m_film(m_server->GetVideoRenderUser()) {
    static_cast<const Timeline::CVideoObject*>(clip.GetMediaObject())->RenderVideoAlone(m_film, true, true);
}

PosterFrames::~PosterFrames() {
    m_requests.clear(); // they point to the film
    m_server->ReleaseVideoRenderUser(m_film);
}

const CVideoStreamInfo* PosterFrames::GetFilmFormat() const {
    return m_clip.GetParent() ? Timeline::GetOutermostVideoStreamInfo(*m_clip.GetParent()) : nullptr;
}

std::vector<PosterFrames::Slot> PosterFrames::GetSlots(int top, int bottom, int visibleLeft, int visibleRight) const {
    std::vector<Slot> slots;
    const CVideoStreamInfo* const format = GetFilmFormat();
    const CTRange range = m_clip.GetTimelineRange();
    const double left = TimeToX(range.GetLeft()), right = TimeToX(range.GetRight());
    if (!format || right - left < leastWidth || bottom - top < leastWidth) {
        return slots;
    }
    const CDIBFormat& picture = format->GetDIBFormat();
    const int width = static_cast<int>(picture.GetSquareWidth() / picture.GetHeight() * (bottom - top));
    const double first = left + gap, last = right - gap - width;
    const bool isMoving = m_clip.GetMediaObject()->HasTimedStream();
    const std::int64_t frameCount = FrameAt(CTPos(range.Size()), format->GetFrameRate());
    std::int64_t count = last < first ? 1 : static_cast<std::int64_t>((last - first) / (width + gap)) + 1;
    if (isMoving) {
        count = std::clamp<std::int64_t>(frameCount, 1, count);
    }
    const double step = count > 1 ? (last - first) / static_cast<double>(count - 1) : width + gap;
    const auto begin = std::max<std::int64_t>(static_cast<std::int64_t>((visibleLeft - width - first) / step), 0);
    for (std::int64_t i = begin; i < count && first + static_cast<double>(i) * step < visibleRight; ++i) {
        const int x = static_cast<int>(std::lround(first + static_cast<double>(i) * step));
        const std::int64_t frame = isMoving && count > 1 ? (i * (frameCount - 1) + (count - 1) / 2) / (count - 1) : 0;
        slots.push_back({frame, CRect(x, top, x + width, bottom)});
    }
    return slots;
}

void PosterFrames::Draw(CDC& dc, const CRect& rect) {
    m_top = rect.top + gap;
    m_bottom = rect.bottom - gap;
    CRect box;
    dc.GetClipBox(&box);
    for (const Slot& slot : GetSlots(m_top, m_bottom, box.left, box.right)) {
        auto& request = m_requests[slot.frame];
        if (!request) {
            request = std::make_unique<CVRUPosterRequest>(m_server, m_film, *GetFilmFormat(), slot.frame);
        }
        if (const auto frame = request->Order(slot.rect.Size(), GetClient().parameter, &m_control)) {
            // A short clip shows part of a frame.
            CRect shown = slot.rect;
            shown.right = std::min<LONG>(shown.right, rect.right - 2);
            CRect source = frame->GetValidRect();
            source.right = source.left + source.Width() * shown.Width() / slot.rect.Width();
            std::as_const(*frame).GetBitmap()->PaintToDevice(dc, shown, source);
            shown.InflateRect(1, 1);
            dc.Draw3dRect(&shown, 0x505050, 0x505050);
        }
    }
}

void PosterFrames::OnViewChanged() {
    CRect client;
    m_control.GetClientRect(&client);
    std::map<std::int64_t, std::unique_ptr<CVRUPosterRequest>> kept;
    for (const Slot& slot : GetSlots(m_top, m_bottom, 0, client.right)) {
        if (const auto known = m_requests.find(slot.frame); known != m_requests.end()) {
            kept.insert(m_requests.extract(known));
        }
    }
    m_requests.swap(kept);
}

void PosterFrames::OnReady(std::int64_t frame) {
    if (const auto request = m_requests.find(frame); request != m_requests.end()) {
        request->second->OnReceived();
    }
}

} // namespace TimelineUI
