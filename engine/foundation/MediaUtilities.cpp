#include "engine/foundation/MediaUtilities.h"

#include "platform/common/ReadWhole.h"

#include <algorithm>
#include <fstream>
#include <string>
#include <string_view>
#include <unistd.h>

namespace OrvanAV {

void GetVideoCacheLimits(int& minimum, int& maximum, int& standard) {
    const auto megabytes = static_cast<int>((sysconf(_SC_PHYS_PAGES) / 1024) * sysconf(_SC_PAGE_SIZE) / 1024);
    minimum = 50;
    maximum = std::min(megabytes / 4, 200);
    standard = std::clamp(megabytes / 8, 50, 200);
}

void GetVideoCacheSizes(int cacheSize, int& large, int& small) {
    const int half = (cacheSize - 50) / 2;
    large = half + 40;
    small = half + 10;
}

std::size_t GetMemoryLimit(std::size_t held) {
    std::ifstream file("/proc/meminfo");
    std::size_t kilobytes = 0;
    for (std::string name; kilobytes == 0 && file >> name;) {
        if (name == "MemAvailable:") {
            file >> kilobytes;
        }
    }
    return (held + kilobytes * 1024) / 3;
}

CString PackAudioFormatString(int bitRate, int sampleRate, int bitsPerSample, int channelCount) {
    CString text;
    text.Format(u"%d,%d,%d,%d", bitRate, sampleRate, bitsPerSample, channelCount);
    return text;
}

void UnpackAudioFormatString(const CString& text, int& bitRate, int& sampleRate, int& bitsPerSample,
                             int& channelCount) {
    bitRate = sampleRate = bitsPerSample = channelCount = 0;
    int start = 0;
    for (int* const value : {&bitRate, &sampleRate, &bitsPerSample}) {
        const int comma = text.Find(u',', start);
        if (comma < 0 || comma == 0) {
            return;
        }
        *value = _wtoi(text.Mid(start, comma - start));
        start = comma + 1;
    }
    channelCount = _wtoi(text.Mid(start));
}

bool IsFileDVType1(const CString& path) {
    CFile file;
    char head[116]; // the headers that are looked at
    if (!file.Open(path, CFile::modeRead) || !ReadWhole(file, head, sizeof head)) {
        return false;
    }
    const std::string_view start(head, sizeof head);
    // The main header and that of the first stream stand at fixed places.
    const auto has = [start](std::size_t place, std::string_view text) {
        return start.substr(place, text.size()) == text;
    };
    constexpr std::size_t StreamCount = 56, FirstStream = 100;
    return has(0, "RIFF") && has(8, "AVI ") && has(24, "avih") && has(StreamCount, std::string_view("\1\0\0\0", 4)) &&
           has(FirstStream, "strh") && has(FirstStream + 8, "iavsdvsd");
}

} // namespace OrvanAV
