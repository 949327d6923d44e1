#pragma once

// Buttons of a tool bar that show a sample of a fill or of a pen instead of a picture.

#include "engine/text/BrushPen.h"
#include "platform/uikit/ToolBar.h"

#include <optional>

class FillToolbarButton : public OUIToolBarButton {
    DECLARE_DYNCREATE(FillToolbarButton)
public:
    void SetFill(const OrvanGDI::CFill& fill); // or a transparency
    void DrawImage(CDC& dc, int x, int y) const override;

private:
    Cloned<OrvanGDI::CFill> m_fill;
};

class PenToolbarButton : public OUIToolBarButton {
    DECLARE_DYNCREATE(PenToolbarButton)
public:
    void SetPen(const OrvanAV::CPen& pen); // its width is in pixels
    void DrawImage(CDC& dc, int x, int y) const override;

private:
    std::optional<OrvanAV::CPen> m_pen;
};
