#include "engine/exporting/LightFileExporter.h"

#include "engine/templates/CodecTables.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::DX {

// Its own index says where each frame lies.
CDShowExporter::Filter LightFileExporter::CreateMux() {
    const Filter mux = Add(CLSID_Mp4Mux);
    MuxerSettingsOf(mux).container = "mov";
    return mux;
}

bool LightFileExporter::HasMpeg2() const {
    const CSize size = m_videoFormat.GetDIBFormat().GetFrameSize();
    return size.cx % 4'096 != 0 && size.cy % 4'096 != 0 && std::ranges::any_of(Mpg::GetFrameRates(), [&](double rate) {
               return std::fabs(rate - m_videoFormat.GetFrameRate()) < 0.005;
           });
}

// MPEG-2 is written five times as fast as H.264 and keeps the colours as they come, other than Motion JPEG.
bool LightFileExporter::AddVideoEncoder(Filter& encoder) {
    if (HasMpeg2()) {
        encoder = Add(CLSID_MpegVideoEncoder);
    } else if (!AddCompressor(DeviceCategory::VideoCompressor, MjpegCompressor, encoder)) {
        return false;
    }
    EncoderSettings& settings = EncoderSettingsOf(encoder);
    settings.quality = 0.85;
    settings.keyFrameDistance = 12; // so few at most are decoded to get to any frame
    settings.betweenFrames = 0;
    return true;
}

} // namespace OrvanAV::DX
