#include "engine/templates/CodecTables.h"

#include "engine/foundation/PictureUtilities.h"
#include "platform/base/Translation.h"

#include <cmath>

namespace OrvanAV {

const ValueNames mpegTypeNames{0, {u"MPEG1", u"MPEG2", u"VCD", u"SVCD", u"DVD", u"HDV1", u"HDV2"}},
    videoStandardNames{-1, {ListText(u"None"), u"PAL", u"SECAM", u"NTSC"}},
    interlacingNames{0, {u"Progressive", u"TopFirst", u"BottomFirst"}},
    bitrateTypeNames{0, {ListText(u"Constant"), ListText(u"Variable")}},
    mpegAudioTypeNames{0, {u"MpegLayer1", u"MpegLayer2", u"LPCM", u"AC3"}},
    colourDepthNames{0,
                     {u"1BitColour", u"2BitColour", u"4BitColour", u"8BitColour", u"16BitColour", u"24BitColour",
                      u"32BitColour", u"1BitMonochrome", u"2BitGreyscale", u"4BitGreyscale", u"8BitGreyscale"}},
    streamingNames{0, {ListText(u"None"), u"FastStart", u"FastStartCompHeader", u"Hinted"}},
    mp4TypeNames{0, {ListText(u"Generic"), u"iPod", u"PSP", u"3GP", u"ISMA"}},
    mp4VideoTypeNames{0, {u"H.264", u"Mpeg4Part2"}}, mp4AudioTypeNames{0, {u"AAC", u"AMR"}},
    h264ProfileNames{0, {ListText(u"Baseline"), ListText(u"Main"), ListText(u"High")}},
    h264LevelNames{0,
                   {ListText(u"Auto"), u"1", u"1.1", u"1.2", u"1.3", u"2", u"2.1", u"2.2", u"3", u"3.1", u"3.2", u"4",
                    u"4.1", u"4.2", u"5", u"5.1"}};

CString ValueNames::GetName(std::int32_t value) const {
    const std::int64_t index = std::int64_t{value} - first;
    return index >= 0 && index < std::ssize(names) ? names[static_cast<std::size_t>(index)] : u"";
}

bool ValueNames::GetValue(const CString& name, std::int32_t& value) const {
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (name.CompareNoCase(names[i]) == 0) {
            value = first + static_cast<std::int32_t>(i);
            return true;
        }
    }
    return false;
}

// --- MPEG ------------------------------------------------------------------------------------------------------------
namespace DX::Mpg {

using namespace PixelAspect;

BitrateRange GetVideoBitrates(std::int32_t type) {
    constexpr BitrateRange Ranges[] = {{192'000, 14'000'000, 1'700'000},  {192'000, 100'000'000, 4'200'000},
                                       {1'140'000, 1'151'000, 1'150'000}, {192'000, 2'600'000, 2'376'000},
                                       {192'000, 8'000'000, 7'000'000},   {192'000, 19'400'000, 19'400'000},
                                       {192'000, 25'000'000, 25'000'000}};
    return Ranges[type >= Mpeg_1 && type <= Mpeg_HDV2 ? type : Mpeg_VCD];
}

std::vector<std::int32_t> GetVideoBitrateTypes(std::int32_t type) {
    return type == Mpeg_VCD ? std::vector<std::int32_t>{Bitrate_Constant}
                            : std::vector<std::int32_t>{Bitrate_Constant, Bitrate_Variable};
}

std::vector<CSize> GetFrameSizes(std::int32_t type, bool isPal) {
    switch (type) {
    case Mpeg_VCD:
        return {{352, isPal ? 288 : 240}};
    case Mpeg_SVCD:
        return {{480, isPal ? 576 : 480}};
    case Mpeg_DVD:
        return {{720, isPal ? 576 : 480}};
    case Mpeg_HDV1:
        return {{1280, 720}};
    case Mpeg_HDV2:
        return {{1440, 1080}};
    default:
        return {};
    }
}

std::vector<double> GetFrameRates() {
    return {23.976, 24, 25, 29.97, 30, 50, 59.94, 60};
}

std::vector<double> GetPixelAspectRatios(std::int32_t type, bool isPal, const CSize& frame) {
    switch (type) {
    case Mpeg_1:
        return {1.0, 1.484781, PalWide,  1.422273, 1.313198, 1.241465, NtscWide, 1.185255, 1.119194,
                Pal, 1.092061, 1.018849, 0.975134, 0.935016, 0.913242, Ntsc,     0.863931, 0.832293};
    case Mpeg_2: {
        std::vector<double> ratios{1.0};
        if ((frame.cx == 720 || frame.cx == 480) && (frame.cy == 576 || frame.cy == 480)) {
            const double wider = 720.0 / frame.cx;
            ratios.push_back(wider * (frame.cy == 576 ? Pal : Ntsc));
            ratios.push_back(wider * (frame.cy == 576 ? PalWide : NtscWide));
        }
        for (const double shape : {4.0 / 3, 16.0 / 9}) {
            const double ratio = frame.cx > 0 ? shape * frame.cy / frame.cx : 1;
            if (std::fabs(ratio - 1) > 0.0001) {
                ratios.push_back(ratio);
            }
        }
        return ratios;
    }
    case Mpeg_VCD:
    case Mpeg_DVD:
        return isPal ? std::vector{Pal, PalWide} : std::vector{Ntsc, NtscWide};
    case Mpeg_SVCD:
        return isPal ? std::vector{1.5 * Pal, 1.5 * PalWide} : std::vector{1.5 * Ntsc, 1.5 * NtscWide};
    case Mpeg_HDV1:
        return {1.0};
    case Mpeg_HDV2:
        return {4.0 / 3};
    default:
        return {};
    }
}

std::vector<std::int32_t> GetAudioTypes(std::int32_t type, std::int32_t standard, std::int32_t& usual) {
    if (type == Mpeg_DVD) {
        usual = MpegAudio_AC3;
        return standard == VideoStandard_NTSC
                   ? std::vector<std::int32_t>{MpegAudio_LPCM, MpegAudio_AC3}
                   : std::vector<std::int32_t>{MpegAudio_Layer2, MpegAudio_LPCM, MpegAudio_AC3};
    }
    usual = MpegAudio_Layer2;
    return {MpegAudio_Layer2};
}

std::vector<double> GetAudioBitrates(std::int32_t type, std::int32_t audioType, int channels, double& usual) {
    if (audioType == MpegAudio_LPCM) {
        usual = 0;
        return {};
    }
    if (audioType == MpegAudio_AC3) {
        switch (channels) {
        case 1:
            usual = 128'000;
            return {64'000, 96'000, 128'000};
        case 2:
            usual = 192'000;
            return {128'000, 192'000, 256'000, 384'000};
        case 5:
            usual = 384'000;
            return {384'000, 448'000};
        default:
            break;
        }
    }
    const bool isHdv = type == Mpeg_HDV1 || type == Mpeg_HDV2;
    usual = isHdv ? 384'000 : 224'000;
    if (isHdv || type == Mpeg_VCD) {
        return {usual};
    }
    if (channels == 1) {
        return {64'000, 80'000, 96'000, 112'000, 128'000, 160'000, 192'000, 224'000, 256'000, 320'000, 384'000};
    }
    return {64'000, 96'000, 112'000, 128'000, 160'000, 192'000, 224'000, 256'000, 320'000, 384'000};
}

std::vector<std::int32_t> GetAudioSampleRates(std::int32_t type, std::int32_t audioType, std::int32_t& usual) {
    usual = type >= Mpeg_DVD && type <= Mpeg_HDV2 ? 48'000 : 44'100;
    if (type == Mpeg_1 || type == Mpeg_2) {
        return audioType == MpegAudio_AC3 ? std::vector{48'000} : std::vector{32'000, 44'100, 48'000};
    }
    return {usual};
}

} // namespace DX::Mpg

// --- H.264 -----------------------------------------------------------------------------------------------------------
namespace H264 {

namespace {

struct Level {
    int blocksPerFrame, blocksPerSecond; // of 16 x 16 pixels
    int maxBitrate;                      // of the first two profiles; the third has a quarter more
    CSize size25;
    double rate25;
    CSize size30;
    double rate30;
};
const Level levels[] = {{99, 1'485, 64'000, {176, 144}, 10, {176, 120}, 10},
                        {396, 3'000, 192'000, {176, 144}, 12.5, {176, 120}, 15},
                        {396, 6'000, 384'000, {352, 288}, 12.5, {352, 240}, 15},
                        {396, 11'880, 768'000, {352, 288}, 25, {352, 240}, 29.97},
                        {396, 11'880, 2'000'000, {352, 288}, 25, {352, 240}, 29.97},
                        {792, 19'800, 4'000'000, {352, 288}, 25, {352, 240}, 29.97},
                        {1'620, 20'250, 4'000'000, {352, 288}, 25, {352, 240}, 29.97},
                        {1'620, 40'500, 10'000'000, {720, 576}, 25, {720, 480}, 29.97},
                        {3'600, 108'000, 14'000'000, {720, 576}, 25, {720, 480}, 29.97},
                        {5'120, 216'000, 20'000'000, {720, 576}, 25, {720, 480}, 29.97},
                        {8'192, 245'760, 20'000'000, {1280, 720}, 50, {1280, 720}, 59.94},
                        {8'192, 245'760, 50'000'000, {1280, 720}, 50, {1280, 720}, 59.94},
                        {8'704, 522'240, 50'000'000, {1920, 1080}, 50, {1920, 1080}, 59.94},
                        {22'080, 589'824, 135'000'000, {1920, 1080}, 50, {1920, 1080}, 59.94},
                        {36'864, 983'040, 240'000'000, {1920, 1080}, 50, {1920, 1080}, 59.94}};

const Level& Get(OrvanH264Level level, OrvanH264Level otherwise) {
    return levels[(level >= 1 && level <= 15 ? level : otherwise) - 1];
}

} // namespace

int GetMaxMacroBlocksPerFrame(OrvanH264Level level) {
    return Get(level, 15).blocksPerFrame;
}

int GetMaxMacroBlocksPerSecond(OrvanH264Level level) {
    return Get(level, 15).blocksPerSecond;
}

BitrateRange GetVideoBitrates(std::int32_t profile, OrvanH264Level level) {
    const int max = Get(level, 15).maxBitrate;
    return {1'024, profile < H264_High ? max : max + max / 4, max};
}

void GetDefaultFrameSizeAndRate(OrvanH264Level level, bool twentyFive, CSize& size, double& rate) {
    const Level& found = Get(level, 4);
    size = twentyFive ? found.size25 : found.size30;
    rate = twentyFive ? found.rate25 : found.rate30;
}

} // namespace H264

} // namespace OrvanAV
