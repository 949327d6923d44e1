#pragma once

// Plays, shows and exports a film. Describe the film on the recorders that the engine hands out, then ask for what it
// shall do:
//
//   engine->Init(false);
//   engine->SetFormats(&audio, &video);
//   CVideoRenderUser* pictures = engine->OpenVideoRender();   describe them; the sound likewise
//   engine->CloseAndSeek(sound, pictures, position, &range);
//   engine->Pause() or Play()
//
// The engine's own thread carries out the requests in their order, but leaves out what a later one makes useless.
// Any thread may make them. What is said to belong to the owner is called by one thread, that of the user interface.
//
// Playback time is what the clock shows: it begins at 0 with each seek. A map says where on the timeline that is.

#include "engine/foundation/RenderOptions.h"
#include "engine/foundation/RenderServices.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/playback/AVDispatch.h"
#include "engine/playback/PlaybackMap.h"

class CWnd;
struct O2DDblRect;
class O2DLtGeneral;

namespace OrvanAV {

namespace Cmd {
class CDataCache;
}
namespace Rec {
class CRecList;
namespace AV {
namespace Audio {
class CRecTree;
}
namespace Video {
class CRecTree;
}
} // namespace AV
} // namespace Rec

class CAVExport;
class CAVPreview;
class CAudioDevice;
class CAudioManufactureThread;
class CAudioRenderUser;
class CAudioWarehouse;
class CClock;
class CDVPreview;
class CExportConfig;
class CManufactureThread;
class CExportOptions;
class CPosterServer;
class CPreviewFileManager;
class CVideoFrame;
class CVideoManufactureThread;
class CVideoRenderUser;
class CVideoWarehouse;
class CVideoWindowHandler;
class CWaveformServer;
struct CMineOptions;

class CRenderEngine : public CWinThread, public CPlayable, public CAVDispatchObserver, public RenderServices {
    DECLARE_MESSAGE_MAP()
public:
    enum class Use {
        Timeline, // with a server of its own for the posters there
        Preview,
        Export // nothing is shown or heard
    };
    explicit CRenderEngine(Use use = Use::Preview);
    ~CRenderEngine() override; // after Exit

    bool Init(bool serversOff); // starts the thread
    // Stops all threads and waits for them. One that still hangs after so long, in a file on a silent drive, stays
    // until the process ends, and the engine with it.
    void Exit(DWORD ms = 3'000);

    // --- Requests ---
    void Stop() override;
    bool Pause() override;
    bool Play() override;
    bool WaitForState(PlayState state, DWORD ms) override; // also for what was asked for before
    void Seek(CTPos position, bool scrub = false);         // scrub: lets a paused film be heard there for a moment
    void SeekFrames(int count);                            // only in Pause
    void SetPlayRate(double rate);                         // times the normal speed; negative: backwards
    void Refresh();                                        // makes the picture of a paused film again
    void StartFlush() override;
    void EndFlush(DWORD ms); // waits at most so long for the first picture
    void EndFlush() override { EndFlush(0); }

    // --- The description. One of each kind is open at a time ---
    CVideoRenderUser* OpenVideoRender();
    CAudioRenderUser* OpenAudioRender();
    void CloseVideoRender(CVideoRenderUser* user, bool discard); // shown from the next frame on
    void CloseAudioRender(CAudioRenderUser* user, bool discard);
    // Both at once, and the part of the film that is played (null: as before). A film that plays goes on where it is;
    // otherwise the position is sought.
    void CloseAndSeek(CAudioRenderUser* audio, CVideoRenderUser* video, CTPos position, const CTRange* range);
    void SetEndTime(CTPos end);

    // --- Time ---
    CTPos GetTimelineTime() const; // what is being shown
    CTPos GetPlaybackTime() override;
    double GetPlayRate() const { return m_map.GetRate(); }
    CTimeXForm GetPlaybackToTimelineTransform(CTPos playback) const { return m_map.GetTransform(playback); }
    std::optional<CTPos> FindArrival(CTPos timeline) { return m_map.FindArrival(timeline, GetPlaybackTime()); }
    CTPos GetSeekFramePos(CTPos position, int frames) const; // so many frames on, but not before 0

    // --- Formats, of the owner. Null: as before ---
    bool SetFormats(const CAudioStreamInfo* audio, const CVideoStreamInfo* video); // false when one is refused
    bool SetVideoFormat(const CVideoStreamInfo& format);
    // A film that plays is interrupted for it. Tells the user when no device can play the format.
    bool SetAudioFormat(const CAudioStreamInfo& format);
    CVideoStreamInfo GetVideoFormat() const;       // any thread
    CVideoStreamInfo GetWantedVideoFormat() const; // also while another one is exported. Any thread
    CAudioStreamInfo GetAudioFormat() const;
    CSize GetFrameSize() const { return GetVideoFormat().GetDIBFormat().GetFrameSize(); }

    // --- The preview, of the owner ---
    // With a camcorder the film is interrupted. Without one, or when it refuses, only the window is left.
    void SetPreviewOptions(const CPreviewOptions& options);
    CPreviewOptions::DisplayMode GetVideoPreviewMode() const;
    bool HasLostCamcorder() const;                          // it has been switched off: choose other options
    CVideoWindowHandler* GetVideoWindowHandler() const;     // null: nothing is shown
    Kernel::CPtr<CVideoFrame> GetVideoPreviewFrame() const; // the one on show, or null
    void SetPreviewBorders(const O2DDblRect& borders, DWORD colour, bool refresh);
    void SetLevelsMeter(CLevelsMeter* meter);
    void OnVideoDeviceParams(const CRect& client, const O2DLtGeneral& view, bool repaint); // how the film is looked at
    bool HasAudioDevice() const;
    // A film that plays in silence stops, and is heard from then on. Others are taken to another device by the system.
    void OnAudioDeviceChange();

    // --- How it is rendered ---
    void SetVideoRenderOptions(const CVideoRenderOptions& options);
    CVideoRenderOptions GetVideoRenderOptions() const;
    void SetAVQuality(const CAVQuality& quality, bool refresh);
    CAVQuality GetAVQuality() const;
    void SetAllowAlpha(bool allow);
    bool IsAllowAlpha() const { return m_allowAlpha; }
    void MuteAudio(bool mute);
    void SetVideoOptimizePipeline(bool optimise);
    bool IsVideoOptimizePipeline() const;
    void GenerateVideoDotFile(); // the next graph is written to a file, to be looked at
    void GenerateAudioDotFile();
    double GetVideoManufactureRate() const; // the part of the frames that is made: 1 when none is left out
    int GetRenderedFrames() const;

    // --- Export, of the owner ---
    void EnterExportMode(); // stops the film. See IsExportMode whether it came to that
    bool ConfigureExport(CExportConfig* config, CExportOptions* options); // then Play; false when it cannot be written
    void LeaveExportMode();                                               // stops the film
    bool IsExportMode() const { return m_export != nullptr; }
    void SuspendExport();
    void ResumeExport();
    void NextExportPass();
    CTPos GetExportProgress() const;
    void NotifyDoneExport(HRESULT result); // any thread
    void OnUnreadableFile(const CString& path, HRESULT result) override;

    // --- Media files ---
    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path, int milliseconds) override;
    // The window gets the message when the answer is there: the request in wParam, the result in lParam.
    int RequestFileFormats(const CString& path, CWnd* window, UINT message);
    void RevokeFormatRequest(int request);
    bool FetchFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, int request);
    void SetMineOptions(const CMineOptions& options);
    void GetMineOptions(CMineOptions& options) const;
    void StopMiningFile(const CString& path); // then the file can be moved or deleted. Stops count
    void StartMiningFile(const CString& path);
    void FlushFile(const CString& path);
    void FlushFormats();
    void FlushMine();

    // --- Its parts. Null where the engine has none ---
    CMine* GetMine() override { return m_mine; }
    CBitmapAllocator* GetBitmapAllocator() override { return m_bitmapAllocator.get(); }
    CEffectCache* GetVideoEffectCache() override { return m_videoEffectCache; }
    CAudioEffectCache* GetAudioEffectCache() override { return m_audioEffectCache; }
    CAudioLevelsCache* GetAudioLevelsCache() override { return m_audioLevelsCache; }
    Cmd::CDataCache* GetDataCache() const { return m_dataCache.get(); }
    CClock* GetClock() const { return m_clock; }
    CAudioDevice* GetAudioDevice() const { return m_audioDevice; }
    CAudioWarehouse* GetAudioWarehouse() const { return m_audioWarehouse; }
    CVideoWarehouse* GetVideoWarehouse() const { return m_videoWarehouse; }
    CVideoManufactureThread* GetVideoManufacturer() const { return m_videoMaker; }
    CAudioManufactureThread* GetAudioManufacturer() const { return m_audioMaker; }
    CPosterServer* GetPosterServer(int index) const;
    int GetPosterServerCount() const { return static_cast<int>(m_posterServers.size()); }
    CWaveformServer* GetWaveformServer() const { return m_waveformServer; }
    CPreviewFileManager* GetPreviewFileManager() const { return m_previewFiles; }

    // --- For its outputs ---
    void NotifyEndOfStream() override;
    void TidyAudioLevelsCache(CTPos position) override;

protected:
    bool InitInstance() override;
    int ExitInstance() override;
    void OnStateChange(PlayState state) override;
    int GetChildObjectCount() const override { return static_cast<int>(GetChildren().size()); }
    CPlayable* GetChildObject(int index) const override { return GetChildren()[static_cast<std::size_t>(index)]; }

private:
    struct Saved { // during an export
        Kernel::CPtr<CVideoManufactureThread> videoMaker;
        Kernel::CPtr<CAudioManufactureThread> audioMaker;
        Kernel::CPtr<CAVPreview> preview;
    };

    void SetWarehouseLimits();
    void ReplaceAudioDevice();
    std::vector<CPlayable*> GetChildren() const;   // in the order in which they change their states
    std::vector<CPlayable*> GetFlushOrder() const; // makers first
    std::vector<CManufactureThread*> GetMakers() const;
    int GetStreamSignalCount() const; // how many ends of streams make the end of the film

    // What the messages of its thread ask for.
    void OnState(WPARAM state, LPARAM);
    void OnSeek(WPARAM flags, LPARAM position);
    void OnSeekFrames(WPARAM, LPARAM count);
    void OnRate(WPARAM, LPARAM rate);
    void OnRefresh(WPARAM, LPARAM);
    void OnStartFlush(WPARAM, LPARAM);
    void OnEndFlush(WPARAM ms, LPARAM);
    void OnPark(WPARAM request, LPARAM);
    bool PrivateState(PlayState state); // false when it took too long
    struct SeekRequest;
    void DoSeek(SeekRequest request);
    void MergeSeeks(SeekRequest& request);
    void BeginSeek(CTPos position);
    void EndSeek(CTPos position, DWORD ms, bool scrub); // waits at most so long for the first picture
    void RenderAgain(DWORD ms);                         // what a paused film shows
    void RenderLeftOut();                               // the same, where that was late, left out or outdated
    void PrivateStartFlush();
    void PrivateEndFlush(DWORD ms);
    void RequestState(PlayState state);
    void StopAndWait();
    void SetExactReading(bool exact);
    CAudioStreamInfo GetWantedAudioFormat() const;
    bool Park(); // its thread waits until m_runs is signalled; false when it did not answer

    std::vector<Kernel::CPtr<CPosterServer>> m_posterServers;
    Kernel::CPtr<CWaveformServer> m_waveformServer;
    Kernel::CPtr<CAudioLevelsCache> m_audioLevelsCache;
    Kernel::CPtr<CAudioEffectCache> m_audioEffectCache;
    Kernel::CPtr<CEffectCache> m_videoEffectCache;
    Kernel::CPtr<CPreviewFileManager> m_previewFiles;
    const std::unique_ptr<CBitmapAllocator> m_bitmapAllocator;
    const std::unique_ptr<Cmd::CDataCache> m_dataCache;
    Kernel::CPtr<CMine> m_mine;
    bool m_serversOff = false;

    // What plays. Changed by the owner while the engine's thread is parked, or stopped and idle.
    Kernel::CPtr<CClock> m_clock;
    Kernel::CPtr<CAudioDevice> m_audioDevice;
    Kernel::CPtr<CAVPreview> m_preview;
    Kernel::CPtr<CDVPreview> m_camcorder; // null: the film is only shown here
    Kernel::CPtr<CAudioWarehouse> m_audioWarehouse;
    Kernel::CPtr<CVideoWarehouse> m_videoWarehouse;
    Kernel::CPtr<CAudioManufactureThread> m_audioMaker;
    Kernel::CPtr<CVideoManufactureThread> m_videoMaker;
    Kernel::CPtr<CAVExport> m_export;
    Kernel::CPtr<CAudioWarehouse> m_exportAudioWarehouse;
    Kernel::CPtr<CVideoWarehouse> m_exportVideoWarehouse;
    Saved m_saved;

    PlaybackMap m_map;
    std::atomic<int> m_endsOfStream = 0;

    // --- The engine's thread ---
    PlayState m_lastRequest = PlayState::Stop;
    bool m_isOutdated = false; // what is on show: somebody wanted it to be made again while the film played
    CEvent m_runs{true, true}; // not signalled: it is parked
    CEvent m_parked;
    std::atomic<WPARAM> m_parkRequest = 0; // the one that counts; 0: none
    std::mutex m_requestLock;              // guards the number, and the event against it
    int m_stateRequests = 0;               // that are not carried out yet
    CEvent m_hasNoStateRequest{true, true};

    // --- The description ---
    mutable std::mutex m_descriptionLock; // guards what follows
    std::unique_ptr<Rec::AV::Video::CRecTree> m_videoRecorder;
    std::unique_ptr<Rec::AV::Audio::CRecTree> m_audioRecorder;
    Kernel::CPtr<Rec::CRecList> m_nextVideo; // for the next seek
    Kernel::CPtr<Rec::CRecList> m_nextAudio;
    CTRange m_fullRange;

    mutable std::mutex m_formatLock; // guards what follows
    CVideoStreamInfo m_wantedVideo;  // while the film plays; an export has formats of its own
    CAudioStreamInfo m_wantedAudio;
    CVideoStreamInfo m_video;
    CAudioStreamInfo m_audio;
    CVideoRenderOptions m_renderOptions;
    std::atomic<bool> m_allowAlpha = false;
};

} // namespace OrvanAV
