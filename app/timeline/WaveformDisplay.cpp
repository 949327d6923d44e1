#include "app/timeline/WaveformDisplay.h"

#include "app/document/FileSource.h"
#include "app/document/Media.h"
#include "app/timeline/BaseTimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/DC.h"

#include <cmath>

namespace TimelineUI {

using namespace OrvanAV;

constexpr int TileWidth = CWaveformServer::GetPixelsPerWaveform();

WaveformDisplay::WaveformDisplay(BaseTimelineControl& control, const Timeline::CSource& clip, Extent extent)
    : MediaDisplay(control, clip, extent), m_server(control.GetRenderEngine()->GetWaveformServer()),
      m_file(dynamic_cast<const Timeline::CFileSource&>(clip)) {}

WaveformDisplay::~WaveformDisplay() {
    DropTiles([](std::int64_t) { return true; });
}

// --- Which pixel of the stream is drawn where ------------------------------------------------------------------------
const CAudioStreamInfo* WaveformDisplay::GetStream() const {
    return static_cast<const CAudioStreamInfo*>(m_clip.GetMediaObject()->GetStreamInfo());
}

double WaveformDisplay::GetSamplesPerPixel() const {
    const double secondsPerPixel = GetTicksPerPixel() / m_clip.GetTimelineXForm().GetScale() / TicksPerSecond;
    return GetStream() ? secondsPerPixel * GetStream()->GetPCMFormat().GetSampleRate() : 0;
}

std::vector<WaveformDisplay::Span> WaveformDisplay::GetSpans(int left, int right) const {
    const CTRange range = GetRange();
    const bool isWhole = m_extent == WholeFile;
    CTRange round = isWhole ? range : m_file.GetTimelineMediaRange(true);
    const double from = std::max<double>(left, std::round(TimeToX(range.GetLeft())));
    const double to = std::min<double>(right, std::round(TimeToX(range.GetRight())));
    if (!GetStream() || m_file.IsOffline() || from >= to || round.Size() < m_control.PixelsToTime(1)) {
        return {};
    }
    const double mediaStart = isWhole ? 0 : m_file.GetMediaRange(false).GetLeft().GetSeconds();
    const auto firstPixel =
        std::llround(mediaStart * GetStream()->GetPCMFormat().GetSampleRate() / GetSamplesPerPixel());
    const bool repeats = !isWhole && m_file.GetRepeatMode() == Timeline::CFileSource::RepeatLoop;
    if (repeats) {
        round = GetRoundAt(round, m_control.XToTime(static_cast<int>(from)));
    }
    std::vector<Span> spans;
    do {
        const double start = std::round(TimeToX(round.GetLeft())), end = std::round(TimeToX(round.GetRight()));
        if (const double first = std::max(start, from), last = std::min(end, to); first < last) {
            const auto skipped = static_cast<std::int64_t>(m_file.IsReversed() ? end - last : first - start);
            AddSpans(spans, static_cast<int>(first), static_cast<int>(last), firstPixel + skipped);
        }
        round = round + round.Size();
    } while (repeats && TimeToX(round.GetLeft()) < to);
    return spans;
}

void WaveformDisplay::AddSpans(std::vector<Span>& spans, int left, int right, std::int64_t pixel) const {
    while (left < right) {
        const int width = std::min(TileWidth - static_cast<int>(pixel % TileWidth), right - left);
        if (m_file.IsReversed()) {
            spans.push_back({right - width, right, pixel});
            right -= width;
        } else {
            spans.push_back({left, left + width, pixel});
            left += width;
        }
        pixel += width;
    }
}

// --- Tiles -----------------------------------------------------------------------------------------------------------
const WaveformDisplay::Tile& WaveformDisplay::GetTile(std::int64_t pixel) {
    Tile& tile = m_tiles[pixel];
    if (tile.waveforms.empty() && tile.order == -1) {
        m_server->Order(tile.waveforms, m_file.GetFileName(), m_samplesPerPixel, pixel, TileWidth, true, GetClient(),
                        tile.order);
    }
    return tile;
}

template<class Test>
void WaveformDisplay::DropTiles(Test test) {
    for (auto tile = m_tiles.begin(); tile != m_tiles.end();) {
        if (!test(tile->first)) {
            ++tile;
            continue;
        }
        if (tile->second.order != -1) {
            m_server->Cancel(tile->second.order);
        }
        tile = m_tiles.erase(tile);
    }
}

// The flat line stays where nothing is heard, or nothing is known yet.
void WaveformDisplay::Draw(CDC& dc, const CRect& body) {
    if (std::exchange(m_samplesPerPixel, GetSamplesPerPixel()) != GetSamplesPerPixel()) {
        DropTiles([](std::int64_t) { return true; });
    }
    CRect area;
    dc.GetClipBox(&area);
    if (GetStream()) {
        CSilentWaveform(GetStream()->GetPCMFormat().GetChannelCount()).Draw(dc, body, 0, false);
    }
    for (const Span& span : GetSpans(area.left, area.right)) {
        for (const CWaveform* const waveform : GetTile(span.GetTile()).waveforms) {
            waveform->Draw(dc, {span.left, body.top, span.right, body.bottom}, span.pixel, m_file.IsReversed());
        }
    }
}

bool WaveformDisplay::KeepVisible(const CRect& strip) {
    const std::vector<Span> spans = GetSpans(strip.left, strip.right);
    DropTiles([&](std::int64_t pixel) { return std::ranges::count(spans, pixel, &Span::GetTile) == 0; });
    return !spans.empty() && m_samplesPerPixel == GetSamplesPerPixel();
}

CRect WaveformDisplay::OnReceived(const Delivery& delivery, const CRect& strip) {
    const auto tile = m_tiles.find(delivery.place);
    if (tile == m_tiles.end() || tile->second.order != delivery.order) {
        return {};
    }
    m_tiles.erase(tile); // the next order is answered at once
    CRect changed;
    for (const Span& span : GetSpans(strip.left, strip.right)) {
        if (span.GetTile() == delivery.place) {
            changed |= CRect(span.left, strip.top, span.right, strip.bottom);
        }
    }
    return changed;
}

} // namespace TimelineUI
