#include "platform/media/Remux.h"

#include "platform/base/File.h"
#include "platform/base/LaterFlush.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/media/AvInput.h"
#include "platform/media/LibraryVersions.h"

#include <algorithm>
#include <limits>
#include <span>
#include <string_view>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
}

namespace {

class RemuxedFile {
public:
    explicit RemuxedFile(const CString& path) { m_file.OpenOrThrow(path, CFile::modeCreate | CFile::modeReadWrite); }
    ~RemuxedFile() {
        if (m_context && m_context->pb) {
            av_freep(&m_context->pb->buffer);
            avio_context_free(&m_context->pb);
        }
        avformat_free_context(m_context);
    }
    RemuxedFile(const RemuxedFile&) = delete;

    int Open(const char* container, const AvInput& input);
    int Write(AVPacket& packet, const AVStream& from); // uses it up
    int Finish() {
        const int result = av_write_trailer(m_context);
        avio_flush(m_context->pb);
        return m_error ? AVERROR(EIO) : result;
    }
    void KeepUnless(const std::atomic<bool>& stop) { m_file.CloseUnless(stop); }
    void ThrowError() { // of the disk, if it was that
        if (m_error) {
            throw m_error.release();
        }
    }

private:
    int AddStream(const AVStream& from);
    int WriteBytes(const std::uint8_t* data, int count);

    CReplaceFile m_file;
    std::unique_ptr<CFileException> m_error;
    AVFormatContext* m_context = nullptr;
    std::vector<AVStream*> m_streams; // by the numbers that they have in the old file; null: left out
};

int RemuxedFile::Open(const char* container, const AvInput& input) {
    constexpr int BufferSize = 1 << 20;
    int result = avformat_alloc_output_context2(&m_context, nullptr, container, nullptr);
    if (result < 0) {
        return result;
    }
    auto* const buffer = static_cast<unsigned char*>(av_malloc(BufferSize));
    // Only newer versions of the library promise not to change these bytes: "auto" is what this one says.
    const auto write = [](void* self, auto* data, int count) {
        return static_cast<RemuxedFile*>(self)->WriteBytes(data, count);
    };
    m_context->pb = avio_alloc_context(buffer, BufferSize, 1, this, nullptr, write, nullptr);
    m_context->flags |= AVFMT_FLAG_CUSTOM_IO | AVFMT_FLAG_BITEXACT; // no name of the library in the file
    m_context->flush_packets = 0;
    m_context->max_delay = 700'000; // or players run out of data
    av_opt_set_int(m_context, "preload", 500'000, AV_OPT_SEARCH_CHILDREN);
    m_context->pb->min_packet_size = BufferSize;
    m_streams.resize(input.Context()->nb_streams);
    for (unsigned i = 0; i < input.Context()->nb_streams && result >= 0; ++i) {
        const AVStream& from = *input.Context()->streams[i];
        result = AvInput::HasNumber(from) ? AddStream(from) : 0;
    }
    return result < 0 ? result : avformat_write_header(m_context, nullptr);
}

int RemuxedFile::AddStream(const AVStream& from) {
    constexpr int UsualBuffer = 1'835'008, LargeBuffer = 9'781'248; // bits that a player holds, by the size of pictures
    AVStream* const stream = m_streams[static_cast<std::size_t>(from.index)] = avformat_new_stream(m_context, nullptr);
    stream->time_base = from.time_base;
    stream->avg_frame_rate = from.avg_frame_rate;
    stream->sample_aspect_ratio = from.sample_aspect_ratio;
    const int result = avcodec_parameters_copy(stream->codecpar, from.codecpar);
    if (from.codecpar->codec_type == AVMEDIA_TYPE_VIDEO) {
        std::size_t size = 0;
        AVCPBProperties* properties = av_cpb_properties_alloc(&size);
        properties->buffer_size = from.codecpar->width > 720 ? LargeBuffer : UsualBuffer;
        AddNote(*stream, AV_PKT_DATA_CPB_PROPERTIES, {reinterpret_cast<const std::uint8_t*>(properties), size});
        av_free(properties);
    }
    stream->codecpar->codec_tag = 0; // the old container's name for it
    return result;
}

int RemuxedFile::Write(AVPacket& packet, const AVStream& from) {
    AVStream* const stream = m_streams[static_cast<std::size_t>(from.index)];
    packet.stream_index = stream->index;
    packet.pos = -1;
    av_packet_rescale_ts(&packet, from.time_base, stream->time_base);
    const int result = av_interleaved_write_frame(m_context, &packet);
    return m_error ? AVERROR(EIO) : result;
}

int RemuxedFile::WriteBytes(const std::uint8_t* data, int count) {
    try {
        m_file.Write(data, static_cast<UINT>(count));
        return count;
    } catch (CFileException* const error) {
        m_error.reset(error);
        return AVERROR(EIO);
    }
}

int CopyPackets(AvInput& input, RemuxedFile& file, const std::function<void(double)>& progress) {
    AVFormatContext& context = *input.Context();
    const auto size = static_cast<double>(std::max<std::int64_t>(avio_size(context.pb), 1));
    context.flags |= AVFMT_FLAG_GENPTS; // of several pictures in one pack only the first says when it is shown
    const bool isJoined = JoinedClock::IsNeededFor(context);
    JoinedClock clock(context);
    const std::size_t streamCount = context.nb_streams; // more may turn up, for which the new file has no place
    constexpr std::int64_t Unknown = std::numeric_limits<std::int64_t>::min();
    std::vector<std::int64_t> last(streamCount, Unknown); // when the packet before is decoded
    std::vector<std::int64_t> next(streamCount, 0);       // and when this one should be
    const std::unique_ptr<AVPacket, AvDelete> packet(av_packet_alloc());
    int result = 0;
    while (result >= 0 && !input.IsStopped() && av_read_frame(&context, packet.get()) >= 0) {
        const AVStream& stream = *context.streams[packet->stream_index];
        const auto index = static_cast<std::size_t>(packet->stream_index);
        if (index < streamCount && AvInput::HasNumber(stream)) {
            if (isJoined) {
                clock.Follow(*packet);
            }
            for (std::int64_t* const time : {&packet->dts, &packet->pts}) {
                *time += *time != AV_NOPTS_VALUE ? clock.GetShift() : 0;
            }
            // Some do not say, and two sounds in one pack may both have its time.
            const bool isKnown = packet->dts != AV_NOPTS_VALUE && packet->dts > last[index];
            packet->dts = isKnown ? packet->dts : std::max(next[index], last[index] + 1);
            packet->pts = packet->pts != AV_NOPTS_VALUE ? std::max(packet->pts, packet->dts) : packet->dts;
            last[index] = packet->dts;
            next[index] = packet->dts + packet->duration;
            result = file.Write(*packet, stream);
            progress(static_cast<double>(avio_tell(context.pb)) / size);
        }
        av_packet_unref(packet.get());
    }
    return result;
}

// Of a drive that was unplugged the library only says that the file has ended.
bool IsReadToItsEnd(const AvInput& input) {
    return input.Context()->pb->error >= 0 || input.Context()->pb->error == AVERROR_EOF;
}

// Players of discs read only these.
bool HasDiscPictures(const AvInput& input) {
    const std::span streams(input.Context()->streams, input.Context()->nb_streams);
    return std::ranges::all_of(streams, [](const AVStream* stream) {
        const AVCodecID codec = stream->codecpar->codec_id;
        return stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO || codec == AV_CODEC_ID_MPEG1VIDEO ||
               codec == AV_CODEC_ID_MPEG2VIDEO;
    });
}

} // namespace

CString Remux(const CString& from, const CString& to, const char* container, const std::atomic<bool>& stop,
              const std::function<void(double)>& progress) {
    if (OCFileName::IsSameFileAs(from, to)) {
        return Translated(u"The new file cannot have the name of the old one.");
    }
    CString reason;
    const std::unique_ptr<AvInput> input = AvInput::Open(from, stop, reason);
    if (!input) {
        return reason;
    }
    if (std::string_view(container) == "vob" && !HasDiscPictures(*input)) {
        return Translated(
            u"The pictures of this film are compressed in a way that players of discs cannot read. Add it "
            u"to a project and export that instead.");
    }
    try {
        const LongWork work;
        RemuxedFile file(to);
        int result = file.Open(container, *input);
        result = result < 0 ? result : CopyPackets(*input, file, progress);
        if (!stop && !IsReadToItsEnd(*input)) {
            return Translated(u"The rest of the file cannot be read. Is its drive still connected?");
        }
        result = result < 0 || stop ? result : file.Finish();
        file.ThrowError();
        if (result >= 0 && !stop) {
            file.KeepUnless(stop);
        }
        return result < 0 && !stop
                   ? FormatTranslated(u"This film does not fit into such a file (%s).", AvErrorText(result))
                   : CString();
    } catch (CFileException* const thrown) {
        const std::unique_ptr<CFileException> error(thrown);
        error->GetErrorMessage(reason);
        return reason;
    }
}
