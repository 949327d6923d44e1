#include "ui/fills/FillPages.h"

#include "platform/uikit/DlgUtils.h"
#include "ui/fills/FillResources.h"
#include "ui/fills/GradientEditDlg.h"
#include "ui/program/Program.h"

using namespace OrvanGDI;

// --- CBaseFillPage ---------------------------------------------------------------------------------------------------
bool CBaseFillPage::OnInitDialog() {
    m_preview.Init(*this, FillCtrl::Preview);
    InitControls();
    SetObject(*m_object);
    return false;
}

void CBaseFillPage::SetObject(const CFill& object) {
    m_object = Cloned(object);
    if (m_preview.m_hWnd) {
        m_preview.SetFill(*m_object);
        Refresh();
    }
}

// --- CFillDlgSolid ---------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CFillDlgSolid, CBaseFillPage)
ON_CONTROL(FillSwatch::Chosen, FillSwatch::Id, OnSwatch)
ON_CONTROL(FillSwatch::RightClicked, FillSwatch::Id, Refresh)
ON_CONTROL(CBN_SELCHANGE, FillCtrl::Tint, OnTint)
ON_CONTROL(EN_CHANGE, FillCtrl::Eyedropper, OnHovered)
ON_COMMAND(FillCtrl::Eyedropper, OnPicked)
END_MESSAGE_MAP()

CFillDlgSolid::CFillDlgSolid() : CBaseFillPage(Dialog_SolidPage, CFillSolid(RGB(0, 0, 0)), FillPreview::NoTool) {}

void CFillDlgSolid::InitControls() {
    m_swatches.Create(this, 20);
    PutInPlaceOf(m_swatches, FillCtrl::Swatches);
    m_swatches.AddFill(CFillNone());
    m_swatches.AddTable(FillTableManager::Instance().GetSolidTable());
    m_tint.Init(*this, FillCtrl::Tint);
    m_eyedropper.Create({}, this, FillCtrl::Eyedropper);
    PutInPlaceOf(m_eyedropper, FillCtrl::Eyedropper);
}

void CFillDlgSolid::Refresh() {
    m_swatches.SelectFill(*m_object);
    m_tint.SetTint(m_object->GetShade());
    m_tint.EnableWindow(m_object->IsSolid());
}

// A colour that was kept with a shade comes with it; the others take the present one.
void CFillDlgSolid::OnSwatch() {
    const Cloned<CFill> chosen(*m_swatches.GetSelectedFill());
    if (!chosen->GetShade()) {
        chosen->SetShade(m_object->GetShade());
    }
    SetObject(*chosen);
}

void CFillDlgSolid::OnTint() {
    m_object->SetShade(m_tint.GetTint());
    SetObject(*m_object);
}

void CFillDlgSolid::OnHovered() {
    m_preview.SetFill(CFillSolid(m_eyedropper.GetColour()));
}

void CFillDlgSolid::OnPicked() {
    SetObject(CFillSolid(m_eyedropper.GetColour()));
}

void CFillDlgSolid::Edit() {
    const auto* const solid = dynamic_cast<const CFillSolid*>(m_object.Get());
    if (CColour colour = solid ? solid->GetLastColour() : CColour(); AskForColour(colour)) {
        SetObject(CFillSolid(colour));
    }
}

// --- TransDlgSolid ---------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(TransDlgSolid, CBaseFillPage)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_CONTROL(EN_CHANGE, FillCtrl::Percent, OnTyped)
ON_CONTROL(EN_KILLFOCUS, FillCtrl::Percent, Refresh)
END_MESSAGE_MAP()

TransDlgSolid::TransDlgSolid() : CBaseFillPage(Dialog_FlatPage, CTransparencyFlat(), FillPreview::NoTool) {}

void TransDlgSolid::InitControls() {
    m_slider.SubclassDlgItem(FillCtrl::Slider, this);
    m_slider.SetRange(0, 100);
    m_slider.SetPageSize(10);
    m_percent.Init(*this, FillCtrl::Percent, FillCtrl::PercentSpin);
}

void TransDlgSolid::Refresh() {
    const int percent = ToPercent(static_cast<const CFillSolid&>(*m_object).GetLastColour());
    m_slider.SetPos(percent);
    m_percent.Set(percent);
}

void TransDlgSolid::SetPercent(int percent) {
    static_cast<CFillSolid&>(*m_object).SetColour(FromPercent(percent));
    m_preview.SetFill(*m_object);
}

void TransDlgSolid::OnHScroll(UINT, UINT, CScrollBar*) {
    SetPercent(m_slider.GetPos());
    m_percent.Set(m_slider.GetPos());
}

void TransDlgSolid::OnTyped() {
    if (const std::optional<int> percent = m_percent.GetTyped()) {
        SetPercent(*percent);
        m_slider.SetPos(*percent);
    }
}

// --- CFillDlgGradient ------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CFillDlgGradient, CBaseFillPage)
ON_CONTROL(FillSwatch::Chosen, FillSwatch::Id, OnSwatch)
ON_CONTROL(FillSwatch::RightClicked, FillSwatch::Id, Refresh)
ON_CONTROL(CBN_SELCHANGE, FillCtrl::FillType, OnType)
ON_CONTROL(CBN_SELCHANGE, FillCtrl::TransType, OnType)
ON_CONTROL(CBN_SELCHANGE, FillCtrl::Tint, OnTint)
ON_COMMAND_RANGE(FillCtrl::ZoomIn, FillCtrl::ZoomOut, OnZoom)
ON_COMMAND(FillCtrl::Preview, OnDragged)
END_MESSAGE_MAP()

CFillDlgGradient::CFillDlgGradient(bool transparency)
    : CBaseFillPage(transparency ? Dialog_TransGradientPage : Dialog_GradientPage,
                    *CreateGradient(GradientType::Linear, transparency), FillPreview::WithTool) {}

void CFillDlgGradient::InitControls() {
    m_swatches.Create(this, 22);
    m_swatches.SetWindowText(LoadResourceString(Text_NoSwatches));
    PutInPlaceOf(m_swatches, FillCtrl::Swatches);
    m_type.Init(*this, m_object->IsTransparency() ? FillCtrl::TransType : FillCtrl::FillType);
    if (!m_object->IsTransparency()) {
        m_tint.Init(*this, FillCtrl::Tint);
    }
}

void CFillDlgGradient::Refresh() {
    const GradientType type = GetGradientType(GetGradient());
    FillTableManager& tables = FillTableManager::Instance();
    FillTable& table = m_object->IsTransparency() ? tables.GetTransparencyTable() : tables.GetTable(type);
    if (&table != m_swatches.GetTable()) {
        m_swatches.DeleteAllCells();
        m_swatches.AddTable(table);
    }
    m_swatches.SelectFill(*m_object);
    m_type.SetType(type);
    if (m_tint.m_hWnd) {
        m_tint.SetTint(m_object->GetShade());
    }
}

void CFillDlgGradient::OnSwatch() {
    const auto* const chosen = dynamic_cast<const CFillGradient*>(m_swatches.GetSelectedFill());
    if (chosen && chosen->IsTransparency() == m_object->IsTransparency()) { // a file may hold anything
        SetObject(*chosen);
    }
}

void CFillDlgGradient::OnType() {
    SetObject(*ChangeType(GetGradient(), m_type.GetType()));
}

void CFillDlgGradient::OnTint() {
    m_object->SetShade(m_tint.GetTint());
    SetObject(*m_object);
}

void CFillDlgGradient::OnZoom(UINT id) {
    m_zoomDivisor = std::max(m_zoomDivisor + (id == FillCtrl::ZoomIn ? -1 : 1), 1);
    m_preview.SetZoom(1.0 / m_zoomDivisor);
}

void CFillDlgGradient::Edit() {
    if (GradientEditDlg dialog(GetGradient(), this); dialog.DoModal() == IDOK) {
        SetObject(dialog.GetGradient());
    }
}
