#include "platform/media/WmProfile.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <pugixml.hpp>
#include <sstream>

namespace {

constexpr const char *Video = "{73646976-0000-0010-8000-00AA00389B71}",
                     *Audio = "{73647561-0000-0010-8000-00AA00389B71}";

pugi::xml_node AddStream(pugi::xml_node profile, const char* kind, const char* name, int bitRate) {
    pugi::xml_node stream = profile.append_child("streamconfig");
    stream.append_attribute("majortype") = kind;
    stream.append_attribute("streamnumber") = static_cast<int>(std::distance(profile.begin(), profile.end()));
    stream.append_attribute("streamname") = name;
    stream.append_attribute("inputname") = name;
    stream.append_attribute("bitrate") = bitRate;
    return stream;
}

void SetQuality(pugi::xml_node stream, int quality) {
    stream.append_attribute("vbrenabled") = 1;
    stream.append_attribute("vbrquality") = quality;
    stream.append_attribute("bitratemax") = 0;
    stream.append_attribute("bufferwindowmax") = 0;
}

// 0 where a bit rate counts: on average, or at most.
int GetQuality(const pugi::xml_node& stream) {
    const bool isIt =
        stream.attribute("vbrenabled").as_int() != 0 && stream.attribute("vbrquality") &&
        (stream.attribute("bitratemax").as_int() == 0 || stream.attribute("bufferwindowmax").as_int() == 0);
    return isIt ? std::clamp(stream.attribute("vbrquality").as_int(), 1, 100) : 0;
}

} // namespace

CString WmProfile::ToXml() const {
    pugi::xml_document document;
    pugi::xml_node profile = document.append_child("profile");
    profile.append_attribute("version") = 589824; // 9.0
    if (HasAudio()) {
        pugi::xml_node stream = AddStream(profile, Audio, "Audio", audioBitRate);
        if (hasAudioQuality) {
            SetQuality(stream, 90);
        }
        pugi::xml_node format = stream.append_child("wmmediatype").append_child("waveformatex");
        format.append_attribute("nChannels") = channelCount;
        format.append_attribute("nSamplesPerSec") = sampleRate;
        format.append_attribute("nAvgBytesPerSec") = audioBitRate / 8;
        format.append_attribute("wBitsPerSample") = 16;
    }
    if (HasVideo()) {
        pugi::xml_node stream = AddStream(profile, Video, "Video", videoBitRate);
        if (videoQuality > 0) {
            SetQuality(stream, videoQuality);
        }
        pugi::xml_node header = stream.append_child("wmmediatype").append_child("videoinfoheader");
        header.append_attribute("dwbitrate") = videoBitRate;
        header.append_attribute("avgtimeperframe") = std::lround(1e7 / frameRate);
        pugi::xml_node bitmap = header.append_child("bitmapinfoheader");
        bitmap.append_attribute("biwidth") = size.cx;
        bitmap.append_attribute("biheight") = size.cy;
    }
    std::ostringstream text;
    profile.print(text, "", pugi::format_raw);
    return CString::FromUtf8(text.str());
}

bool WmProfile::FromXml(const CString& xml) {
    pugi::xml_document document;
    document.load_string(xml.ToUtf8().c_str());
    *this = {};
    for (const pugi::xml_node& stream : document.child("profile").children("streamconfig")) {
        const char* const kind = stream.attribute("majortype").as_string();
        const pugi::xml_node type = stream.child("wmmediatype");
        if (strcasecmp(kind, Video) == 0) {
            const pugi::xml_node longer = type.child("videoinfoheader2");
            const pugi::xml_node header = longer ? longer : type.child("videoinfoheader");
            const pugi::xml_node bitmap = header.child("bitmapinfoheader");
            videoQuality = GetQuality(stream);
            videoBitRate = std::max(stream.attribute("bitrate").as_int(), videoQuality > 0 ? 1 : 0);
            size = {bitmap.attribute("biwidth").as_int(), std::abs(bitmap.attribute("biheight").as_int())};
            if (const double width = longer.attribute("dwpictaspectratioy").as_double() * size.cx; width > 0) {
                pixelAspect = longer.attribute("dwpictaspectratiox").as_double() * size.cy / width;
            }
            constexpr int IsInterlaced = 1, IsUpperFirst = 4;
            const int flags = longer.attribute("dwinterlaceflags").as_int();
            fields = !(flags & IsInterlaced) ? 0 : flags & IsUpperFirst ? 1 : 2;
            // The times are cut off: 333667 means 29.97.
            const double rate = 1e7 / std::max(header.attribute("avgtimeperframe").as_double(), 1.0);
            frameRate = std::round(rate * 1000) / 1000;
        } else if (strcasecmp(kind, Audio) == 0) {
            const pugi::xml_node format = type.child("waveformatex");
            hasAudioQuality = GetQuality(stream) > 0;
            audioBitRate = std::max(stream.attribute("bitrate").as_int(), hasAudioQuality ? 1 : 0);
            sampleRate = format.attribute("nSamplesPerSec").as_int();
            channelCount = format.attribute("nChannels").as_int();
        }
    }
    return HasVideo() || HasAudio();
}
