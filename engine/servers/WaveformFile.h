#pragma once

// A peak file (.mwf): the lowest and highest samples of each 256 and of each 65,536 samples of a stream, so that the
// sound of a long file can be drawn from far away without decoding it.

#include "engine/servers/Waveform.h"
#include "platform/base/File.h"

#include <array>

namespace OrvanAV {

// Collects the peaks of a stream's sound, which comes in order.
class CWaveformFileBuilder {
public:
    explicit CWaveformFileBuilder(int channelCount) : m_channels(static_cast<std::size_t>(channelCount)) {}

    void Add(const CAudioBuffer& sound);  // interleaved, 16 bits
    bool Save(const CString& path) const; // whole or not at all

private:
    void Write(CFile& file) const;

    std::vector<CPeakWaveform::Channel> m_channels; // a peak for each 256 samples
    std::int64_t m_sampleCount = 0;
};

class CWaveformFile {
public:
    static constexpr int FinestScale = 256; // samples in a pixel; closer ones need the sound itself

    bool Open(const CString& path); // false: there is none, or it is damaged
    int GetChannelCount() const { return m_channelCount; }
    // Null when the file ends before the first pixel, or cannot be read.
    Kernel::CPtr<CPeakWaveform> ReadTile(double scale, std::int64_t firstPixel, int pixelCount);

private:
    bool ReadPeaks(CPeakWaveform::Channel& peaks, int level, int channel, std::int64_t first, std::int64_t end);

    CFile m_file;
    int m_channelCount = 0;
    std::int64_t m_sampleCount = 0;
};

} // namespace OrvanAV
