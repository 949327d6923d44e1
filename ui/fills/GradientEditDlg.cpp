#include "ui/fills/GradientEditDlg.h"

#include "platform/uikit/DlgUtils.h"
#include "platform/windows/ColourDialog.h"
#include "ui/controls/NotifyControls.h"
#include "ui/fills/FillResources.h"
#include "ui/program/Program.h"

using namespace OrvanGDI;

namespace {

constexpr int FillHelp = 80, TransparencyHelp = 82;
constexpr int CellSize = 18, LevelStep = 5;
constexpr int OnePercent = GradientEnd / 100;

} // namespace

bool AskForColour(CColour& colour) {
    OUIColourDialog dialog(GetUntinted(colour));
    if (dialog.DoModal() != IDOK) {
        return false;
    }
    colour = GetTinted(CRGBColour(dialog.GetColour()), colour.GetTint());
    return true;
}

BEGIN_MESSAGE_MAP(GradientEditDlg, DialogWithHelp)
ON_CONTROL(CN_VALUE_CHANGED, GradientCtrl::Bar, Refresh)
ON_CONTROL(CBN_SELCHANGE, GradientCtrl::Type, OnType)
ON_CONTROL(CBN_SELCHANGE, GradientCtrl::Tint, OnTint)
ON_CONTROL(EN_CHANGE, GradientCtrl::Location, OnLocation)
ON_CONTROL(EN_CHANGE, GradientCtrl::Trans, OnTransparency)
ON_CONTROL(EN_KILLFOCUS, GradientCtrl::Location, Refresh)
ON_CONTROL(EN_KILLFOCUS, GradientCtrl::Trans, Refresh)
ON_CONTROL(FillSwatch::Chosen, FillSwatch::Id, OnSwatch)
ON_CONTROL(FillSwatch::RightClicked, FillSwatch::Id, Refresh)
ON_COMMAND(GradientCtrl::MoreColours, OnMoreColours)
END_MESSAGE_MAP()

GradientEditDlg::GradientEditDlg(const CFillGradient& gradient, CWnd* parent, bool linearOnly)
    : DialogWithHelp(Dialog_GradientEdit, gradient.IsTransparency() ? TransparencyHelp : FillHelp, parent),
      m_gradient(gradient), m_linearOnly(linearOnly) {}

bool GradientEditDlg::OnInitDialog() {
    using namespace GradientCtrl;
    const bool transparency = m_gradient->IsTransparency();
    SetWindowText(LoadResourceString(transparency ? Text_ObjectTransparency : Text_ObjectFill));
    m_bar.Init(*this, Bar);
    m_bar.SetGradient(*m_gradient);
    m_preview.Init(*this, Preview);
    m_colour.Init(*this, Colour);
    m_type.Init(*this, Type, m_linearOnly);
    m_type.SetType(GetGradientType(*m_gradient));
    m_tint.Init(*this, Tint);
    m_location.Init(*this, Location, LocationSpin);
    m_transparency.Init(*this, Trans, TransSpin);

    m_swatches.Create(this, CellSize);
    PutInPlaceOf(m_swatches, Swatches);
    if (transparency) {
        for (int level = 0; level <= 255; level += LevelStep) {
            m_swatches.AddFill(CTransparencyFlat(static_cast<BYTE>(level)));
        }
    } else {
        m_swatches.AddTable(FillTableManager::Instance().GetSolidTable());
    }

    for (const int id : transparency ? std::array{ColourLabel, Colour, TintLabel, Tint}
                                     : std::array{TransLabel, Trans, TransSpin, TransUnit}) {
        GetDlgItem(id)->ShowWindow(SW_HIDE);
    }
    GetDlgItem(MoreColours)->EnableWindow(!transparency);
    Refresh();
    return DialogWithHelp::OnInitDialog();
}

void GradientEditDlg::ShowGradient() {
    m_gradient->SetColourIntPairs(m_bar.GetStops());
    m_preview.SetFill(*m_gradient);
    m_colour.SetFill(CFillSolid(GetColour()));
    if (m_gradient->IsTransparency()) {
        m_swatches.SelectFill(CTransparencyFlat(GetRValue(GetColour().GetRGB())));
    } else {
        m_swatches.SelectFill(CFillSolid(GetColour()));
    }
}

void GradientEditDlg::Refresh() {
    if (!m_bar.m_hWnd) { // a field loses the keyboard when the dialog closes, too
        return;
    }
    ShowGradient();
    m_location.Set(m_bar.GetCurrentStop().GetInt() / OnePercent);
    m_location.Enable(m_bar.IsInner(m_bar.GetCurrentIndex()));
    m_transparency.Set(ToPercent(GetColour()));
    m_tint.SetTint(GetColour().GetTint());
}

void GradientEditDlg::SetColour(const CColour& colour) {
    m_bar.SetCurrentColour(colour);
    Refresh();
}

void GradientEditDlg::OnType() {
    m_gradient = ChangeType(*m_gradient, m_type.GetType());
    ShowGradient();
}

void GradientEditDlg::OnLocation() {
    if (const std::optional<int> percent = m_location.GetTyped()) {
        m_bar.MoveCurrentStop(*percent * OnePercent);
        ShowGradient();
    }
}

void GradientEditDlg::OnTransparency() {
    if (const std::optional<int> percent = m_transparency.GetTyped()) {
        m_bar.SetCurrentColour(FromPercent(*percent));
        ShowGradient();
    }
}

void GradientEditDlg::OnTint() {
    SetColour(GetTinted(GetColour(), m_tint.GetTint()));
}

// A colour that was kept with a tint comes with it; the others take that of the stop.
void GradientEditDlg::OnSwatch() {
    if (const auto* const solid = dynamic_cast<const CFillSolid*>(m_swatches.GetSelectedFill())) {
        SetColour(GetTinted(solid->GetLastColour(), solid->GetShade() ? solid->GetShade() : GetColour().GetTint()));
    }
}

void GradientEditDlg::OnMoreColours() {
    if (CColour colour = GetColour(); AskForColour(colour)) {
        SetColour(colour);
    }
}
