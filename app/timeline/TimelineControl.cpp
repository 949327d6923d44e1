#include "app/timeline/TimelineControl.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"

namespace TimelineUI {

BEGIN_MESSAGE_MAP(Control, BaseControl)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
END_MESSAGE_MAP()

void Control::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_CaretMoved:
        m_caret = GetOpenDocument()->GetCaret();
        break;
    case Hint_DocumentEmptied: // what is selected dies with it
        GetKestravaView()->Unselect(nullptr);
        break;
    }
}

void Control::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    BaseControl::OnLButtonDown(keys, point);
}

} // namespace TimelineUI
