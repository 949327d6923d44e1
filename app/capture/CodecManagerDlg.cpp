#include "app/capture/CodecManagerDlg.h"

#include "app/capture/Texts.h"
#include "app/document/DocumentEngine.h"
#include "platform/common/FileName.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/WinApp.h"
#include "ui/program/Program.h"

#include <algorithm>

using namespace OrvanAV;
using namespace Capture;

namespace {

constexpr UINT DialogId = 41303;
enum Control : UINT { ListId = 1001, UpId, DownId, RemoveId, StatusId, AddId };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"SysListView32", ListId, u"", Tab | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_NOSORTHEADER, 7, 7, 260, 110},
    {u"BUTTON", AddId, u"&Add...", Tab, 273, 7, 60, 14},
    {u"BUTTON", UpId, u"Move &Up", Tab, 273, 25, 60, 14},
    {u"BUTTON", DownId, u"Move &Down", Tab, 273, 43, 60, 14},
    {u"BUTTON", RemoveId, u"&Remove", Tab, 273, 61, 60, 14},
    {u"STATIC", StatusId, u"", WS_VISIBLE, 7, 122, 326, 18},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 209, 146, 60, 16},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 273, 146, 60, 16},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Codec Manager", WS_POPUP | WS_CAPTION | WS_SYSMENU, 340, 169, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CCodecManagerDlg, CDialog)
ON_NOTIFY(LVN_ITEMCHANGED, ListId, ShowState)
ON_COMMAND(AddId, OnAdd)
ON_COMMAND(UpId, OnUp)
ON_COMMAND(DownId, OnDown)
ON_COMMAND(RemoveId, OnRemove)
END_MESSAGE_MAP()

CCodecManagerDlg::CCodecManagerDlg(CWnd* parent) : CDialog(DialogId, parent) {
    for (const auto& [codec, choices] : CDecoderManager::Instance().GetChoices()) {
        for (const Choice& choice : choices) {
            m_rows.push_back({codec, choice});
        }
    }
    for (const CString& name : CDecoderManager::Instance().GetBlacklist()) {
        m_rows.push_back({{}, {{name, name}, {}}});
    }
}

void CCodecManagerDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ListId, m_list);
}

bool CCodecManagerDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, LoadResourceString(Text_Codec), LVCFMT_LEFT, 80);
    m_list.InsertColumn(1, LoadResourceString(Text_Decoder), LVCFMT_LEFT, 180);
    m_list.InsertColumn(2, LoadResourceString(Text_FoundWith));
    m_list.SetColumnWidth(2, LVSCW_AUTOSIZE_USEHEADER);
    ShowRows(0);
    return true;
}

void CCodecManagerDlg::ShowRows(int selected) {
    m_list.DeleteAllItems();
    for (const Row& row : m_rows) {
        const int index = m_list.InsertItem(m_list.GetItemCount(), OCFileName::GetFile(row.codec));
        m_list.SetItemText(index, 1, row.choice.decoder.title);
        m_list.SetItemText(index, 2,
                           row.codec.IsEmpty() ? LoadResourceString(Text_DecoderCrashed)
                                               : OCFileName::GetFile(row.choice.mediaFile));
    }
    m_list.SetItemState(selected, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    ShowState();
}

bool CCodecManagerDlg::CanMove(int row, int step) const {
    const auto codecOf = [this](int index) { return m_rows[static_cast<std::size_t>(index)].codec; };
    const int other = row + step;
    return row >= 0 && other >= 0 && other < std::ssize(m_rows) && !codecOf(row).IsEmpty() &&
           codecOf(row) == codecOf(other);
}

void CCodecManagerDlg::ShowState() {
    const int row = m_list.GetSelectionMark();
    GetDlgItem(UpId)->EnableWindow(CanMove(row, -1));
    GetDlgItem(DownId)->EnableWindow(CanMove(row, 1));
    GetDlgItem(RemoveId)->EnableWindow(row >= 0);
    SetDlgItemText(StatusId, m_rows.empty() ? LoadResourceString(Text_NoDecoders) : CString());
}

void CCodecManagerDlg::OnAdd() {
    CFileDialog dialog(true, {}, {}, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, {}, this);
    if (dialog.DoModal() != IDOK) {
        return;
    }
    const CWaitCursor wait;
    const auto isKnown = [this](const CString& codec, const Choice& choice) {
        return std::ranges::any_of(m_rows, [&](const Row& row) {
            return row.choice.decoder.name == choice.decoder.name && (row.codec == codec || row.codec.IsEmpty());
        });
    };
    int added = -1;
    for (const auto& [codec, choices] : CDecoderManager::FindChoices(dialog.GetPathName())) {
        for (const Choice& choice : choices) {
            if (!isKnown(codec, choice)) {
                const auto place = std::ranges::find_if(
                    m_rows, [&](const Row& row) { return row.codec.IsEmpty() || row.codec > codec; });
                added = static_cast<int>(place - m_rows.begin());
                m_rows.insert(place, {codec, choice});
            }
        }
    }
    ShowRows(std::max(added, 0));
    if (added < 0) {
        SetDlgItemText(StatusId, LoadResourceString(Text_NoOtherDecoders));
    }
}

void CCodecManagerDlg::OnMove(int step) {
    const int row = m_list.GetSelectionMark();
    std::swap(m_rows[static_cast<std::size_t>(row)], m_rows[static_cast<std::size_t>(row + step)]);
    ShowRows(row + step);
}

void CCodecManagerDlg::OnRemove() {
    const int row = m_list.GetSelectionMark();
    m_rows.erase(m_rows.begin() + row);
    ShowRows(std::min(row, static_cast<int>(m_rows.size()) - 1));
}

void CCodecManagerDlg::OnOK() {
    CDecoderManager::Choices choices;
    std::vector<CString> blacklist;
    for (const Row& row : m_rows) {
        if (row.codec.IsEmpty()) {
            blacklist.push_back(row.choice.decoder.name);
        } else {
            choices[row.codec].push_back(row.choice);
        }
    }
    CDecoderManager::Instance().SetChoices(choices);
    CDecoderManager::Instance().SetBlacklist(blacklist);
    CDialog::OnOK();
}

bool ChooseDecoders() {
    return CCodecManagerDlg(AfxGetMainWnd()).DoModal() == IDOK;
}
