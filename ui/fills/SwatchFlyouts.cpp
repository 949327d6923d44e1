#include "ui/fills/SwatchFlyouts.h"

#include "platform/uikit/Fonts.h"
#include "ui/fills/FillResources.h"
#include "ui/fills/GradientEditDlg.h"
#include "ui/program/Program.h"

using namespace OrvanGDI;

namespace {

constexpr UINT ButtonId = 517;
constexpr int CellSize = 20, Margin = 6, Gap = 3, ButtonHeight = 24;
constexpr int SwatchesFrame = 2;

} // namespace

// --- CFillSwatchFlyoutBase -------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CFillSwatchFlyoutBase, OUIFlyout)
ON_CONTROL(FillSwatch::Chosen, FillSwatch::Id, OnSwatch)
ON_COMMAND(ButtonId, OnButton)
END_MESSAGE_MAP()

CFillSwatchFlyoutBase::CFillSwatchFlyoutBase(const CFill& initial, const CSize& cells, UINT buttonText)
    : m_initial(initial), m_buttonText(buttonText) {
    constexpr int Around = 2 * Margin + SwatchesFrame;
    SetSize({cells.cx * CellSize + GetSystemMetrics(SM_CXVSCROLL) + Around,
             cells.cy * CellSize + Gap + ButtonHeight + Around});
}

void CFillSwatchFlyoutBase::Flyout(int x, int y, CWnd* owner) {
    OUIFlyout::Flyout(x, y, owner);
    if (!m_hWnd || m_swatches.m_hWnd) {
        return;
    }
    CRect swatches(CPoint(), GetSize());
    swatches.DeflateRect(Margin, Margin);
    CRect button = swatches;
    button.top = button.bottom - ButtonHeight;
    swatches.bottom = button.top - Gap;
    m_swatches.Create(this, CellSize, swatches);
    AddCells(m_swatches);
    m_swatches.SelectFill(*m_initial);
    m_button.Create(LoadResourceString(m_buttonText), WS_CHILD | WS_VISIBLE, button, this, ButtonId);
    m_button.SetFont(&OCGuiFont::Instance());
    m_swatches.SetFocus();
}

void CFillSwatchFlyoutBase::OnSwatch() {
    m_chosen = Cloned(*m_swatches.GetSelectedFill());
    Close();
}

// It goes first: it would lie over the dialog. Who tracks it waits until this returns.
void CFillSwatchFlyoutBase::OnButton() {
    Close();
    m_chosen = Edit();
}

// --- FillSwatchFlyout ------------------------------------------------------------------------------------------------
FillSwatchFlyout::FillSwatchFlyout(COLORREF initial, bool includeNone)
    : CFillSwatchFlyoutBase(CFillSolid(initial), {15, 10}, Text_MoreColours), m_includeNone(includeNone) {}

std::optional<COLORREF> FillSwatchFlyout::GetColour() const {
    const auto* const solid = dynamic_cast<const CFillSolid*>(GetSelectedFill());
    return solid ? std::optional(solid->GetLastColour().GetRGB()) : std::nullopt;
}

void FillSwatchFlyout::AddCells(FillSwatch& swatches) const {
    if (m_includeNone) {
        swatches.AddFill(CFillNone());
    }
    swatches.AddTable(FillTableManager::Instance().GetSolidTable());
}

Cloned<CFill> FillSwatchFlyout::Edit() {
    CColour colour = static_cast<const CFillSolid&>(*m_initial).GetLastColour();
    return Cloned<CFill>(AskForColour(colour) ? new CFillSolid(colour) : nullptr);
}

// --- LinearFillSwatchFlyout ------------------------------------------------------------------------------------------
LinearFillSwatchFlyout::LinearFillSwatchFlyout(const CFillLinear& initial)
    : CFillSwatchFlyoutBase(initial, {7, 4}, Text_EditGradient) {}

void LinearFillSwatchFlyout::AddCells(FillSwatch& swatches) const {
    FillTableManager& tables = FillTableManager::Instance();
    swatches.AddTable(m_initial->IsTransparency() ? tables.GetTransparencyTable()
                                                  : tables.GetTable(GradientType::Linear),
                      [](const CFill& fill) { return dynamic_cast<const CFillLinear*>(&fill) != nullptr; });
}

Cloned<CFill> LinearFillSwatchFlyout::Edit() {
    GradientEditDlg dialog(static_cast<const CFillLinear&>(*m_initial), GetParent(), true);
    return Cloned<CFill>(dialog.DoModal() == IDOK ? dialog.GetGradient().Clone() : nullptr);
}
