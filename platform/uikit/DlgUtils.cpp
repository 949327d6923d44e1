#include "platform/uikit/DlgUtils.h"

#include "platform/windows/Wnd.h"

void PutInPlaceOf(CWnd& control, UINT labelId) {
    const CWnd& dialog = *control.GetParent();
    for (CWnd* label = dialog.GetTopWindow(); label; label = label->GetNextWindow()) {
        if (label != &control && label->GetDlgCtrlID() == static_cast<int>(labelId)) {
            CRect place;
            label->GetWindowRect(&place);
            dialog.ScreenToClient(&place);
            control.SetWindowPos(label, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE);
            label->DestroyWindow();
            return;
        }
    }
}
