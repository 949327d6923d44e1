#include "engine/playback/RenderEngine.h"

#include "engine/audio/AudioLevelsCache.h"
#include "engine/audioeffects/AudioEffect.h"
#include "engine/description/Recorders.h"
#include "engine/effects/EffectCache.h"
#include "engine/exporting/AVExport.h"
#include "engine/foundation/BitmapAllocator.h"
#include "engine/mining/Mine.h"
#include "engine/playback/AVPreview.h"
#include "engine/playback/AudioManufactureThread.h"
#include "engine/playback/DVPreview.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/VideoManufactureThread.h"
#include "engine/servers/PosterServer.h"
#include "engine/servers/WaveformServer.h"
#include "engine/video/DataCache.h"
#include "platform/base/Messages.h"

#include <bit>

namespace OrvanAV {

namespace {

enum : UINT {
    StateRequest = WM_APP + 101,
    SeekMessage = WM_APP + 102,
    SeekFramesMessage = WM_APP + 103,
    RateMessage = WM_APP + 104,
    RefreshMessage = WM_APP + 105,
    StartFlushMessage = WM_APP + 106,
    EndFlushMessage = WM_APP + 107,
    ParkMessage = WM_APP + 108
};

// In wParam of a seek.
constexpr WPARAM SeekAlways = 1; // also while the film plays
constexpr WPARAM SeekScrub = 2;

constexpr DWORD StateTimeout = 50'000;
constexpr DWORD StopTimeout = 60'000;
constexpr DWORD ParkTimeout = 30'000;
constexpr DWORD RenderTimeout = 500;

// Takes the next message if it is one of this kind.
bool TakeNext(UINT message, MSG& taken) {
    return PeekMessage(&taken, nullptr, 0, 0, PM_NOREMOVE) && taken.message == message &&
           PeekMessage(&taken, nullptr, message, message, PM_REMOVE);
}

} // namespace

struct CRenderEngine::SeekRequest {
    CTPos position; // negative: none
    bool always = false;
    bool scrub = false;
    bool installs = true; // the description that was closed before
};

BEGIN_MESSAGE_MAP(CRenderEngine, CWinThread)
ON_MESSAGE(StateRequest, OnState)
ON_MESSAGE(SeekMessage, OnSeek)
ON_MESSAGE(SeekFramesMessage, OnSeekFrames)
ON_MESSAGE(RateMessage, OnRate)
ON_MESSAGE(RefreshMessage, OnRefresh)
ON_MESSAGE(StartFlushMessage, OnStartFlush)
ON_MESSAGE(EndFlushMessage, OnEndFlush)
ON_MESSAGE(ParkMessage, OnPark)
END_MESSAGE_MAP()

CRenderEngine::CRenderEngine(Use use)
    : m_audioEffectCache(new CAudioEffectCache), m_videoEffectCache(new CEffectCache),
      m_previewFiles(new CPreviewFileManager(this)), m_bitmapAllocator(std::make_unique<CBitmapAllocator>()),
      m_dataCache(std::make_unique<Cmd::CDataCache>()), m_mine(new CMine), m_audioWarehouse(new CAudioWarehouse(this)),
      m_videoWarehouse(new CVideoWarehouse(this)), m_audioMaker(new CAudioManufactureThread(*this)),
      m_videoMaker(new CVideoManufactureThread(*this)) {
    m_bAutoDelete = false;
    SetThreadPriority(THREAD_PRIORITY_ABOVE_NORMAL);
    m_mine->SetBitmapAllocator(m_bitmapAllocator.get());
    m_dataCache->SetCountLimit(5);
    m_fullRange.SetFull();

    m_audioMaker->SetWarehouse(m_audioWarehouse);
    m_videoMaker->SetWarehouse(m_videoWarehouse);
    SetWarehouseLimits();
    CAVQuality quality = GetAVQuality();
    InitQuality(quality, 2);
    SetAVQuality(quality, false);

    m_posterServers.emplace_back(new CPosterServer(*this, 4 << 20));
    if (use == Use::Timeline) {
        m_posterServers.emplace_back(new CPosterServer(*this, 20 << 20));
    }
    if (use != Use::Export) {
        m_clock = new CClock(this);
        m_preview = new CAVPreview(*this);
        m_preview->SetVideoWarehouse(m_videoWarehouse);
        m_preview->SetAudioWarehouse(m_audioWarehouse);
        m_preview->SetClock(m_clock);
        ReplaceAudioDevice();
        m_waveformServer = new CWaveformServer(*this);
        m_audioLevelsCache = new CAudioLevelsCache;
    }
}

CRenderEngine::~CRenderEngine() {
    OnStateClear();
}

void CRenderEngine::SetWarehouseLimits() {
    m_videoWarehouse->SetCapacity(IsExportMode() ? 5 : 15);
    m_videoWarehouse->SetMergeLimit(0);
    m_audioWarehouse->SetMergeLimit(IsExportMode() ? 0 : 50);
}

// Another one may have been plugged in since the last was made.
void CRenderEngine::ReplaceAudioDevice() {
    if (m_camcorder && m_preview->GetPreviewOptions().audioMode == 1) {
        m_audioDevice = m_camcorder;
    } else {
        m_audioDevice = CreateAudioDevice();
    }
    m_preview->SetAudioDevice(m_audioDevice);
    m_clock->SetAudioDevice(m_audioDevice);
}

bool CRenderEngine::Init(bool serversOff) {
    m_serversOff = serversOff;
    m_mine->StartUp(); // here, or a file that is asked for at once would count as missing
    return CreateThread();
}

bool CRenderEngine::InitInstance() {
    if (!m_serversOff) {
        for (CPosterServer* const server : m_posterServers) {
            server->Start();
        }
        if (m_waveformServer) {
            m_waveformServer->Start();
        }
    }
    return true;
}

void CRenderEngine::Exit(DWORD ms) {
    const DWORD start = GetTickCount();
    Stop();
    WaitForState(PlayState::Stop, ms);
    if (PostThreadMessage(WM_QUIT, 0, 0) &&
        WaitForSingleObject(m_hThread, ms - std::min(ms, GetTickCount() - start)) != WAIT_OBJECT_0) {
        CPlayable::AddRef(); // for the thread
    }
}

int CRenderEngine::ExitInstance() {
    for (CPosterServer* const server : m_posterServers) {
        server->Exit();
    }
    if (m_waveformServer) {
        m_waveformServer->Exit();
    }
    m_mine->Shutdown(); // answers what they still wait for: a slow drive may take half a minute to describe a file
    if (m_waveformServer) {
        m_waveformServer->WaitUntilFinished();
    }
    for (CPosterServer* const server : m_posterServers) {
        server->WaitUntilFinished();
    }
    return CWinThread::ExitInstance();
}

std::vector<CPlayable*> CRenderEngine::GetChildren() const {
    std::vector<CPlayable*> children{m_preview,   m_clock,          m_exportAudioWarehouse, m_exportVideoWarehouse,
                                     m_export,    m_audioWarehouse, m_audioMaker,           m_videoWarehouse,
                                     m_videoMaker};
    std::erase(children, nullptr);
    return children;
}

std::vector<CManufactureThread*> CRenderEngine::GetMakers() const {
    std::vector<CManufactureThread*> makers{m_videoMaker, m_audioMaker};
    std::erase(makers, nullptr);
    return makers;
}

// --- States ----------------------------------------------------------------------------------------------------------
void CRenderEngine::Stop() {
    RequestState(PlayState::Stop);
}

bool CRenderEngine::Pause() {
    return RequestState(PlayState::Pause), true;
}

bool CRenderEngine::Play() {
    return RequestState(PlayState::Play), true;
}

void CRenderEngine::RequestState(PlayState state) {
    const std::lock_guard lock(m_requestLock);
    if (PostThreadMessage(StateRequest, static_cast<WPARAM>(state), 0)) {
        ++m_stateRequests;
        m_hasNoStateRequest.ResetEvent();
    }
}

void CRenderEngine::OnState(WPARAM state, LPARAM) {
    int requests = 1;
    for (MSG next; TakeNext(StateRequest, next); ++requests) {
        state = next.wParam;
    }
    const auto wanted = static_cast<PlayState>(state);
    if (wanted != m_lastRequest || !IsStateFixedAs(wanted)) {
        m_lastRequest = wanted;
        const bool played = IsPlay();
        bool isReached = PrivateState(PlayState::Pause);
        if (played && wanted == PlayState::Pause) {
            RenderLeftOut();
        }
        isReached = (wanted == PlayState::Pause || PrivateState(wanted)) && isReached;
        if (isReached) {
            NotifyObservers(NotifyMsg::StateReached, static_cast<std::int64_t>(wanted));
        }
    }
    const std::lock_guard lock(m_requestLock);
    if ((m_stateRequests -= requests) == 0) {
        m_hasNoStateRequest.SetEvent();
    }
}

bool CRenderEngine::PrivateState(PlayState state) {
    if (IsStateFixedAs(state)) {
        return true;
    }
    ForceState(state);
    return CPlayable::WaitForState(state, StateTimeout);
}

// Observers hear of the state that was asked for, not of the Pause on the way to it.
void CRenderEngine::OnStateChange(PlayState state) {
    if (state == PlayState::Stop) {
        m_endsOfStream = 0;
    }
    SetReached(state);
}

bool CRenderEngine::WaitForState(PlayState state, DWORD ms) {
    const DWORD start = GetTickCount();
    return WaitForSingleObject(m_hasNoStateRequest, ms) == WAIT_OBJECT_0 &&
           CPlayable::WaitForState(state, ms - std::min(ms, GetTickCount() - start));
}

void CRenderEngine::StopAndWait() {
    Stop();
    WaitForState(PlayState::Stop, StopTimeout);
}

// --- Flushes ---------------------------------------------------------------------------------------------------------
void CRenderEngine::StartFlush() {
    PostThreadMessage(StartFlushMessage, 0, 0);
}

void CRenderEngine::EndFlush(DWORD ms) {
    PostThreadMessage(EndFlushMessage, ms, 0);
}

void CRenderEngine::OnStartFlush(WPARAM, LPARAM) {
    PrivateStartFlush();
}

void CRenderEngine::OnEndFlush(WPARAM ms, LPARAM) {
    PrivateEndFlush(static_cast<DWORD>(ms));
}

// Flushes begin with those who make frames, and end with those who show them: else old frames would appear in between.
void CRenderEngine::PrivateStartFlush() {
    CPlayable::StartFlush();
    for (CPlayable* const child : GetFlushOrder()) {
        child->StartFlush();
    }
}

void CRenderEngine::PrivateEndFlush(DWORD ms) {
    m_endsOfStream = 0;
    // Sound begins together with the first picture.
    const Kernel::CPtr<CAudioDevice> device = m_preview && IsPlay() ? m_preview->GetAudioDevice() : nullptr;
    if (device) {
        device->Pause();
    }
    if (m_audioLevelsCache) {
        m_audioLevelsCache->Flush();
    }
    const std::vector<CPlayable*> children = GetFlushOrder();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        (*child)->EndFlush();
    }
    CPlayable::EndFlush();
    if (!IsFlushing()) {
        m_map.Start();
        if (m_preview && !IsStop()) {
            m_preview->WaitForRender(ms);
        }
    }
    if (device) {
        device->Resume();
    }
}

std::vector<CPlayable*> CRenderEngine::GetFlushOrder() const {
    std::vector<CPlayable*> children{m_videoMaker,     m_audioMaker,     m_export, m_preview,
                                     m_videoWarehouse, m_audioWarehouse, m_clock};
    std::erase(children, nullptr);
    return children;
}

// --- Seeking ---------------------------------------------------------------------------------------------------------
void CRenderEngine::Seek(CTPos position, bool scrub) {
    PostThreadMessage(SeekMessage, scrub ? SeekAlways | SeekScrub : SeekAlways, position.GetSamples());
}

void CRenderEngine::SeekFrames(int count) {
    if (IsPause()) {
        PostThreadMessage(SeekFramesMessage, 0, count);
    }
}

void CRenderEngine::OnSeek(WPARAM flags, LPARAM position) {
    DoSeek({.position = position, .always = (flags & SeekAlways) != 0, .scrub = (flags & SeekScrub) != 0});
}

void CRenderEngine::OnSeekFrames(WPARAM, LPARAM count) {
    DoSeek({.position = GetSeekFramePos(GetTimelineTime(), static_cast<int>(count)), .installs = false});
}

// Seeks and steps that follow at once become one with it. While the film plays, only those count that always seek.
void CRenderEngine::MergeSeeks(SeekRequest& request) {
    for (MSG next;;) {
        if (TakeNext(SeekMessage, next)) {
            const bool always = (next.wParam & SeekAlways) != 0;
            if (next.lParam >= 0 && (always || !request.always || !IsPlay())) {
                request.position = next.lParam;
            }
            request.always = request.always || always;
            request.scrub = (next.wParam & SeekScrub) != 0;
            request.installs = true;
        } else if (TakeNext(SeekFramesMessage, next)) {
            request.position = GetSeekFramePos(request.position, static_cast<int>(next.lParam));
        } else {
            return;
        }
    }
}

void CRenderEngine::DoSeek(SeekRequest request) {
    MergeSeeks(request);
    Kernel::CPtr<Rec::CRecList> video, audio;
    if (request.installs) {
        const std::lock_guard lock(m_descriptionLock);
        video = std::exchange(m_nextVideo, nullptr);
        audio = std::exchange(m_nextAudio, nullptr);
    }
    const bool seeks = request.position >= 0 && (request.always || !IsPlay());
    if (seeks) {
        BeginSeek(request.position);
    }
    const auto install = [&](CManufactureThread* maker, Rec::CRecList* film) {
        if (maker) {
            const std::lock_guard lock(m_descriptionLock); // or an end that is set meanwhile would get lost
            maker->SetFullRange(m_fullRange);
            if (film) {
                maker->SetPlayTree(film);
            }
        }
    };
    install(m_videoMaker, video);
    install(m_audioMaker, audio);
    if (seeks) {
        EndSeek(request.position, RenderTimeout, request.scrub);
    }
}

// Whatever has been made for another position is dropped.
void CRenderEngine::BeginSeek(CTPos position) {
    NotifyObservers(NotifyMsg::SeekStarted, position.GetSamples());
    m_map.Seek(position);
    PrivateStartFlush();
}

void CRenderEngine::EndSeek(CTPos position, DWORD ms, bool scrub) {
    for (CManufactureThread* const maker : GetMakers()) {
        maker->SetSeekTime(position);
    }
    if (scrub && m_preview && IsPause()) {
        m_preview->SetSeekFlag();
    }
    PrivateEndFlush(ms);
}

void CRenderEngine::RenderAgain(DWORD ms) {
    if (IsPause()) {
        const CTPos position = GetTimelineTime();
        BeginSeek(position);
        EndSeek(position, ms, false);
    }
}

void CRenderEngine::RenderLeftOut() {
    CTPos end;
    {
        const std::lock_guard lock(m_descriptionLock);
        end = m_fullRange.GetRight(); // there the last picture stays
    }
    const bool isOutdated = std::exchange(m_isOutdated, false);
    if (m_preview && !IsExportMode() && GetTimelineTime() < end &&
        (isOutdated || m_preview->IsBehind(GetPlaybackTime()))) {
        RenderAgain(0);
    }
}

void CRenderEngine::Refresh() {
    PostThreadMessage(RefreshMessage, 0, 0);
}

void CRenderEngine::OnRefresh(WPARAM, LPARAM) {
    for (MSG next; TakeNext(RefreshMessage, next);) {
    }
    m_isOutdated = !IsPause();
    RenderAgain(RenderTimeout);
}

void CRenderEngine::SetPlayRate(double rate) {
    PostThreadMessage(RateMessage, 0, std::bit_cast<LPARAM>(rate));
}

void CRenderEngine::OnRate(WPARAM, LPARAM rate) {
    for (MSG next; TakeNext(RateMessage, next);) {
        rate = next.lParam;
    }
    const CTPos turn = m_audioMaker ? m_audioMaker->GetNextPlaybackStartPos() : CTPos();
    if (!m_map.SetRate(std::bit_cast<double>(rate), turn)) {
        return;
    }
    if (IsPause()) {
        RenderAgain(0);
    } else if (m_videoMaker) { // it is ahead of the sound, and has made pictures for the old speed
        m_videoMaker->MakeAgainFrom(turn);
    }
}

// --- Time ------------------------------------------------------------------------------------------------------------
CTPos CRenderEngine::GetPlaybackTime() {
    return m_clock ? m_clock->GetPlaybackTime() : CTPos();
}

CTPos CRenderEngine::GetTimelineTime() const {
    return m_preview ? m_map.GetTimelineTime(m_clock->GetPlaybackTime()) : CTPos();
}

CTPos CRenderEngine::GetSeekFramePos(CTPos position, int frames) const {
    const double rate = GetVideoFormat().GetFrameRate();
    return rate > 0 ? FrameStart(std::max<std::int64_t>(FrameAt(position, rate) + frames, 0), rate) : position;
}

// --- The description -------------------------------------------------------------------------------------------------
CVideoRenderUser* CRenderEngine::OpenVideoRender() {
    const std::lock_guard lock(m_descriptionLock);
    m_videoRecorder = std::make_unique<Rec::AV::Video::CRecTree>();
    return m_videoRecorder.get();
}

CAudioRenderUser* CRenderEngine::OpenAudioRender() {
    const std::lock_guard lock(m_descriptionLock);
    m_audioRecorder = std::make_unique<Rec::AV::Audio::CRecTree>();
    return m_audioRecorder.get();
}

void CRenderEngine::CloseVideoRender(CVideoRenderUser*, bool discard) {
    const std::lock_guard lock(m_descriptionLock);
    if (m_videoRecorder && m_videoMaker && !discard) {
        m_videoMaker->SetPlayTree(m_videoRecorder->GetRecList());
    }
    m_videoRecorder = nullptr;
}

void CRenderEngine::CloseAudioRender(CAudioRenderUser*, bool discard) {
    const std::lock_guard lock(m_descriptionLock);
    if (m_audioRecorder && m_audioMaker && !discard) {
        m_audioMaker->SetPlayTree(m_audioRecorder->GetRecList());
    }
    m_audioRecorder = nullptr;
}

void CRenderEngine::CloseAndSeek(CAudioRenderUser*, CVideoRenderUser*, CTPos position, const CTRange* range) {
    {
        const std::lock_guard lock(m_descriptionLock);
        if (m_videoRecorder) {
            m_nextVideo = m_videoRecorder->GetRecList();
            m_videoRecorder = nullptr;
        }
        if (m_audioRecorder) {
            m_nextAudio = m_audioRecorder->GetRecList();
            m_audioRecorder = nullptr;
        }
        if (range) {
            m_fullRange = *range;
        }
    }
    PostThreadMessage(SeekMessage, 0, position.GetSamples());
}

void CRenderEngine::SetEndTime(CTPos end) {
    const std::lock_guard lock(m_descriptionLock);
    m_fullRange.SetRight(end);
    for (CManufactureThread* const maker : GetMakers()) {
        maker->SetFullRange(m_fullRange);
    }
}

// --- For its outputs -------------------------------------------------------------------------------------------------
void CRenderEngine::NotifyEndOfStream() {
    for (const CManufactureThread* const maker : GetMakers()) {
        if (const std::optional<CTPos> end = maker->GetFormerEnd(); end && !IsExportMode()) {
            return Seek(std::min(GetTimelineTime(), *end)); // it plays on
        }
    }
    if (++m_endsOfStream == GetStreamSignalCount()) {
        m_endsOfStream = 0;
        NotifyObservers(NotifyMsg::EndOfStream, 0);
    }
}

void CRenderEngine::TidyAudioLevelsCache(CTPos position) {
    if (m_audioLevelsCache) {
        m_audioLevelsCache->TidyCache(position);
    }
}

CPosterServer* CRenderEngine::GetPosterServer(int index) const {
    return index >= 0 && index < GetPosterServerCount() ? m_posterServers[static_cast<std::size_t>(index)].Get()
                                                        : nullptr;
}

// --- Parking ---------------------------------------------------------------------------------------------------------
// Either the thread takes the request or the caller takes it back, when it has waited too long: never both.
bool CRenderEngine::Park() {
    static std::atomic<WPARAM> lastRequest;
    const WPARAM request = ++lastRequest;
    m_parkRequest = request;
    if (!PostThreadMessage(ParkMessage, request, 0)) {
        return false;
    }
    WPARAM pending = request;
    return WaitForSingleObject(m_parked, ParkTimeout) == WAIT_OBJECT_0 ||
           !m_parkRequest.compare_exchange_strong(pending, 0);
}

void CRenderEngine::OnPark(WPARAM request, LPARAM) {
    m_runs.ResetEvent();
    if (m_parkRequest.compare_exchange_strong(request, 0)) {
        m_parked.SetEvent();
        WaitForSingleObject(m_runs, INFINITE);
    }
}

} // namespace OrvanAV
