#include "platform/discs/MenuStream.h"

#include "platform/base/Translation.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/Components.h"
#include "platform/media/FilterGraph.h"
#include "platform/media/MediaFile.h"
#include "platform/media/PushSource.h"
#include "platform/media/Resampler.h"
#include "platform/media/SoundReader.h"
#include "platform/media/StillImage.h"

#include <cmath>

using namespace OrvanBurnAS;

namespace {

const std::atomic<bool> goOn = false; // one page is read in no time

// --- Pictures --------------------------------------------------------------------------------------------------------
class Pictures : public IAVPushSourceCallback {
public:
    Pictures(const CDiscMenu& menu, const DiscStreamFormat& disc) : m_disc(disc), m_draw(menu.draw) {
        CString reason;
        m_picture = m_draw ? nullptr : ReadStillImage(menu.background, goOn, reason);
        if (!m_draw && !m_picture) {
            throw DiscFailure{reason};
        }
    }

    HRESULT FillSample(CMediaSample& sample) override {
        if (made == count) {
            return S_FALSE;
        }
        if (m_draw || made == 0) {
            m_picture = MakePicture();
        }
        ++made;
        sample.picture = m_picture;
        return m_picture ? S_OK : E_FAIL;
    }

    PictureFormat format; // that the encoder wants
    int count = 0;
    std::atomic<int> made = 0;
    std::atomic<bool> isUnreadable = false;

private:
    std::shared_ptr<const DecodedPicture> MakePicture() {
        const CSize& size = m_disc.size;
        std::vector<BYTE> pixels(static_cast<std::size_t>(size.cx * size.cy * 4));
        if (m_draw) {
            isUnreadable = !m_draw(made / m_disc.frameRate, pixels.data());
            if (isUnreadable) {
                return nullptr;
            }
        } else {
            m_picture->Write(pixels.data(), size.cx * 4, 4, size);
        }
        return DecodedPicture::FromPixels(pixels.data(), size.cx * 4, 4, size, format);
    }

    const DiscStreamFormat& m_disc;
    const decltype(CDiscMenu::draw)& m_draw;
    std::shared_ptr<const DecodedPicture> m_picture;
};

// --- Sound -----------------------------------------------------------------------------------------------------------
// Silence, where there is none: all menus of a disc must have the same kind.
class Sound : public IAVPushSourceCallback {
public:
    Sound(const CString& path, int sampleRate) {
        MediaFileFacts facts;
        CString reason;
        if (path.IsEmpty()) {
            return;
        }
        if (!ReadMediaFile(path, goOn, facts, reason)) {
            throw DiscFailure{reason};
        }
        const auto stream = std::ranges::find(facts.streams, false, &MediaStreamFacts::isVideo);
        if (stream == facts.streams.end() || stream->count <= 0) {
            throw DiscFailure{FormatTranslated(u"There is no sound in \"%s\".", path)};
        }
        seconds = stream->duration;
        m_length = stream->count;
        m_reader = SoundReader::Open(path, static_cast<int>(stream - facts.streams.begin()), goOn, reason);
        if (!m_reader) {
            throw DiscFailure{reason};
        }
        m_resampler = std::make_unique<Resampler>(m_reader->GetSampleRate(), sampleRate);
    }

    HRESULT FillSample(CMediaSample& sample) override {
        const auto part = static_cast<std::size_t>(std::min<std::int64_t>(count - m_made, 4'096));
        if (part == 0) {
            return S_FALSE;
        }
        while (m_waiting.size() < part * 2) {
            if (!m_reader) {
                m_waiting.resize(part * 2);
            } else if (!ReadMore()) {
                return E_FAIL;
            }
        }
        const auto* const bytes = reinterpret_cast<const BYTE*>(m_waiting.data());
        sample.bytes.assign(bytes, bytes + part * 2 * sizeof(std::int16_t));
        m_waiting.erase(m_waiting.begin(), m_waiting.begin() + static_cast<std::ptrdiff_t>(part) * 2);
        m_made += static_cast<std::int64_t>(part);
        return S_OK;
    }

    double seconds = 0;
    std::int64_t count = 0;
    std::atomic<bool> isUnreadable = false; // the music, on its drive

private:
    bool ReadMore() { // from the beginning again, when the music is shorter than the film
        const auto part = static_cast<int>(std::min<std::int64_t>(m_length - m_read, 4'096));
        std::vector<std::int16_t> samples(static_cast<std::size_t>(part) * 2);
        if (m_reader->Read(m_read, part, samples.data()) == MediaResult::Unreadable) {
            isUnreadable = true;
            return false;
        }
        if (m_reader->GetChannelCount() == 1) {
            for (std::size_t i = samples.size(); i-- > 0;) {
                samples[i] = samples[i / 2];
            }
        }
        m_read = (m_read + part) % m_length;
        return m_resampler->Convert(samples, m_waiting);
    }

    std::unique_ptr<SoundReader> m_reader;
    std::unique_ptr<Resampler> m_resampler;
    std::int64_t m_length = 0, m_read = 0; // in samples of the music
    std::int64_t m_made = 0;
    std::vector<std::int16_t> m_waiting;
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
    GraphFilter* Add(GraphFilter* filter) { return AddFilter(filter), filter; }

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
    bitRate = isDVD ? project.menuBitRate : 1'150'000;
    sampleRate = isDVD ? 48'000 : 44'100;
}

void WriteMenuStream(const CDiscMenu& menu, const DiscStreamFormat& format, const CString& path,
                     const std::function<void(double)>& onProgress) {
    const Kernel::CPtr<Pictures> pictures = new Pictures(menu, format);
    const Kernel::CPtr<Sound> sound = new Sound(menu.audio, format.sampleRate);
    const double seconds = menu.loopSeconds > 0 ? menu.loopSeconds : std::max(sound->seconds, 1.0);
    pictures->count = std::max(1, static_cast<int>(std::lround(seconds * format.frameRate)));
    sound->count = std::llround(pictures->count / format.frameRate * format.sampleRate);

    Writer writer(format, path);
    EncoderSettings video{.codec = format.isDVD ? "mpeg2video" : "mpeg1video",
                          .bitRate = format.bitRate,
                          .keyFrameDistance = format.frameRate < 27 ? 12 : 15,
                          .betweenFrames = 2,
                          .wholePictures = EncoderSettings::AmongTopFirst};
    video.minBitRate = video.maxBitRate = video.bitRate;
    video.bufferBits = (format.isDVD ? 224 : 40) * 8'192;
    pictures->format = writer.AddStream(pictures,
                                        {.majortype = CMediaType::Video,
                                         .size = format.size,
                                         .frameRate = format.frameRate,
                                         .pixelAspect = format.pixelAspect},
                                        CLSID_MpegVideoEncoder, video);
    writer.AddStream(sound, {.majortype = CMediaType::Audio, .sampleRate = format.sampleRate, .channelCount = 2},
                     format.isDVD ? CLSID_AC3Encoder : CLSID_MpegAudioEncoder,
                     {.codec = format.isDVD ? "ac3" : "mp2", .bitRate = format.isDVD ? 192'000 : 224'000});
    try {
        writer.RunToEnd(*pictures, onProgress);
    } catch (const DiscFailure&) {
        if (sound->isUnreadable) {
            throw DiscFailure{GetReasonOfDrive() + u"\n" + menu.audio};
        }
        if (pictures->isUnreadable) {
            throw DiscFailure{Translated(u"What moves in the menu cannot be read. Is its drive still connected?")};
        }
        throw;
    }
}
