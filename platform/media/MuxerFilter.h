#pragma once

// Inside this folder: the filter that lays streams beside each other, in the order of its inputs. Out come the bytes of
// a file, with steps back to what could not be known before; of DV, frames that have their sound in them.
//
// It never waits for the stream that is behind, since an encoder that looks ahead would wait too. So it is up to the
// sources to keep in step, or one stream piles up here.

#include "platform/media/Encoder.h"

#include <chrono>
#include <mutex>
#include <optional>

class MuxerFilter : public GraphFilter, public IModuleConfig<MuxerSettings> {
public:
    explicit MuxerFilter(MuxerSettings settings) : GraphFilter(2, 1), IModuleConfig(std::move(settings)) {}
    ~MuxerFilter() override { MuxerFilter::Stop(); }

private:
    struct Input {
        InputPin& pin;
        std::unique_ptr<Encoder> packer = nullptr; // for what does not come as packets; of the input's thread
        AVStream* stream = nullptr;

        const AVCodecContext& GetCodec() const { return packer ? packer->GetCodec() : *pin.ConnectedTo()->codec; }
    };

    bool Accepts(InputPin& pin, const CMediaType& type) override;
    CMediaType Offer(const OutputPin&) override;
    HRESULT Start() override;
    void Stop() override;
    HRESULT Receive(InputPin& pin, const CMediaSample& sample) override;
    HRESULT EndOfStream(InputPin& pin) override;

    const EncoderSettings& GetPackerSettings(const CMediaType& type) const;
    Input& InputOf(const InputPin& pin);
    int OpenContainer();
    int AddStream(Input& input);
    int WriteHeader(); // once
    int WritePacket(Input& input, AVPacket& packet);
    HRESULT Check(int result) const;

    // For the media library.
    int Write(const std::uint8_t* data, int count);
    static std::int64_t Seek(void* self, std::int64_t offset, int from);

    std::deque<Input> m_connected; // while it runs

    std::mutex m_lock; // guards what follows, and the streams
    AVFormatContext* m_context = nullptr;
    int m_result = 0; // once negative, nothing more is written
    bool m_hasHeader = false;
    int m_openStreams = 0;
    std::optional<DVINFO> m_dvInfo; // of a file of DV frames with their sound
    CMediaSample m_block;           // of bytes; it starts where the library stands
    std::int64_t m_size = 0;
    std::chrono::steady_clock::time_point m_flushTime;
};
