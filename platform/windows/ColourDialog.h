#pragma once

#include "platform/windows/MessageBox.h"

// Asks for a colour.
class OUIColourDialog {
public:
    explicit OUIColourDialog(COLORREF colour) : m_colour(colour) {}

    int DoModal(); // over the active window; IDOK or IDCANCEL
    COLORREF GetColour() const { return m_colour; }

private:
    COLORREF m_colour;
};
