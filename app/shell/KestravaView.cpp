#include "app/shell/KestravaView.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

IMPLEMENT_DYNCREATE(CKestravaView, CView)

void CKestravaView::OnDraw(CDC* dc) {
    CRect area;
    GetClientRect(&area);
    dc->FillSolidRect(&area, GetSysColor(COLOR_3DFACE));
}
