#include "ui/fills/FillDlg.h"

#include "ui/fills/FillPages.h"
#include "ui/fills/FillResources.h"

using namespace OrvanGDI;

namespace {

constexpr int FillHelp = 79, TransparencyHelp = 81;

} // namespace

BEGIN_MESSAGE_MAP(CBaseFillDlg, DialogWithHelp)
ON_COMMAND_RANGE(FillCtrl::Solid, FillCtrl::Gradient, OnMode)
ON_COMMAND(FillCtrl::Edit, OnEdit)
ON_COMMAND(FillCtrl::AddToGallery, OnAddToGallery)
END_MESSAGE_MAP()

CBaseFillDlg::CBaseFillDlg(UINT templateId, int helpTopic, CBaseFillPage* solidPage)
    : DialogWithHelp(templateId, helpTopic), m_solid(solidPage),
      m_gradient(std::make_unique<CFillDlgGradient>(solidPage->GetObject().IsTransparency())), m_shown(solidPage) {}

CBaseFillDlg::~CBaseFillDlg() = default;

const CFill& CBaseFillDlg::GetResult() const {
    return m_shown->GetObject();
}

void CBaseFillDlg::SetObject(const CFill& object) {
    m_shown = object.GetType() == CFill::Gradient ? m_gradient.get() : m_solid.get();
    m_shown->SetObject(object);
}

bool CBaseFillDlg::OnInitDialog() {
    const CWnd* const place = GetDlgItem(FillCtrl::Pages);
    CRect rect;
    place->GetWindowRect(&rect);
    ScreenToClient(&rect);
    for (CBaseFillPage* const page : {m_solid.get(), static_cast<CBaseFillPage*>(m_gradient.get())}) {
        page->Create(this);
        page->SetWindowPos(place, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE);
    }
    ShowPage();
    DialogWithHelp::OnInitDialog();
    return true;
}

void CBaseFillDlg::ShowPage() {
    const bool solid = m_shown == m_solid.get();
    CheckRadioButton(FillCtrl::Solid, FillCtrl::Gradient, solid ? FillCtrl::Solid : FillCtrl::Gradient);
    m_solid->ShowWindow(solid ? SW_SHOWNA : SW_HIDE);
    m_gradient->ShowWindow(solid ? SW_HIDE : SW_SHOWNA);
    GetDlgItem(FillCtrl::Edit)->EnableWindow(m_shown->CanEdit());
    GetDlgItem(FillCtrl::AddToGallery)->EnableWindow(m_shown->GetSwatchWindow() != nullptr);
}

void CBaseFillDlg::OnMode(UINT id) {
    m_shown = id == FillCtrl::Gradient ? m_gradient.get() : m_solid.get();
    if (id == FillCtrl::Gradient && m_gradient->GetGradient().GetColourIntPairs().empty()) { // which shows nothing
        m_gradient->SetObject(*CreateGradientFrom(m_solid->GetObject()));
    }
    ShowPage();
}

void CBaseFillDlg::OnEdit() {
    m_shown->Edit();
}

void CBaseFillDlg::OnAddToGallery() {
    if (!GetResult().IsNone()) {
        m_shown->GetSwatchWindow()->AddToTable(GetResult());
    }
}

CFillDlg::CFillDlg(const CFill* fill) : CBaseFillDlg(Dialog_Fill, FillHelp, new CFillDlgSolid) {
    if (fill && !fill->IsTransparency() && (fill->IsNone() || fill->IsSolid() || fill->GetType() == CFill::Gradient)) {
        SetObject(*fill);
    }
}

CTransDlg::CTransDlg(const CFill* transparency)
    : CBaseFillDlg(Dialog_Transparency, TransparencyHelp, new TransDlgSolid) {
    if (transparency && transparency->IsTransparency() && !transparency->IsNone()) {
        SetObject(*transparency);
    }
}
