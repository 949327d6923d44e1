#include "engine/playback/DVPreview.h"

#include "engine/foundation/Bitmap.h"
#include "engine/foundation/DVPacks.h"
#include "engine/playback/Clock.h"
#include "engine/playback/EncoderFrame.h"
#include "engine/playback/VideoDevice.h"
#include "engine/playback/Warehouse.h"
#include "platform/media/DVFrame.h"
#include "platform/media/Resampler.h"
#include "platform/raster/Deformer.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

namespace {

constexpr int SoundRate = 48'000;
constexpr std::size_t FramesAhead = 3;
constexpr std::int64_t SoundAhead = SoundRate / 6; // samples that still wait when the next buffer is asked for

double GetFrameRate(bool isPal) {
    return isPal ? 25 : 30'000 / 1'001.0;
}

// Where a film of another shape than the screen lies, black around it.
CRect Fit(const CSize& screen, double screenShape, double shape) {
    constexpr double Unseen = 0.04; // the usual formats differ a little
    if (std::abs(shape / screenShape - 1) < Unseen) {
        return {{}, screen};
    }
    const CSize size(RoundToInt(screen.cx * std::min(shape / screenShape, 1.0)),
                     RoundToInt(screen.cy * std::min(screenShape / shape, 1.0)));
    return {CPoint((screen.cx - size.cx) / 2, (screen.cy - size.cy) / 2), size};
}

} // namespace

// --- The camcorder ---------------------------------------------------------------------------------------------------
Kernel::CPtr<CDVPreview> CDVPreview::Connect(const Pictures& pictures, const CVideoStreamInfo& film,
                                             const CPreviewOptions& options) {
    std::unique_ptr<Camcorder> deck = Camcorder::Find(TapeKind::Dv);
    const Kernel::CPtr<CDVPreview> preview = deck ? new CDVPreview(std::move(deck), pictures, options) : nullptr;
    return preview && preview->SetFilm(film) ? preview : nullptr;
}

CDVPreview::CDVPreview(std::unique_ptr<Camcorder> deck, const Pictures& pictures, const CPreviewOptions& options)
    : m_deck(std::move(deck)), m_pictures(pictures), m_delay(std::max(options.outputOffset, 0)),
      m_chosenFormat(options.dvFormat) {
    SetThreadPriority(THREAD_PRIORITY_TIME_CRITICAL);
}

CDVPreview::~CDVPreview() {
    Disconnect();
}

void CDVPreview::Disconnect() {
    m_deck->Close();
    Abort();
    WaitUntilFinished();
}

bool CDVPreview::SetFilm(const CVideoStreamInfo& film) {
    const CSize size = film.GetDIBFormat().GetFrameSize();
    const double shape = film.GetDIBFormat().GetPixelAspectRatio() * size.cx / std::max<double>(size.cy, 1);
    const double rate = film.GetFrameRate();
    const bool isChosen = m_chosenFormat != SuitsFilm;
    const Picture format{.isPal = isChosen ? m_chosenFormat < NTSC
                                           : std::abs(rate - 25) < 0.01 || std::abs(rate - 50) < 0.01,
                         .isWide = isChosen ? m_chosenFormat == WidePAL || m_chosenFormat == WideNTSC : shape > 1.55,
                         .isTopFirst = film.GetInterlacingType() == Interlace_TopFirst,
                         .shape = shape > 0 ? shape : 1};
    if (m_format == format) {
        return m_isSending;
    }
    Disconnect();
    m_format = format;
    m_encoded = nullptr;
    m_picture = m_current = Encode(nullptr);
    m_place = m_current.size();
    {
        const std::lock_guard lock(m_lock);
        DropReady();
    }
    m_isSending = !m_current.empty() && Start() &&
                  m_deck->Send(format.isPal, [this](std::span<BYTE> data) { return Feed(data); });
    return m_isSending;
}

bool CDVPreview::Feed(std::span<BYTE> data) {
    if (m_place == m_current.size()) {
        TakeNext();
    }
    std::copy_n(m_current.begin() + static_cast<std::ptrdiff_t>(m_place), data.size(), data.begin());
    m_place += data.size();
    return true;
}

// The sound is put in only now: it is whole also when pictures are late. Then the one before is sent once more. While
// sound is late the film stands still.
void CDVPreview::TakeNext() {
    m_place = 0;
    const std::lock_guard lock(m_lock);
    const bool isPlaying = m_isOpen && !m_isPaused;
    const int room = m_format->isPal ? 1'920 : m_frames % 5 == 0 ? 1'600 : 1'602;
    const int samples = isPlaying ? static_cast<int>(std::min<std::int64_t>(room, std::ssize(m_sound) / 2)) : 0;
    if (!m_ready.empty() && (samples > 0 || !isPlaying)) {
        m_current.swap(m_ready.front());
        m_ready.pop_front();
    }
    std::vector<SHORT> sound(m_sound.begin(), m_sound.begin() + 2 * samples);
    m_sound.erase(m_sound.begin(), m_sound.begin() + 2 * samples);
    sound.resize(static_cast<std::size_t>(room) * 2);
    DVWriteSound(m_current.data(), m_format->isPal, sound);
    ++m_frames;
    m_sent += samples;
    m_underWay.push_back(samples);
    const auto most = static_cast<std::size_t>(1 + std::lround(m_delay * GetFrameRate(m_format->isPal) / 1'000));
    for (; m_underWay.size() > most; m_underWay.pop_front()) {
        m_heard += m_underWay.front();
    }
    m_heardTime = QueryPerformanceCounter();
    m_changed.SetEvent();
}

// --- Frames ----------------------------------------------------------------------------------------------------------
void CDVPreview::Go() {
    const HANDLE events[] = {GetExitEvent(), m_changed};
    do {
        do {
            ReleasePlayed();
        } while (!IsAborted() && MakeFrame());
    } while (WaitForMultipleObjects(2, events, INFINITE) != WAIT_OBJECT_0);
}

bool CDVPreview::MakeFrame() {
    int drops = 0;
    CTPos time;
    {
        const std::lock_guard lock(m_lock);
        if (m_ready.size() >= FramesAhead) {
            return false;
        }
        drops = m_drops;
        time = GetNextTime();
    }
    std::vector<BYTE> frame = GetPicture(time);
    const std::lock_guard lock(m_lock);
    if (drops == m_drops) { // or it is of no use any more: the next one is
        m_ready.push_back(std::move(frame));
    }
    return true;
}

// In the film, when the next frame will be seen.
CTPos CDVPreview::GetNextTime() const {
    const double rate = GetFrameRate(m_format->isPal);
    double ahead =
        (static_cast<double>(m_ready.size()) + 0.5) / rate; // in its middle, or small deviations would decide
    CTPos time;
    if (m_pictures.clock) {
        time = m_pictures.clock->GetPlaybackTime();
        ahead += m_delay / 1'000.0;
    } else {
        time.SetSamplesAtRate(m_sent, SoundRate);
    }
    return time + CTDur(Seconds(ahead));
}

const std::vector<BYTE>& CDVPreview::GetPicture(CTPos playback) {
    Kernel::CPtr<CVideoFrame> frame = m_pictures.window->GetCurrentFrame();
    if (m_pictures.warehouse->IsPlaying()) {
        const CContextPtr<CMediaFrame> next = m_pictures.warehouse->FindFrame(playback);
        frame = next ? dynamic_cast<CVideoFrame*>(next.Get()) : frame.Get();
    }
    if (frame && frame->GetBitmap() && frame != m_encoded) {
        if (std::vector<BYTE> picture = Encode(frame); !picture.empty()) {
            m_picture = std::move(picture);
        }
        m_encoded = frame;
    }
    return m_picture;
}

std::vector<BYTE> CDVPreview::Encode(const CVideoFrame* frame) const {
    const PictureFormat format = GetDVPictureFormat(m_format->isPal);
    const CRect screenRect({}, format.size);
    CRect place = Fit(format.size, m_format->isWide ? 16 / 9.0 : 4 / 3.0, m_format->shape);
    place.OffsetRect(0, m_format->isTopFirst); // a line lower the fields change places, and their order is right
    std::shared_ptr<const DecodedPicture> picture;
    if (frame && place == screenRect) {
        picture = GetPictureFor(*frame, format);
    } else {
        CBitmap screen;
        if (!screen.CreateEx(format.size.cx, format.size.cy, PixelFormat::Bgr32, true, true)) {
            return {};
        }
        if (frame) {
            CDeformer deformer;
            deformer.PushTransform(O2DLtGeneral::FromTo(frame->GetValidRect(), place));
            deformer.Apply(screen, *frame->GetBitmap(), frame->GetValidRect(), place & screenRect);
        }
        picture = DecodedPicture::FromPixels(std::as_const(screen).GetBits(CPoint()), screen.GetRowByteInc(),
                                             screen.GetBytesPerPixel(), format.size, format);
    }
    std::vector<BYTE> data = picture ? EncodeDVFrame(*picture) : std::vector<BYTE>();
    if (!data.empty()) {
        DVWriteVAUX(data.data(), m_format->isPal, m_format->isWide);
    }
    return data;
}

// --- Sound -----------------------------------------------------------------------------------------------------------
bool CDVPreview::Open(const CPCMFormat& format) {
    SetFormat(format);
    m_resampler = std::make_unique<Resampler>(format.GetSampleRate(), SoundRate);
    m_isOpen = true;
    ApplyPauses();
    return true;
}

void CDVPreview::Close() {
    if (m_isOpen.exchange(false)) {
        Flush();
        ClearBuffers();
    }
    EndPauses();
}

bool CDVPreview::Render(CAudioFrame* frame) {
    const CAudioBuffer& buffer = *frame->GetBuffer();
    const SHORT* const left = buffer.GetData16i(0, 0);
    const SHORT* const right = buffer.GetData16i(std::min(buffer.GetChannelCount(), 2) - 1, 0);
    if (!m_isOpen || !left || !right) {
        return false;
    }
    std::vector<SHORT> pairs, sound;
    for (std::size_t i = 0; i < buffer.GetSampleCount(); ++i) {
        const std::size_t place = i * static_cast<std::size_t>(buffer.GetSampleStride());
        pairs.insert(pairs.end(), {left[place], right[place]});
    }
    if (!m_resampler->Convert(pairs, sound)) {
        return false;
    }
    const std::lock_guard lock(m_lock);
    m_sound.insert(m_sound.end(), sound.begin(), sound.end());
    m_buffers.push_back({frame, m_sent + std::ssize(m_sound) / 2});
    m_changed.SetEvent();
    return true;
}

// The next buffer is wanted early: the bus does not wait. The last one is only over when it has been heard.
void CDVPreview::ReleasePlayed() {
    std::vector<CContextPtr<CAudioFrame>> played;
    {
        const std::lock_guard lock(m_lock);
        while (!m_buffers.empty() && m_buffers.front().end <= (m_buffers.size() > 1 ? m_sent + SoundAhead : m_heard)) {
            played.push_back(std::move(m_buffers.front().frame));
            m_buffers.pop_front();
        }
    }
    for (CContextPtr<CAudioFrame>& frame : played) {
        OnBufferDone(std::move(frame));
    }
}

void CDVPreview::Flush() {
    std::deque<Buffer> played;
    {
        const std::lock_guard lock(m_lock);
        played.swap(m_buffers);
        m_sound.clear();
        m_underWay.clear();
        m_sent = m_heard = 0;
        DropReady();
    }
    for (Buffer& buffer : played) {
        OnBufferDone(std::move(buffer.frame));
    }
}

// What was made for a film that plays does not suit one that stands, and the other way round.
void CDVPreview::SetPaused(bool paused) {
    const std::lock_guard lock(m_lock);
    m_isPaused = paused;
    DropReady();
}

void CDVPreview::DropReady() {
    m_ready.clear();
    ++m_drops;
    m_changed.SetEvent();
}

std::uint64_t CDVPreview::GetRenderedSamples() const {
    if (!m_isOpen) {
        return UnknownSamples;
    }
    const std::lock_guard lock(m_lock);
    const std::int64_t since =
        (QueryPerformanceCounter() - m_heardTime) * SoundRate / QueryPerformanceFrequency(); // so that it runs evenly
    const std::int64_t heard = m_heard + (m_underWay.empty() ? 0 : std::min<std::int64_t>(since, m_underWay.front()));
    return static_cast<std::uint64_t>(heard * GetFormat().GetSampleRate() / SoundRate);
}

} // namespace OrvanAV
