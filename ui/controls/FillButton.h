#pragma once

// Samples of fills, transparencies and pens, and flat buttons that show one instead of a picture.

#include "platform/uikit/HotButton.h"

#include <memory>

namespace OrvanAV {
class CPen;
}
namespace OrvanGDI {
class CFill;
}

// Stretched from the fills' default rectangle. A transparency is black ink; squares show where there is nothing.
void DrawFillSample(CDC& dc, const CRect& rect, const OrvanGDI::CFill& fill);
void DrawPenSample(CDC& dc, const CRect& rect, const OrvanAV::CPen& pen); // a line across; its width is in pixels

class FillButton : public OUIFakeHotButton {
public:
    explicit FillButton(const CSize& sample = {24, 24});
    ~FillButton() override;

    void SetFill(const OrvanGDI::CFill* fill); // or a transparency; null shows nothing

    void DrawBackground(CDC& dc) override;
    void DrawImage(CDC& dc, int x, int y) override;

protected:
    const CSize m_sample;

private:
    std::unique_ptr<OrvanGDI::CFill> m_fill;
};

// Shows the fill of a pen as an outline.
class PenButton : public FillButton {
public:
    using FillButton::FillButton;

    void SetPen(const OrvanAV::CPen* pen); // may be null
    void DrawImage(CDC& dc, int x, int y) override;
};
