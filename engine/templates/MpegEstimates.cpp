#include "engine/templates/MpegEstimates.h"

#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

namespace {

constexpr double VideoOverhead = 1.05; // of the packets that it is cut into

} // namespace

void GetDVDBitRateLimits(double& min, double& max) {
    const BitrateRange allowed = DX::Mpg::GetVideoBitrates(Mpeg_DVD);
    min = std::max(allowed.min, 1'000'000);
    max = std::min(allowed.max, 7'000'000);
}

double GetEffectiveMpegAudioBitRate(const CGraphOptions& options, bool ignoreExportFlag) {
    if (!ignoreExportFlag && !options.GetOr(GUID_OptionAudioExport, false)) {
        return 0;
    }
    if (options.GetOr<std::int32_t>(GUID_OptionMpgAudioType, MpegAudio_Layer2) != MpegAudio_LPCM) {
        return options.GetOr(GUID_OptionAudioBitrate, 0.0);
    }
    return static_cast<double>(options.GetOr(GUID_OptionChannels, 0)) * options.GetOr(GUID_OptionBitdepth, 0) *
           options.GetOr(GUID_OptionSamplingRate, 0);
}

ULONGLONG EstimateMpegExportSize(double videoBitRate, double audioBitRate, double seconds) {
    return static_cast<ULONGLONG>(std::clamp((videoBitRate * VideoOverhead + audioBitRate) * seconds / 8, 0.0, 1e18));
}

ULONGLONG EstimateMpegExportSize(const CGraphOptions& options, CTDur duration, bool withAudio, bool withVideo,
                                 double videoBitRate, bool ignoreExportFlags) {
    withVideo = withVideo && (ignoreExportFlags || options.GetOr(GUID_OptionVideoExport, false));
    if (videoBitRate < 0 && FAILED(options.Get(GUID_OptionVideoBitrate, videoBitRate))) {
        return 0;
    }
    return EstimateMpegExportSize(withVideo ? videoBitRate : 0,
                                  withAudio ? GetEffectiveMpegAudioBitRate(options, ignoreExportFlags) : 0,
                                  duration.GetSeconds());
}

double EstimateMpegExportVideoBitRate(ULONGLONG size, const CGraphOptions& options, CTDur duration, bool withAudio) {
    const double seconds = duration.GetSeconds();
    if (seconds == 0 || !options.GetOr(GUID_OptionVideoExport, false)) {
        return 0;
    }
    if (options.GetOr(GUID_OptionMpgType, 0) == Mpeg_VCD) {
        return DX::Mpg::GetVideoBitrates(Mpeg_VCD).standard;
    }
    // Negative when the sound alone is too large: the least rate comes nearest then.
    const double room = static_cast<double>(size) -
                        static_cast<double>(EstimateMpegExportSize(options, duration, withAudio, false, 0, false));
    double min = 0, max = 0;
    GetDVDBitRateLimits(min, max);
    return std::floor(std::clamp(room * 8 / seconds / VideoOverhead, min, max) / 1'000) * 1'000;
}

} // namespace OrvanAV
