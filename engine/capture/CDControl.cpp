#include "engine/capture/CDControl.h"

#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"
#include "platform/base/WindowMessages.h"
#include "platform/media/WmProfile.h"

#include <algorithm>

namespace OrvanAV {

namespace {

// The last three come with the address of their stream, since one may be late.
enum OwnMessage : UINT { DrivesFound = WM_APP, DiscLoaded, EndOfStream, DoneExport, ReadError };

constexpr int SectorsAtOnce = 10;
constexpr int BuffersAhead = 20; // drives take a moment to find their way

CPCMFormat GetFormat() {
    return {AudioDisc::SampleRate, 16, AudioDisc::ChannelCount};
}
CTPos GetTime(std::int64_t sectors) {
    return CTPos(sectors * AudioDisc::SectorSamples * (TicksPerSecond / AudioDisc::SampleRate));
}

Kernel::CPtr<CExportOptions> MakeOptions(CExportOptions::FileType type, const CString& path) {
    Kernel::CPtr<CExportOptions> options = CExportOptions::Create(type);
    options->Set(GUID_OptionFileName, path);
    options->Set(GUID_OptionVideoExport, false);
    options->Set(GUID_OptionAudioExport, true);
    options->Set(GUID_OptionSamplingRate, AudioDisc::SampleRate);
    options->Set(GUID_OptionBitdepth, 16);
    options->Set(GUID_OptionChannels, AudioDisc::ChannelCount);
    if (type == CExportOptions::WindowsMediaVideo) {
        const WmProfile profile{
            .audioBitRate = 192'000, .sampleRate = AudioDisc::SampleRate, .channelCount = AudioDisc::ChannelCount};
        options->Set(GUID_OptionWindowsMediaProfile, profile.ToXml());
    }
    return options;
}

} // namespace

CCDControl::CCDControl(CCDControlEvents& listener)
    : m_listener(listener), m_window(AddWindow(*this)), m_watch(m_window),
      m_thread([this](const std::stop_token& stop) { RunJobs(stop); }) {
    PostMessage(m_window, WM_DEVICECHANGE);
}

CCDControl::~CCDControl() {
    Stop();
    m_thread.request_stop();
    m_thread.join();
    RemoveWindow(m_window);
}

// --- The thread of the drive -----------------------------------------------------------------------------------------
void CCDControl::Post(std::function<void()> job) {
    const std::lock_guard lock(m_lock);
    m_jobs.push_back(std::move(job));
    m_hasJob.notify_one();
}

void CCDControl::RunJobs(const std::stop_token& stop) {
    std::unique_lock lock(m_lock);
    while (m_hasJob.wait(lock, stop, [this] { return !m_jobs.empty(); }) && !stop.stop_requested()) {
        const std::function<void()> job = std::move(m_jobs.front());
        m_jobs.pop_front();
        lock.unlock();
        job();
        lock.lock();
    }
}

void CCDControl::Load(const CString& path) {
    m_disc = nullptr; // a drive lets one have it
    m_disc = AudioDisc::Open(path);
    {
        const std::lock_guard lock(m_lock);
        m_foundTracks = m_disc ? m_disc->GetTracks() : std::vector<AudioDisc::Track>();
        m_foundTitle = m_disc ? m_disc->GetTitle() : CString();
    }
    PostMessage(m_window, DiscLoaded);
}

// One piece after the other: in between others get their turn, or nobody would notice that the disc has been changed.
void CCDControl::Read(const std::shared_ptr<Stream>& stream) {
    if (stream->isWanted && (stream->isRead || ReadPiece(*stream)) && !Store(*stream)) {
        Post([this, stream] { Read(stream); });
    }
}

// False: a file with a hole is no copy.
bool CCDControl::ReadPiece(Stream& stream) {
    const int sector = stream.nextSector, count = std::min(stream.endSector - sector, SectorsAtOnce);
    stream.isRead = true;
    stream.piece = nullptr;
    if (count <= 0) {
        return true;
    }
    const std::int32_t length = count * AudioDisc::SectorSamples;
    const Kernel::CPtr<CAudioBuffer> buffer(new CAudioBuffer);
    buffer->Create(static_cast<std::uint32_t>(length), AudioDisc::ChannelCount, AudioSample_16i,
                   AudioLayout_Interleaved, true);
    bool isRead = m_disc && (stream.isCareful || m_disc->Read(sector, count, buffer->GetData16i(0, 0)));
    for (int i = 0; stream.isCareful && isRead && i < count; ++i) {
        const auto place = static_cast<std::uint32_t>(i * AudioDisc::SectorSamples);
        isRead = stream.isWanted && m_disc->ReadCarefully(sector + i, buffer->GetData16i(0, place));
    }
    if (!isRead && stream.isCareful) {
        PostMessage(m_window, ReadError, reinterpret_cast<WPARAM>(&stream), sector);
        return false;
    }
    stream.piece = new CAudioFrame;
    stream.piece->SetBuffer(buffer);
    stream.piece->SetValidRange({0, length});
    stream.piece->SetSampleRate(AudioDisc::SampleRate);
    stream.piece->SetLogicalRange({GetTime(sector - stream.firstSector), GetTime(sector - stream.firstSector + count)});
    stream.nextSector = sector + count;
    return true;
}

// Waits a little for room. True: that was the end.
bool CCDControl::Store(Stream& stream) {
    constexpr DWORD ShortWait = 50;
    const CTRange range = stream.piece ? stream.piece->GetLogicalRange() : CTRange();
    stream.isRead = !stream.warehouse->TryStoreFrame(stream.piece, range);
    if (stream.isRead) {
        WaitForSingleObject(stream.warehouse->GetSpaceEvent(), ShortWait);
    }
    return !stream.isRead && !stream.piece;
}

// --- Discs -----------------------------------------------------------------------------------------------------------
void CCDControl::OpenDevice(const CString& path) {
    Stop();
    m_path = path;
    m_isLoading = true;
    Post([this, path] { Load(path); });
}

LRESULT CCDControl::WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isOurs = reinterpret_cast<WPARAM>(m_stream.get()) == wParam;
    switch (message) {
    case WM_DEVICECHANGE: // a drive, or what is in one
        Post([this] {
            std::vector<AudioDrive> drives = GetAudioDrives();
            const std::lock_guard lock(m_lock);
            m_foundDrives = std::move(drives);
            PostMessage(m_window, DrivesFound);
        });
        if (!m_path.IsEmpty()) {
            Post([this, path = m_path] {
                if (!m_disc || m_disc->HasChanged()) {
                    Load(path);
                }
            });
        }
        break;
    case DrivesFound: {
        const std::lock_guard lock(m_lock);
        m_drives = m_foundDrives;
        m_hasDrives = true;
    }
        m_listener.OnDrivesChanged();
        break;
    case DiscLoaded: {
        Stop(); // what was heard or saved has gone
        const std::lock_guard lock(m_lock);
        m_tracks = m_foundTracks;
        m_title = m_foundTitle;
        m_isLoading = false;
    }
        m_listener.OnMediaChanged();
        break;
    case EndOfStream:
        if (m_state == Playing && isOurs) {
            Stop();
            m_listener.OnStopped();
        }
        break;
    case DoneExport:
        if (m_state == Capturing && isOurs) {
            OnCaptured(static_cast<HRESULT>(lParam));
        }
        break;
    case ReadError:
        if (m_state == Capturing && isOurs) {
            OnReadError(static_cast<int>(lParam));
        }
        break;
    default:
        break;
    }
    return 0;
}

// --- Tracks ----------------------------------------------------------------------------------------------------------
void CCDControl::StartStream(std::size_t track, int skippedSectors, bool isCareful) {
    const AudioDisc::Track& chosen = m_tracks[track];
    const int end = chosen.start + chosen.length;
    m_start = GetTime(skippedSectors);
    m_stream = std::make_shared<Stream>();
    m_stream->firstSector = m_stream->nextSector = std::min(chosen.start + skippedSectors, end);
    m_stream->endSector = end;
    m_stream->isCareful = isCareful;
    m_stream->warehouse->SetCapacity(BuffersAhead);
    m_stream->warehouse->Pause();
    Post([this, stream = m_stream] { Read(stream); });
}

void CCDControl::PlayTrack(std::size_t track, CTPos from) {
    Stop();
    StartStream(track, static_cast<int>(from.GetSamples() / GetTime(1).GetSamples()), false);
    m_player = new CAudioDispatchThread(nullptr, this);
    m_player->SetAudioDevice(CreateAudioDevice());
    m_player->SetFormat(GetFormat());
    m_player->SetWarehouse(m_stream->warehouse);
    m_player->Pause();
    m_player->Play();
    m_state = Playing;
}

void CCDControl::Pause() {
    if (m_state == Playing) {
        m_player->Pause();
        m_state = Paused;
    }
}

void CCDControl::Resume() {
    if (m_state == Paused) {
        m_player->Play();
        m_state = Playing;
    }
}

bool CCDControl::CaptureTrack(std::size_t track, CExportOptions::FileType type, const CString& path) {
    Stop();
    m_isDamaged = false;
    const Kernel::CPtr<CExportOptions> options = MakeOptions(type, path);
    StartStream(track, 0, true);
    m_exporter = CreateExporter(*options, this);
    const bool isAccepted = m_exporter->Configure(options);
    m_exporter->SetAudioSource(m_stream->warehouse);
    if (!isAccepted || !m_exporter->Open()) {
        m_reason = m_exporter->GetReason();
        Stop();
        return false;
    }
    m_exporter->Close();
    m_capturedFile = path;
    m_written = 0;
    m_exporter->Pause(); // it runs, and waits for the first sound
    m_state = Capturing;
    return true;
}

void CCDControl::Stop() {
    for (CPlayableThread* const taker :
         {static_cast<CPlayableThread*>(m_player), static_cast<CPlayableThread*>(m_exporter)}) {
        if (taker) {
            taker->Pause();
            taker->Stop();
            taker->WaitUntilFinished();
        }
    }
    m_player = nullptr;
    m_exporter = nullptr;
    if (m_stream) {
        m_stream->isWanted = false;
        m_stream->warehouse->Stop();
        m_stream = nullptr;
    }
    m_state = Stopped;
}

CTPos CCDControl::GetPosition() const {
    if (m_state == Capturing) {
        return m_written.load();
    }
    const std::uint64_t heard = m_player ? m_player->GetAudioDevice()->GetRenderedSamples() : 0;
    return heard == CAudioDevice::UnknownSamples
               ? m_start
               : m_start + CTDur(static_cast<std::int64_t>(heard) * (TicksPerSecond / AudioDisc::SampleRate));
}

void CCDControl::OnCaptured(HRESULT result) {
    m_reason = FAILED(result) ? m_exporter->GetReason() : CString();
    Stop();
    m_listener.OnTrackCaptured(SUCCEEDED(result) ? m_capturedFile : CString());
}

void CCDControl::OnReadError(int sector) {
    const std::int64_t seconds = (sector - m_stream->firstSector) * AudioDisc::SectorSamples / AudioDisc::SampleRate;
    m_reason = FormatTranslated(u"The disc cannot be read at %d:%02d of this track.", seconds / 60, seconds % 60);
    m_isDamaged = true;
    Stop();
    m_listener.OnTrackCaptured({});
}

// --- The threads of the sound card and of the exporter ---------------------------------------------------------------
void CCDControl::NotifyEndOfStream() {
    PostMessage(m_window, EndOfStream, reinterpret_cast<WPARAM>(m_stream.get()));
}

void CCDControl::NotifyDoneExport(HRESULT result) {
    PostMessage(m_window, DoneExport, reinterpret_cast<WPARAM>(m_stream.get()), result);
}

void CCDControl::NotifyExportProgress(CTPos position) {
    m_written = position.GetSamples();
}

} // namespace OrvanAV
