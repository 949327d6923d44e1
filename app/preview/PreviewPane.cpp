#include "app/preview/PreviewPane.h"

#include "app/docking/PaneManager.h"
#include "app/docking/PreviewFrame.h"
#include "app/document/KestravaDoc.h"
#include "app/preview/TextObjectTool.h"
#include "app/program/MainWindow.h"
#include "engine/playback/RenderEngine.h"
#include "platform/devices/Camcorder.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/uikit/Monitors.h"
#include "platform/uikit/MouseWheel.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/ImageLists.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

enum Control : UINT {
    VideoId = 101,
    PanButton = 101,
    SelectButton = 102,
    ContextButton = 103,
    SaveFrameMenu = 105,
    MonitorButton = 108,
    ToolBarId = 200,
    ZoomBarId = 201,
    ScreenBarId = 202,
    TransportBarId = 203,
    TimeId = 300,
    SpeedId = 402,
    LevelsId = 403
};

constexpr UINT PanText = 349;
constexpr UINT MonitorText = 74;
constexpr UINT FrameStatusText = 377;
constexpr Resources::Text Texts[] = {
    {PanText, u"Select the pan tool to scroll the video preview\nPan"},
    {MonitorText, u"Monitor %d"},
    {FrameStatusText, u"Size %d x %d, Zoom %.0lf%%, Rate %.1lf fps"},
};
const Resources::Add addTexts(Texts);

constexpr UINT MonitorPicture = 170;
constexpr UINT TransportBackground = 158;

constexpr UINT_PTR StatusTimer = 203;
constexpr UINT StatusPeriod = 500;
constexpr UINT_PTR PlayTimer = 243325;
constexpr UINT PlayPeriod = 100;

constexpr int Margin = 5;
constexpr int StatusHeight = 15;
constexpr int TimeHeight = 20;
constexpr int TimeStatusWidth = 95;
constexpr int LevelsWidth = 50;

} // namespace

BEGIN_MESSAGE_MAP(PreviewPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_CTLCOLORDLG, OnColourAroundPicture)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_MOUSEWHEEL, OnMouseWheel)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_COMMAND(PanButton, OnTool)
ON_COMMAND(SelectButton, OnTool)
ON_COMMAND(ContextButton, OnTool)
ON_COMMAND(SaveFrameMenu, OnSaveFrameMenu)
ON_COMMAND(MonitorButton, OnChooseMonitor)
END_MESSAGE_MAP()

PreviewPane::PreviewPane(CFrameWnd* frame)
    : TopLevelPane(frame, Pane_Preview, IDS_PREVIEW_TITLE),
      m_stretchPixels(GetAppAttributesMgr().GetBool(u"Stretch Pixels")), m_keys{LoadAccelerators(IDR_TIMELINE_KEYS),
                                                                                LoadAccelerators(IDR_EDIT_KEYS)} {}

PreviewPane::~PreviewPane() {
    std::ranges::for_each(m_keys, DestroyAcceleratorTable);
}

// --- Windows and buttons ---------------------------------------------------------------------------------------------
int PreviewPane::OnCreate(CREATESTRUCTW* create) {
    if (TopLevelPane::OnCreate(create) == -1) {
        return -1;
    }
    m_video.OnParentCreate(this, VideoId);
    m_frameStatus.Create(u"", WS_CHILD | WS_VISIBLE, CRect(), this);
    m_timeStatus.Create(u"", WS_CHILD | WS_VISIBLE | SS_RIGHT, CRect(), this);
    m_titlePreview.Create(this);
    m_speed.Create(this, SpeedId);
    m_time.Create(this, TimeId);
    m_levels.Create(this, LevelsId);
    m_levels.ShowWindow(GetAppAttributesMgr().GetBool(u"Show Levels Meter") ? SW_SHOW : SW_HIDE);
    CreateButtons();
    ConnectEngine();
    SetTool(GetObjectOrSelectTool());
    SetTimer(StatusTimer, StatusPeriod);
    return 0;
}

void PreviewPane::CreateButtons() {
    const auto& icons = GetImageLists().GetCanvasToolIcons();
    m_contextButton.Create(0, ContextButton, icons, 0, &m_toolBar);
    m_contextButton.SetHidden(true);
    m_selectButton.Create(m_selectTool.GetTooltipId(), SelectButton, icons, m_selectTool.GetButtonImage(), &m_toolBar);
    m_panButton.Create(PanText, PanButton, icons, m_panTool.GetButtonImage(), &m_toolBar);
    for (PngHotButton* const button : {&m_contextButton, &m_selectButton, &m_panButton}) {
        m_toolBar.AddButton(button);
    }

    const auto add = [](OUIHotButtonBar& bar, PngHotToolbarButton& button, UINT command) {
        button.Create(&bar, command);
        bar.AddButton(&button);
    };
    add(m_zoomBar, m_zoomIn, ID_PREVIEW_ZOOM_IN);
    add(m_zoomBar, m_zoomOut, ID_PREVIEW_ZOOM_OUT);
    add(m_zoomBar, m_fit, ID_PREVIEW_AUTO_FIT);
    m_zoomBar.AddSeparator();
    add(m_zoomBar, m_borders, ID_PREVIEW_SAFE_BORDERS);
    m_zoomBar.AddSeparator();
    add(m_zoomBar, m_saveFrame, ID_SAVE_FRAME);
    m_saveFrame.SetCommand(ID_SAVE_FRAME, SaveFrameMenu);

    add(m_screenBar, m_fullScreen, ID_PREVIEW_FULL_SCREEN);
    if (OUIEnumDisplayMonitors().size() > 1) {
        m_monitorButton.Create(0, MonitorButton, MonitorPicture, &m_screenBar);
        m_screenBar.AddButton(&m_monitorButton);
    }

    const std::pair<TransportButton*, UINT> transport[] = {{&m_goToStart, ID_GO_TO_START},
                                                           {&m_previous, ID_GO_TO_PREVIOUS_FRAME},
                                                           {&m_play, ID_PLAY},
                                                           {&m_stop, ID_STOP},
                                                           {&m_next, ID_GO_TO_NEXT_FRAME},
                                                           {&m_goToEnd, ID_GO_TO_END}};
    for (const auto& [button, command] : transport) {
        button->Create(&m_transportBar, command);
        m_transportBar.AddButton(button);
    }

    const std::pair<OUIHotButtonBar*, UINT> bars[] = {{&m_toolBar, ToolBarId},
                                                      {&m_zoomBar, ZoomBarId},
                                                      {&m_screenBar, ScreenBarId},
                                                      {&m_transportBar, TransportBarId}};
    for (const auto& [bar, id] : bars) {
        bar->Create(this, id);
        bar->ResizeToContent();
    }
}

void PreviewPane::OnIdleUpdate() {
    m_retiredTools.clear();
    for (PngHotToolbarButton* const button : {&m_zoomIn, &m_zoomOut, &m_fit, &m_borders, &m_saveFrame, &m_fullScreen}) {
        button->Update();
    }
    for (TransportButton* const button : {&m_goToStart, &m_previous, &m_play, &m_stop, &m_next, &m_goToEnd}) {
        button->Update();
    }
}

void PreviewPane::SetPlaying(bool playing) {
    m_play.Show(playing ? ID_PAUSE : ID_PLAY);
}

void PreviewPane::ShowLevelsMeter(bool show) {
    m_levels.ShowWindow(show ? SW_SHOW : SW_HIDE);
    RecalcLayout();
}

void PreviewPane::OnSaveFrameMenu() {
    CPoint corner = CPoint(m_saveFrame.GetRect().left, m_saveFrame.GetRect().bottom);
    m_zoomBar.ClientToScreen(&corner);
    OUIMenuSession(u"SaveFrame").TrackPopupMenu(TPM_LEFTBUTTON, corner.x, corner.y, GetFrame());
}

void PreviewPane::OnChooseMonitor() {
    OUIPopupMenu menu;
    menu.CreatePopupMenu();
    const int current = GetAppAttributesMgr().GetInt(u"Full Screen Monitor");
    const int count = static_cast<int>(OUIEnumDisplayMonitors().size());
    for (int i = 0; i < count; ++i) {
        const auto id = static_cast<UINT>(i + 1);
        CString text;
        text.Format(LoadResourceString(MonitorText), i + 1);
        menu.AddItem(id, text);
        menu.CheckMenuItem(id, i == current ? MF_CHECKED : MF_UNCHECKED);
    }
    CPoint corner = CPoint(m_monitorButton.GetRect().left, m_monitorButton.GetRect().bottom);
    m_screenBar.ClientToScreen(&corner);
    if (const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD, corner.x, corner.y, this)) {
        GetAppAttributesMgr().Set(u"Full Screen Monitor", chosen - 1);
        GetPaneManager().SetFullScreenPreview(true);
    }
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void PreviewPane::OnSize(UINT type, int width, int height) {
    if (type != SIZE_MINIMIZED && width > 0 && height > 0) {
        RecalcLayout();
    }
}

void PreviewPane::RecalcLayout() {
    CRect client;
    GetClientRect(&client);
    const int width = client.Width();
    const int height = client.Height();

    const CSize screen = m_screenBar.GetContentSize();
    const CSize zoom = m_zoomBar.GetContentSize();
    const CSize tools = m_toolBar.GetContentSize();
    m_screenBar.MoveWindow(CRect(CPoint(0, 0), screen));
    m_zoomBar.MoveWindow(CRect(CPoint(width - zoom.cx, 0), zoom));
    m_toolBar.MoveWindow(CRect(CPoint(width - zoom.cx - Margin - tools.cx, 0), tools));

    const int statusTop = height - StatusHeight;
    m_frameStatus.MoveWindow(CRect(Margin, statusTop, width - Margin - TimeStatusWidth, height));
    m_timeStatus.MoveWindow(CRect(width - Margin - TimeStatusWidth, statusTop, width - Margin, height));
    m_time.MoveWindow(CRect(Margin, statusTop - TimeHeight, width - Margin, statusTop));

    // The buttons stand in the middle, unless the slider beside them needs their place.
    constexpr int Gap = 10;
    const CSize transport = m_transportBar.GetContentSize();
    const CSize speed = m_speed.GetPreferredSize();
    const int transportTop = statusTop - TimeHeight - 2 - transport.cy;
    const int right = width - 2 * Gap - speed.cx - Gap - transport.cx;
    const int left = std::max(std::min((width - transport.cx) / 2, right), 0);
    m_transportBar.MoveWindow(CRect(CPoint(left, transportTop), transport));
    const CRect beside(CPoint(left + transport.cx + Gap, transportTop + (transport.cy - speed.cy) / 2), speed);
    m_speed.MoveWindow(beside);
    m_speed.ShowWindow(beside.right <= width ? SW_SHOWNA : SW_HIDE);

    const int top = std::max({screen.cy, zoom.cy, tools.cy}) + Margin;
    const int bottom = std::max(top, transportTop - Margin);
    const int levelsLeft = width - Margin - (m_levels.GetStyle() & WS_VISIBLE ? LevelsWidth : 0);
    m_levels.MoveWindow(CRect(levelsLeft, top, width - Margin, bottom));
    CRect picture(Margin, top - Margin, std::max(Margin, levelsLeft), bottom + Margin);
    m_titlePreview.TakeSpace(picture);
    m_video.MoveRect(picture, false);
    UpdateLayout();
    Invalidate(false);
}

void PreviewPane::OnPaint() {
    CPaintDC paint(this);
    OUIMemoryDC dc(paint, paint.m_ps.rcPaint);
    CRect client, buttons;
    GetClientRect(&client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_3DFACE));
    m_speed.GetWindowRect(&buttons);
    ScreenToClient(&buttons);
    const PixelView background = LoadPicture(Resources::Picture::Png, TransportBackground)->GetPixels();
    const int top = buttons.CenterPoint().y - background.height / 2;
    const CRect strip(Margin, top, client.right - Margin, top + background.height);
    OUIUtil::DrawStretched(dc, background, strip, background.height / 2);
}

bool PreviewPane::FillsScreen() const {
    return dynamic_cast<const CPreviewFrame*>(GetParent()) != nullptr;
}

// Dark where the film is watched, but not so black that its edge is lost.
LRESULT PreviewPane::OnColourAroundPicture(WPARAM, LPARAM) {
    static const ::CBrush dark(RGB(24, 24, 26));
    return reinterpret_cast<LRESULT>(HBRUSH(FillsScreen() ? dark : *GetSysColorBrush(COLOR_3DFACE)));
}

// --- The picture -----------------------------------------------------------------------------------------------------
void PreviewPane::SetVideoFormat(const CVideoStreamInfo* format) {
    m_format = format ? std::optional(*format) : std::nullopt;
    UpdateLayout();
}

void PreviewPane::SetAutoFit(bool on) {
    m_autoFit = on;
    UpdateLayout();
}

void PreviewPane::SetStretchPixels(bool on) {
    m_stretchPixels = on;
    UpdateLayout();
}

void PreviewPane::UpdateLayout() {
    if (m_format) {
        const CDIBFormat& frame = m_format->GetDIBFormat();
        m_view.SetFrame(frame.GetFrameSize(), m_stretchPixels ? frame.GetPixelAspectRatio() : 1);
        m_view.SetArea(m_video.GetRect().Size());
        if (m_autoFit) {
            m_view.Fit(Margin, !FillsScreen()); // room for the handles of a clip that fills the frame
        }
        ApplyView();
    }
}

void PreviewPane::ApplyView() {
    m_view.SetScroll(m_view.GetScroll()); // the area may have become larger
    m_video.SetViewTransform(m_view.GetTransform(), true);
    m_video.Invalidate();
    ShowFrameStatus();
}

void PreviewPane::ZoomTo(double zoom, bool atPointer) {
    if (!m_format) {
        return;
    }
    CPoint fixed = CRect(CPoint(), m_video.GetRect().Size()).CenterPoint();
    if (atPointer) {
        fixed = GetCursorPos();
        m_video.ScreenToClient(&fixed);
    }
    m_autoFit = false;
    m_view.ZoomTo(zoom, fixed);
    ApplyView();
}

void PreviewPane::SetScrollOffset(const CPoint& offset) {
    m_autoFit = false;
    m_view.SetScroll(offset);
    ApplyView();
}

// Turns the size; with Shift or Ctrl the picture moves up and down or to the sides.
bool PreviewPane::OnMouseWheel(UINT keys, SHORT delta, CPoint) {
    if (!OUIMouseWheel::Instance().IsHandling()) {
        return false;
    }
    const CSize seen = m_view.GetVisibleRect().Size();
    const int part = delta > 0 ? 10 : -10;
    if (keys & MK_SHIFT) {
        SetScrollOffset(GetScrollOffset() + CSize(0, seen.cx / part));
    } else if (keys & MK_CONTROL) {
        SetScrollOffset(GetScrollOffset() + CSize(seen.cy / part, 0));
    } else if (delta > 0) {
        ZoomIn(true);
    } else {
        ZoomOut(true);
    }
    return true;
}

// --- Tools -----------------------------------------------------------------------------------------------------------
void PreviewPane::SetTool(Tool* tool) {
    m_video.SetTool(tool);
    m_selectButton.SetCheck(tool == GetObjectOrSelectTool());
    m_panButton.SetCheck(tool == &m_panTool);
    m_contextButton.SetCheck(tool == m_contextTool);
    const bool wasHidden = m_contextButton.IsHidden();
    m_contextButton.SetHidden(!m_contextTool);
    if (m_contextTool) {
        m_contextButton.SetImage(m_contextTool->GetButtonImage());
        m_contextButton.SetTooltips(LoadResourceString(m_contextTool->GetTooltipId()));
    }
    if (wasHidden != m_contextButton.IsHidden()) {
        m_toolBar.ResizeToContent();
        RecalcLayout();
    }
}

CRect PreviewPane::GetToolsRect() const {
    CRect rect;
    m_toolBar.GetWindowRect(&rect);
    return rect;
}
CRect PreviewPane::GetViewCommandsRect() const {
    CRect rect;
    m_zoomBar.GetWindowRect(&rect);
    return rect;
}

void PreviewPane::OnTool(UINT id) {
    SetTool(id == PanButton                        ? &m_panTool
            : id == ContextButton && m_contextTool ? m_contextTool
                                                   : GetObjectOrSelectTool());
}

void PreviewPane::SetContextTool(Tool* tool, bool activate) {
    const bool wasCurrent = m_contextTool && m_video.GetTool() == m_contextTool;
    m_contextTool = tool;
    SetTool(tool && activate ? tool : wasCurrent ? GetObjectOrSelectTool() : m_video.GetTool());
}

void PreviewPane::SetObjectTool(Tool* tool, bool activate) {
    const bool wasCurrent = m_video.GetTool() == GetObjectOrSelectTool();
    m_objectTool = tool;
    SetTool(wasCurrent || (tool && activate) ? GetObjectOrSelectTool() : m_video.GetTool());
}

void PreviewPane::RetireTool(std::unique_ptr<Tool> tool) {
    if (tool.get() == m_contextTool) {
        SetContextTool(nullptr, false);
    } else if (tool.get() == m_objectTool) {
        SetObjectTool(nullptr, false);
    }
    m_retiredTools.push_back(std::move(tool));
}

bool PreviewPane::OnToolCommand(UINT id) {
    Tool* const tool = m_video.GetTool();
    return tool && tool->OnCommand(id);
}
bool PreviewPane::OnToolUpdateCommand(CCmdUI* item) {
    Tool* const tool = m_video.GetTool();
    return tool && tool->OnUpdateCommand(item);
}

// Keys that step through the film and delete what is selected work here as in the timeline, unless a field has them.
bool PreviewPane::PreTranslateMessage(MSG* message) {
    const bool isOurs = message->hwnd == m_hWnd || message->hwnd == m_video.m_hWnd || message->hwnd == m_time.m_hWnd;
    const auto translates = [&](HACCEL keys) { return TranslateAccelerator(GetFrame()->m_hWnd, keys, message); };
    return (isOurs && std::ranges::any_of(m_keys, translates)) || TopLevelPane::PreTranslateMessage(message);
}

void PreviewPane::OnContextMenu(CWnd*, CPoint screen) {
    Tool* const tool = m_video.GetTool();
    if (!tool || !tool->OnContextMenu(screen)) {
        OUIMenuSession(u"Preview").TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, GetFrame());
    }
}

// --- The film --------------------------------------------------------------------------------------------------------
static CPreviewOptions GetPreviewOptions(bool onTelevision) {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    if (!onTelevision) {
        return {CPreviewOptions::Window};
    }
    const bool isHereToo = settings.GetBool(u"Preview in preview pane");
    return {.displayMode = isHereToo ? CPreviewOptions::WindowAndDVDevice : CPreviewOptions::DVDevice,
            .audioMode = settings.GetBool(u"Preview audio on DV camera"),
            .outputOffset = settings.GetInt(u"DV Preview Sync Offset"),
            .dvFormat = settings.GetInt(u"DV Preview Format") + 1}; // nothing is stored until somebody chooses
}

void PreviewPane::ConnectEngine() {
    if (CRenderEngine* const engine = GetRenderEngine(); std::exchange(m_engine, engine) != engine) {
        m_video.Init(engine, GetPreviewOptions(GetAppAttributesMgr().GetBool(u"Preview video on DV camera")));
        m_video.SetDark(engine && engine->GetVideoPreviewMode() == CPreviewOptions::DVDevice);
        m_levels.ConnectEngine();
    }
}

void PreviewPane::ShowOnTelevision(bool show) {
    if (m_engine && (show || IsOnTelevision())) {
        GetOpenDocument()->SendHint(Hint_BeforeFormatChange);
        SetPreviewOptions(GetPreviewOptions(show));
        GetOpenDocument()->SendHint(Hint_FormatChanged);
    }
}
void PreviewPane::SetPreviewOptions(const CPreviewOptions& options) {
    m_engine->SetPreviewOptions(options);
    m_video.SetDark(m_engine->GetVideoPreviewMode() == CPreviewOptions::DVDevice);
}

void PreviewPane::ApplyTelevisionSettings() {
    const bool isWanted = GetAppAttributesMgr().GetBool(u"Preview video on DV camera");
    if (isWanted && IsOnTelevision()) {
        SetPreviewOptions(GetPreviewOptions(true));
    } else if (IsOnTelevision() || (isWanted && Camcorder::Find(TapeKind::Dv))) {
        ShowOnTelevision(isWanted);
    }
}
bool PreviewPane::IsOnTelevision() const {
    const int mode = m_engine ? m_engine->GetVideoPreviewMode() : CPreviewOptions::Unset;
    return mode == CPreviewOptions::DVDevice || mode == CPreviewOptions::WindowAndDVDevice;
}

void PreviewPane::OnHint(HintObject& hint) {
    CKestravaDoc& document = *GetOpenDocument();
    switch (hint.GetID()) {
    case Hint_NewDocument:
    case Hint_FormatChanged:
        ConnectEngine();
        SetVideoFormat(document.GetTimeline()->GetVideoMaster()->GetStreamInfo());
        [[fallthrough]];
    case Hint_AfterChange:
        m_time.SetDuration(CTDur(document.GetExtent().GetRight()));
        if (!IsFilmPlaying()) {
            ShowTime(document.GetCaret()); // its unit may be another one, or the film may reach it now
        }
        break;
    case Hint_BeforePlay:
        SetTimer(PlayTimer, PlayPeriod);
        m_video.SetOverlayActive(false);
        break;
    case Hint_Playing:
        ShowSpeed();
        break;
    case Hint_Paused:
        KillTimer(PlayTimer);
        m_video.SetOverlayActive(true);
        m_speed.SetSpeed(0);
        ShowTime(document.GetCaret());
        break;
    case Hint_CaretMoved:
        ShowTime(document.GetCaret());
        break;
    case Hint_AfterSettings:
        document.ApplyPreviewSettings();
        ApplyTelevisionSettings();
        break;
    }
    m_levels.OnHint(hint);
    if (hint.GetID() == Hint_BeforeSelectionChange || hint.GetID() == Hint_BeforePlay) {
        EndTextEditing(); // the engine gets the text as it is now
    }
    m_titlePreview.OnHint(hint);
}

void PreviewPane::OnTimer(UINT_PTR id) {
    if (id == StatusTimer) {
        ShowFrameStatus();
        if (m_engine && m_engine->HasLostCamcorder()) {
            ShowOnTelevision(false);
        }
    } else if (id == PlayTimer && m_engine) {
        ShowTime(m_engine->GetTimelineTime());
        ShowSpeed();
        ShowPlayPosition(m_engine->GetTimelineTime());
    }
}

void PreviewPane::ShowTime(CTPos time) {
    m_time.SetPosIfIdle(time);
    m_timeStatus.SetWindowText(FormatTime(time));
}

// A speed that the slider itself asks for lasts only as long as it is held.
void PreviewPane::ShowSpeed() {
    if (m_engine && GetCapture() != &m_speed) {
        m_speed.SetSpeed(m_engine->GetPlayRate());
    }
}

void PreviewPane::ShowFrameStatus() {
    if (m_format && m_engine) {
        const CSize size = m_format->GetDIBFormat().GetFrameSize();
        const double rate = m_engine->GetVideoManufactureRate() * m_format->GetFrameRate();
        m_frameStatus.SetWindowText(LoadAndFormat(FrameStatusText, size.cx, size.cy, GetZoom() * 100, rate));
    }
}
