#pragma once

// Descriptions of a media file's streams. Films store them with every clip, and compare them field by field.

#include "engine/foundation/TimeTransform.h"
#include "platform/base/Rect.h"
#include "platform/common/FileVersion.h"
#include "platform/raster/BaseBitmap.h"

#include <algorithm>
#include <memory>

struct WAVEFORMATEX;

namespace OrvanAV {

// Which kind of reader serves a stream. Stored.
enum MinerType : std::int32_t {
    MinerType_None = 0,
    MinerType_General = 1,
    MinerType_DVVideo = 3, // DV with its sound in one AVI stream
    MinerType_DVAudio = 4,
    MinerType_AviAudio = 5, // PCM
    MinerType_Still = 6,
    MinerType_Mpeg = 7,
    MinerType_ImageList = 8,
    MinerType_WindowsMediaVideo = 9,
    MinerType_Jpeg = 10,
    MinerType_QuickTime = 11,
    MinerType_DV = 12,
    MinerType_MpegVideo = 14,
    MinerType_MpegAudio = 15,
    MinerType_WindowsMediaAudio = 16 // MP3 too
};

// Which lines of a picture: the first, third, fifth..., those between them, or all.
enum Field : std::int32_t { UpperField = 0, LowerField = 1, WholeFrame = 2 };

// Which fields a picture has, and which of two comes first in time.
enum InterlaceType : std::int32_t {
    Interlace_None = 0,
    Interlace_TopFirst = 1,
    Interlace_BottomFirst = 2,
    Interlace_TopOnly = 3, // frames of single fields, inside the renderer
    Interlace_BottomOnly = 4
};

// How samples of sound are stored.
class CPCMFormat {
public:
    CPCMFormat(std::int32_t sampleRate = 44'100, std::int32_t bitsPerSample = 16, std::int32_t channelCount = 2)
        : m_sampleRate(sampleRate), m_bitsPerSample(bitsPerSample), m_channelCount(channelCount) {}

    std::int32_t GetSampleRate() const { return m_sampleRate; }
    std::int32_t GetBitsPerSample() const { return m_bitsPerSample; }
    std::int32_t GetChannelCount() const { return m_channelCount; }
    void SetSampleRate(std::int32_t rate) { m_sampleRate = rate; }
    void SetBitsPerSample(std::int32_t bits) { m_bitsPerSample = bits; }
    void SetChannelCount(std::int32_t count) { m_channelCount = count; }

    // Takes over what a file decides, not what a user may: true when something changed.
    bool CopyReadOnlyAttributes(const CPCMFormat& file);
    void FillWaveFormatEx(WAVEFORMATEX& format) const;
    unsigned int GetHash() const;
    void Serialize(CArchive& archive);

    friend auto operator<=>(const CPCMFormat&, const CPCMFormat&) = default;

private:
    std::int32_t m_sampleRate;
    std::int32_t m_bitsPerSample;
    std::int32_t m_channelCount;
};

// How a picture is stored.
class CDIBFormat : public CObject {
public:
    CDIBFormat() = default;
    explicit CDIBFormat(const CSize& size) : m_width(size.cx), m_height(size.cy) {}

    CSize GetFrameSize() const { return {m_width, m_height}; }
    void SetFrameSize(const CSize& size) { m_width = size.cx, m_height = size.cy; }
    std::int32_t GetWidth() const { return m_width; }
    std::int32_t GetHeight() const { return m_height; }
    double GetPixelAspectRatio() const { return m_pixelAspect; } // a pixel's width over its height
    void SetPixelAspectRatio(double aspect) { m_pixelAspect = aspect; }
    double GetSquareWidth() const { return m_width * m_pixelAspect; } // in square pixels
    CSize GetSquarePixelSize() const;
    PixelFormat GetPixelFormat() const { return m_pixelFormat; }
    void SetPixelFormat(PixelFormat format) { m_pixelFormat = format; }
    int GetBitsPerPixel() const { return BitsPerPixel(m_pixelFormat); }
    bool IsBottomUp() const { return m_bottomUp; }
    bool IsTopDown() const { return !m_bottomUp; }
    void SetBottomUp(bool bottomUp) { m_bottomUp = bottomUp; }

    bool CopyReadOnlyAttributes(const CDIBFormat& file);
    void FillBitmapInfoHeader(BITMAPINFOHEADER& header) const;
    unsigned int GetHash() const;
    void Serialize(CArchive& archive) override;

    int Compare(const CDIBFormat& other) const; // negative, 0 or positive; aspects within a millionth are equal
    friend bool operator==(const CDIBFormat& a, const CDIBFormat& b) { return a.Compare(b) == 0; }
    friend bool operator<(const CDIBFormat& a, const CDIBFormat& b) { return a.Compare(b) < 0; }

private:
    bool m_bottomUp = true;
    PixelFormat m_pixelFormat = PixelFormat::Bgr24;
    std::int32_t m_width = 320;
    std::int32_t m_height = 240;
    double m_pixelAspect = 1;
};

class CMediaStreamInfo : public CObject {
    DECLARE_DYNAMIC(CMediaStreamInfo)
public:
    std::unique_ptr<CMediaStreamInfo> Clone() const { return std::unique_ptr<CMediaStreamInfo>(BaseClone()); }

    // The length, in samples or frames. Films store 32 bits of it: a day at the usual rate of sound.
    std::int64_t GetSampleCount() const { return m_sampleCount; }
    void SetSampleCount(std::int64_t count) { m_sampleCount = std::clamp<std::int64_t>(count, 0, UINT32_MAX); }
    MinerType GetMinerType() const { return m_minerType; }
    void SetMinerType(MinerType type) { m_minerType = type; }
    const FileVersion& GetFileVersion() const { return m_file; } // that was described; its size is not stored
    void SetFileVersion(const FileVersion& file) { m_file = file; }
    const FILETIME& GetModifiedTime() const { return m_file.time; }
    void SetModifiedTime(const FILETIME& time) { m_file = {time, 0}; }
    CTPos GetStartTime() const { return m_startTime; } // from the start of the file's earliest stream
    void SetStartTime(CTPos time) { m_startTime = time; }
    std::int32_t GetFeature() const { return m_feature; } // see the readers; not stored
    void SetFeature(std::int32_t feature) { m_feature = feature; }
    unsigned int GetHash() const;

    // Descriptions of different kinds are unequal; sound comes first.
    friend bool operator==(const CMediaStreamInfo& a, const CMediaStreamInfo& b);
    friend bool operator<(const CMediaStreamInfo& a, const CMediaStreamInfo& b);
    virtual CTDur GetDuration() const = 0;
    virtual CTPos GetMediaEnd() const = 0; // in the stream's own units: samples, frames, or ticks at a variable rate
    virtual CTimeXForm GetScaleMedia2Std() const = 0; // from these units to ticks
    void Serialize(CArchive& archive) override;

protected:
    CMediaStreamInfo() = default;
    CMediaStreamInfo(const CMediaStreamInfo&) = default;
    CMediaStreamInfo& operator=(const CMediaStreamInfo&) = default;
    virtual CMediaStreamInfo* BaseClone() const = 0;
    // Negative, 0 or positive, as this one comes before, with or after another of its kind.
    virtual int Compare(const CMediaStreamInfo& sameKind) const;
    bool CopyReadOnlyAttributes(const CMediaStreamInfo& file);

private:
    std::int64_t m_sampleCount = 0;
    MinerType m_minerType = MinerType_None;
    FileVersion m_file;
    CTPos m_startTime;
    std::int32_t m_feature = 0;
};

class CAudioStreamInfo : public CMediaStreamInfo {
    DECLARE_SERIAL(CAudioStreamInfo)
public:
    explicit CAudioStreamInfo(const CPCMFormat& format = {}) : m_format(format) {}

    std::unique_ptr<CAudioStreamInfo> Clone() const { return std::make_unique<CAudioStreamInfo>(*this); }
    const CPCMFormat& GetPCMFormat() const { return m_format; }
    CPCMFormat& GetPCMFormat() { return m_format; }
    void SetPCMFormat(const CPCMFormat& format) { m_format = format; }
    bool CopyReadOnlyAttributes(const CAudioStreamInfo& file);
    unsigned int GetHash() const;

    CTDur GetDuration() const override;
    CTPos GetMediaEnd() const override { return GetSampleCount(); }
    CTimeXForm GetScaleMedia2Std() const override;
    void Serialize(CArchive& archive) override;

private:
    CMediaStreamInfo* BaseClone() const override { return new CAudioStreamInfo(*this); }
    int Compare(const CMediaStreamInfo& sameKind) const override;

    CPCMFormat m_format;
};

class CVideoStreamInfo : public CMediaStreamInfo {
    DECLARE_SERIAL(CVideoStreamInfo)
public:
    static constexpr double VariableRate = -1;
    static constexpr double StillPicture = 0;

    std::unique_ptr<CVideoStreamInfo> Clone() const { return std::make_unique<CVideoStreamInfo>(*this); }
    const CDIBFormat& GetDIBFormat() const { return m_format; }
    CDIBFormat& GetDIBFormat() { return m_format; }
    void SetDIBFormat(const CDIBFormat& format) { m_format = format; }
    InterlaceType GetInterlacingType() const { return m_interlacing; }
    void SetInterlacingType(InterlaceType type) { m_interlacing = type; }
    double GetFrameRate() const { return m_frameRate; }
    void SetFrameRate(double rate) { m_frameRate = rate; }
    std::int32_t GetRotation() const { return m_rotation; } // in quarter turns, -3 to 3
    void SetRotation(std::int32_t quarters) { m_rotation = quarters % 4; }
    void SetDuration(CTDur duration) { m_duration = duration; } // counts at a variable rate
    bool IsStatic() const;
    bool IsVariableRate() const;
    bool CopyReadOnlyAttributes(const CVideoStreamInfo& file);
    unsigned int GetHash() const;

    CTDur GetDuration() const override;
    CTPos GetMediaEnd() const override;
    CTimeXForm GetScaleMedia2Std() const override;
    void Serialize(CArchive& archive) override;

private:
    CMediaStreamInfo* BaseClone() const override { return new CVideoStreamInfo(*this); }
    int Compare(const CMediaStreamInfo& sameKind) const override;

    double m_frameRate = VariableRate;
    InterlaceType m_interlacing = Interlace_None;
    CDIBFormat m_format;
    CTDur m_duration;
    std::int32_t m_rotation = 0;
};

} // namespace OrvanAV
