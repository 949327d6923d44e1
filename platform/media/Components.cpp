#include "platform/media/Components.h"

#include "platform/media/EncoderFilter.h"
#include "platform/media/FileWriter.h"
#include "platform/media/MuxerFilter.h"

namespace {

struct EncoderRow {
    GUID classId;
    const char* codec;
    DeviceCategory category = DeviceCategory::None;
    const char16_t* name = u"";
};
constexpr EncoderRow Encoders[] = {
    {CLSID_MpegVideoEncoder, "mpeg2video"},
    {CLSID_MpegAudioEncoder, "mp2"},
    {CLSID_AC3Encoder, "ac3"},
    {CLSID_H264Encoder, "libx264"},
    {CLSID_AacEncoder, "aac"},
    {CLSID_WmVideoEncoder, "wmv2"},
    {{}, "mjpeg", DeviceCategory::VideoCompressor, MjpegCompressor},
    {{}, "dvvideo", DeviceCategory::VideoCompressor, DvCompressor},
    {{}, "mpeg4", DeviceCategory::VideoCompressor, Mpeg4Compressor},
    {{}, "libmp3lame", DeviceCategory::AudioCompressor, Mp3Compressor},
    {{}, "aac", DeviceCategory::MovieAudioCompressor, AacCompressor},
};

struct MuxerRow {
    GUID classId;
    const char* container;
    const char* video; // what becomes of pictures and sound that come uncompressed
    const char* audio;
};
constexpr MuxerRow Muxers[] = {
    {CLSID_AviMux, "avi", "rawvideo", "pcm"}, {CLSID_DVMux, "dv", "", "pcm"},
    {CLSID_WavDest, "wav", "", "pcm"},        {CLSID_WMAsfWriter, "asf", "wmv2", "wmav2"},
    {CLSID_MpegMux, "vob", "", "pcm_dvd"},    {CLSID_Mp4Mux, "mp4", "", ""},
    {CLSID_ImageListMux, "nut", "png", ""},
};

} // namespace

Kernel::CPtr<GraphFilter> CoCreateInstance(const GUID& classId) {
    for (const EncoderRow& row : Encoders) {
        if (row.category == DeviceCategory::None && row.classId == classId) {
            return new EncoderFilter({.codec = row.codec});
        }
    }
    for (const MuxerRow& row : Muxers) {
        if (row.classId == classId) {
            return new MuxerFilter({row.container, {.codec = row.video}, {.codec = row.audio}});
        }
    }
    return classId == CLSID_FileWriter ? new FileWriter : nullptr;
}

std::vector<CString> GetSystemDeviceList(DeviceCategory category) {
    std::vector<CString> names;
    for (const EncoderRow& row : Encoders) {
        if (row.category == category && Encoder::IsInstalled(row.codec)) {
            names.emplace_back(row.name);
        }
    }
    return names;
}

Kernel::CPtr<GraphFilter> CreateSystemDevice(DeviceCategory category, const CString& name) {
    for (const EncoderRow& row : Encoders) {
        if (row.category == category && name == row.name) {
            return new EncoderFilter({.codec = row.codec});
        }
    }
    return nullptr;
}
