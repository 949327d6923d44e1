#include "platform/devices/InstalledDecoders.h"

#include "platform/base/Path.h"
#include "platform/devices/GstPictures.h"

#include <deque>
#include <mutex>

namespace {

// --- The streams of a file, as the library sees them -----------------------------------------------------------------
class ParsedFile {
public:
    // With a decoder, that gets the stream that is asked for.
    explicit ParsedFile(const DecoderRequest& wanted, const CString& decoder = {})
        : m_wanted(wanted), m_decoder(decoder.ToUtf8()) {
        constexpr GstClockTime Longest = 5 * GST_SECOND;
        GstElement* const file = gst_element_factory_make("filesrc", nullptr);
        GstElement* const parser = gst_element_factory_make("parsebin", nullptr);
        g_object_set(file, "location", ToNative(wanted.path).c_str(), nullptr);
        gst_bin_add_many(GST_BIN(m_pipeline.get()), file, parser, nullptr);
        gst_element_link(file, parser);
        g_signal_connect(parser, "pad-added", G_CALLBACK(OnPad), this);
        gst_element_set_state(m_pipeline.get(), GST_STATE_PAUSED);
        const GstPointer<GstBus> bus(gst_element_get_bus(m_pipeline.get()));
        const auto ends = static_cast<GstMessageType>(GST_MESSAGE_ASYNC_DONE | GST_MESSAGE_ERROR | GST_MESSAGE_EOS);
        if (GstMessage* const message = gst_bus_timed_pop_filtered(bus.get(), Longest, ends)) {
            m_isRunning = GST_MESSAGE_TYPE(message) == GST_MESSAGE_ASYNC_DONE; // the sink has got something
            gst_message_unref(message);
        }
    }
    ~ParsedFile() { gst_element_set_state(m_pipeline.get(), GST_STATE_NULL); }
    ParsedFile(const ParsedFile&) = delete;

    // The library's name for the stream, with what a decoder must know first. Null: there is no such stream.
    GstCaps* GetType() const {
        const std::lock_guard guard(m_lock);
        return m_type.get();
    }
    bool HasDecoded() const { return m_isRunning && GetType(); } // something has come out of the decoder

private:
    static GstElement* MakePipeline() {
        gst_init(nullptr, nullptr);
        return GST_ELEMENT(gst_object_ref_sink(gst_pipeline_new(nullptr)));
    }
    static void OnPad(GstElement*, GstPad* pad, gpointer self) { static_cast<ParsedFile*>(self)->Take(pad); }

    // One at a time.
    void Take(GstPad* pad) {
        const std::lock_guard guard(m_lock);
        GstPointer<GstCaps> caps(gst_pad_get_current_caps(pad));
        const std::string_view name = caps ? gst_structure_get_name(gst_caps_get_structure(caps.get(), 0)) : "";
        const bool isPicture = name.starts_with("video/") || name.starts_with("image/");
        const bool isWanted = (isPicture || name.starts_with("audio/")) && isPicture == m_wanted.isVideo &&
                              m_number++ == m_wanted.numberOfKind;
        // All streams come on one thread, and the wanted one holds it up when it has got something. No other may.
        const std::string taker = !isWanted           ? "queue leaky=downstream ! fakesink async=false"
                                  : m_decoder.empty() ? "fakesink"
                                                      : m_decoder + " ! fakesink";
        GstElement* const sink = gst_parse_bin_from_description(taker.c_str(), true, nullptr);
        if (isWanted) {
            m_type = std::move(caps);
        }
        if (sink) {
            gst_bin_add(GST_BIN(m_pipeline.get()), sink);
            gst_element_sync_state_with_parent(sink);
            const GstPointer<GstPad> input(gst_element_get_static_pad(sink, "sink"));
            gst_pad_link(pad, input.get());
        }
    }

    const DecoderRequest& m_wanted;
    const std::string m_decoder;
    const GstPointer<GstElement> m_pipeline{MakePipeline()};
    bool m_isRunning = false;

    mutable std::mutex m_lock; // guards what follows
    int m_number = 0;
    GstPointer<GstCaps> m_type;
};

// --- Decoding --------------------------------------------------------------------------------------------------------
// The decoder runs on the caller's thread: packets are pushed right into it, and what it makes is there afterwards.
class DirectDecoder : public PacketDecoder {
public:
    explicit DirectDecoder(bool isVideo) : m_isVideo(isVideo) {}
    ~DirectDecoder() override {
        if (m_decoder) {
            gst_element_set_state(m_decoder.get(), GST_STATE_NULL);
        }
    }

    bool Open(const std::string& name, GstCaps* type, const DecoderRequest& stream) {
        const std::string pictures = " ! videoconvert ! capsfilter caps=video/x-raw,format=I420";
        const std::string sound =
            " ! audioconvert ! audioresample ! capsfilter caps=audio/x-raw,format=S16LE,layout=interleaved,rate=" +
            std::to_string(stream.sampleRate) + ",channels=" + std::to_string(stream.channelCount);
        const std::string description = name + (m_isVideo ? pictures : sound);
        GstElement* const made = gst_parse_bin_from_description(description.c_str(), true, nullptr);
        if (!made) {
            return false;
        }
        m_decoder.reset(GST_ELEMENT(gst_object_ref_sink(made)));
        gst_pad_set_chain_function(m_output.get(), OnOutput);
        m_output->chaindata = this;
        const GstPointer<GstPad> input(gst_element_get_static_pad(made, "sink"));
        const GstPointer<GstPad> result(gst_element_get_static_pad(made, "src"));
        gst_pad_set_active(m_input.get(), true);
        gst_pad_set_active(m_output.get(), true);
        return gst_pad_link(m_input.get(), input.get()) == GST_PAD_LINK_OK &&
               gst_pad_link(result.get(), m_output.get()) == GST_PAD_LINK_OK &&
               gst_element_set_state(made, GST_STATE_PLAYING) != GST_STATE_CHANGE_FAILURE &&
               gst_pad_push_event(m_input.get(), gst_event_new_stream_start("stream")) &&
               gst_pad_push_event(m_input.get(), gst_event_new_caps(type)) && BeginSegment();
    }

    void Send(std::span<const BYTE> packet, std::int64_t number, bool isKey) override {
        if (packet.empty()) {
            gst_pad_push_event(m_input.get(), gst_event_new_eos());
            return;
        }
        GstBuffer* const buffer = gst_buffer_new_memdup(packet.data(), packet.size());
        if (m_isVideo) {
            GST_BUFFER_PTS(buffer) =
                static_cast<GstClockTime>(number + 1) * GST_SECOND; // it comes out with the picture
            GST_BUFFER_DURATION(buffer) = GST_SECOND;
        }
        if (!isKey) {
            GST_BUFFER_FLAG_SET(buffer, GST_BUFFER_FLAG_DELTA_UNIT);
        }
        gst_pad_push(m_input.get(), buffer); // damaged data: the next packets may be good
    }

    bool Receive(CMediaSample& sample) override {
        const std::lock_guard guard(m_lock);
        if (m_ready.empty()) {
            return false;
        }
        sample = std::move(m_ready.front());
        m_ready.pop_front();
        return true;
    }

    void Flush() override {
        gst_pad_push_event(m_input.get(), gst_event_new_flush_start());
        gst_pad_push_event(m_input.get(), gst_event_new_flush_stop(true));
        BeginSegment();
        const std::lock_guard guard(m_lock);
        m_ready.clear();
    }

private:
    bool BeginSegment() const {
        GstSegment segment;
        gst_segment_init(&segment, GST_FORMAT_TIME);
        return gst_pad_push_event(m_input.get(), gst_event_new_segment(&segment));
    }

    static GstFlowReturn OnOutput(GstPad* pad, GstObject*, GstBuffer* buffer) {
        static_cast<DirectDecoder*>(pad->chaindata)->Take(buffer);
        gst_buffer_unref(buffer);
        return GST_FLOW_OK;
    }
    void Take(GstBuffer* buffer) {
        CMediaSample sample;
        if (m_isVideo) {
            sample.start = static_cast<std::int64_t>(GST_BUFFER_PTS(buffer) / GST_SECOND) - 1;
            const GstPointer<GstCaps> caps(gst_pad_get_current_caps(m_output.get()));
            GstVideoInfo info;
            sample.picture = caps && gst_video_info_from_caps(&info, caps.get()) ? CopyPicture(buffer, info) : nullptr;
        } else {
            sample.bytes.resize(gst_buffer_get_size(buffer));
            gst_buffer_extract(buffer, 0, sample.bytes.data(), sample.bytes.size());
        }
        const std::lock_guard guard(m_lock);
        if (sample.picture || !sample.bytes.empty()) {
            m_ready.push_back(std::move(sample));
        }
    }

    const bool m_isVideo;
    GstPointer<GstElement> m_decoder;
    const GstPointer<GstPad> m_input{GST_PAD(gst_object_ref_sink(gst_pad_new("packets", GST_PAD_SRC)))};
    const GstPointer<GstPad> m_output{GST_PAD(gst_object_ref_sink(gst_pad_new("results", GST_PAD_SINK)))};

    std::mutex m_lock; // some decoders have threads of their own
    std::deque<CMediaSample> m_ready;
};

} // namespace

std::vector<InstalledDecoder> FindInstalledDecoders(const DecoderRequest& stream) {
    const ParsedFile file(stream);
    if (!file.GetType()) {
        return {};
    }
    GList* const all = gst_element_factory_list_get_elements(GST_ELEMENT_FACTORY_TYPE_DECODER, GST_RANK_MARGINAL);
    GList* const fitting = gst_element_factory_list_filter(all, file.GetType(), GST_PAD_SINK, false);
    std::vector<InstalledDecoder> decoders;
    for (const GList* item = fitting; item; item = item->next) {
        auto* const factory = GST_ELEMENT_FACTORY(item->data);
        decoders.push_back(
            {CString::FromUtf8(GST_OBJECT_NAME(factory)),
             CString::FromUtf8(gst_element_factory_get_metadata(factory, GST_ELEMENT_METADATA_LONGNAME))});
    }
    gst_plugin_feature_list_free(fitting);
    gst_plugin_feature_list_free(all);
    return decoders;
}

bool TryInstalledDecoder(const CString& name, const DecoderRequest& stream) {
    return ParsedFile(stream, name).HasDecoded();
}

std::unique_ptr<PacketDecoder> OpenInstalledDecoder(const CString& name, const DecoderRequest& stream) {
    const ParsedFile file(stream);
    auto decoder = std::make_unique<DirectDecoder>(stream.isVideo);
    return file.GetType() && decoder->Open(name.ToUtf8(), file.GetType(), stream) ? std::move(decoder) : nullptr;
}
