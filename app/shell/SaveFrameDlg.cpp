#include "app/shell/SaveFrameDlg.h"

#include "app/document/KestravaDoc.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DriveWait.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Texts.h"
#include "platform/windows/TypedPath.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

#include <cmath>

namespace {

enum Control : UINT {
    DialogId = 715,
    PathId = 1005,
    BrowseId = 1051,
    FormatId = 1068,
    StretchId = 1069,
    TransparentId = 1070,
    AddId = 1071
};

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"Filename:", WS_VISIBLE, 7, 10, 38, 8},
    {u"EDIT", PathId, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 48, 7, 190, 14},
    {u"BUTTON", BrowseId, u"Browse...", Tab, 243, 7, 50, 14},
    {u"STATIC", 0xFFFF, u"Format:", WS_VISIBLE, 7, 29, 38, 8},
    {u"COMBOBOX", FormatId, u"", Tab | CBS_DROPDOWNLIST, 48, 26, 70, 60},
    {u"BUTTON", StretchId, u"Stretch Pixels", Tab | BS_AUTOCHECKBOX, 48, 46, 120, 10},
    {u"BUTTON", TransparentId, u"Transparent", Tab | BS_AUTOCHECKBOX, 48, 58, 120, 10},
    {u"BUTTON", AddId, u"Add to Media Pane", Tab | BS_AUTOCHECKBOX, 48, 70, 120, 10},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 135, 86, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 189, 86, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Tab, 243, 86, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Save Frame", WS_POPUP | WS_CAPTION | WS_SYSMENU, 300, 107, Controls}};
const Resources::Add addDialogs(Dialogs);

enum Text : UINT { Text_Browse = 87, Text_Png = 90, Text_Jpeg, Text_Bmp, Text_Replace };
constexpr Resources::Text TextTable[] = {{Text_Browse, u"Save Frame"},
                                         {Text_Png, u"PNG"},
                                         {Text_Jpeg, u"JPEG"},
                                         {Text_Bmp, u"BMP"},
                                         {Text_Replace, u"%s\nThis file already exists.\nReplace existing file?"}};
const Resources::Add addTexts(TextTable);

constexpr struct {
    const char16_t* extension;
    const char* writer;
    UINT name;
    bool hasAlpha;
} Formats[] = {{u"png", "png", Text_Png, true}, {u"jpg", "jpg", Text_Jpeg, false}, {u"bmp", "bmp", Text_Bmp, false}};
constexpr int FormatCount = std::ssize(Formats);

// What a drive that does not answer has there is not known.
bool MayBeTaken(const KnownFiles::Answer& found) {
    return found.state != KnownFiles::Missing || found.IsFolder();
}
bool IsTaken(const CString& path) {
    const KnownFiles::Answer found = KnownFiles::Ask(path);
    return found.state != KnownFiles::Silent && MayBeTaken(found);
}

} // namespace

BEGIN_MESSAGE_MAP(CSaveFrameDlg, DialogWithHelp)
ON_CONTROL(CBN_SELCHANGE, FormatId, OnFormat)
ON_CONTROL(EN_CHANGE, PathId, OnPathEdited)
ON_COMMAND(TransparentId, OnTransparent)
ON_COMMAND(BrowseId, OnBrowse)
END_MESSAGE_MAP()

CSaveFrameDlg::CSaveFrameDlg()
    : DialogWithHelp(DialogId), isTransparent(GetAppAttributesMgr().GetBool(u"Save Frame Transparent")),
      addsToMedia(GetAppAttributesMgr().GetBool(u"Save Frame Add")),
      m_format(std::clamp(GetAppAttributesMgr().GetInt(u"Save Frame Format"), 0, FormatCount - 1)),
      m_wantsTransparent(isTransparent), m_folder(GetFolderSetting(u"Save Frame Path")) {}

const char* CSaveFrameDlg::GetFormat() const {
    return Formats[m_format].writer;
}

void CSaveFrameDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, FormatId, m_formats);
    DDX_Text(exchange, PathId, path);
    DDX_Check(exchange, StretchId, stretchesPixels);
    DDX_Check(exchange, TransparentId, isTransparent);
    DDX_Check(exchange, AddId, addsToMedia);
}

bool CSaveFrameDlg::OnInitDialog() {
    const bool isSquare = std::abs(GetProjectVideoFormat()->GetPixelAspectRatio() - 1) <= 1e-6;
    stretchesPixels = !isSquare && GetAppAttributesMgr().GetBool(u"Save Frame Stretch");
    DialogWithHelp::OnInitDialog();
    GetDlgItem(StretchId)->EnableWindow(!isSquare);
    for (const auto& format : Formats) {
        m_formats.AddString(LoadResourceString(format.name));
    }
    m_formats.SetCurSel(m_format);
    ShowTransparent();
    ProposePath();
    return true;
}

void CSaveFrameDlg::ShowTransparent() {
    GetDlgItem(TransparentId)->EnableWindow(Formats[m_format].hasAlpha);
    CheckDlgButton(TransparentId, Formats[m_format].hasAlpha && m_wantsTransparent);
}

void CSaveFrameDlg::ProposePath() {
    const CString film = OCFileName::GetTitle(GetOpenDocument()->GetTitle());
    CString proposed;
    for (int number = 0; proposed.IsEmpty() || IsTaken(proposed); ++number) {
        proposed.Format(u"%s-%d.%s", OCFileName::Join(m_folder, film), number, Formats[m_format].extension);
    }
    path = proposed;
    SetDlgItemText(PathId, path);
    m_isProposed = true;
}

void CSaveFrameDlg::OnFormat() {
    m_format = m_formats.GetCurSel();
    ShowTransparent();
    if (m_isProposed) {
        return ProposePath();
    }
    const CString typed = GetDlgItemText(PathId);
    const int ending = OCFileName::GetExt(typed).GetLength();
    SetDlgItemText(PathId,
                   typed.Left(typed.GetLength() - ending) + (ending ? u"" : u".") + Formats[m_format].extension);
}

void CSaveFrameDlg::OnPathEdited() {
    const CString typed = GetDlgItemText(PathId);
    m_isProposed &= typed == path;
    for (int format = 0; format < FormatCount; ++format) {
        if (OCFileName::GetExt(typed).CompareNoCase(Formats[format].extension) == 0) {
            m_formats.SetCurSel(m_format = format);
            ShowTransparent();
        }
    }
}

void CSaveFrameDlg::OnTransparent() {
    m_wantsTransparent = IsDlgButtonChecked(TransparentId);
}

void CSaveFrameDlg::OnBrowse() {
    const auto& format = Formats[m_format];
    const CString filter = LoadResourceString(format.name) + u"|*." + format.extension + u"||";
    CFileDialog dialog(false, format.extension, GetDlgItemText(PathId), OFN_HIDEREADONLY, filter, this);
    dialog.title = LoadResourceString(Text_Browse);
    if (dialog.DoModal() == IDOK) {
        SetDlgItemText(PathId, dialog.GetPathName());
        m_folder = dialog.GetFolderPath();
    }
}

void CSaveFrameDlg::OnOK() {
    CString typed = GetDlgItemText(PathId);
    if (typed.Trim().IsEmpty()) {
        return GotoDlgCtrl(GetDlgItem(PathId));
    }
    if (std::ranges::none_of(Formats, [ending = OCFileName::GetExt(typed)](const auto& format) {
            return ending.CompareNoCase(format.extension) == 0;
        })) {
        typed += CString(u".") + Formats[m_format].extension; // other programs know the picture by it
    }
    const CString chosen = OCFileName::Join(m_folder, ExpandHome(typed));
    if (IsOnSilentDrive(chosen, StandardTexts::DriveIsSilent)) {
        return;
    }
    CString question;
    question.Format(LoadResourceString(Text_Replace), chosen);
    if (MayBeTaken(KnownFiles::Ask(chosen)) && AfxMessageBox(question, MB_YESNO | MB_ICONWARNING) != IDYES) {
        return;
    }
    AppAttributesMgr& settings = GetAppAttributesMgr();
    UpdateData(true);
    path = chosen;
    settings.Set(u"Save Frame Path", m_folder);
    settings.Set(u"Save Frame Format", m_format);
    settings.Set(u"Save Frame Add", addsToMedia);
    settings.Set(u"Save Frame Transparent", m_wantsTransparent);
    if (GetDlgItem(StretchId)->IsWindowEnabled()) {
        settings.Set(u"Save Frame Stretch", stretchesPixels);
    }
    EndDialog(IDOK);
}
