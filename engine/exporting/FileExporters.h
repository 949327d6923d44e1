#pragma once

// The exporters for each type of file. They differ in what they ask of the encoders.

#include "engine/exporting/Exporter.h"
#include "platform/media/MediaWriter.h"
#include "platform/media/WmProfile.h"

#include <optional>

namespace OrvanAV::DX {

// Encodes on its own thread, always the stream that is behind, so that neither piles up.
class CFileExporter : public CExporter {
public:
    using CExporter::CExporter;
    ~CFileExporter() override { EndThread(); }

    bool Configure(CExportOptions* options) override;
    PictureFormat GetPictureFormat() const override { return m_pictureFormat; }

protected:
    struct Encoding {
        std::string container; // the media library's names, here too
        std::optional<PictureEncoding> pictures = std::nullopt;
        std::optional<SoundEncoding> sound = std::nullopt;
    };
    // Fills in the encoders. Size, rate and channels are there already; streams that are not exported are missing.
    // False: there is no encoder for that.
    virtual bool ChooseEncoders(Encoding& encoding) const = 0;

    template<class T>
    T GetOption(const GUID& id, T standard) const {
        return m_options->GetOr(id, standard);
    }
    int GetRate(const GUID& id, double standard) const; // bits a second, rounded

    HRESULT Export() override;

private:
    bool WriteNext(MediaWriter& writer, bool isVideo);
    bool WritePicture(MediaWriter& writer, const CMediaFrame& frame);
    bool WriteSound(MediaWriter& writer, const CMediaFrame& frame);

    Encoding m_encoding;
    PictureFormat m_pictureFormat;
    struct Source { // while it exports
        bool isOpen = false;
        CTPos end; // of what has been written
    };
    Source m_video, m_audio;
};

class CAviExporter : public CFileExporter {
public:
    using CFileExporter::CFileExporter;
    bool IsDV() const override;
    std::int32_t GetBitRate() const override;

protected:
    bool ChooseEncoders(Encoding& encoding) const override;
};

class CWavExporter : public CFileExporter {
public:
    using CFileExporter::CFileExporter;

protected:
    bool ChooseEncoders(Encoding& encoding) const override;
};

class CWmvExporter : public CFileExporter { // what is in the file, its profile says
public:
    using CFileExporter::CFileExporter;
    bool HasVideo() const override;
    bool HasAudio() const override;
    std::int32_t GetBitRate() const override { return m_profile.videoBitRate + m_profile.audioBitRate; }

protected:
    void ReadStreamFormats() override;
    bool ChooseEncoders(Encoding& encoding) const override;

private:
    WmProfile m_profile;
};

class CMpegExporter : public CFileExporter { // also for discs and cameras
public:
    using CFileExporter::CFileExporter;
    std::int32_t GetBitRate() const override;

protected:
    bool ChooseEncoders(Encoding& encoding) const override;
};

class CMP4Exporter : public CFileExporter {
public:
    using CFileExporter::CFileExporter;
    std::int32_t GetBitRate() const override;

protected:
    bool ChooseEncoders(Encoding& encoding) const override;
};

} // namespace OrvanAV::DX
