#include "app/timeline/WaveformDisplay.h"

#include "app/document/FileSource.h"
#include "app/document/Media.h"
#include "app/shell/Shell.h"
#include "app/timeline/TimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/DC.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;

WaveformDisplay::WaveformDisplay(Control& control, const Timeline::CSource& clip)
    : MediaDisplay(control, clip), m_server(::GetRenderEngine()->GetWaveformServer()),
      m_file(dynamic_cast<const Timeline::CFileSource*>(&clip)) {}

void WaveformDisplay::OnViewChanged() {
    for (const auto& [pixel, id] : m_orders) {
        m_server->Cancel(id);
    }
    m_orders.clear();
}

void WaveformDisplay::Draw(CDC& dc, const CRect& rect) {
    if (!m_file || m_file->IsOffline() || !m_clip.GetMediaObject()->GetStreamInfo()) {
        return;
    }
    CRect visible;
    dc.GetClipBox(&visible);
    visible &= rect;
    const CTRange media = m_file->GetMediaRange(false);
    CTRange played = m_file->GetTimelineMediaRange(true);
    if (visible.IsRectEmpty() || media.IsEmpty() || played.IsEmpty()) {
        return;
    }
    const CTDur length = played.Size();
    const bool isLoop = m_file->GetRepeatMode() == Timeline::CFileSource::RepeatLoop;
    if (isLoop) { // from the turn that shows first
        const std::int64_t before = (m_control.XToTime(visible.left) - played.GetLeft()).GetSamples();
        played.Offset(CTPos(before / length.GetSamples() * length.GetSamples()));
    }
    do {
        CRect part = visible;
        part.left = std::max(part.left, static_cast<LONG>(std::lround(std::max(TimeToX(played.GetLeft()), -1e6))));
        part.right = std::min(part.right, static_cast<LONG>(std::lround(std::min(TimeToX(played.GetRight()), 1e6))));
        if (part.left < part.right) {
            const CTPos edge = m_control.XToTime(m_file->IsReversed() ? part.right : part.left);
            const double place = m_file->IsReversed() ? 1 - played.GetParam(edge) : played.GetParam(edge);
            DrawPart(dc, part, media.Interpolate(place));
        }
        played.Offset(CTPos(length));
    } while (isLoop && TimeToX(played.GetLeft()) < visible.right);
}

// The media time is that of the edge where the part begins to play.
void WaveformDisplay::DrawPart(CDC& dc, const CRect& rect, CTPos mediaTime) {
    const auto& info = static_cast<const CAudioStreamInfo&>(*m_clip.GetMediaObject()->GetStreamInfo());
    const double speed = static_cast<double>(m_file->GetMediaRange(false).Size().GetSamples()) /
                         static_cast<double>(m_file->GetTimelineMediaRange(false).Size().GetSamples());
    const double samplesPerPixel = GetTicksPerPixel() / TicksPerSecond * speed * info.GetPCMFormat().GetSampleRate();
    const std::int64_t first =
        std::llround(mediaTime.GetSeconds() * info.GetPCMFormat().GetSampleRate() / samplesPerPixel);

    constexpr std::int64_t width = CWaveformServer::GetPixelsPerWaveform();
    for (std::int64_t pixel = first / width * width; pixel < first + rect.Width(); pixel += width) {
        std::vector<Kernel::CPtr<CWaveform>> tiles;
        std::int32_t id = -1;
        m_server->Order(tiles, m_file->GetFileName(), samplesPerPixel, pixel, width, !m_orders.contains(pixel),
                        GetClient(), id);
        if (id != -1) {
            m_orders[pixel] = id;
        }
        for (const CWaveform* const tile : tiles) {
            tile->Draw(dc, rect, first, m_file->IsReversed());
        }
    }
}

} // namespace TimelineUI
