#pragma once

// Swatches that come up beside a control, above a button for all that is not among them. A choice closes them.
//
//   FillSwatchFlyout flyout(colour);
//   flyout.TrackFlyout(x, y, owner);
//   if (const std::optional<COLORREF> chosen = flyout.GetColour()) ...

#include "platform/uikit/Flyout.h"
#include "ui/fills/FillSwatch.h"

#include <optional>

class CFillSwatchFlyoutBase : public OUIFlyout {
public:
    void Flyout(int x, int y, CWnd* owner) override;
    const OrvanGDI::CFill* GetSelectedFill() const { return m_chosen.Get(); } // null: nothing was chosen

protected:
    CFillSwatchFlyoutBase(const OrvanGDI::CFill& initial, const CSize& cells, UINT buttonText);

    virtual void AddCells(FillSwatch& swatches) const = 0;
    virtual Cloned<OrvanGDI::CFill> Edit() = 0; // none: cancelled

    const Cloned<OrvanGDI::CFill> m_initial;

private:
    void OnSwatch();
    void OnButton();
    DECLARE_MESSAGE_MAP()

    const UINT m_buttonText;
    Cloned<OrvanGDI::CFill> m_chosen;
    FillSwatch m_swatches;
    CButton m_button;
};

class FillSwatchFlyout : public CFillSwatchFlyoutBase {
public:
    explicit FillSwatchFlyout(COLORREF initial, bool includeNone = false);
    std::optional<COLORREF> GetColour() const; // none also for the swatch "None"

private:
    void AddCells(FillSwatch& swatches) const override;
    Cloned<OrvanGDI::CFill> Edit() override;

    const bool m_includeNone;
};

// The linear ones among the gradients, or among the transparencies if it begins with one.
class LinearFillSwatchFlyout : public CFillSwatchFlyoutBase {
public:
    explicit LinearFillSwatchFlyout(const OrvanGDI::CFillLinear& initial);

private:
    void AddCells(FillSwatch& swatches) const override;
    Cloned<OrvanGDI::CFill> Edit() override;
};
