#pragma once

// The exporters of AVI, QuickTime, WAV and Windows Media, and of pictures in one file.

#include "engine/exporting/GraphExporter.h"
#include "platform/media/WmProfile.h"

namespace OrvanAV::DX {

class CAviExporter : public CDShowExporter {
public:
    using CDShowExporter::CDShowExporter;
    ~CAviExporter() override { EndThread(); }

private:
    Filter CreateMux() override;
    OutputPin* GetMuxOutputPin(GraphFilter& mux) override;
    bool IsType1() const; // DV with the sound inside its frames
    Filter AddAviMux();
};

class CQuickTimeExporter : public CDShowExporter {
public:
    using CDShowExporter::CDShowExporter;
    ~CQuickTimeExporter() override { EndThread(); }

    std::int32_t GetBitRate() const override;

private:
    Filter CreateMux() override;
    bool AddVideoEncoder(Filter& encoder) override;
    DeviceCategory GetAudioCompressors() const override { return DeviceCategory::MovieAudioCompressor; }
};

class CStvExporter : public CDShowExporter { // all pictures in one file, with their transparency
public:
    using CDShowExporter::CDShowExporter;
    ~CStvExporter() override { EndThread(); }

    bool HasAudio() const override { return false; }
    std::int32_t GetBitRate() const override { return -1; }

private:
    Filter CreateMux() override { return Add(CLSID_ImageListMux); }
};

class CWavExporter : public CDShowExporter {
public:
    using CDShowExporter::CDShowExporter;
    ~CWavExporter() override { EndThread(); }

private:
    Filter CreateMux() override { return Add(CLSID_WavDest); }
};

class CWmvExporter : public CDShowExporter { // what is in the file, its profile says
public:
    using CDShowExporter::CDShowExporter;
    ~CWmvExporter() override { EndThread(); }

    bool HasVideo() const override { return m_profile.HasVideo(); }
    bool HasAudio() const override { return m_profile.HasAudio(); }
    std::int32_t GetBitRate() const override;
    bool IsTwoPassVideo() const override;

private:
    void ReadStreamFormats() override;
    Filter CreateMux() override;
    bool AddVideoEncoder(Filter& encoder) override;
    std::size_t GetMuxInput(Stream stream) const override { return stream == VideoStream && HasAudio() ? 1 : 0; }

    WmProfile m_profile;
};

} // namespace OrvanAV::DX
