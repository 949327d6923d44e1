#include "engine/servers/Waveform.h"

#include "platform/windows/DC.h"

#include <cmath>

namespace OrvanAV {

namespace {

constexpr COLORREF Colour = RGB(100, 118, 215);

// Draws with the pen of all waveforms.
class WaveformPen {
public:
    explicit WaveformPen(CDC& dc) : m_dc(dc), m_old(dc.SelectObject(&m_pen)) {}
    ~WaveformPen() { m_dc.SelectObject(m_old); }

private:
    const CPen m_pen{PS_SOLID, 1, Colour};
    CDC& m_dc;
    CPen* const m_old;
};

// Where the values of a channel are drawn: full scale fills its band.
class Band {
public:
    Band(const CRect& rect, int channel, int channelCount)
        : m_height(rect.Height() / std::max(channelCount, 1)), m_middle(rect.top + channel * m_height + m_height / 2) {}
    int GetY(int value) const { return m_middle - value * m_height / 65'536; }

private:
    const int m_height;
    const int m_middle;
};

} // namespace

void CSilentWaveform::Draw(CDC& dc, const CRect& rect, std::int64_t, bool) const {
    for (int channel = 0; channel < m_channelCount; ++channel) {
        dc.FillSolidRect(rect.left, Band(rect, channel, m_channelCount).GetY(0), rect.Width(), 1, Colour);
    }
}

void CPeakWaveform::Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const {
    const int channelCount = static_cast<int>(m_channels.size());
    for (int c = 0; c < channelCount; ++c) {
        const Band band(rect, c, channelCount);
        const Channel& peaks = m_channels[static_cast<std::size_t>(c)];
        const std::int64_t end = std::min(m_firstPixel + std::ssize(peaks), pixel + rect.Width());
        for (std::int64_t p = std::max(m_firstPixel, pixel); p < end; ++p) {
            const Peak& peak = peaks[static_cast<std::size_t>(p - m_firstPixel)];
            const int column = static_cast<int>(p - pixel), x = reverse ? rect.right - 1 - column : rect.left + column;
            dc.FillSolidRect(x, band.GetY(peak.high), 1, band.GetY(peak.low) + 1 - band.GetY(peak.high), Colour);
        }
    }
}

DWORD CPeakWaveform::GetDataSize() const {
    std::size_t size = 0;
    for (const Channel& channel : m_channels) {
        size += channel.size() * sizeof(Peak);
    }
    return static_cast<DWORD>(size);
}

void CSampleWaveform::Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const {
    const WaveformPen pen(dc);
    const std::int64_t length = m_sound->GetSampleCount();
    const auto first = static_cast<std::int64_t>(std::floor(pixel * m_scale)) - m_firstSample;
    const auto end = static_cast<std::int64_t>(std::ceil((pixel + rect.Width()) * m_scale)) - m_firstSample;
    for (int channel = 0; channel < m_sound->GetChannelCount(); ++channel) {
        const Band band(rect, channel, m_sound->GetChannelCount());
        bool isDrawing = false;
        for (std::int64_t n = std::max<std::int64_t>(first, 0); n <= std::min(end, length - 1); ++n) {
            const int column = static_cast<int>(std::llround((n + m_firstSample) / m_scale) - pixel);
            const CPoint point(reverse ? rect.right - 1 - column : rect.left + column,
                               band.GetY(*m_sound->GetData16i(channel, static_cast<std::uint32_t>(n))));
            if (isDrawing) {
                dc.LineTo(point);
            } else {
                dc.MoveTo(point);
            }
            isDrawing = true;
        }
    }
}

} // namespace OrvanAV
