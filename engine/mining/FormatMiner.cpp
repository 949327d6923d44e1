#include "engine/mining/FormatMiner.h"

#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/StandardRenders.h"
#include "engine/mining/FormatCache.h"
#include "engine/mining/MpegMiningOptions.h"
#include "platform/base/File.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/MediaFile.h"
#include "platform/media/MediaResult.h"

#include <algorithm>

namespace OrvanAV {
namespace {

constexpr unsigned int MinersForAll = 4;

bool IsOneOf(std::string_view name, std::initializer_list<std::string_view> names) {
    return std::ranges::find(names, name) != names.end();
}

// Films store these, and offer conversions by them.
MinerType MinerTypeOf(const CString& fileName, const MediaFileFacts& file, const MediaStreamFacts& stream,
                      const CMineOptions& options) {
    const std::string_view container = file.container;
    const bool isAvi = container == "avi";
    if (stream.isVideo && stream.frameRate == 0) {
        return stream.codec == "mjpeg" ? MinerType_Jpeg : MinerType_Still;
    }
    if (isAvi && IsFileDVType1(fileName)) {
        return stream.isVideo ? MinerType_DVVideo : MinerType_DVAudio;
    }
    if (isAvi && stream.codec.starts_with("pcm_")) {
        return MinerType_AviAudio;
    }
    if (MpegMiningOptions::IsMpeg(fileName, true)) {
        const MinerType type = MpegMiningOptions::IsMpeg(fileName, false) ? options.mpegMiner : options.avchdMiner;
        return type == MinerType_MpegVideo && !stream.isVideo ? MinerType_MpegAudio : type;
    }
    if (container == "asf") {
        return stream.isVideo ? MinerType_WindowsMediaVideo : MinerType_WindowsMediaAudio;
    }
    if (container == "mp3") {
        return MinerType_WindowsMediaAudio;
    }
    const CString extension = fileName.Right(4);
    if (extension.CompareNoCase(u".stv") == 0) { // PNG pictures, with their transparency, in a NUT container
        return MinerType_ImageList;
    }
    return extension.CompareNoCase(u".mov") == 0 ? MinerType_QuickTime : MinerType_General;
}

// What discs can take over without encoding it again.
std::int32_t FeatureOf(std::string_view codec) {
    return codec == "mpeg1video"                                            ? 2
           : codec == "mpeg2video"                                          ? 4
           : IsOneOf(codec, {"mp1", "mp2", "mp3", "pcm_dvd", "pcm_bluray"}) ? 2
           : codec == "ac3"                                                 ? 10
                                                                            : 0;
}

// Of films that do not say it, those of television have a usual one. Capture cards write AVI. Telephones make 720 x 480
// of square pixels, but never 576 lines.
double FindPixelAspect(const MediaFileFacts& file, const MediaStreamFacts& film) {
    const bool isOfTelevision = file.container == "avi" || film.size.cy == 576;
    return film.pixelAspect > 0 ? film.pixelAspect : isOfTelevision ? GetStandardPixelAspectRatio(film.size) : 1;
}

void Describe(CVideoStreamInfo& info, const MediaFileFacts& file, const MediaStreamFacts& facts) {
    CDIBFormat format(facts.size);
    format.SetPixelFormat(facts.hasAlpha ? PixelFormat::Bgra32 : PixelFormat::Bgr32);
    const auto shownWidth = static_cast<int>(std::lround(FindPixelAspect(file, facts) * facts.size.cx));
    format.SetPixelAspectRatio(GetPixelAspectRatio(shownWidth, facts.size.cy, facts.size.cx, facts.size.cy));
    info.SetDIBFormat(format);
    info.SetFrameRate(facts.frameRate);
    info.SetInterlacingType(static_cast<InterlaceType>(facts.interlacing));
    info.SetRotation(-facts.quarterTurns); // counted anticlockwise
    if (info.IsVariableRate()) {
        info.SetDuration(CTDur(Seconds(facts.duration)));
    }
}

template<class Stream, class Info>
void AddStream(CMediaFileStreamsInfo& streams, int number, const Info& info) {
    Stream stream;
    stream.AddFormat(info);
    streams.SetStream(number, stream);
}

Kernel::CPtr<CMediaFileStreamsInfo> Describe(const CMineRequestTarget& target, const MediaFileFacts& file,
                                             const CMineOptions& options) {
    const Kernel::CPtr<CMediaFileStreamsInfo> streams = new CMediaFileStreamsInfo;
    streams->SetFilePath(target.GetFileName());
    streams->SetFileVersion(target.GetFileVersion());
    streams->SetUnhandledStreams(file.hasUnreadableStreams);
    streams->SetReadErrors(file.hasReadErrors);
    streams->SetFileStreamCount(static_cast<int>(file.streams.size()));
    for (int number = 0; number < std::ssize(file.streams); ++number) {
        const MediaStreamFacts& facts = file.streams[static_cast<std::size_t>(number)];
        const auto describeAny = [&](CMediaStreamInfo& info) {
            info.SetSampleCount(facts.count);
            info.SetMinerType(MinerTypeOf(target.GetFileName(), file, facts, options));
            info.SetFileVersion(target.GetFileVersion());
            info.SetStartTime(CTPos(Seconds(facts.start)));
            info.SetFeature(FeatureOf(facts.codec));
        };
        if (facts.isVideo && facts.size.cx <= 0) { // all its pictures need others from before the file's start
            streams->SetStream(number, CVideoStreamInfoArray());
        } else if (facts.isVideo) {
            CVideoStreamInfo info;
            describeAny(info);
            Describe(info, file, facts);
            AddStream<CVideoStreamInfoArray>(*streams, number, info);
        } else {
            CAudioStreamInfo info(CPCMFormat(facts.sampleRate, facts.bitsPerSample, facts.channelCount));
            describeAny(info);
            AddStream<CAudioStreamInfoArray>(*streams, number, info);
        }
    }
    return streams;
}

// Then another thread would only hang as well.
bool IsSilent(const CBaseRequest& request) {
    return KnownFiles::Recall(request.GetTarget().GetFileName()).state == KnownFiles::Silent;
}

} // namespace

bool FormatMiner::CanMine(const CBaseRequest& request) const {
    const CMineRequestTarget& target = request.GetTarget();
    return target.GetType() == CMineRequestTarget::Formats &&
           target.GetHash() % MinersForAll == GetBaseTarget().GetHash() % MinersForAll &&
           (!IsHeldUp() || IsSilent(request));
}

std::vector<MineRequestPtr> FormatMiner::HandOver() {
    std::vector<MineRequestPtr> waiting = IsHeldUp() ? TakeWaiting() : std::vector<MineRequestPtr>();
    std::erase_if(waiting, [this](const MineRequestPtr& request) { return IsSilent(*request) && AddRequest(request); });
    return waiting;
}

void FormatMiner::Mine(const MineRequestPtr& request) {
    auto target = static_cast<const CFormatRequestTarget&>(request->GetTarget());
    HRESULT result = S_OK;
    MineData streams;
    if (!target.IsTimeKnown()) { // its drive was busy or silent; this thread can wait for it
        CFileStatus status;
        CFile::GetStatus(target.GetFileName(), status);
        target = {target.GetFileName(), FileVersion(status)};
        if (FormatCache::Get().Find(target, result, streams)) {
            return Deliver(request, result, streams);
        }
    }
    MediaFileFacts file;
    CString reason;
    const bool isRead = ReadMediaFile(target.GetFileName(), GetAbortFlag(), file, reason);
    if (isRead) {
        streams = Describe(target, file, GetProvider().GetOptions()).Get();
    }
    result = isRead ? S_OK : IsOfDrive(reason) ? MineResult_Unreadable : E_FAIL;
    if (!GetAbortFlag()) {
        FormatCache::Get().Insert(target, result, streams, file.hasReadErrors || result == MineResult_Unreadable);
    }
    Deliver(request, result, streams);
}

} // namespace OrvanAV
