#include "app/shell/MarkersDlg.h"

#include "ui/program/Program.h"

namespace {

constexpr UINT DialogId = 1022;
constexpr UINT ListId = 1009;
constexpr UINT NumberHeading = 643;
constexpr UINT NameHeading = 644;

constexpr Resources::Text Texts[] = {{NumberHeading, u"#"}, {NameHeading, u"Name"}};
const Resources::Add addTexts(Texts);

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"SysListView32", ListId, u"", Tab | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_NOSORTHEADER, 7, 7, 153, 99},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 56, 111, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 110, 111, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Go to Marker", WS_POPUP | WS_CAPTION | WS_SYSMENU, 167, 132, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CMarkersDlg, CDialog)
ON_NOTIFY(NM_DBLCLK, ListId, OnDoubleClick)
END_MESSAGE_MAP()

CMarkersDlg::CMarkersDlg(const Timeline::CMarkers& markers) : CDialog(DialogId) {
    m_markers.Assign(markers);
}

void CMarkersDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ListId, m_list);
}

bool CMarkersDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, LoadResourceString(NumberHeading), LVCFMT_LEFT, 40);
    m_list.InsertColumn(1, LoadResourceString(NameHeading));
    int row = 0;
    for (const Timeline::CMarker* marker : m_markers) {
        CString number;
        number.Format(u"%d", row + 1);
        m_list.InsertItem(row, number);
        m_list.SetItemText(row, 1, marker->GetName());
        m_list.SetItemData(row++, reinterpret_cast<DWORD_PTR>(marker));
    }
    m_list.SetColumnWidth(1, LVSCW_AUTOSIZE_USEHEADER);
    m_list.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    return true;
}

void CMarkersDlg::OnOK() {
    if (const int row = m_list.GetNextItem(-1, LVNI_SELECTED); row >= 0) {
        m_marker = reinterpret_cast<const Timeline::CMarker*>(m_list.GetItemData(row));
    }
    CDialog::OnOK();
}
