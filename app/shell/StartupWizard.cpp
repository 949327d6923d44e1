#include "app/shell/StartupWizard.h"

#include "app/document/DocumentTemplates.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/MainFrame.h"
#include "platform/base/Translation.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

constexpr UINT DialogId = 444, Background = 437;
enum : UINT { NewId = 101, OpenId, WidescreenId = 105, ReuseId = 1023 };
enum Text : UINT { Text_Widescreen = 840, Text_New = 52000, Text_Open, Text_Tutorials, Text_Reuse };

constexpr Resources::Dialog Dialogs[] = {{DialogId, u"Welcome", WS_POPUP | WS_BORDER, 120, 93, {}}};
const Resources::Add addDialogs(Dialogs);
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, Background, "app/shell/welcome.png"}};
const Resources::Add addPictures(Pictures);
constexpr Resources::Text Texts[] = {{Text_Widescreen, u"Widescreen"},
                                     {Text_New, u"&New Project"},
                                     {Text_Open, u"&Open Project..."},
                                     {Text_Tutorials, u"&Tutorials"},
                                     {Text_Reuse, u"Show this window for every new project"}};
const Resources::Add addTexts(Texts);

StartupWizard* running = nullptr;

} // namespace

BEGIN_MESSAGE_MAP(StartupWizard, CDialog)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_COMMAND(NewId, OnNew)
ON_COMMAND(OpenId, OnOpen)
ON_COMMAND(WidescreenId, OnWidescreen)
ON_COMMAND(ReuseId, OnReuse)
END_MESSAGE_MAP()

StartupWizard::StartupWizard() : CDialog(DialogId, GetMainFrame()) {}

int StartupWizard::DoModal() {
    running = this;
    const int result = CDialog::DoModal();
    running = nullptr;
    GetAppAttributesMgr().Set(u"Use Startup Wizard", m_bReuse);
    return result;
}

bool CloseStartupWizard() {
    const bool isWaiting = running && running->IsWindowEnabled();
    if (running) {
        running->EndDialog(IDCANCEL);
    }
    return isWaiting;
}

// The places are those that the picture leaves free.
bool StartupWizard::OnInitDialog() {
    const auto picture = LoadPicture(Resources::Picture::Png, Background);
    CRect window(0, 0, picture->Width(), picture->Height());
    AdjustWindowRectEx(&window, GetStyle(), false, GetExStyle());
    SetWindowPos(nullptr, 0, 0, window.Width(), window.Height(), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();

    constexpr DWORD Visible = WS_CHILD | WS_VISIBLE, Tile = Visible | WS_TABSTOP | BS_OWNERDRAW;
    constexpr DWORD Box = Visible | WS_TABSTOP | BS_AUTOCHECKBOX;
    m_new.Create(LoadResourceString(Text_New), Tile, CRect(24, 204, 220, 246), this, NewId);
    m_widescreen.Create(LoadResourceString(Text_Widescreen), Box, CRect(24, 254, 220, 274), this, WidescreenId);
    m_format.Create({}, Visible | SS_NOPREFIX, CRect(24, 278, 636, 310), this);
    m_open.Create(LoadResourceString(Text_Open), Tile, CRect(232, 204, 428, 246), this, OpenId);
    m_tutorials.Create(LoadResourceString(Text_Tutorials), Tile, CRect(440, 204, 636, 246), this, ID_TUTORIALS);
    m_reuse.Create(LoadResourceString(Text_Reuse), Box, CRect(24, 346, 400, 366), this, ReuseId);
    m_close.Create(u"×", Tile, CRect(627, 0, 660, 29), this, IDCANCEL);

    SetDefID(NewId);
    UpdateDialogControls(GetMainFrame(), false); // the tutorials are the main window's, if there are any
    m_reuse.SetCheck(m_bReuse);
    m_widescreen.SetCheck(IsDefaultDocumentTemplateWide());
    OnWidescreen();
    return true;
}

bool StartupWizard::OnEraseBkgnd(CDC* dc) {
    const auto picture = LoadPicture(Resources::Picture::Png, Background);
    dc->DrawPixels(picture->GetPixels(), CRect(0, 0, picture->Width(), picture->Height()), 255, false);
    return true;
}

void StartupWizard::Tile::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    const UINT state = item->itemState;
    const double shade = state & ODS_SELECTED ? 0.7 : state & ODS_HOTLIGHT ? 0.85 : 1;
    CRect rect = item->rcItem;
    dc.FillSolidRect(&rect, state & ODS_DISABLED ? GetSysColor(COLOR_3DSHADOW)
                                                 : OUIUtil::GetColourShade(GetSysColor(COLOR_HIGHLIGHT), shade));
    dc.SelectObject(&OCBoldGuiFont::Instance());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_HIGHLIGHTTEXT));
    dc.DrawText(GetWindowText(), &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    if (state & ODS_FOCUS) {
        rect.DeflateRect(3, 3);
        dc.FrameRect(&rect, GetSysColorBrush(COLOR_HIGHLIGHTTEXT));
    }
}

// The format of the last film may be that of an upright one, and this is not.
void StartupWizard::OnWidescreen() {
    m_strTemplate = GetAppAttributesMgr().GetString(m_widescreen.GetCheck() ? u"Standard Widescreen Document Template"
                                                                            : u"Standard Document Template");
    m_format.SetWindowText(FormatTranslated(u"%s, or as sharp as your first clip", TranslatedName(m_strTemplate)));
}

void StartupWizard::OnNew() {
    EndDialog(NewProject);
}

void StartupWizard::OnOpen() {
    if (GetKestravaApp()->AskAndOpenFilm()) {
        EndDialog(Opened);
    }
}
