#pragma once

// Writes pictures so that they are read again as fast as possible: for files that are played in the place of others.

#include "engine/exporting/GraphExporter.h"

namespace OrvanAV::DX {

class LightFileExporter : public CDShowExporter {
public:
    explicit LightFileExporter(const CVideoStreamInfo& format, ULONGLONG leastRoom = 0) : m_leastRoom(leastRoom) {
        m_videoFormat = format;
        // What such a file shows lies before black: an encoder would only leave the transparency out.
        m_videoFormat.GetDIBFormat().SetPixelFormat(PixelFormat::Bgr24);
    }
    ~LightFileExporter() override { EndThread(); }

    bool HasVideo() const override { return true; }
    bool HasAudio() const override { return false; }

private:
    void ReadStreamFormats() override {} // the options only name the file
    Filter CreateMux() override;
    ULONGLONG GetLeastRoom() const override { return m_leastRoom; }
    bool AddVideoEncoder(Filter& encoder) override;
    bool HasMpeg2() const; // such pictures

    const ULONGLONG m_leastRoom;
};

} // namespace OrvanAV::DX
