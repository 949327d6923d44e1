#include "app/shell/AboutDlg.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Time.h"
#include "platform/base/Translation.h"
#include "platform/common/VersionString.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

namespace {

constexpr UINT DialogId = 100, Background = 374;
constexpr CRect VersionPlace(0, 190, 600, 250);

constexpr Resources::Dialog Dialogs[] = {{DialogId, u"About Kestrava", WS_POPUP | WS_BORDER, 427, 204, {}}};
const Resources::Add addDialogs(Dialogs);
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, Background, "app/shell/about.png"}};
const Resources::Add addPictures(Pictures);

// With the day on which the program was built, as its file tells it: a date in the code would be that of one source.
CString GetVersionText() {
    CFileStatus program;
    const bool known = CFile::GetStatus(GetProgramFolder() + u"/Kestrava", program);
    return OCVersionString::Expand(u"%=CompanyShortName% %=ProductName% %=FileVersion%") +
           (known ? CTime(program.m_mtime).Format(u" (%b %d, %H:%M:%S)") : CString());
}

} // namespace

BEGIN_MESSAGE_MAP(AboutDlgBase, CDialog)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

bool AboutDlgBase::OnInitDialog() {
    const auto picture = LoadPicture(Resources::Picture::Png, Background);
    CRect window(0, 0, picture->Width(), picture->Height());
    AdjustWindowRectEx(&window, GetStyle(), false, GetExStyle());
    SetWindowPos(nullptr, 0, 0, window.Width(), window.Height(), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    return CDialog::OnInitDialog();
}

bool AboutDlgBase::OnEraseBkgnd(CDC* dc) {
    const auto picture = LoadPicture(Resources::Picture::Png, Background);
    dc->DrawPixels(picture->GetPixels(), CRect(0, 0, picture->Width(), picture->Height()), 255, false);
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(RGB(255, 255, 255));
    CRect place = VersionPlace;
    dc->DrawText(GetVersionText() + u"\n" + GetMessage(), &place, DT_CENTER | DT_NOPREFIX);
    return true;
}

BEGIN_MESSAGE_MAP(AboutDlg, AboutDlgBase)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
END_MESSAGE_MAP()

AboutDlg::AboutDlg() : AboutDlgBase(DialogId) {}

CString AboutDlg::GetMessage() const {
    return Translated(u"Made for everybody who has a story to tell.");
}
