#include "platform/devices/CaptureSource.h"

#include "platform/base/Translation.h"
#include "platform/devices/CameraDriver.h"
#include "platform/devices/GstPictures.h"
#include "platform/devices/SoundClock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <gst/app/gstappsink.h>
#include <mutex>
#include <optional>
#include <span>

namespace {

constexpr std::int64_t StepNs = 100;

std::unique_ptr<GstSample, decltype(&gst_sample_unref)> Pull(GstAppSink* sink) {
    return {gst_app_sink_pull_sample(sink), gst_sample_unref};
}

CMediaType DescribePictures(const GstVideoInfo& info) {
    const bool isInterlaced = GST_VIDEO_INFO_IS_INTERLACED(&info);
    return {.majortype = CMediaType::Video,
            .size = {info.width, info.height},
            .frameRate = static_cast<double>(info.fps_n) / info.fps_d,
            .pixelAspect = static_cast<double>(info.par_n) / info.par_d,
            .fields = !isInterlaced ? CMediaType::Progressive
                      : GST_VIDEO_INFO_FIELD_ORDER(&info) == GST_VIDEO_FIELD_ORDER_BOTTOM_FIELD_FIRST
                          ? CMediaType::BottomFirst
                          : CMediaType::TopFirst};
}

void SetSides(std::vector<BYTE>& bytes, SoundSides sides) {
    if (sides == SoundSides::Both) {
        return;
    }
    const std::span samples(reinterpret_cast<std::int16_t*>(bytes.data()), bytes.size() / sizeof(std::int16_t));
    for (std::size_t i = 0; i + 1 < samples.size(); i += 2) {
        const int left = samples[i], right = samples[i + 1];
        samples[i] = samples[i + 1] = static_cast<std::int16_t>(sides == SoundSides::LeftOnly    ? left
                                                                : sides == SoundSides::RightOnly ? right
                                                                                                 : (left + right) / 2);
    }
}

} // namespace

struct CaptureSource::Pipeline {
    explicit Pipeline(CaptureListener& listener) : listener(listener) {
        // The clock of a microphone jumps when the computer is busy.
        const GstPointer<GstClock> clock(gst_system_clock_obtain());
        gst_pipeline_use_clock(GST_PIPELINE(element.get()), clock.get());
        const GstPointer<GstBus> bus(gst_element_get_bus(element.get()));
        gst_bus_set_sync_handler(bus.get(), OnMessage, this, nullptr);
    }
    ~Pipeline() { gst_element_set_state(element.get(), GST_STATE_NULL); }

    CString Add(CaptureKind kind, const CString& name, const std::string& branch,
                GstFlowReturn (*onSample)(GstAppSink*, gpointer));
    CString AddCamera(const CaptureSettings& settings);
    CString AddMicrophone(const CaptureSettings& settings);
    static GstFlowReturn OnNewPicture(GstAppSink* sink, gpointer self);
    static GstFlowReturn OnNewSound(GstAppSink* sink, gpointer self);
    static GstBusSyncReply OnMessage(GstBus*, GstMessage* message, gpointer self);
    void OnError(GstMessage* message);
    CString Explain(GstMessage* message, const GError& error) const;

    CaptureListener& listener;
    const GstPointer<GstElement> element{GST_ELEMENT(gst_object_ref_sink(gst_pipeline_new(nullptr)))};
    GstPointer<GstElement> rate; // counts the pictures that are missing
    struct Part {
        GstElement* element;
        CaptureKind kind;
        CString device; // its name
    };
    std::vector<Part> parts;
    SoundSides sides = SoundSides::Both;

    std::mutex lock;                      // guards what follows
    std::optional<SoundClock> soundClock; // when there is a microphone
    bool isRunning = false;
    CString failure;
};

// A device, what follows it as text, and at the end whoever takes the samples.
CString CaptureSource::Pipeline::Add(CaptureKind kind, const CString& name, const std::string& branch,
                                     GstFlowReturn (*onSample)(GstAppSink*, gpointer)) {
    const GstPointer<GstDevice> device = FindCaptureDevice(kind, name);
    GstElement* const source = device ? gst_device_create_element(device.get(), nullptr) : nullptr;
    if (!source) {
        return FormatTranslated(u"\"%s\" is not connected to this computer.", name);
    }
    GError* error = nullptr;
    GstElement* const rest = gst_parse_bin_from_description(
        (branch + " ! appsink name=samples sync=false async=false").c_str(), true, &error);
    if (!rest) {
        const CString reason = CString::FromUtf8(error->message);
        g_error_free(error);
        gst_object_unref(source);
        return reason;
    }
    // Small pieces, and room for many: the computer may be busy. Nothing is left out or moved to suit another clock.
    for (const auto& [property, value] : {std::pair("latency-time", "10000"),
                                          {"buffer-time", "3000000"},
                                          {"provide-clock", "false"},
                                          {"slave-method", "none"}}) {
        if (kind == CaptureKind::Microphone && g_object_class_find_property(G_OBJECT_GET_CLASS(source), property)) {
            gst_util_set_object_arg(G_OBJECT(source), property, value);
        }
    }
    gst_bin_add_many(GST_BIN(element.get()), source, rest, nullptr);
    parts.insert(parts.end(), {{source, kind, name}, {rest, kind, name}});
    if (!gst_element_link(source, rest)) {
        return FormatTranslated(u"\"%s\" delivers nothing that can be recorded.", name);
    }
    const GstPointer<GstElement> samples(gst_bin_get_by_name(GST_BIN(rest), "samples"));
    GstAppSinkCallbacks callbacks{};
    callbacks.new_sample = onSample;
    gst_app_sink_set_callbacks(GST_APP_SINK(samples.get()), &callbacks, this, nullptr);
    return {};
}

CString CaptureSource::Pipeline::AddCamera(const CaptureSettings& settings) {
    const CameraFormat& format = settings.picture;
    const GstPointer<GstDevice> device = FindCaptureDevice(CaptureKind::Camera, settings.camera);
    const CameraDriver driver(device.get());
    if (device && !settings.input.IsEmpty() && !driver.SetInput(settings.input)) {
        return FormatTranslated(u"\"%s\" cannot record from %s.", settings.camera, settings.input);
    }
    if (device && !settings.standard.IsEmpty() && !driver.SetStandard(settings.standard)) {
        return FormatTranslated(u"\"%s\" cannot record %s.", settings.camera, settings.standard);
    }
    const GstPointer<GstCaps> caps(device ? gst_device_get_caps(device.get()) : nullptr);
    const bool isRaw = !caps || CanDeliver(caps.get(), RawPictures, format);
    const GstPointer<GstCaps> wanted = MakePictureCaps(isRaw ? RawPictures : JpegPictures, format);
    gchar* const text = gst_caps_to_string(wanted.get());
    const GstRate perSecond(format.frameRate);
    const std::string branch = std::string("capsfilter caps=\"") + text + '"' + (isRaw ? "" : " ! jpegdec") +
                               " ! videorate name=rate skip-to-first=true ! videoconvert ! video/x-raw,format=I420,"
                               "framerate=" +
                               std::to_string(perSecond.numerator) + '/' + std::to_string(perSecond.denominator);
    g_free(text);
    const CString refusal = Add(CaptureKind::Camera, settings.camera, branch, OnNewPicture);
    rate.reset(gst_bin_get_by_name(GST_BIN(element.get()), "rate"));
    return refusal;
}

CString CaptureSource::Pipeline::AddMicrophone(const CaptureSettings& settings) {
    soundClock.emplace(settings.sampleRate);
    sides = settings.sides;
    return Add(CaptureKind::Microphone, settings.microphone,
               "audioconvert ! audioresample ! audio/x-raw,format=S16LE,layout=interleaved,channels=2,rate=" +
                   std::to_string(settings.sampleRate),
               OnNewSound);
}

// --- What comes ------------------------------------------------------------------------------------------------------
GstFlowReturn CaptureSource::Pipeline::OnNewPicture(GstAppSink* sink, gpointer self) {
    const auto pulled = Pull(sink);
    GstVideoInfo info;
    GstBuffer* const buffer = pulled ? gst_sample_get_buffer(pulled.get()) : nullptr;
    if (!buffer || !gst_video_info_from_caps(&info, gst_sample_get_caps(pulled.get()))) {
        return GST_FLOW_OK;
    }
    CMediaSample sample{.picture = CopyPicture(buffer, info)};
    if (sample.picture) {
        auto& pipeline = *static_cast<Pipeline*>(self);
        const GstClockTime seen = gst_element_get_base_time(pipeline.element.get()) + GST_BUFFER_PTS(buffer);
        sample.start = static_cast<std::int64_t>(seen) / StepNs;
        {
            const std::lock_guard guard(pipeline.lock);
            sample.start = pipeline.soundClock ? pipeline.soundClock->FromSystemTime(sample.start) : sample.start;
        }
        sample.stop = sample.start + static_cast<std::int64_t>(GST_BUFFER_DURATION(buffer)) / StepNs;
        pipeline.listener.OnPicture(sample, DescribePictures(info));
    }
    return GST_FLOW_OK;
}

GstFlowReturn CaptureSource::Pipeline::OnNewSound(GstAppSink* sink, gpointer self) {
    const std::int64_t arrival = std::chrono::steady_clock::now().time_since_epoch() / std::chrono::nanoseconds(StepNs);
    const auto pulled = Pull(sink);
    GstBuffer* const buffer = pulled ? gst_sample_get_buffer(pulled.get()) : nullptr;
    GstMapInfo memory;
    if (!buffer || !gst_buffer_map(buffer, &memory, GST_MAP_READ)) {
        return GST_FLOW_OK;
    }
    CMediaSample sample{.bytes{memory.data, memory.data + memory.size}};
    gst_buffer_unmap(buffer, &memory);
    CMediaType type{.majortype = CMediaType::Audio};
    const GstStructure* const caps = gst_caps_get_structure(gst_sample_get_caps(pulled.get()), 0);
    gst_structure_get_int(caps, "rate", &type.sampleRate);
    gst_structure_get_int(caps, "channels", &type.channelCount);
    const auto count = static_cast<std::int64_t>(sample.bytes.size()) / (type.channelCount * type.bitsPerSample / 8);
    auto& pipeline = *static_cast<Pipeline*>(self);
    SetSides(sample.bytes, pipeline.sides);
    {
        const std::lock_guard guard(pipeline.lock);
        sample.start = pipeline.soundClock->Add(count, arrival);
    }
    sample.stop = sample.start + count * 10'000'000 / type.sampleRate;
    pipeline.listener.OnSound(sample, type);
    return GST_FLOW_OK;
}

GstBusSyncReply CaptureSource::Pipeline::OnMessage(GstBus*, GstMessage* message, gpointer self) {
    if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_ERROR) {
        static_cast<Pipeline*>(self)->OnError(message);
    }
    gst_message_unref(message);
    return GST_BUS_DROP;
}

void CaptureSource::Pipeline::OnError(GstMessage* message) {
    GError* error = nullptr;
    gchar* debug = nullptr;
    gst_message_parse_error(message, &error, &debug);
    const CString details = CString::FromUtf8(error->message) + u" " + CString::FromUtf8(debug ? debug : "");
    CString reason;
    {
        const std::lock_guard guard(lock);
        if (failure.IsEmpty()) { // the others follow from the first
            reason = failure = Explain(message, *error);
        }
        if (!isRunning) { // Open answers it
            reason.Empty();
        }
    }
    g_error_free(error);
    g_free(debug);
    if (!reason.IsEmpty()) {
        listener.OnDeviceFailed(reason, details);
    }
}

// The library's own words are for programmers. The lock is held.
CString CaptureSource::Pipeline::Explain(GstMessage* message, const GError& error) const {
    const auto found = std::ranges::find_if(parts, [&](const Part& part) {
        return GST_MESSAGE_SRC(message) == GST_OBJECT(part.element) ||
               gst_object_has_as_ancestor(GST_MESSAGE_SRC(message), GST_OBJECT(part.element));
    });
    const CString name = found != parts.end() ? found->device : CString(u"?");
    const bool isCamera = found != parts.end() && found->kind == CaptureKind::Camera;
    if (error.domain == GST_RESOURCE_ERROR && error.code == GST_RESOURCE_ERROR_BUSY) {
        return FormatTranslated(u"\"%s\" is in use by another program. Close that one, and choose the device again.",
                                name);
    }
    return isRunning  ? FormatTranslated(u"\"%s\" does not deliver anything any more. Connect it again.", name)
           : isCamera ? FormatTranslated(u"\"%s\" does not start. Connect it again, or choose another size.", name)
                      : FormatTranslated(u"\"%s\" does not start. Connect it again.", name);
}

CaptureSource::CaptureSource(CaptureListener& listener) : m_listener(listener) {}
CaptureSource::~CaptureSource() = default;

CString CaptureSource::Open(const CaptureSettings& settings) {
    Close();
    GetCaptureDevices(CaptureKind::Microphone); // the library is there from now on
    auto pipeline = std::make_unique<Pipeline>(m_listener);
    if (!settings.camera.IsEmpty()) {
        if (const CString refusal = pipeline->AddCamera(settings); !refusal.IsEmpty()) {
            return refusal;
        }
    }
    if (!settings.microphone.IsEmpty()) {
        if (const CString refusal = pipeline->AddMicrophone(settings); !refusal.IsEmpty()) {
            return refusal;
        }
    }
    const GstStateChangeReturn result = gst_element_set_state(pipeline->element.get(), GST_STATE_PLAYING);
    {
        const std::lock_guard guard(pipeline->lock);
        pipeline->isRunning = true;
        if (result == GST_STATE_CHANGE_FAILURE || !pipeline->failure.IsEmpty()) {
            return pipeline->failure.IsEmpty() ? Translated(u"The device does not answer.") : pipeline->failure;
        }
    }
    m_pipeline = std::move(pipeline);
    return {};
}

void CaptureSource::Close() {
    m_pipeline = nullptr;
}

bool CaptureSource::IsOpen() const {
    return m_pipeline != nullptr;
}

int CaptureSource::GetLostPictures() const {
    guint64 repeated = 0;
    if (m_pipeline && m_pipeline->rate) {
        g_object_get(m_pipeline->rate.get(), "duplicate", &repeated, nullptr);
    }
    return static_cast<int>(repeated);
}
