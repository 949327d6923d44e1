#include "platform/discs/MenuStream.h"

#include "platform/media/CodecSettings.h"
#include "platform/media/Components.h"
#include "platform/media/FilterGraph.h"
#include "platform/media/MediaFile.h"
#include "platform/media/PushSource.h"
#include "platform/media/SoundReader.h"
#include "platform/media/StillImage.h"
#include "platform/media/VideoReader.h"

#include <cmath>

using namespace OrvanBurnAS;

namespace {

const std::atomic<bool> goOn = false; // one page is read in no time

MediaStreamFacts FindStream(const CString& path, bool isVideo, int& index) {
    MediaFileFacts facts;
    CString reason;
    if (!ReadMediaFile(path, goOn, facts, reason)) {
        throw DiscFailure{reason};
    }
    for (index = 0; index < static_cast<int>(facts.streams.size()); ++index) {
        const MediaStreamFacts& stream = facts.streams[static_cast<std::size_t>(index)];
        if (stream.isVideo == isVideo) {
            return stream;
        }
    }
    throw DiscFailure{u"Something is missing in \"" + path + u"\"."};
}

// --- Pictures --------------------------------------------------------------------------------------------------------
class Pictures : public IAVPushSourceCallback {
public:
    Pictures(const CDiscMenu& menu, const DiscStreamFormat& disc)
        : m_draw(menu.draw), m_frameRate(disc.frameRate), m_size(disc.size) {
        CString reason;
        if (m_draw) {
            return;
        }
        if (menu.isMoving) {
            int stream = 0;
            facts = FindStream(menu.background, true, stream);
            m_film = VideoReader::Open(menu.background, stream, goOn, reason);
        } else {
            m_picture = ReadStillImage(menu.background, goOn, reason);
        }
        if (!m_film && !m_picture) {
            throw DiscFailure{reason};
        }
    }

    HRESULT FillSample(CMediaSample& sample) override {
        if (made == count) {
            return S_FALSE;
        }
        if (m_film) { // one that is too short stands still at its end
            m_film->Read(std::min<std::int64_t>(made, facts.count - 1), m_picture);
        }
        if (m_draw) {
            m_picture = Draw(made / m_frameRate);
        }
        ++made;
        sample.picture = m_picture = Convert();
        return m_picture ? S_OK : E_FAIL;
    }

    MediaStreamFacts facts; // of a film
    PictureFormat format;   // that the encoder wants
    int count = 0;
    std::atomic<int> made = 0;

private:
    std::shared_ptr<const DecodedPicture> Draw(double seconds) const {
        std::vector<BYTE> pixels(static_cast<std::size_t>(m_size.cx * m_size.cy * 4));
        m_draw(seconds, pixels.data());
        return FromPixels(pixels);
    }
    std::shared_ptr<const DecodedPicture> Convert() const {
        if (!m_picture || m_picture->Fits(format)) {
            return m_picture;
        }
        std::vector<BYTE> pixels(static_cast<std::size_t>(m_size.cx * m_size.cy * 4));
        m_picture->Write(pixels.data(), m_size.cx * 4, 4, m_size);
        return FromPixels(pixels);
    }
    std::shared_ptr<const DecodedPicture> FromPixels(const std::vector<BYTE>& pixels) const {
        return DecodedPicture::FromPixels(pixels.data(), m_size.cx * 4, 4, m_size, format);
    }

    const std::function<void(double seconds, BYTE* pixels)> m_draw;
    const double m_frameRate;
    const CSize m_size;
    std::unique_ptr<VideoReader> m_film;
    std::shared_ptr<const DecodedPicture> m_picture;
};

// --- Sound -----------------------------------------------------------------------------------------------------------
// Silence, where there is none: all menus of a disc must have the same kind.
class Sound : public IAVPushSourceCallback {
public:
    Sound(const CString& path, int sampleRate) {
        if (path.IsEmpty()) {
            return;
        }
        int stream = 0;
        CString reason;
        seconds = FindStream(path, false, stream).duration;
        m_reader = SoundReader::Open(path, stream, goOn, reason);
        if (!m_reader || m_reader->GetSampleRate() != sampleRate) {
            throw DiscFailure{m_reader ? CString(u"The sound of a menu does not suit the disc.") : reason};
        }
    }

    HRESULT FillSample(CMediaSample& sample) override {
        const auto part = static_cast<int>(std::min<std::int64_t>(count - m_made, 4'096));
        if (part <= 0) {
            return S_FALSE;
        }
        std::vector<std::int16_t> samples(static_cast<std::size_t>(part) * 2);
        if (m_reader) {
            m_reader->Read(m_made, part, samples.data());
            if (m_reader->GetChannelCount() == 1) {
                for (std::size_t i = samples.size(); i-- > 0;) {
                    samples[i] = samples[i / 2];
                }
            }
        }
        const auto* const bytes = reinterpret_cast<const BYTE*>(samples.data());
        sample.bytes.assign(bytes, bytes + samples.size() * sizeof(std::int16_t));
        m_made += part;
        return S_OK;
    }

    double seconds = 0;
    std::int64_t count = 0;

private:
    std::unique_ptr<SoundReader> m_reader;
    std::int64_t m_made = 0;
};

// --- Both in one stream ----------------------------------------------------------------------------------------------
class Writer : FilterGraph {
public:
    Writer(const DiscStreamFormat& format, const CString& path) : m_mux(*Add(CoCreateInstance(CLSID_MpegMux))) {
        Query<IModuleConfig<MuxerSettings>>(&m_mux)->GetSettings().container = format.isDVD ? "dvd" : "vcd";
        GraphFilter& file = *Add(CoCreateInstance(CLSID_FileWriter));
        Query<IFileSinkFilter>(&file)->SetFileName(path, true); // half a stream is thrown away with its folder
        ConnectDirect(m_mux.GetOutput(), file.GetInput());
    }

    // What the source's pictures shall be like.
    PictureFormat AddStream(IAVPushSourceCallback* callback, const CMediaType& type, const GUID& encoderId,
                            const EncoderSettings& settings) {
        auto* const source = new CAVPushSource;
        source->SetMediaType(type);
        source->SetCallback(callback);
        Add(source);
        GraphFilter& encoder = *Add(CoCreateInstance(encoderId));
        Query<IModuleConfig<EncoderSettings>>(&encoder)->GetSettings() = settings;
        if (!ConnectDirect(source->GetOutput(), encoder.GetInput()) ||
            !ConnectDirect(encoder.GetOutput(), m_mux.GetInput(m_streamCount++))) {
            throw DiscFailure{GetReason()};
        }
        return encoder.GetInput()->pictureFormat;
    }

    void RunToEnd(const Pictures& pictures, const std::function<void(double)>& onProgress) {
        if (FAILED(Run())) {
            throw DiscFailure{GetReason()};
        }
        while (WaitForSingleObject(GetEventHandle(), 100) != WAIT_OBJECT_0) {
            onProgress(static_cast<double>(pictures.made) / pictures.count);
        }
        const bool isComplete = GetEvent() == EC_COMPLETE;
        Stop();
        if (!isComplete) {
            throw DiscFailure{GetReason()};
        }
    }

private:
    GraphFilter* Add(GraphFilter* filter) { return AddFilter(filter, {}), filter; }

    GraphFilter& m_mux;
    std::size_t m_streamCount = 0;
};

} // namespace

DiscStreamFormat::DiscStreamFormat(const CDiscProject& project) {
    const bool isPal = project.format == TVFormat::PAL;
    isDVD = project.type == ProjectType::DVD;
    size = isDVD ? CSize(720, isPal ? 576 : 480) : CSize(352, isPal ? 288 : 240);
    frameRate = isPal ? 25 : 30'000 / 1'001.0;
    pixelAspect = (project.isWidescreen ? 16.0 / 9 : 4.0 / 3) * size.cy / size.cx;
    sampleRate = isDVD ? 48'000 : 44'100;
}

void WriteMenuStream(const CDiscMenu& menu, const DiscStreamFormat& format, const CString& path,
                     const std::function<void(double)>& onProgress) {
    const Kernel::CPtr<Pictures> pictures = new Pictures(menu, format);
    const Kernel::CPtr<Sound> sound = new Sound(menu.audio, format.sampleRate);
    const double seconds = menu.loopSeconds > 0 ? menu.loopSeconds
                           : menu.isMoving      ? pictures->facts.duration
                                                : std::max(sound->seconds, 1.0);
    pictures->count = std::max(1, static_cast<int>(std::lround(seconds * format.frameRate)));
    sound->count = std::llround(pictures->count / format.frameRate * format.sampleRate);

    Writer writer(format, path);
    EncoderSettings video{.codec = format.isDVD ? "mpeg2video" : "mpeg1video",
                          .bitRate = format.isDVD ? 7'000'000 : 1'150'000,
                          .keyFrameDistance = format.frameRate < 27 ? 12 : 15,
                          .betweenFrames = 2};
    video.minBitRate = video.maxBitRate = video.bitRate;
    video.bufferBits = (format.isDVD ? 224 : 40) * 8'192;
    pictures->format = writer.AddStream(pictures,
                                        {.majortype = CMediaType::Video,
                                         .size = format.size,
                                         .frameRate = format.frameRate,
                                         .pixelAspect = format.pixelAspect,
                                         .fields = static_cast<CMediaType::Fields>(pictures->facts.interlacing)},
                                        CLSID_MpegVideoEncoder, video);
    writer.AddStream(sound, {.majortype = CMediaType::Audio, .sampleRate = format.sampleRate, .channelCount = 2},
                     format.isDVD ? CLSID_AC3Encoder : CLSID_MpegAudioEncoder,
                     {.codec = format.isDVD ? "ac3" : "mp2", .bitRate = format.isDVD ? 192'000 : 224'000});
    writer.RunToEnd(*pictures, onProgress);
}
