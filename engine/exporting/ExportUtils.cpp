#include "engine/exporting/ExportUtils.h"

#include "engine/audio/AudioHash.h"
#include "engine/description/Record.h"
#include "engine/foundation/DVPacks.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/RenderServices.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"
#include "engine/video/VideoHash.h"
#include "platform/media/Components.h"
#include "platform/media/PacketCopier.h"

#include <cmath>

namespace OrvanAV {

namespace {

constexpr int LongestProbe = 30'000; // of a media file

// A stream of a file that is all there is in a range.
struct Recording {
    SingleSourceInfo source;
    Kernel::CPtr<CMediaFileStreamsInfo> file;
    const CMediaStreamInfo* own = nullptr; // the file's description of it, which the clip's may differ from
};

// Where the clip does not fill the range, the file itself has nothing: its sound may be shorter than its pictures.
bool Fills(const Recording& recording, const CTRange& range) {
    // Clips end with a whole picture, and most files have a little more sound.
    const bool isSound = dynamic_cast<const CAudioStreamInfo*>(recording.own) != nullptr;
    const CTDur rounding(Seconds(0.001)), cutOff(Seconds(isSound ? 0.05 : 0.001));
    const CTRange clip = recording.source.clipRange & range;
    const CTPos begin = recording.source.mediaOffset, end = begin + recording.own->GetDuration();
    CTRange file(begin, end);
    for (int i = 0; i <= recording.file->GetMaxHeldStream(); ++i) {
        if (const CMediaStreamInfoArray* const stream = recording.file->GetStream(i); stream && stream->GetFormat(0)) {
            const CMediaStreamInfo& other = *stream->GetFormat(0);
            const CTPos start = begin + (other.GetStartTime() - recording.own->GetStartTime());
            file = {std::min(file.GetLeft(), start), std::max(file.GetRight(), start + other.GetDuration())};
        }
    }
    // A clip may be longer than what it uses of its media. There it is silent, but its picture stands still.
    const CTRange used = clip & recording.source.mediaRange;
    const bool standsStill =
        !isSound && (clip.GetLeft() < used.GetLeft() - rounding || clip.GetRight() > used.GetRight() + rounding);
    // For a moment a player does without pictures. Where a recording has lost more of them, the film is black.
    const CTDur gap = std::max(used.GetLeft() - range.GetLeft(), range.GetRight() - used.GetRight());
    const bool lacksPictures = !isSound && gap > CTDur(Seconds(1));
    const bool begins = used.GetLeft() <= range.GetLeft() + rounding ||
                        (used.GetLeft() <= begin + rounding && file.GetLeft() <= range.GetLeft() + rounding);
    const bool ends = used.GetRight() >= range.GetRight() - rounding ||
                      (used.GetRight() >= end - cutOff && file.GetRight() >= range.GetRight() - rounding);
    return !standsStill && !lacksPictures && begins && ends;
}

template<class Hash, class Format>
bool FindRecording(RenderServices& engine, const Rec::CRecList& film, const Format& wanted, const CTRange& range,
                   Recording& recording) {
    Hash contents(wanted);
    film.Replay(&contents);
    SingleSourceInfo& source = recording.source;
    if (!contents.GetSingleSource(range, source) || source.path.IsEmpty() || !source.streamInfo ||
        !engine.GetFileFormats(recording.file, source.path, LongestProbe)) {
        return false;
    }
    const CMediaStreamInfoArray* const stream = recording.file->GetStream(source.stream);
    recording.own = stream ? stream->GetFormat(0) : nullptr;
    return recording.own && Fills(recording, range);
}

// Null when the recording must be made anew.
std::unique_ptr<PacketCopier> OpenCopier(const Recording& recording, const CTRange& range, double rate,
                                         const char* codec, const std::atomic<bool>& stop,
                                         std::optional<CopiedStream>& copied) {
    const auto countTo = [&](CTPos position) {
        return std::llround((position - recording.source.mediaOffset).GetSeconds() * rate);
    };
    copied = {recording.source.path, recording.source.stream, countTo(range.GetLeft()), countTo(range.GetRight())};
    return PacketCopier::Open(copied->path, copied->number, copied->first, copied->end, stop, codec);
}

// --- Pictures --------------------------------------------------------------------------------------------------------
// Discs have fields in any order, and pictures without them: each says what it is.
bool IsSameFormat(const CVideoStreamInfo& a, const CVideoStreamInfo& b) {
    const auto aspectOf = [](const CVideoStreamInfo& info) {
        return LookupPAR(info.GetDIBFormat().GetPixelAspectRatio());
    };
    return a.GetDIBFormat().GetFrameSize() == b.GetDIBFormat().GetFrameSize() &&
           std::fabs(a.GetFrameRate() - b.GetFrameRate()) < 0.005 && std::fabs(aspectOf(a) - aspectOf(b)) < 0.001 &&
           (a.GetInterlacingType() == Interlace_None || b.GetInterlacingType() != Interlace_None) &&
           a.GetRotation() == b.GetRotation();
}

std::optional<CopiedStream> FindCopiedVideo(RenderServices& engine, const Rec::CRecList& film, const CTRange& range,
                                            const CVideoStreamInfo& wanted, const char* codec,
                                            const std::atomic<bool>& stop, double& bitRate) {
    Recording recording;
    if (!FindRecording<CVideoHashComposite>(engine, film, wanted, range, recording)) {
        return std::nullopt;
    }
    const auto* const own = dynamic_cast<const CVideoStreamInfo*>(recording.own);
    const auto* const described = dynamic_cast<const CVideoStreamInfo*>(recording.source.streamInfo.get());
    if (!own || !described) {
        return std::nullopt;
    }
    // Discs also show films of 24 pictures a second, whose pictures say how.
    const bool isCinema = std::fabs(own->GetFrameRate() * 5 / 4 - wanted.GetFrameRate()) < 0.005;
    CVideoStreamInfo onScreen(*own);
    if (isCinema) {
        onScreen.SetFrameRate(wanted.GetFrameRate());
    }
    if (!IsSameFormat(*own, *described) || !IsSameFormat(onScreen, wanted) ||
        own->GetInterlacingType() != described->GetInterlacingType()) {
        return std::nullopt;
    }
    std::optional<CopiedStream> copied;
    const auto copier = OpenCopier(recording, range, own->GetFrameRate(), codec, stop, copied);
    const bool isForDisc = codec != std::string_view("dvvideo");
    if (!copier || (isCinema && !copier->HasPulldown()) || (isForDisc && !copier->SuitsDiscs())) {
        return std::nullopt;
    }
    bitRate = copier->GetBitRate();
    return copied;
}

// --- Sound -----------------------------------------------------------------------------------------------------------
std::optional<CopiedStream> FindCopiedAudio(RenderServices& engine, const Rec::CRecList& film, const CTRange& range,
                                            const CAudioStreamInfo& wanted, std::int32_t type,
                                            const std::atomic<bool>& stop, double& bitRate) {
    if (type < MpegAudio_Layer1 || type > MpegAudio_AC3 || type == MpegAudio_LPCM) { // which is lossless anyway
        return std::nullopt;
    }
    constexpr const char* Codecs[] = {"mp1", "mp2", "", "ac3"};
    const int rate = wanted.GetPCMFormat().GetSampleRate();
    const auto rateOf = [](const CMediaStreamInfo* info) {
        const auto* const sound = dynamic_cast<const CAudioStreamInfo*>(info);
        return sound ? sound->GetPCMFormat().GetSampleRate() : 0;
    };
    Recording recording;
    if (!FindRecording<CAudioHashComposite>(engine, film, wanted, range, recording) || rateOf(recording.own) != rate ||
        rateOf(recording.source.streamInfo.get()) != rate) {
        return std::nullopt;
    }
    std::optional<CopiedStream> copied;
    const auto copier = OpenCopier(recording, range, rate, Codecs[type], stop, copied);
    if (!copier || copier->GetChannelCount() != wanted.GetPCMFormat().GetChannelCount()) {
        return std::nullopt;
    }
    bitRate = copier->GetBitRate();
    return copied;
}

struct BitRates {
    double video, audio;
};

// The sound is given up first: encoding it anew costs less.
void KeepWhatFits(CopiedStreams& copied, const BitRates& own, const CExportOptions& options, CTDur duration,
                  ULONGLONG room) {
    constexpr double MostThatPlayersRead = 10.08e6;
    const BitRates wanted{options.GetOr(GUID_OptionVideoBitrate, 0.0), GetEffectiveMpegAudioBitRate(options, false)};
    const auto fits = [&] {
        const double video = copied.video ? own.video : wanted.video, audio = copied.audio ? own.audio : wanted.audio;
        return video + audio <= MostThatPlayersRead &&
               EstimateMpegExportSize(video, audio, duration.GetSeconds()) <= room;
    };
    if (!fits()) {
        copied.audio.reset();
    }
    if (!fits()) {
        copied.video.reset();
    }
}

// Where the sound lies in the frames, as on a tape, these are put together anew.
bool IsPlainDV(const CExportOptions& options) {
    return options.GetFileType() == CExportOptions::Avi && options.GetOr(GUID_OptionVideoExport, false) &&
           options.GetOr(GUID_OptionVideoCompressor, CString()) == DvCompressor &&
           !options.GetOr(GUID_OptionType1DV, false);
}

} // namespace

CopiedStreams FindCopiedStreams(RenderServices& engine, const Rec::CRecList& pictures, const Rec::CRecList& sound,
                                const CTRange& range, const CExportOptions& options, const std::atomic<bool>& stop,
                                ULONGLONG room) {
    CVideoStreamInfo video;
    CAudioStreamInfo audio;
    GetDefaultStreamFormats(options, video, audio);
    CopiedStreams copied;
    double videoRate = 0, audioRate = 0;
    if (IsPlainDV(options)) {
        copied.video = FindCopiedVideo(engine, pictures, range, video, "dvvideo", stop, videoRate);
        const std::size_t frame = GetDVFrameSize(video.GetDIBFormat().GetHeight() == 576);
        if (videoRate > 8.5 * static_cast<double>(frame) * video.GetFrameRate()) { // a kind of DV for studios
            copied.video.reset();
        }
        return copied;
    }
    const std::int32_t type = options.GetOr(GUID_OptionMpgType, 0);
    if (options.GetFileType() != CExportOptions::Mpeg || type < Mpeg_VCD || type > Mpeg_DVD) {
        return {};
    }
    if (options.GetOr(GUID_OptionVideoExport, false)) {
        copied.video = FindCopiedVideo(engine, pictures, range, video, type == Mpeg_VCD ? "mpeg1video" : "mpeg2video",
                                       stop, videoRate);
    }
    if (options.GetOr(GUID_OptionAudioExport, false)) {
        copied.audio =
            FindCopiedAudio(engine, sound, range, audio, options.GetOr(GUID_OptionMpgAudioType, 1), stop, audioRate);
    }
    if (room > 0) {
        KeepWhatFits(copied, {videoRate, audioRate}, options, range.Size(), room);
        return copied;
    }
    // An encoder does not keep its average to the bit either.
    constexpr double Tolerance = 1.01;
    const double forVideo = Tolerance * options.GetOr(GUID_OptionVideoBitrate, 0.0),
                 forAudio = Tolerance * GetEffectiveMpegAudioBitRate(options, false);
    if (!copied.video || !copied.audio || videoRate + audioRate > forVideo + forAudio) {
        copied.video = videoRate > forVideo ? std::nullopt : copied.video;
        copied.audio = audioRate > forAudio ? std::nullopt : copied.audio;
    }
    return copied;
}

} // namespace OrvanAV
