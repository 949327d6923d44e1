#include "platform/devices/Camcorder.h"

#include "platform/devices/TransportClock.h"

#include <atomic>
#include <libavc1394/avc1394.h>
#include <libavc1394/avc1394_vcr.h>
#include <libiec61883/iec61883.h>
#include <libraw1394/raw1394.h>
#include <optional>
#include <poll.h>
#include <thread>
#include <utility>

namespace {

struct PortDelete {
    void operator()(raw1394_handle* port) const { raw1394_destroy_handle(port); }
};
using Port = std::unique_ptr<raw1394_handle, PortDelete>;

constexpr nodeid_t LocalBus = 0xFFC0;             // before a node's number
constexpr unsigned CyclesPerPicture = 8'000 / 25; // of the bus, at the most

class FireWireCamcorder : public Camcorder {
public:
    FireWireCamcorder(TapeKind kind, int port, nodeid_t node)
        : m_kind(kind), m_port(raw1394_new_handle_on_port(port)), m_stream(raw1394_new_handle_on_port(port)),
          m_node(node) {}
    ~FireWireCamcorder() override { FireWireCamcorder::Close(); }

    void Do(Command command) override {
        constexpr void (*Commands[])(raw1394handle_t, nodeid_t) = {avc1394_vcr_play,    avc1394_vcr_stop,
                                                                   avc1394_vcr_pause,   avc1394_vcr_rewind,
                                                                   avc1394_vcr_forward, avc1394_vcr_record};
        Commands[static_cast<int>(command)](m_port.get(), m_node);
    }

    TapeState GetState() override {
        const quadlet_t response = avc1394_vcr_status(m_port.get(), m_node);
        const quadlet_t mode = AVC1394_MASK_OPCODE(response), detail = AVC1394_MASK_OPERAND0(response);
        if (response == static_cast<quadlet_t>(-1)) {
            return TapeState::Unknown;
        }
        if (mode == AVC1394_VCR_RESPONSE_TRANSPORT_STATE_RECORD) {
            return TapeState::Recording;
        }
        if (mode == AVC1394_VCR_RESPONSE_TRANSPORT_STATE_PLAY) {
            const bool isPaused =
                detail == AVC1394_VCR_OPERAND_PLAY_FORWARD_PAUSE || detail == AVC1394_VCR_OPERAND_PLAY_REVERSE_PAUSE;
            return isPaused ? TapeState::Paused : TapeState::Playing;
        }
        if (mode == AVC1394_VCR_RESPONSE_TRANSPORT_STATE_WIND) {
            return detail == AVC1394_VCR_OPERAND_WIND_REWIND         ? TapeState::Rewinding
                   : detail == AVC1394_VCR_OPERAND_WIND_FAST_FORWARD ? TapeState::Winding
                                                                     : TapeState::Stopped;
        }
        return TapeState::Stopped;
    }

    CString GetTimeCode() override {
        char text[16] = {};
        return avc1394_vcr_get_timecode2(m_port.get(), m_node, text) >= 0 ? CString::FromUtf8(text) : CString();
    }

    bool Receive(TapeReceiver receiver) override {
        Close();
        m_receiver = std::move(receiver);
        m_droppedCycles = 0;
        const nodeid_t here = raw1394_get_local_id(m_stream.get());
        Connect(m_node | LocalBus, here);
        if (m_kind == TapeKind::Dv) {
            m_frames = iec61883_dv_fb_init(m_stream.get(), OnFrame, this);
            return Start(m_frames && iec61883_dv_fb_start(m_frames, m_channel) == 0);
        }
        m_packets = iec61883_mpeg2_recv_init(m_stream.get(), OnPacket, this);
        return Start(m_packets && iec61883_mpeg2_recv_start(m_packets, m_channel) == 0);
    }

    bool Send(bool isPal, TapeFeed feed) override {
        Close();
        m_feed = std::move(feed);
        Connect(raw1394_get_local_id(m_stream.get()), m_node | LocalBus);
        if (m_kind == TapeKind::Dv) {
            m_blocks = iec61883_dv_xmit_init(m_stream.get(), isPal, FillBlocks, this);
            return Start(m_blocks && iec61883_dv_xmit_start(m_blocks, m_channel) == 0);
        }
        m_clock.emplace();
        m_packets = iec61883_mpeg2_xmit_init(m_stream.get(), FillPackets, this);
        return Start(m_packets && iec61883_mpeg2_xmit_start(m_packets, TransportClock::Pid, m_channel) == 0);
    }

    void Close() override {
        m_thread = {}; // asks it to end, and waits
        if (m_frames) {
            iec61883_dv_fb_close(std::exchange(m_frames, nullptr));
        }
        if (m_blocks) {
            iec61883_dv_close(std::exchange(m_blocks, nullptr));
        }
        if (m_packets) {
            iec61883_mpeg2_close(std::exchange(m_packets, nullptr));
        }
        if (m_isConnected) {
            iec61883_cmp_disconnect(m_stream.get(), m_from, m_outPlug, m_to, m_inPlug, static_cast<unsigned>(m_channel),
                                    static_cast<unsigned>(m_bandwidth));
            m_isConnected = false;
        }
    }

private:
    void Connect(nodeid_t from, nodeid_t to) {
        constexpr int Broadcast = 63; // the channel of camcorders that choose none
        m_from = from;
        m_to = to;
        m_outPlug = m_inPlug = -1;
        m_bandwidth = 1;
        m_channel = iec61883_cmp_connect(m_stream.get(), from, &m_outPlug, to, &m_inPlug, &m_bandwidth);
        m_isConnected = m_channel >= 0;
        m_channel = m_isConnected ? m_channel : Broadcast;
    }

    // The port works while somebody asks it to.
    bool Start(bool isReady) {
        if (!isReady) {
            Close();
            return false;
        }
        m_thread = std::jthread([this](const std::stop_token& stop) {
            constexpr int BetweenLooks = 100; // milliseconds
            pollfd port{raw1394_get_fd(m_stream.get()), POLLIN, 0};
            while (!stop.stop_requested()) {
                if (poll(&port, 1, BetweenLooks) > 0 && raw1394_loop_iterate(m_stream.get()) != 0) {
                    return;
                }
            }
        });
        return true;
    }

    static int OnFrame(unsigned char* data, int length, int isComplete, void* object) {
        auto& self = *static_cast<FireWireCamcorder*>(object);
        const unsigned dropped = iec61883_dv_get_dropped(iec61883_dv_fb_get_dv(self.m_frames));
        const unsigned missing = (dropped - std::exchange(self.m_droppedCycles, dropped)) / CyclesPerPicture;
        self.m_receiver({data, static_cast<std::size_t>(length)}, static_cast<int>(missing) + !isComplete);
        return 0;
    }
    static int OnPacket(unsigned char* data, int length, unsigned droppedCycles, void* self) {
        const unsigned lost = (droppedCycles + CyclesPerPicture - 1) / CyclesPerPicture;
        static_cast<FireWireCamcorder*>(self)->m_receiver({data, static_cast<std::size_t>(length)},
                                                          static_cast<int>(lost));
        return 0;
    }
    static int FillBlocks(unsigned char* data, int count, unsigned, void* self) {
        constexpr std::size_t Size = 480;
        for (int i = 0; i < count; ++i, data += Size) {
            if (!static_cast<FireWireCamcorder*>(self)->m_feed({data, Size})) {
                return -1;
            }
        }
        return 0;
    }
    // One at a time. The library sends them as fast as the clock in them says.
    static int FillPackets(unsigned char* data, int, unsigned, void* object) {
        auto& self = *static_cast<FireWireCamcorder*>(object);
        return self.m_clock->Next({data, IEC61883_MPEG2_TSP_SIZE}, self.m_feed) ? 0 : -1;
    }

    const TapeKind m_kind;
    const Port m_port;   // for commands
    const Port m_stream; // for what is on the tape, on its thread
    const nodeid_t m_node;
    TapeReceiver m_receiver;
    unsigned m_droppedCycles = 0; // of the bus
    TapeFeed m_feed;
    std::optional<TransportClock> m_clock; // of what is sent
    iec61883_dv_fb_t m_frames = nullptr;
    iec61883_dv_t m_blocks = nullptr;
    iec61883_mpeg2_t m_packets = nullptr;
    bool m_isConnected = false;
    nodeid_t m_from = 0, m_to = 0;
    int m_channel = 0, m_outPlug = -1, m_inPlug = -1, m_bandwidth = 0;
    std::jthread m_thread;
};

// Asks the device what its first plug gives out.
bool Delivers(raw1394handle_t port, nodeid_t node, TapeKind kind) {
    constexpr quadlet_t PlugSignalFormat = 0x18 << 8;
    constexpr quadlet_t Dv = 0x80, TransportStream = 0xA0;
    quadlet_t question[2] = {
        AVC1394_CTYPE_STATUS | AVC1394_SUBUNIT_TYPE_UNIT | AVC1394_SUBUNIT_ID_IGNORE | PlugSignalFormat, 0xFFFFFFFF};
    const quadlet_t* const answer = avc1394_transaction_block(port, node, question, 2, 1);
    const quadlet_t format = answer ? answer[1] >> 24 : Dv;
    return (format == TransportStream ? TapeKind::Hdv : TapeKind::Dv) == kind;
}

std::atomic<CamcorderFinder> madeUpFinder = nullptr;

} // namespace

void SetCamcorderFinder(CamcorderFinder finder) {
    madeUpFinder = finder;
}

std::unique_ptr<Camcorder> Camcorder::Find(TapeKind kind) {
    if (const CamcorderFinder finder = madeUpFinder) {
        return finder(kind);
    }
    const Port all(raw1394_new_handle());
    const int ports = all ? raw1394_get_port_info(all.get(), nullptr, 0) : 0;
    for (int number = 0; number < ports; ++number) {
        const Port port(raw1394_new_handle_on_port(number));
        const int nodes = port ? raw1394_get_nodecount(port.get()) : 0;
        for (int i = 0; i < nodes; ++i) {
            const auto node = static_cast<nodeid_t>(i);
            if ((node | LocalBus) != raw1394_get_local_id(port.get()) &&
                avc1394_check_subunit_type(port.get(), node, AVC1394_SUBUNIT_TYPE_VCR) &&
                Delivers(port.get(), node, kind)) {
                return std::make_unique<FireWireCamcorder>(kind, number, node);
            }
        }
    }
    return nullptr;
}
