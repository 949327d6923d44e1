#pragma once

// The exporters of MPEG and MP4.

#include "engine/exporting/GraphExporter.h"

namespace OrvanAV::DX {

class CMpegExporter : public CDShowExporter { // also for discs and cameras
public:
    using CDShowExporter::CDShowExporter;
    ~CMpegExporter() override { EndThread(); }

    std::int32_t GetBitRate() const override;

private:
    Filter CreateMux() override;
    bool AddVideoEncoder(Filter& encoder) override;
    bool AddAudioEncoder(Filter& encoder) override;

    std::int32_t GetMpegType() const;
    // As near to the options as the type allows.
    int GetVideoBitRate() const;
    int GetAudioBitRate() const;
};

class CMP4Exporter : public CDShowExporter {
public:
    using CDShowExporter::CDShowExporter;
    ~CMP4Exporter() override { EndThread(); }

    bool IsTwoPassVideo() const override;
    std::int32_t GetBitRate() const override;

private:
    Filter CreateMux() override;
    bool AddVideoEncoder(Filter& encoder) override;
    bool AddAudioEncoder(Filter& encoder) override;

    bool IsH264() const;
    int GetAudioBitRate() const;
};

} // namespace OrvanAV::DX
