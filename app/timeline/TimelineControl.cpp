#include "app/timeline/TimelineControl.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"
#include "app/timeline/ObjectController.h"
#include "engine/servers/ServerMessages.h"
#include "platform/base/Messages.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"

namespace TimelineUI {

using namespace OrvanAV;

namespace {

constexpr UINT audioScrollId = 2, videoScrollId = 3;
constexpr UINT FreeRetired = WM_USER + 100;
constexpr auto mastersSetting = u"Show Masters";

} // namespace

BEGIN_MESSAGE_MAP(Control, BaseTimelineControl)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(FreeRetired, OnFreeRetired)
ON_MESSAGE(PosterReady, OnPosterReady)
ON_MESSAGE(WaveformReady, OnWaveformReady)
END_MESSAGE_MAP()

Control::Control()
    : m_keys(LoadAccelerators(IDR_TIMELINE_KEYS)), m_showMasters(GetAppAttributesMgr().GetBool(mastersSetting, false)) {
    SetRoot(&m_layout);
    m_root.Attach(*this);
}
Control::~Control() {
    m_root.Clear();
    GetAppAttributesMgr().Set(mastersSetting, m_showMasters);
}

bool Control::Create(CWnd* parent, UINT id) {
    if (!BaseTimelineControl::Create(parent, id) || !m_videoScroll.Create(this, videoScrollId) ||
        !m_audioScroll.Create(this, audioScrollId)) {
        return false;
    }
    m_layout.CreateChildren();
    return true;
}

bool Control::PreTranslateMessage(MSG* message) {
    return TranslateAccelerator(AfxGetMainWnd()->m_hWnd, m_keys, message) ||
           BaseTimelineControl::PreTranslateMessage(message);
}

CRenderEngine* Control::GetRenderEngine() const {
    return ::GetRenderEngine();
}

CTRange Control::GetSelectionRange() const {
    const SourceSelection* const clips = GetKestravaView()->GetSelectionHolder().GetSourceSelection(false);
    return clips ? clips->GetRange() : CTRange();
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void Control::OnSize(UINT, int width, int height) {
    if (width > 0 && height > 0) {
        Relayout();
        UpdateScrollBar();
    }
}

void Control::Relayout() {
    CRect client;
    GetClientRect(&client);
    const int barWidth = GetSystemMetrics(SM_CXVSCROLL), barHeight = GetSystemMetrics(SM_CYHSCROLL);
    m_layout.SetRect({0, 0, client.right - barWidth, client.bottom});
    for (const bool audio : {false, true}) {
        const CRect rows = m_layout.GetSectionRect(audio);
        CSimpleScrollBar& bar = GetSectionScrollBar(audio);
        bar.MoveWindow(rows.right, rows.top, barWidth, rows.Height());
        bar.SetRange(0, std::max(GetSectionHeight(audio), 1));
    }
    const CRect axis = m_layout.GetTimeLayout().GetRect();
    GetScrollBar().MoveWindow(axis.left, client.bottom - barHeight, axis.Width(), barHeight);
    OnViewChanged();
    Invalidate();
}

void Control::OnPaint() {
    CPaintDC paint(this);
    const CRect dirty = paint.m_ps.rcPaint;
    if (!dirty.IsRectEmpty()) {
        OUIMemoryDC dc(paint, dirty);
        dc.FillSolidRect(&dirty, GetSysColor(COLOR_BTNFACE)); // beside the scroll bars
        PaintBoxes(dc);
        DrawDragImage(dc);
    }
}

int Control::GetSectionHeight(bool audio) const {
    const Controller* const section = m_root.GetSection(audio);
    return section ? section->GetTotalHeight() : 0;
}

void Control::OnVScrollPos(int position, CSimpleScrollBar* bar) {
    m_layout.SetSectionScroll(bar == &m_audioScroll, position);
    OnViewChanged();
    Invalidate();
}

void Control::ScrollSection(bool audio, int by) {
    GetSectionScrollBar(audio).SetPos(by, false, true);
}

void Control::SetShowMasters(bool show) {
    if (std::exchange(m_showMasters, show) != show) {
        m_root.SetShowMasters(show);
        Relayout();
    }
}

// --- The film --------------------------------------------------------------------------------------------------------
void Control::BuildRows() {
    TimeLayout& axis = m_layout.GetTimeLayout();
    m_root.Build({&m_layout.GetHeaders(false), &m_layout.GetHeaders(true)},
                 {&axis.GetToolLayout().GetStrips(false), &axis.GetToolLayout().GetStrips(true)});
    m_root.SetShowMasters(m_showMasters);
}

void Control::UpdateDuration() {
    CTPos end = GetOpenDocument()->GetExtent().GetRight();
    for (const Timeline::CMarker* const marker : GetOpenDocument()->GetMarkers().GetAll()) {
        if (!marker->IsInfinitePos()) {
            end = std::max(end, marker->GetPos());
        }
    }
    SetDuration(CTDur(end));
    UpdateScrollBar();
}

void Control::OnHint(HintObject& hint) {
    const int id = hint.GetID();
    switch (id) {
    case Hint_AfterChange:
    case Hint_AfterMarkerChange:
        UpdateDuration();
        break;
    case Hint_AfterLinking:
        GetKestravaView()->GetSelectionHolder().RefreshLinked();
        break;
    case Hint_DocumentEmptied: // what is selected dies with it
        GetKestravaView()->Unselect(nullptr);
        m_root.Clear();
        break;
    case Hint_NewDocument:
        UpdateDuration();
        BuildRows();
        AfxGetMainWnd()->PostMessage(WM_COMMAND, ID_TIMELINE_ZOOM_ALL);
        break;
    case Hint_Playing:
        StartCaretFollowing();
        break;
    case Hint_Paused:
        StopCaretFollowing();
        break;
    }
    m_root.OnUpdate(hint);
    m_layout.OnHint(hint);
    switch (id) {
    case Hint_AfterChange:
    case Hint_NewDocument:
    case Hint_RowsChanged:
    case Hint_RowsRefreshed:
    case Hint_DocumentEmptied:
        m_root.UpdateActive(true);
        [[fallthrough]];
    case Hint_RowHeight:
        Relayout();
        UpdateScrollBar();
        break;
    }
}

// --- Controllers and their boxes -------------------------------------------------------------------------------------
void Control::Register(ObjectController& controller) {
    m_controllers[&controller.GetTimeObject()] = &controller;
}
void Control::Forget(const ObjectController& controller) {
    const auto found = m_controllers.find(&controller.GetTimeObject());
    if (found != m_controllers.end() && found->second == &controller) {
        m_controllers.erase(found);
    }
}
ObjectController* Control::FindObjectController(const Timeline::CTimeObject* object) const {
    const auto found = m_controllers.find(object);
    return found != m_controllers.end() ? found->second : nullptr;
}

// The clip may have gone meanwhile: then it has no controller.
static void ShowMedia(ObjectController* clip, std::int64_t place) {
    ReplyMessage(0); // the server goes on
    if (clip) {
        static_cast<SourceController*>(clip)->OnMediaReady(place);
    }
}
LRESULT Control::OnPosterReady(WPARAM record, LPARAM clip) {
    ShowMedia(FindObjectController(reinterpret_cast<const Timeline::CTimeObject*>(clip)),
              reinterpret_cast<const POSTERNOTIFY*>(record)->time.GetSamples());
    return 0;
}
LRESULT Control::OnWaveformReady(WPARAM record, LPARAM clip) {
    ShowMedia(FindObjectController(reinterpret_cast<const Timeline::CTimeObject*>(clip)),
              reinterpret_cast<const WAVEFORMNOTIFY*>(record)->start);
    return 0;
}

void Control::Retire(OUI::Box* box) {
    if (box) {
        box->Detach();
        m_retired.emplace_back(box);
        PostMessage(FreeRetired);
    }
}
LRESULT Control::OnFreeRetired(WPARAM, LPARAM) {
    m_retired.clear();
    return 0;
}

} // namespace TimelineUI
