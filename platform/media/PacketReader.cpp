#include "platform/media/PacketReader.h"

extern "C" {
#include <libavcodec/packet.h>
#include <libavformat/avformat.h>
}

std::unique_ptr<PacketReader> PacketReader::Open(const CString& path, int stream, const std::atomic<bool>& stop,
                                                 CString& reason) {
    auto reader = std::make_unique<PacketReader>();
    reader->m_input = AvInput::Open(path, stop, reason, AvInput::ForPictures);
    reader->m_stream = reader->m_input ? reader->m_input->FindStream(stream) : nullptr;
    reader->m_packet.reset(av_packet_alloc());
    if (!reader->m_stream || !reader->m_packet) {
        return nullptr;
    }
    reader->m_input->KeepOnly(*reader->m_stream);
    return reader;
}

bool PacketReader::IsDV() const {
    return m_stream->codecpar->codec_id == AV_CODEC_ID_DVVIDEO;
}

std::span<const BYTE> PacketReader::Read() {
    av_packet_unref(m_packet.get());
    if (m_input->ReadPacket(*m_packet, *m_stream) != MediaResult::Done) {
        return {};
    }
    return {m_packet->data, static_cast<std::size_t>(m_packet->size)};
}
