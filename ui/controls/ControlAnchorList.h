#pragma once

#include "platform/base/Rect.h"

#include <vector>

class CWnd;

// Keeps controls of a dialog at their distances from a point: who moves the point moves them all.
class ControlAnchorList {
public:
    // The edges of a control that follow the point. One alone stretches it; with the opposite one it keeps its size.
    enum Edges { Top = 1, Bottom = 2, Left = 4, Right = 8, All = 15 };

    explicit ControlAnchorList(CWnd& dialog) : m_dialog(dialog) {}

    void SetReference(const CPoint& point) { m_reference = point; } // all points are those of the dialog's client area
    void Add(CWnd& control, int edges = All);
    void AddDlgItem(int id, int edges = All); // if there is such a control
    CRect MoveTo(const CPoint& point);        // around all of them, where they are now

private:
    struct Item {
        CWnd* control;
        CSize distance; // of the first edge that follows, or none
        int edges;
    };
    CRect GetPlace(const CWnd& control) const;
    CPoint GetAnchorPoint(const CWnd& control, int edges) const;

    CWnd& m_dialog;
    CPoint m_reference;
    std::vector<Item> m_items;
};
