#pragma once

// What discs and encoders allow, and how templates name the values of options.

#include "engine/foundation/StandardRenders.h"
#include "platform/base/String.h"

#include <vector>

namespace OrvanAV {

enum OrvanMpegType : std::int32_t { Mpeg_1, Mpeg_2, Mpeg_VCD, Mpeg_SVCD, Mpeg_DVD, Mpeg_HDV1, Mpeg_HDV2 };
enum OrvanBitrateType : std::int32_t { Bitrate_Constant, Bitrate_Variable };
enum OrvanMpegAudioType : std::int32_t { MpegAudio_Layer1, MpegAudio_Layer2, MpegAudio_LPCM, MpegAudio_AC3 };
// What lets a film begin to play while it loads from the web: its index comes first, or hints for servers that send it
// piece by piece.
enum OrvanMovStreaming : std::int32_t {
    MovStreaming_FastStart = 1,
    MovStreaming_FastStartCompHeader,
    MovStreaming_Hinted
};
enum OrvanMP4Type : std::int32_t { MP4_Generic, MP4_iPod, MP4_PSP, MP4_3GP, MP4_ISMA };
enum OrvanMP4VideoType : std::int32_t { MP4Video_H264, MP4Video_Mpeg4 };
enum OrvanMP4AudioType : std::int32_t { MP4Audio_AAC, MP4Audio_AMR };
enum OrvanH264Profile : std::int32_t { H264_Baseline, H264_Main, H264_High };
inline constexpr auto VideoStandard_None = static_cast<OrvanAnalogVideoStandardOutput>(-1);
using OrvanH264Level = std::int32_t; // 0: the encoder chooses; 1 to 15: from 1 to 5.1

// The names of an option's values in templates.
struct ValueNames {
    std::int32_t first;
    std::vector<const char16_t*> names;

    CString GetName(std::int32_t value) const;                     // empty: there is no such value
    bool GetValue(const CString& name, std::int32_t& value) const; // false, and nothing changed, for other names
};
extern const ValueNames mpegTypeNames, videoStandardNames, interlacingNames, bitrateTypeNames, mpegAudioTypeNames,
    colourDepthNames, streamingNames, mp4TypeNames, mp4VideoTypeNames, mp4AudioTypeNames, h264ProfileNames,
    h264LevelNames;

// Bits a second.
struct BitrateRange {
    std::int32_t min, max, standard;
};

namespace DX {
constexpr bool IsMpeg2(std::int32_t type) {
    return type != Mpeg_1 && type != Mpeg_VCD;
}
} // namespace DX

namespace DX::Mpg {

BitrateRange GetVideoBitrates(std::int32_t type);
std::vector<std::int32_t> GetVideoBitrateTypes(std::int32_t type);
std::vector<CSize> GetFrameSizes(std::int32_t type, bool pal); // none: any
std::vector<double> GetFrameRates();
std::vector<double> GetPixelAspectRatios(std::int32_t type, bool pal, const CSize& frame);
std::vector<std::int32_t> GetAudioTypes(std::int32_t type, std::int32_t standard, std::int32_t& usual);
std::vector<double> GetAudioBitrates(std::int32_t type, std::int32_t audioType, int channels, double& usual);
std::vector<std::int32_t> GetAudioSampleRates(std::int32_t type, std::int32_t audioType, std::int32_t& usual);

} // namespace DX::Mpg

namespace H264 {

// Levels that do not exist are read as the highest, for the default size as 1.3.
int GetMaxMacroBlocksPerFrame(OrvanH264Level level);
int GetMaxMacroBlocksPerSecond(OrvanH264Level level);
BitrateRange GetVideoBitrates(std::int32_t profile, OrvanH264Level level);
void GetDefaultFrameSizeAndRate(OrvanH264Level level, bool twentyFive, CSize& size, double& rate);

} // namespace H264

} // namespace OrvanAV
