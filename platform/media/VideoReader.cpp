#include "platform/media/VideoReader.h"

#include "platform/base/File.h"
#include "platform/media/AvInput.h"

#include <algorithm>
#include <limits>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace {

constexpr std::size_t KeptUsually = 2;
// Who steps backwards: so many pictures before the one shown are kept, and as many before those fetched in time.
constexpr std::int64_t MostKeptBefore = 40;
constexpr std::size_t BytesKeptBefore = 128 << 20;
constexpr std::int64_t Unseen = -1;         // the time given to packets whose picture is not shown
constexpr std::int64_t Distance = 64 << 10; // from where a picture's packet is looked for, if it has to be

// A frame of DV brings along what it was decoded from: on its way back into DV it loses nothing, and keeps its date.
void AttachTapeFrame(AVFrame& frame, const AVPacket& packet) {
    if (packet.buf && packet.pts == frame.pts && (frame.opaque_ref = av_buffer_ref(packet.buf))) {
        frame.opaque_ref->data = packet.data;
        frame.opaque_ref->size = static_cast<std::size_t>(packet.size);
    }
}

} // namespace

std::unique_ptr<VideoReader> VideoReader::Open(const CString& path, int stream, const std::atomic<bool>& stop,
                                               CString& reason, int threads, PictureMemory memory) {
    std::unique_ptr<VideoReader> reader(new VideoReader(stop, memory));
    CFileStatus status;
    CFile::GetStatus(path, status);
    reader->m_index = PacketIndex::Get(path, status, stream); // first: it is made while the decoder is opened
    reader->m_input = AvInput::Open(path, stop, reason, AvInput::ForPictures);
    if (!reader->m_input) {
        return nullptr;
    }
    reader->m_stream = reader->m_input->FindStream(stream);
    if (!reader->m_stream || reader->m_stream->codecpar->codec_type != AVMEDIA_TYPE_VIDEO) {
        reason = AvErrorText(AVERROR_STREAM_NOT_FOUND);
        return nullptr;
    }
    reader->m_input->KeepOnly(*reader->m_stream);
    reader->m_isMirrored = AvInput::IsMirrored(*reader->m_stream);
    reader->m_otherDecoder = FindPacketDecoder(reader->m_input->DescribeForDecoder(*reader->m_stream));
    if (!reader->OpenDecoder(threads, reason)) {
        return nullptr;
    }
    reader->m_packet.reset(av_packet_alloc());
    return reader;
}

VideoReader::~VideoReader() = default;

bool VideoReader::OpenDecoder(int threads, CString& reason) {
    m_packets.emplace(*m_stream);
    const AVCodec* const codec = AvInput::FindDecoder(*m_stream);
    int error = codec ? 0 : AVERROR_DECODER_NOT_FOUND;
    if (m_otherDecoder) {
        m_decoder.reset(avcodec_alloc_context3(nullptr));
        error = avcodec_parameters_to_context(m_decoder.get(), &m_packets->GetCodec());
    } else if (codec) {
        m_decoder.reset(avcodec_alloc_context3(codec));
        avcodec_parameters_to_context(m_decoder.get(), &m_packets->GetCodec());
        m_decoder->thread_count = threads;
        if (codec->id == AV_CODEC_ID_DVVIDEO) {
            m_decoder->thread_type = FF_THREAD_SLICE; // so that each frame comes out before the next one goes in
        }
        m_decoder->pkt_timebase = m_stream->time_base;
        UsePictureMemory(*m_decoder, m_memory);
        error = avcodec_open2(m_decoder.get(), codec, nullptr);
    }
    if (error < 0) {
        reason = AvErrorText(error);
    }
    return error >= 0;
}

// --- Seeking ---------------------------------------------------------------------------------------------------------

// Puts the packet with this number into m_packet.
MediaResult VideoReader::Seek(std::int64_t number) {
    PacketIndex::Packet wanted;
    av_packet_unref(m_packet.get());
    m_byTime.reset();
    if (!m_index->GetPacket(number, wanted, m_stop)) {
        return MediaResult::Failed;
    }
    const MediaResult found = m_input->FindPacket(*m_packet, *m_stream, wanted, wanted.position - Distance);
    if (found != MediaResult::Done) {
        return found == MediaResult::NothingThere ? MediaResult::Failed : found;
    }
    m_packets->Flush();
    if (m_otherDecoder) {
        m_otherDecoder->Flush();
    } else {
        avcodec_flush_buffers(m_decoder.get());
    }
    m_memory.isExhausted = false;
    m_packetWaits = true;
    m_nextPacket = m_start = number;
    m_startPicture = std::max(wanted.picture, 0);
    m_decoded = m_leftOutBefore = -1;
    m_draining = false;
    return MediaResult::Done;
}

// Does decoding on lead to the picture sooner than seeking?
bool VideoReader::IsAhead(std::int64_t start, std::int64_t picture) const {
    return m_start >= 0 && m_decoded < picture && m_leftOutBefore <= picture && start <= m_nextPacket;
}

// --- Decoding --------------------------------------------------------------------------------------------------------

bool VideoReader::SendPacket() {
    if (!m_packetWaits) {
        av_packet_unref(m_packet.get());
    }
    const MediaResult read = m_packetWaits ? MediaResult::Done : m_input->ReadPacket(*m_packet, *m_stream);
    if (read != MediaResult::Done) {
        m_draining = true; // also before a bad place: the decoder still holds pictures from before it
        m_end = read;
        return SendToDecoder(nullptr) >= 0;
    }
    PacketIndex::Packet known;
    if (!m_index->GetPacket(m_nextPacket++, known, m_stop)) {
        return false; // the file grew meanwhile, or this was stopped
    }
    m_packetWaits = false;
    // On the way to a picture, those that no other is built on need not be decoded.
    const bool isOnTheWay = known.picture < m_firstNeeded;
    m_decoder->skip_frame = isOnTheWay ? AVDISCARD_NONREF : AVDISCARD_DEFAULT;
    if (isOnTheWay) {
        m_leftOutBefore = m_firstNeeded;
    }
    m_packets->Unpack(*m_packet);
    // The decoder hands the number on to the picture, whatever its delay.
    m_packet->pts = known.picture >= 0 ? known.picture : Unseen;
    m_packet->dts = AV_NOPTS_VALUE;
    m_packet->flags &= ~AV_PKT_FLAG_DISCARD;
    SendToDecoder(m_packet.get()); // damaged data: the next packets may be good
    return true;
}

int VideoReader::SendToDecoder(const AVPacket* packet) {
    if (!m_otherDecoder) {
        return avcodec_send_packet(m_decoder.get(), packet);
    }
    if (packet) {
        m_otherDecoder->Send({packet->data, static_cast<std::size_t>(packet->size)}, packet->pts,
                             packet->flags & AV_PKT_FLAG_KEY);
    } else {
        m_otherDecoder->Send({}, Unseen, false);
    }
    return 0;
}

int VideoReader::ReceiveFromDecoder(Kept& next) {
    if (m_otherDecoder) {
        CMediaSample sample;
        if (!m_otherDecoder->Receive(sample)) {
            return m_draining ? AVERROR_EOF : AVERROR(EAGAIN);
        }
        next = {sample.start, std::move(sample.picture)};
        return 0;
    }
    std::shared_ptr<AVFrame> frame(av_frame_alloc(), AvDelete());
    const int error = avcodec_receive_frame(m_decoder.get(), frame.get());
    if (error >= 0 && m_decoder->codec_id == AV_CODEC_ID_DVVIDEO) {
        AttachTapeFrame(*frame, *m_packet);
    }
    if (error >= 0) {
        next = {frame->pts, std::make_shared<DecodedPicture>(std::move(frame))};
    }
    return error;
}

MediaResult VideoReader::DecodeNext(Kept& next) {
    while (!m_stop) {
        const int error = ReceiveFromDecoder(next);
        if (m_memory.isExhausted || error == AVERROR(ENOMEM)) {
            m_start = -1;
            return MediaResult::NoMemory;
        }
        if (error >= 0 && next.picture >= 0) {
            m_renewal = m_decoded < 0 ? MeasureRenewal(next.picture) : m_renewal;
            m_decoded = next.picture;
            return MediaResult::Done;
        }
        if (error == AVERROR_EOF || (error == AVERROR(EAGAIN) && m_draining)) {
            m_start = -1; // the decoder has to begin anew
            return m_end;
        }
        if (error == AVERROR(EAGAIN) && !SendPacket()) {
            break;
        }
    }
    m_start = -1;
    return m_stop                                         ? MediaResult::Stopped
           : m_index->GetEnd() == MediaResult::Unreadable ? MediaResult::Unreadable
                                                          : MediaResult::Failed;
}

// From now on the decoder's next pictures lead to this one. Not all of those before firstNeeded come out.
MediaResult VideoReader::Approach(std::int64_t picture, std::int64_t firstNeeded) {
    m_firstNeeded = firstNeeded;
    const std::int64_t start = m_index->FindStart(std::max<std::int64_t>(picture - m_renewal, 0), m_stop);
    if (start < 0) {
        return m_stop ? MediaResult::Stopped : MediaResult::NothingThere;
    }
    if (PacketIndex::Packet first; start > 0 && m_index->GetPacket(start, first, m_stop) && first.picture > picture) {
        m_firstShown = first.picture;
    }
    const MediaResult result = IsAhead(start, picture) ? MediaResult::Done : Seek(start);
    if (result != MediaResult::Done) {
        m_start = -1;
    }
    return m_stop ? MediaResult::Stopped : result;
}

// Decodes until the picture, or a later one, has come out. Pictures before keepFrom are not kept.
MediaResult VideoReader::DecodeTo(std::int64_t picture, std::int64_t keepFrom) {
    MediaResult result = Approach(picture, keepFrom);
    if (result != MediaResult::Done) {
        return result;
    }
    std::int64_t first = m_decoded; // that came out since it last had to seek
    Kept before{};
    while (m_decoded < picture && result == MediaResult::Done) {
        Kept next;
        result = DecodeNext(next);
        if (result == MediaResult::Done) {
            first = first < 0 ? next.picture : first;
            if (next.picture < keepFrom) {
                before = std::move(next);
            } else {
                Keep(std::move(next));
            }
        }
    }
    if (result == MediaResult::NoMemory) {
        return result;
    }
    if (before.decoded && !Find(picture)) { // damaged, or never there: it is shown in its place
        Keep(std::move(before));
    }
    // Of what the decoder still holds at the end of the file, it may leave out pictures when it began just before them.
    const bool isLost = result == MediaResult::NothingThere && !Find(picture) &&
                        picture - m_startPicture <= std::max(m_decoder->has_b_frames, 1);
    const bool isTooLate = first < 0 ? result == MediaResult::NothingThere : picture < m_startPicture + m_renewal;
    if (!(isTooLate || isLost) || !StartEarlier(picture)) {
        return result;
    }
    m_kept.clear(); // some are not right
    return DecodeTo(picture, keepFrom);
}

// Cameras and streams may write hardly any whole key picture: each of the others renews a strip, and the decoder shows
// nothing until most strips have come. All have when it began a key earlier.
std::int64_t VideoReader::MeasureRenewal(std::int64_t firstDecoded) {
    PacketIndex::Packet before{};
    if (firstDecoded <= m_startPicture ||
        !m_index->GetPacket(m_index->FindStart(std::max<std::int64_t>(m_startPicture - 1, 0), m_stop), before,
                            m_stop)) {
        return 0;
    }
    return firstDecoded - std::max(before.picture, 0);
}

bool VideoReader::StartEarlier(std::int64_t picture) {
    const auto startOf = [this](std::int64_t wanted) {
        return m_index->FindStart(std::max<std::int64_t>(wanted, 0), m_stop);
    };
    m_renewal = std::max(m_renewal, 2 * (picture - m_startPicture) + 1); // soon before whatever is damaged
    return startOf(m_startPicture - 1) < startOf(m_startPicture);
}

// --- Pictures that are kept ------------------------------------------------------------------------------------------

const VideoReader::Kept* VideoReader::LastBefore(std::int64_t picture) const {
    const auto after = std::upper_bound(m_kept.begin(), m_kept.end(), picture,
                                        [](std::int64_t wanted, const Kept& kept) { return wanted < kept.picture; });
    return after == m_kept.begin() ? nullptr : &*std::prev(after);
}
const VideoReader::Kept* VideoReader::Find(std::int64_t picture) const {
    const Kept* const kept = LastBefore(picture);
    return kept && kept->picture == picture ? kept : nullptr;
}

std::size_t VideoReader::GetPictureBytes() const {
    return static_cast<std::size_t>(m_decoder->width * m_decoder->height) * 3 / 2 + 1; // most have 4:2:0
}

// How many pictures before the one shown are kept.
std::int64_t VideoReader::GetReach() const {
    return m_stepsBackward == 0
               ? 0
               : std::min(MostKeptBefore, static_cast<std::int64_t>(BytesKeptBefore / GetPictureBytes()));
}

static void Mirror(std::shared_ptr<const DecodedPicture>& picture) {
    const std::shared_ptr<const DecodedPicture> mirrored = picture->GetMirrored();
    picture = mirrored ? mirrored : picture;
}

void VideoReader::Keep(Kept decoded) {
    const auto place = std::lower_bound(m_kept.begin(), m_kept.end(), decoded.picture,
                                        [](const Kept& kept, std::int64_t picture) { return kept.picture < picture; });
    if (place == m_kept.end() || place->picture != decoded.picture) {
        if (m_isMirrored) {
            Mirror(decoded.decoded);
        }
        m_kept.insert(place, std::move(decoded));
    }
    const std::size_t limit = static_cast<std::size_t>(2 * GetReach()) + KeptUsually;
    while (m_kept.size() > limit) {
        // The one that is farthest from what was asked for goes. Who steps backwards needs none of the later ones.
        const std::int64_t later = m_kept.back().picture - m_wanted, earlier = m_wanted - m_kept.front().picture;
        if (later > (m_stepsBackward > 0 ? 1 : earlier)) {
            m_kept.pop_back();
        } else {
            m_kept.pop_front();
        }
    }
}

MediaResult VideoReader::Read(std::int64_t picture, std::shared_ptr<const DecodedPicture>& result) {
    picture = std::max(picture, m_firstShown);
    picture = picture >= m_lost.first && picture < m_lost.end ? m_lost.before : picture;
    m_stepsBackward = picture < m_wanted && picture > m_wanted - 5 ? m_stepsBackward + 1 : 0;
    m_wanted = picture;
    const Kept* found = Find(picture);
    if (!found) {
        m_aheadEnd = -1;
        const MediaResult decoded = DecodeTo(picture, picture - GetReach());
        if (decoded != MediaResult::Done && decoded != MediaResult::NothingThere) {
            return decoded;
        }
        found = LastBefore(picture); // what the file lacks is shown as the picture before
        if (found && found->picture < picture) {
            constexpr std::int64_t All = std::numeric_limits<std::int64_t>::max();
            m_lost = {picture, decoded == MediaResult::Done ? m_decoded : All, found->picture};
        }
        if (!found && !m_kept.empty()) { // nothing before it can be decoded
            found = &m_kept.front();
            m_firstShown = found->picture;
        }
    }
    if (!found) {
        return MediaResult::NothingThere;
    }
    result = found->decoded;
    return MediaResult::Done;
}

MediaResult VideoReader::ReadByTime(std::int64_t before, std::shared_ptr<const DecodedPicture>& result) {
    if (m_otherDecoder || m_packets->AreChanged() || !m_input->FindsTimes(*m_stream)) {
        return MediaResult::NothingThere;
    }
    if (!m_byTime) {
        m_byTime.emplace(*m_input, *m_stream, *m_decoder);
        m_start = m_aheadEnd = -1; // the decoder has to begin anew
    }
    const MediaResult read = m_byTime->Read(before, result);
    if (read == MediaResult::Done && m_isMirrored) {
        Mirror(result);
    }
    return read;
}

bool VideoReader::BeginReadingAhead() {
    const std::int64_t reach = GetReach();
    if (m_stepsBackward < 2 || m_kept.empty() || m_kept.front().picture == 0 ||
        m_wanted - m_kept.front().picture >= reach / 2) {
        return false;
    }
    m_aheadEnd = m_kept.front().picture;
    m_aheadFrom = std::max<std::int64_t>(m_aheadEnd - reach, 0);
    return Approach(m_aheadFrom, m_aheadFrom) == MediaResult::Done;
}

bool VideoReader::ReadAhead() {
    if (m_aheadEnd >= 0 || BeginReadingAhead()) {
        Kept next;
        if (DecodeNext(next) == MediaResult::Done && next.picture < m_aheadEnd) {
            if (next.picture >= m_aheadFrom) {
                Keep(std::move(next));
            }
            return true;
        }
    }
    m_aheadEnd = -1;
    return false;
}

std::size_t VideoReader::GetMemory() const {
    const auto heldByDecoder = static_cast<std::size_t>(6 + 2 * m_decoder->thread_count); // measured with H.264
    return (m_kept.size() + heldByDecoder) * GetPictureBytes();
}
