#include "engine/exporting/ExportUtils.h"

#include "engine/description/Record.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "engine/video/RenderServices.h"
#include "engine/video/VideoHash.h"
#include "platform/media/PacketCopier.h"

#include <cmath>

namespace OrvanAV {

namespace {

constexpr int longestProbe = 30'000; // of a media file

bool IsSameFormat(const CVideoStreamInfo& a, const CVideoStreamInfo& b) {
    const auto aspectOf = [](const CVideoStreamInfo& info) {
        return LookupPAR(info.GetDIBFormat().GetPixelAspectRatio());
    };
    return a.GetDIBFormat().GetFrameSize() == b.GetDIBFormat().GetFrameSize() &&
           std::fabs(a.GetFrameRate() - b.GetFrameRate()) < 0.005 && std::fabs(aspectOf(a) - aspectOf(b)) < 0.001 &&
           a.GetInterlacingType() == b.GetInterlacingType() && a.GetRotation() == b.GetRotation();
}

} // namespace

std::optional<CopiedVideo> FindCopiedVideo(RenderServices& engine, const Rec::CRecList& film, const CTRange& range,
                                           const CExportOptions& options) {
    const std::int32_t type = options.GetOr(GUID_OptionMpgType, 0);
    if (options.GetFileType() != CExportOptions::Mpeg || type < Mpeg_VCD || type > Mpeg_DVD ||
        !options.GetOr(GUID_OptionVideoExport, false) || !options.GetOr(GUID_OptionAudioExport, false)) {
        return std::nullopt;
    }
    CVideoStreamInfo wanted;
    CAudioStreamInfo sound;
    GetDefaultStreamFormats(options, wanted, sound);
    CVideoHashComposite shown(wanted);
    film.Replay(&shown);
    SingleSourceInfo source;
    if (!shown.GetSingleSource(range, source) || source.path.IsEmpty() || !source.clipRange.Contains(range)) {
        return std::nullopt;
    }
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    const CVideoStreamInfoArray* const found =
        engine.GetFileFormats(streams, source.path, longestProbe) ? streams->GetVideoStream(source.stream) : nullptr;
    const CVideoStreamInfo* const own = found ? found->GetVideoFormat(0) : nullptr;
    const auto* const described = dynamic_cast<const CVideoStreamInfo*>(source.streamInfo.get());
    if (!own || !described || !IsSameFormat(*own, *described) || !IsSameFormat(*own, wanted)) {
        return std::nullopt;
    }
    const double rate = own->GetFrameRate();
    const CTDur half(Seconds(0.5 / rate));
    const auto frameAt = [&](CTPos position) { return FrameAt(CTPos(position - source.mediaOffset) + half, rate); };
    const CopiedVideo copied{source.path, source.stream, frameAt(range.GetLeft()), frameAt(range.GetRight())};
    const std::atomic<bool> goOn = false;
    const auto copier = PacketCopier::Open(copied.path, copied.stream, copied.first, copied.end, goOn);
    const double most =
        std::max(options.GetOr(GUID_OptionVideoBitrate, 0.0), options.GetOr(GUID_OptionMaxBitrate, 0.0));
    const bool isIt = copier && copier->GetCodecName() == (type == Mpeg_VCD ? "mpeg1video" : "mpeg2video") &&
                      copier->GetBitRate() <= most;
    return isIt ? std::optional(copied) : std::nullopt;
}

} // namespace OrvanAV
