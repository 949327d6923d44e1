#pragma once

// CKestravaView: what the main window shows between its bars.

#include "platform/windows/View.h"

class CKestravaView : public CView {
    DECLARE_DYNCREATE(CKestravaView)
public:
    void OnDraw(CDC* dc) override;
};
