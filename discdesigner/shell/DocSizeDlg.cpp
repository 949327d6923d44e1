#include "discdesigner/shell/DocSizeDlg.h"

#include "discdesigner/burning/BurnUI.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

namespace {

enum Control : UINT {
    DiscSettingsId = 15017,
    PALId = 15000,
    NTSCId = 15001,
    DVDId = 15002,
    VCDId = 15003,
    WidescreenId = 15004,
    WidthId = 15054, // and the next three
    HeightId = 15055,
    PixelAspectId = 15056,
    FrameRateId = 15057
};

constexpr DWORD Shown = WS_VISIBLE, Radio = Shown | BS_AUTORADIOBUTTON, First = Radio | WS_TABSTOP | WS_GROUP;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Video Standard", Shown | BS_GROUPBOX, 7, 5, 108, 52},
    {u"BUTTON", PALId, u"&PAL (Europe, Asia)", First, 15, 17, 95, 10},
    {u"BUTTON", NTSCId, u"&NTSC (America, Japan)", Radio, 15, 29, 95, 10},
    {u"BUTTON", WidescreenId, u"&Widescreen", Shown | WS_TABSTOP | WS_GROUP | BS_AUTOCHECKBOX, 15, 42, 95, 10},
    {u"BUTTON", 0xFFFF, u"Media Type", Shown | BS_GROUPBOX, 121, 5, 107, 52},
    {u"BUTTON", DVDId, u"&DVD", First, 129, 17, 60, 10},
    {u"BUTTON", VCDId, u"&VCD", Radio, 129, 29, 60, 10},
    {u"STATIC", 0xFFFF,
     u"DVDs are higher quality than VCDs but take longer to write and require a DVD writer. Choose NTSC if you are in "
     u"America or Japan, otherwise choose PAL as the video setting. If you want your disc optimized for widescreen "
     u"TVs, click Widescreen.",
     Shown | WS_GROUP, 8, 62, 220, 44},
    {u"BUTTON", 0xFFFF, u"Settings", Shown | BS_GROUPBOX, 7, 108, 221, 40},
    {u"STATIC", 0xFFFF, u"Width:", Shown, 15, 120, 30, 9},
    {u"STATIC", WidthId, u"", Shown, 46, 120, 30, 9},
    {u"STATIC", 0xFFFF, u"Height:", Shown, 15, 133, 30, 9},
    {u"STATIC", HeightId, u"", Shown, 46, 133, 30, 9},
    {u"STATIC", 0xFFFF, u"Pixel aspect ratio:", Shown, 100, 120, 70, 9},
    {u"STATIC", PixelAspectId, u"", Shown, 172, 120, 40, 9},
    {u"STATIC", 0xFFFF, u"Frame rate:", Shown, 100, 133, 70, 9},
    {u"STATIC", FrameRateId, u"", Shown, 172, 133, 40, 9},
    {u"BUTTON", IDOK, u"OK", Shown | WS_TABSTOP | BS_DEFPUSHBUTTON, 68, 155, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Shown | WS_TABSTOP, 123, 155, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Shown | WS_TABSTOP, 178, 155, 50, 14},
};
constexpr DWORD Window = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog Dialogs[] = {{DiscSettingsId, u"Disc Settings", Window, 235, 176, Controls}};
const Resources::Add addDialogs(Dialogs);

// The nearest one to a format that no disc has.
DocSize MakeValid(DocSize docSize) {
    bool isExact = false;
    return docSize.ValidateBurnType()
               ? docSize
               : DocSize::MatchSize(docSize.GetDim().cx, docSize.GetDim().cy, docSize.GetPixelAspectRatio(),
                                    docSize.GetFrameRate(), isExact);
}

} // namespace

BEGIN_MESSAGE_MAP(DocSizeDlg, CDialog)
ON_COMMAND_RANGE(PALId, WidescreenId, OnFormatClicked)
ON_COMMAND(IDHELP, OnHelp)
END_MESSAGE_MAP()

DocSizeDlg::DocSizeDlg(const DocSize& docSize, CWnd* parent)
    : CDialog(DiscSettingsId, parent), m_docSize(MakeValid(docSize)), m_standard(m_docSize.IsPAL() ? 0 : 1),
      m_medium(m_docSize.IsDVD() ? 0 : 1), m_isWide(m_docSize.IsWideScreen()) {}

bool DocSizeDlg::OnInitDialog() {
    const bool focus = CDialog::OnInitDialog();
    GetDlgItem(IDHELP)->EnableWindow(BurnUI::Instance() && HasHelp());
    ShowFormat();
    return focus;
}

void DocSizeDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Radio(exchange, PALId, m_standard);
    DDX_Radio(exchange, DVDId, m_medium);
    DDX_Check(exchange, WidescreenId, m_isWide);
}

void DocSizeDlg::OnHelp() {
    BurnUI::Instance()->ShowHelpTopic(BurnUI::HelpDiscSettings);
}

void DocSizeDlg::OnFormatClicked() {
    UpdateData();
    constexpr DocSize::Type Formats[2][2] = {{DocSize::PAL_DVD, DocSize::PAL_VCD},
                                             {DocSize::NTSC_DVD, DocSize::NTSC_VCD}};
    m_docSize = DocSize(Formats[m_standard][m_medium]);
    if (m_isWide) {
        m_docSize = MakeValid(m_docSize.WidescreenEquivalent());
    }
    m_isWide = m_docSize.IsWideScreen();
    UpdateData(false);
    ShowFormat();
}

void DocSizeDlg::ShowFormat() {
    SetDlgItemText(WidthId, FormatText(u"%d", m_docSize.GetDim().cx));
    SetDlgItemText(HeightId, FormatText(u"%d", m_docSize.GetDim().cy));
    SetDlgItemText(PixelAspectId, FormatText(u"%.4f", m_docSize.GetPixelAspectRatio()));
    SetDlgItemText(FrameRateId, FormatText(u"%.3f", m_docSize.GetFrameRate()));
    GetDlgItem(WidescreenId)->EnableWindow(m_docSize.IsDVD());
}
