#include "app/shell/KestravaView.h"

#include "app/document/AudioObjects.h"
#include "app/document/Glimpse.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/VideoObjects.h"
#include "app/edits/Selected.h"
#include "app/panes/GalleriesPane.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/MainFrame.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/timeline/BaseControl.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <ranges>

IMPLEMENT_DYNCREATE(CKestravaView, CView)

BEGIN_MESSAGE_MAP(CKestravaView, CView)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_SETFOCUS, OnSetFocus)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_MESSAGE(WM_END_OF_STREAM, OnEndOfStream)
ON_MESSAGE(WM_OUTPUT_FORMAT_CHANGED, OnOutputFormatChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT TimelineId = 100, StoryboardId = 101;

CKestravaView* theView = nullptr;

// Describing a long film to the engine takes longer than painting it, and one edit sends several hints. So that is done
// once, when the edits pause. A glimpse of the film is quick, and does not wait.
constexpr UINT_PTR RenderTimer = 1;
constexpr UINT RenderDelay = 30; // milliseconds

bool IsLongFilm() {
    constexpr int ManyClips = 300;
    TrackEnum film;
    film.Traverse(GetOpenDocument()->GetTimeline());
    int clips = 0;
    for (const auto* tracks : {&film.sounds, &film.pictures}) {
        for (const Timeline::CTrack* const track : *tracks) {
            clips += track->GetChildCount();
        }
    }
    return clips >= ManyClips;
}

} // namespace

CKestravaView* GetKestravaView() {
    return theView;
}

CKestravaView::CKestravaView()
    : m_pane(GetMainFrame(), Pane_View, 0), m_storyboard(std::make_unique<Storyboard::Control>()),
      m_rulerUnits(GetAppAttributesMgr().GetInt(u"Ruler Units")) {
    theView = this;
}
CKestravaView::~CKestravaView() {
    SetRulerUnit(nullptr);
    theView = nullptr;
}

int CKestravaView::OnCreate(CREATESTRUCTW* create) {
    const bool created = CView::OnCreate(create) == 0 && m_pane.CreatePaneWindow(this);
    auto& [overTimeline, overStoryboard] = m_toolBars;
    overTimeline.AddToolBar(IDW_TIMELINE_BAR);
    overTimeline.AddToolBar(IDW_TIMELINE_CONTEXT);
    overTimeline.AddToolBar(IDW_TIMELINE_EDIT, true);
    overStoryboard.AddToolBar(IDW_STORYBOARD_BAR);
    overStoryboard.AddToolBar(IDW_STORYBOARD_CONTEXT);
    overStoryboard.AddToolBar(IDW_STORYBOARD_EDIT, true);
    if (!created || !overTimeline.Create(&m_pane) || !overStoryboard.Create(&m_pane) ||
        !m_timeline.Create(&m_pane, TimelineId) || !m_storyboard->Create(&m_pane, StoryboardId)) {
        return -1;
    }
    overStoryboard.ShowWindow(SW_HIDE);
    m_targets = BaseCmdTarget::MakeAll();
    return 0;
}

void CKestravaView::OnSize(UINT type, int width, int height) {
    CView::OnSize(type, width, height);
    m_pane.MoveWindow(0, 0, width, height);
    LayOut();
}

void CKestravaView::LayOut() {
    CRect client;
    m_pane.GetClientRect(&client);
    CToolbarWnd& toolBars = m_toolBars[IsStoryboardMode()];
    const int bars = toolBars.LayoutButtons(client.Width());
    toolBars.MoveWindow(0, 0, client.Width(), bars);
    client.top = std::min(bars, client.bottom);
    m_timeline.MoveWindow(client);
    m_storyboard->MoveWindow(client);
}

bool CKestravaView::IsStoryboardMode() const {
    return m_storyboard->GetTrack() != nullptr;
}

BaseControl* CKestravaView::GetActiveControl() {
    return IsStoryboardMode() ? static_cast<BaseControl*>(m_storyboard.get()) : &m_timeline;
}

void CKestravaView::ShowStoryboard(Timeline::CTrack* track) {
    BaseControl* const before = GetActiveControl();
    m_storyboard->SetTrack(track);
    m_selection.SetAlwaysLinked(IsStoryboardMode());
    if (GetActiveControl() == before) {
        return;
    }
    m_toolBars[!IsStoryboardMode()].ShowWindow(SW_HIDE);
    m_toolBars[IsStoryboardMode()].ShowWindow(SW_SHOWNA);
    GetActiveControl()->ShowWindow(SW_SHOWNA);
    GetActiveControl()->SetFocus();
    before->ShowWindow(SW_HIDE);
    LayOut();
    if (!IsStoryboardMode() && std::exchange(m_isNewToTimeline, false)) {
        GetParentFrame()->PostMessage(WM_COMMAND, ID_TIMELINE_ZOOM_ALL);
    }
    if (GalleriesPane* const galleries = GetGalleriesPane()) {
        for (const int gallery : {Pane_Envelopes, Pane_AudioEffects}) {
            galleries->EnableChildPane(gallery, !IsStoryboardMode());
        }
    }
    m_selection.Select(GetSelected() ? GetSelected()->Clone() : nullptr); // its properties are others in each mode
}

void CKestravaView::OnSetFocus(CWnd* before) {
    CView::OnSetFocus(before);
    GetActiveControl()->SetFocus();
}

// --- Commands --------------------------------------------------------------------------------------------------------
bool CKestravaView::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    PreviewPane& preview = *GetPreviewPane();
    if (code == CN_COMMAND && !info && (preview.OnToolCommand(id) || GetActiveControl()->OnWMCommand(id))) {
        return true;
    }
    if (code == CN_UPDATE_COMMAND_UI && preview.OnToolUpdateCommand(static_cast<CCmdUI*>(extra))) {
        return true;
    }
    const bool handled = std::ranges::any_of(
        std::views::reverse(m_targets), [&](const auto& target) { return target->OnCmdMsg(id, code, extra, info); });
    return handled || CView::OnCmdMsg(id, code, extra, info);
}

LRESULT CKestravaView::OnEndOfStream(WPARAM, LPARAM) {
    // An export may have begun meanwhile: it would begin again in the middle of its file.
    return GetRenderEngine()->IsExportMode() ? 0 : SendMessage(WM_COMMAND, ID_STOP);
}

LRESULT CKestravaView::OnOutputFormatChanged(WPARAM, LPARAM) {
    const OrvanAV::CVideoStreamInfo format = GetRenderEngine()->GetVideoFormat();
    GetPreviewPane()->SetVideoFormat(&format);
    return 0;
}

// --- Hints -----------------------------------------------------------------------------------------------------------
void CKestravaView::OnUpdate(CView* sender, LPARAM hint, CObject* object) {
    if (hint) {
        OnHint(*reinterpret_cast<HintObject*>(hint));
    } else {
        CView::OnUpdate(sender, hint, object);
    }
}

void CKestravaView::OnHint(HintObject& hint) {
    const int id = hint.GetID();
    ForgetTrials();
    if (id == Hint_NewDocument || id == Hint_FormatChanged) {
        SetRulerUnit(CreateRulerUnit()); // before the others show times with it
    }
    m_timeline.OnHint(hint);
    m_isNewToTimeline |= id == Hint_NewDocument && IsStoryboardMode();
    if (IsStoryboardMode() && (id == Hint_DocumentEmptied || !m_storyboard->GetTrack()->GetTimeline())) {
        ShowStoryboard(nullptr); // its track leaves the film
    }
    m_storyboard->OnHint(hint);
    for (const auto& target : std::views::reverse(m_targets)) {
        target->OnHint(hint);
    }
    CHintManager::Instance().BroadcastHint(hint);
    // While the film is scrubbed, only a moved render position counts.
    m_isRenderDue |= id == (GetOpenDocument()->IsCaretSaved() ? Hint_RenderPosition : Hint_AfterChange);
    if (id == Hint_BeforePlay) {
        UpdateRenderIfDue();
    } else {
        UpdateRenderSoon();
    }
}

void CKestravaView::UpdateRenderSoon() {
    if (m_isRenderDue && !Glimpse::IsLive() && IsLongFilm()) {
        SetTimer(RenderTimer, RenderDelay, [](HWND window, UINT, UINT_PTR timer, DWORD) {
            ::KillTimer(window, timer);
            theView->UpdateRenderIfDue();
        });
    } else {
        UpdateRenderIfDue();
    }
}

void CKestravaView::UpdateRenderIfDue() {
    if (m_renderHolds == 0 && std::exchange(m_isRenderDue, false)) {
        GetOpenDocument()->UpdateRender();
    }
}

RenderHold::RenderHold() {
    ++theView->m_renderHolds;
}
RenderHold::~RenderHold() {
    --theView->m_renderHolds;
    if (IsFilmPlaying()) {
        theView->UpdateRenderIfDue();
    } else {
        theView->UpdateRenderSoon();
    }
}

// --- Times -----------------------------------------------------------------------------------------------------------
std::unique_ptr<RulerUnit> CKestravaView::CreateRulerUnit() const {
    const CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    const OrvanAV::CVideoStreamInfo* const video = timeline.GetVideoMaster()->GetStreamInfo();
    const OrvanAV::CAudioStreamInfo* const audio = timeline.GetAudioMaster()->GetStreamInfo();
    const double frameRate = video && !video->IsVariableRate() ? video->GetFrameRate() : 25;
    switch (m_rulerUnits) {
    case Units_TimeAndFrames:
        return std::make_unique<TimeAndFramesUnit>(frameRate);
    case Units_Frames:
        return std::make_unique<FramesUnit>(frameRate);
    case Units_Samples:
        return std::make_unique<SamplesUnit>(audio ? audio->GetPCMFormat().GetSampleRate() : 44'100);
    default:
        return std::make_unique<TimeUnit>();
    }
}

void CKestravaView::SetRulerUnits(int units) {
    m_rulerUnits = units;
    GetAppAttributesMgr().Set(u"Ruler Units", units);
    SetRulerUnit(CreateRulerUnit());
    Invalidate();
    GetOpenDocument()->SendHint(Hint_DisplayMode);
}
