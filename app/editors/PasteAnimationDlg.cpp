#include "app/editors/PasteAnimationDlg.h"

#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"

namespace {

constexpr UINT DialogId = 115;
enum : int { InId = 1115, NamesId = 1117, OutId = 1118 };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"Please choose where to paste the new animation", WS_VISIBLE, 7, 7, 186, 9},
    {u"COMBOBOX", NamesId, u"", Tab | WS_VSCROLL | CBS_DROPDOWNLIST, 7, 21, 186, 80},
    {u"BUTTON", InId, u"In animation", Tab | WS_GROUP | BS_AUTORADIOBUTTON, 7, 41, 186, 10},
    {u"BUTTON", OutId, u"Out animation", WS_VISIBLE | BS_AUTORADIOBUTTON, 7, 54, 186, 10},
    {u"BUTTON", IDOK, u"OK", Tab | WS_GROUP | BS_DEFPUSHBUTTON, 89, 71, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 143, 71, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Paste Animation", WS_POPUP | WS_CAPTION | WS_SYSMENU, 200, 92, Controls}};
const Resources::Add addDialogs(Dialogs);

} // namespace

CPasteAnimationDlg::CPasteAnimationDlg(std::vector<Timeline::CDrawObject*> candidates,
                                       const Timeline::CAnimation& animation)
    : CDialog(DialogId), m_candidates(std::move(candidates)),
      m_hasSides(animation.GetPlace() != Timeline::EndAttribute::Everywhere) {}

void CPasteAnimationDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, NamesId, m_names);
    DDX_CBIndex(exchange, NamesId, m_chosen);
    DDX_Radio(exchange, InId, m_side);
}

bool CPasteAnimationDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    for (const Timeline::CDrawObject* object : m_candidates) {
        m_names.AddString(object->GetName());
    }
    m_names.SetCurSel(0);
    m_names.EnableWindow(m_candidates.size() > 1);
    GetDlgItem(InId)->EnableWindow(m_hasSides);
    GetDlgItem(OutId)->EnableWindow(m_hasSides);
    return true;
}
