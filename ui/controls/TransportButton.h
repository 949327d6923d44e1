#pragma once

// The large buttons that play the film.

#include "ui/controls/PngHotButton.h"

class TransportButton : public PngHotToolbarButton {
public:
    bool Create(CWnd* parent, UINT command); // with its own picture, not that of the menus
    void Show(UINT command);                 // from now on
    void OnClick() override;
    void DrawBackground(CDC& dc) override;
};

// The strip that they lie on, behind a control that covers a part of it.
void DrawTransportStrip(CDC& dc, const CRect& control);
