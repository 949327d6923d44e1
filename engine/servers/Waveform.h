#pragma once

// Pictures of the sound of a file. Their pixels are counted from the first sample of the stream: pixel p shows the
// samples from p * scale to (p + 1) * scale. Made in the background, then only drawn.

#include "engine/foundation/AudioBuffer.h"
#include "platform/base/Rect.h"

#include <algorithm>
#include <limits>
#include <vector>

class CDC;

namespace OrvanAV {

class CWaveform : public Kernel::CRefCount {
public:
    // The left edge of the rectangle shows this pixel; reversed, the right edge does, and time runs to the left. The
    // channels stand below each other.
    virtual void Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const = 0;
    virtual DWORD GetDataSize() const = 0; // bytes
};

// A flat line for each channel: nothing is heard, or nothing is known.
class CSilentWaveform : public CWaveform {
public:
    explicit CSilentWaveform(int channelCount) : m_channelCount(channelCount) {}

    void Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const override;
    DWORD GetDataSize() const override { return 0; }

private:
    const int m_channelCount;
};

// The lowest and the highest sample of each pixel.
class CPeakWaveform : public CWaveform {
public:
    struct Peak {
        SHORT low = std::numeric_limits<SHORT>::max();
        SHORT high = std::numeric_limits<SHORT>::min();

        bool IsEmpty() const { return high < low; }
        void Add(const Peak& other) { low = std::min(low, other.low), high = std::max(high, other.high); }
    };
    using Channel = std::vector<Peak>;

    CPeakWaveform(std::int64_t firstPixel, std::vector<Channel> channels)
        : m_firstPixel(firstPixel), m_channels(std::move(channels)) {}

    const std::vector<Channel>& GetChannels() const { return m_channels; }

    void Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const override;
    DWORD GetDataSize() const override;

private:
    const std::int64_t m_firstPixel;
    const std::vector<Channel> m_channels;
};

// The samples themselves, joined by lines, where a pixel is no longer than a sample.
class CSampleWaveform : public CWaveform {
public:
    // The sound is interleaved, with 16 bits, and begins with this sample of the stream. The scale: samples in a pixel.
    CSampleWaveform(double scale, std::int64_t firstSample, const Kernel::CPtr<CAudioBuffer>& sound)
        : m_scale(scale), m_firstSample(firstSample), m_sound(sound) {}

    void Draw(CDC& dc, const CRect& rect, std::int64_t pixel, bool reverse) const override;
    DWORD GetDataSize() const override { return static_cast<DWORD>(m_sound->GetDataSize()); }

private:
    const double m_scale;
    const std::int64_t m_firstSample;
    const Kernel::CPtr<const CAudioBuffer> m_sound;
};

} // namespace OrvanAV
