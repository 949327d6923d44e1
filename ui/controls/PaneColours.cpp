#include "ui/controls/PaneColours.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

COLORREF GetPaneBackgroundColour() {
    return GetSysColor(COLOR_3DFACE);
}
COLORREF GetPaneLineColour() {
    return GetSysColor(COLOR_3DSHADOW);
}
COLORREF GetPaneHintColour() {
    return RGB(96, 94, 100);
}

HBRUSH PaneCtlColor(CDC* dc, UINT type) {
    if (type == CTLCOLOR_EDIT || type == CTLCOLOR_LISTBOX || type == CTLCOLOR_SCROLLBAR) {
        return nullptr;
    }
    dc->SetBkColor(GetPaneBackgroundColour());
    return *GetSysColorBrush(COLOR_3DFACE);
}
