#include "app/shell/MediaDlg.h"

#include "app/document/FileSource.h"
#include "app/document/Timeline.h"
#include "platform/windows/Clipboard.h"

#include <set>

namespace {

enum Control : UINT { DialogId = 418, ListId = 1021, CopyId = 1022 };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", IDOK, u"Close", Tab | BS_DEFPUSHBUTTON, 267, 183, 50, 14},
    {u"EDIT", ListId, u"", Tab | WS_BORDER | ES_MULTILINE | ES_READONLY | ES_AUTOHSCROLL, 7, 7, 310, 169},
    {u"BUTTON", CopyId, u"&Copy Text", Tab, 7, 183, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Project Media", WS_POPUP | WS_CAPTION | WS_SYSMENU, 324, 204, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

BEGIN_MESSAGE_MAP(CMediaDlg, CDialog)
ON_COMMAND(CopyId, OnCopyText)
END_MESSAGE_MAP()

CMediaDlg::CMediaDlg(CKestravaTimeline& timeline) : CDialog(DialogId) {
    std::set<CString> paths;
    for (const Timeline::CFileSource* clip : timeline.GetFileSources()) {
        paths.insert(clip->GetFileName());
    }
    for (const CString& path : paths) {
        m_text += path + u"\n";
    }
}

void CMediaDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Text(exchange, ListId, m_text);
}

void CMediaDlg::OnCopyText() {
    SetClipboardText(m_text);
}
