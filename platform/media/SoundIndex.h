#pragma once

#include "platform/media/StreamScan.h"

#include <cmath>
#include <optional>
#include <vector>

// Where the packets of a sound stream lie, and with which sample each begins.
class SoundIndex : public StreamScan {
public:
    struct Packet : PacketPlace {
        std::int64_t firstSample; // counted from the first that is heard; below 0 while the decoder starts up
    };

    static std::shared_ptr<SoundIndex> Get(const CString& path, const CFileStatus& file, int stream);
    ~SoundIndex();

    // Of the first sample, in the file's seconds; empty without a time stamp.
    std::optional<double> GetStart(const std::atomic<bool>& stop);
    std::int64_t CountSamples(const std::atomic<bool>& stop);                           // reads the file to its end
    bool GetPacket(std::int64_t packet, Packet& result, const std::atomic<bool>& stop); // false behind the last
    std::int64_t FindPacket(std::int64_t sample, const std::atomic<bool>& stop);        // -1: there is none
    // The scan of a long file has not come there for some time: who only listens need not wait for it.
    bool IsFarFrom(std::int64_t sample, const std::atomic<bool>& stop);
    // Where packets are cut anywhere: this one, or the last before it that begins with a whole group of so many bytes.
    std::int64_t FindGroup(std::int64_t packet, std::int64_t bytes, int headerBytes);

private:
    explicit SoundIndex(const IndexName& name) : StreamScan(name, AvInput::ForSound) { Start(); }
    void Scan(AvInput& input, AVStream& stream) override;
    void Serialize(CArchive& archive) override;
    void Clear() override;

    std::vector<Packet> m_packets; // guarded by m_lock
    std::int64_t m_samples = 0;    // behind the last packet; guarded by m_lock
    double m_start = NAN;          // guarded by m_lock
};
