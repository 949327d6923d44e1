#include "engine/servers/WaveformFile.h"

#include "platform/common/ReadWhole.h"

#include <cmath>

namespace OrvanAV {

// The body is made of blocks: 1,024 peaks of one level, for each channel the low values and then the high ones. Blocks
// stand in the order in which they were full; the last ones of both levels, filled up with zeros, end the file.
constexpr std::int64_t BlockPeaks = 1024;
constexpr std::array<std::int64_t, 2> PeakSamples{256, 65'536}; // of each level
constexpr std::int64_t FinePerCoarse = PeakSamples[1] / PeakSamples[0];
constexpr char Identifier[] = "Orvan Waveforms ";

namespace {

#pragma pack(push, 1)
struct Header {
    std::uint32_t size = 77;
    char name[16];
    BYTE version = 1;
    std::uint32_t channelCount = 0;
    std::uint32_t bits = 16;
    std::uint64_t sampleCount = 0;
    std::uint32_t isComplete = 1;
    std::uint32_t levels[9] = {256, 65'536};
};
#pragma pack(pop)
static_assert(sizeof(Header) == 77);

using Values = std::array<SHORT, 2 * BlockPeaks>; // of one channel in one block

std::int64_t GetFullBlocks(std::int64_t sampleCount, int level) {
    return sampleCount / (BlockPeaks * PeakSamples[static_cast<std::size_t>(level)]);
}

// How many blocks stand before this one.
std::int64_t GetPlace(std::int64_t sampleCount, int level, std::int64_t block) {
    const std::int64_t full = GetFullBlocks(sampleCount, level);
    if (block == full) {
        return GetFullBlocks(sampleCount, 0) + GetFullBlocks(sampleCount, 1) + level;
    }
    return level == 0 ? block + block / FinePerCoarse : block + (block + 1) * FinePerCoarse;
}

} // namespace

void CWaveformFileBuilder::Add(const CAudioBuffer& sound) {
    const auto end = m_sampleCount + sound.GetSampleCount();
    const std::size_t stride = m_channels.size();
    for (std::size_t channel = 0; channel < stride; ++channel) {
        CPeakWaveform::Channel& peaks = m_channels[channel];
        peaks.resize(static_cast<std::size_t>((end + PeakSamples[0] - 1) / PeakSamples[0]));
        const SHORT* value = sound.GetData16i(static_cast<int>(channel), 0);
        for (std::int64_t sample = m_sampleCount; sample < end; ++sample, value += stride) {
            peaks[static_cast<std::size_t>(sample / PeakSamples[0])].Add({*value, *value});
        }
    }
    m_sampleCount = end;
}

bool CWaveformFileBuilder::Save(const CString& path) const {
    try {
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        Write(file);
        file.Close();
        return true;
    } catch (CFileException* const error) {
        error->Delete();
        return false;
    }
}

void CWaveformFileBuilder::Write(CFile& file) const {
    Header header;
    std::copy_n(Identifier, sizeof(header.name), header.name);
    header.channelCount = static_cast<std::uint32_t>(m_channels.size());
    header.sampleCount = static_cast<std::uint64_t>(m_sampleCount);
    file.Write(&header, sizeof(header));

    const auto writeBlock = [&](int level, std::int64_t block) {
        const std::int64_t finePeaks = level == 0 ? 1 : FinePerCoarse;
        for (const CPeakWaveform::Channel& channel : m_channels) {
            Values values{};
            for (std::int64_t i = 0; i < BlockPeaks; ++i) {
                const std::int64_t first = (block * BlockPeaks + i) * finePeaks;
                CPeakWaveform::Peak peak;
                for (std::int64_t k = first; k < std::min(first + finePeaks, std::ssize(channel)); ++k) {
                    peak.Add(channel[static_cast<std::size_t>(k)]);
                }
                if (!peak.IsEmpty()) {
                    values[static_cast<std::size_t>(i)] = peak.low;
                    values[static_cast<std::size_t>(BlockPeaks + i)] = peak.high;
                }
            }
            file.Write(values.data(), sizeof(values));
        }
    };
    const std::int64_t fineBlocks = GetFullBlocks(m_sampleCount, 0);
    for (std::int64_t block = 0; block < fineBlocks; ++block) {
        writeBlock(0, block);
        if ((block + 1) % FinePerCoarse == 0) {
            writeBlock(1, block / FinePerCoarse);
        }
    }
    writeBlock(0, fineBlocks);
    writeBlock(1, GetFullBlocks(m_sampleCount, 1));
}

bool CWaveformFile::Open(const CString& path) {
    Header header;
    if (!m_file.Open(path, CFile::modeRead) || !ReadWhole(m_file, &header, sizeof(header))) {
        return false;
    }
    m_channelCount = static_cast<int>(header.channelCount);
    m_sampleCount = static_cast<std::int64_t>(header.sampleCount);
    constexpr std::uint32_t MostChannels = 64;
    constexpr std::int64_t MostSamples = std::int64_t{1} << 48;
    return header.size == sizeof(header) && std::equal(Identifier, Identifier + 16, header.name) &&
           header.version < 2 && header.isComplete && header.bits == 16 && header.channelCount <= MostChannels &&
           header.levels[0] == PeakSamples[0] && header.levels[1] == PeakSamples[1] && m_sampleCount >= 0 &&
           m_sampleCount <= MostSamples;
}

bool CWaveformFile::ReadPeaks(CPeakWaveform::Channel& peaks, int level, int channel, std::int64_t first,
                              std::int64_t end) {
    Values values;
    for (std::int64_t block = first / BlockPeaks; block * BlockPeaks < end; ++block) {
        const std::int64_t place = GetPlace(m_sampleCount, level, block) * m_channelCount + channel;
        m_file.Seek(sizeof(Header) + place * std::int64_t{sizeof(values)}, CFile::begin);
        if (!ReadWhole(m_file, values.data(), sizeof(values))) {
            return false;
        }
        for (std::int64_t peak = std::max(first, block * BlockPeaks); peak < std::min(end, (block + 1) * BlockPeaks);
             ++peak) {
            const auto i = static_cast<std::size_t>(peak % BlockPeaks);
            peaks.push_back({values[i], values[BlockPeaks + i]});
        }
    }
    return true;
}

Kernel::CPtr<CPeakWaveform> CWaveformFile::ReadTile(double scale, std::int64_t firstPixel, int pixelCount) {
    const int level = scale > PeakSamples[1] ? 1 : 0;
    const auto samples = static_cast<double>(PeakSamples[static_cast<std::size_t>(level)]);
    const std::int64_t peakCount = static_cast<std::int64_t>(std::ceil(m_sampleCount / samples));
    // The peaks that a pixel touches; none outside of the sound.
    const auto limit = [&](double peak) {
        return static_cast<std::int64_t>(std::clamp(peak, 0.0, static_cast<double>(peakCount)));
    };
    const auto getFirst = [&](std::int64_t pixel) { return limit(std::floor(pixel * scale / samples)); };
    const auto getEnd = [&](std::int64_t pixel) { return limit(std::ceil((pixel + 1) * scale / samples)); };
    const std::int64_t first = getFirst(firstPixel), end = getEnd(firstPixel + pixelCount - 1);
    if (first >= end) {
        return nullptr;
    }
    std::vector<CPeakWaveform::Channel> channels(static_cast<std::size_t>(m_channelCount));
    for (int c = 0; c < m_channelCount; ++c) {
        CPeakWaveform::Channel read;
        if (!ReadPeaks(read, level, c, first, end)) {
            return nullptr;
        }
        for (std::int64_t pixel = firstPixel; pixel < firstPixel + pixelCount; ++pixel) {
            CPeakWaveform::Peak peak;
            for (std::int64_t i = getFirst(pixel); i < getEnd(pixel); ++i) {
                peak.Add(read[static_cast<std::size_t>(i - first)]);
            }
            channels[static_cast<std::size_t>(c)].push_back(peak.IsEmpty() ? CPeakWaveform::Peak{0, 0} : peak);
        }
    }
    return new CPeakWaveform(firstPixel, std::move(channels));
}

} // namespace OrvanAV
