#include "ui/fills/LineStyleDlg.h"

#include "platform/uikit/DlgUtils.h"
#include "ui/fills/FillDlg.h"
#include "ui/fills/FillResources.h"

using namespace OrvanGDI;

namespace {

constexpr int LineHelp = 83;

} // namespace

BEGIN_MESSAGE_MAP(CLineStyleDlg, DialogWithHelp)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_CONTROL(CBN_SELCHANGE, LineCtrl::Weight, OnWeight)
ON_COMMAND(LineCtrl::BehindFill, OnBehindFill)
ON_COMMAND(LineCtrl::Fill, OnFill)
END_MESSAGE_MAP()

CLineStyleDlg::CLineStyleDlg(const OrvanAV::CPen& pen) : DialogWithHelp(Dialog_LineStyle, LineHelp), m_pen(pen) {
    if (!m_pen.GetFill()) {
        m_pen.SetFill(CFillSolid(RGB(0, 0, 0)));
    }
    if (!m_pen.GetLineStyle() || m_pen.GetLineStyle()->IsNone()) {
        m_pen.SetLineStyle(CLineStyleSolid(0));
    }
}

bool CLineStyleDlg::OnInitDialog() {
    m_slider.Init(*this, LineCtrl::Slider);
    m_weight.Init(*this, LineCtrl::Weight);
    m_fill.Create({}, {}, &m_fillBar, LineCtrl::Fill);
    m_fillBar.AddButton(&m_fill);
    m_fillBar.Create(this, LineCtrl::Fill);
    PutInPlaceOf(m_fillBar, LineCtrl::Fill);
    m_fillBar.ResizeToContent();
    UpdateControls();
    return DialogWithHelp::OnInitDialog();
}

void CLineStyleDlg::UpdateControls() {
    m_slider.SetSize(RoundToInt(m_pen.GetWidth()));
    m_weight.SetSize(RoundToInt(m_pen.GetWidth()));
    CheckDlgButton(LineCtrl::BehindFill, m_pen.GetLineStyle()->IsBehindFill());
    m_fill.SetFill(m_pen.GetFill());
}

void CLineStyleDlg::OnHScroll(UINT, UINT, CScrollBar*) {
    m_pen.GetLineStyle()->SetWidth(m_slider.GetSize());
    UpdateControls();
}

void CLineStyleDlg::OnWeight() {
    if (const std::optional<int> size = m_weight.GetSize()) {
        m_pen.GetLineStyle()->SetWidth(*size);
    }
    UpdateControls();
}

void CLineStyleDlg::OnBehindFill() {
    m_pen.GetLineStyle()->SetBehindFill(IsDlgButtonChecked(LineCtrl::BehindFill));
}

void CLineStyleDlg::OnFill() {
    if (CFillDlg dialog(m_pen.GetFill()); dialog.DoModal() == IDOK) {
        m_pen.SetFill(dialog.GetResult());
        UpdateControls();
    }
}
