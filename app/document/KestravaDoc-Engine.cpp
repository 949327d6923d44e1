// The part of the document that works with its render engine.

#include "app/document/DescribeAudio.h"
#include "app/document/DocumentHost.h"
#include "app/document/Glimpse.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/program/BackgroundTasks.h"
#include "engine/description/Recorders.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/mining/DecoderManager.h"
#include "engine/mining/MineOptions.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/WaveformServer.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

namespace {

constexpr DWORD LongestWait = 60'000; // until the engine has come to rest

void OnEngineNotify(CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t) {
    DocumentHost::Get().OnEngineNotify(message, value);
}

} // namespace

// --- The engine ------------------------------------------------------------------------------------------------------
void CKestravaDoc::StartEngine() {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    m_engine = new CRenderEngine(CRenderEngine::Use::Timeline);
    m_engine->Init(false);
    m_engine->AddObserver(OnEngineNotify, 0);
    m_engine->GetWaveformServer()->SetTaskManager(&GetBackgroundTasks());

    CMineOptions mining;
    m_engine->GetMineOptions(mining);
    const auto minerFor = [&](const char16_t* setting) {
        return settings.GetBool(setting) ? MinerType_MpegVideo : MinerType_Mpeg;
    };
    mining.mpegMiner = minerFor(u"DirectShow MPEG Import");
    mining.avchdMiner = minerFor(u"DirectShow AVCHD Import");
    m_engine->SetMineOptions(mining);
    CDecoderManager::Instance().Enable(settings.GetBool(u"Use Custom Filters"));

    CPreviewFileManager& previews = *m_engine->GetPreviewFileManager();
    previews.Enable(settings.GetBool(u"Use Preview Files"));
    previews.SetAutomatic(settings.GetBool(u"Auto Preview Files"));
    previews.SetRootFolders(GetPreviewFolders());
}

void CKestravaDoc::OnCloseDocument() {
    m_engine->RemoveObserver(OnEngineNotify, 0); // the windows that it tells go first
    CDocument::OnCloseDocument();
}

void CKestravaDoc::EndEngine() {
    m_engine->GetPreviewFileManager()->Open({});
    m_engine->Exit();
}

void CKestravaDoc::SetEngineFormats() {
    m_engine->Stop();
    m_engine->WaitForState(PlayState::Stop, LongestWait);
    m_engine->SetFormats(GetTimeline()->GetAudioMaster()->GetStreamInfo(),
                         GetTimeline()->GetVideoMaster()->GetStreamInfo());
}

void CKestravaDoc::ApplyPreviewSettings() {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    CMineOptions mining;
    m_engine->GetMineOptions(mining);
    int least = 0, most = 0, standard = 0;
    GetVideoCacheLimits(least, most, standard);
    const int cache = settings.GetInt(u"Video Cache Size");
    GetVideoCacheSizes(cache ? cache : standard, mining.largeVideoCache, mining.smallVideoCache);
    m_engine->SetMineOptions(mining);

    CVideoRenderOptions rendering = m_engine->GetVideoRenderOptions();
    rendering.useSeveralThreads = settings.GetBool(u"Multi-threaded preview");
    m_engine->SetVideoRenderOptions(rendering);

    CAVQuality quality = m_engine->GetAVQuality();
    InitQuality(quality, settings.GetInt(u"Preview Quality"));
    quality.audio.useProxies = quality.video.useProxies = settings.GetBool(u"Use Proxy Files");
    m_engine->SetAVQuality(quality, true);

    O2DDblRect borders;
    DWORD colour = 0;
    if (settings.GetBool(u"TV Safe Borders")) {
        const double margin = settings.GetInt(u"TV Safe Percent") / 200.0; // half of it on each side
        borders = O2DDblRect(margin, margin, 1 - margin, 1 - margin);
        colour = static_cast<DWORD>(settings.GetInt(u"TV Safe Colour"));
    }
    m_engine->SetPreviewBorders(borders, colour, true);
}

void CKestravaDoc::BeginFilm() {
    SetEngineFormats();
    ApplyPreviewSettings();
    NewDocumentHint hint(*this);
    SendHint(hint);
    if (GetBasket()) {
        DocumentHost::Get().ShowBasket(*GetBasket());
    }
    LocateMissingMedia();
    m_renderPosition = 0;
    UpdateRender();
    m_engine->Pause();
    if (LookAtFilesOf(GetTimeline()->GetFileSources())) { // after the first picture has been asked for
        UpdateRender();
    }
}

// The preview itself draws the title that is being edited. Here it becomes transparent; if it were left out, the clips
// that it covers on its track would show.
void CKestravaDoc::UpdateRender() {
    const CTRange range(0, GetExtent().GetRight());
    Timeline::CDrawSource* const edited = DocumentHost::Get().GetEditedTitle();
    const double opacity = edited ? edited->GetOpacity() : 0;
    if (edited) {
        edited->SetOpacity(0);
    }
    const Glimpse::Describing describing(m_renderPosition);
    CVideoRenderUser* const pictures = m_engine->OpenVideoRender();
    GetTimeline()->GetVideoMaster()->RenderVideo(pictures);
    if (edited) {
        edited->SetOpacity(opacity);
    }
    CAudioRenderUser* const sound = Glimpse::GetPart() ? nullptr : m_engine->OpenAudioRender();
    if (sound) {
        DescribeSound(*GetTimeline(), *sound);
    }
    m_engine->CloseAndSeek(sound, pictures, m_renderPosition, &range);
    m_isNewForPreviewFiles = m_isNewForPreviewFiles || !Glimpse::GetPart();
    if (m_caret != m_renderPosition) {
        m_caret = m_renderPosition;
        SendHint(Hint_CaretMoved);
    }
    SendHint(Hint_PreviewFilesChanged);
}

// --- Parts that were rendered beforehand -----------------------------------------------------------------------------
// They get a description of their own, since the engine's lacks the title that is being typed.
static bool IsRecordingKnown(const Timeline::CFileSource* clip) { // and not only what the film tells of it
    const CMediaStreamInfo* const stream = clip->GetMediaObject()->GetStreamInfo();
    return !clip->IsOffline() && stream && stream->GetFileVersion().size > 0;
}
CPreviewFileManager& CKestravaDoc::GetPreviewFiles() {
    CPreviewFileManager& files = *m_engine->GetPreviewFileManager();
    if (std::exchange(m_isNewForPreviewFiles, false)) {
        Rec::AV::Video::CRecTree film;
        GetTimeline()->GetVideoMaster()->RenderVideo(&film);
        files.SetFilm(film.GetRecList(), std::ranges::all_of(GetTimeline()->GetFileSources(), IsRecordingKnown));
    }
    return files;
}

const std::vector<CTRange>& CKestravaDoc::GetPrerenderedRanges() {
    static const std::vector<CTRange> none;
    const CPreviewFileManager& files = *m_engine->GetPreviewFileManager();
    return files.IsEnabled() && files.HasFiles() ? GetPreviewFiles().GetPrerenderedRanges() : none;
}

void CKestravaDoc::PreviewFilesChanged() {
    m_engine->Refresh();
    SendHint(Hint_PreviewFilesChanged);
}

// --- The caret -------------------------------------------------------------------------------------------------------
void CKestravaDoc::Seek(CTPos position, bool byFrames, bool scrub) {
    if (byFrames) {
        const int count = static_cast<int>(position.GetSamples());
        m_engine->SeekFrames(count);
        position = m_engine->GetSeekFramePos(m_caret, count);
    } else if (position != m_caret || !m_engine->IsPause()) {
        m_engine->Seek(position, scrub);
    }
    m_caret = m_renderPosition = position;
    SendHint(Hint_CaretMoved);
}

void CKestravaDoc::SyncCaretToEngine() {
    m_caret = m_renderPosition = m_engine->GetTimelineTime();
}

bool CKestravaDoc::SaveCaret() {
    m_isCaretSaved = !m_engine->IsPlaying();
    if (m_isCaretSaved) {
        m_savedCaret = m_caret;
    }
    return m_isCaretSaved;
}

void CKestravaDoc::RestoreCaret() {
    Seek(m_savedCaret);
    m_isCaretSaved = false;
}

void CKestravaDoc::QuantizeToFrames(CTPos& position, int mode) {
    if (const CVideoStreamInfo* const video = GetTimeline()->GetVideoMaster()->GetStreamInfo()) {
        OrvanAV::QuantizeToFrames(position, video->GetFrameRate(), static_cast<QuantizeType>(mode));
    }
}

void CKestravaDoc::QuantizeCaret() {
    CTPos position = m_caret;
    QuantizeToFrames(position, Quantize_Down);
    if (position != m_caret) {
        m_engine->Seek(position);
    }
    m_caret = m_renderPosition = position;
}
