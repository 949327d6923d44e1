#include "platform/windows/RichEdit.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

TEST(RichEdit, TellsWhatAllSelectedLettersShare) {
    TestInput::Start();
    CWnd parent;
    parent.CreateEx(0, nullptr, u"", WS_POPUP, CRect(0, 0, 200, 100), nullptr, 0);
    CRichEditCtrl field;
    field.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 100), &parent, 1);
    field.SetWindowText(u"bold plain");
    field.SetSel(0, 4);
    field.SetSelectionCharFormat({CFE_BOLD, CFE_BOLD});
    CHARFORMAT format;
    field.GetSelectionCharFormat(format);
    EXPECT_EQ(format.dwEffects & format.dwMask, CFE_BOLD);
    field.SetSel(0, -1);
    field.GetSelectionCharFormat(format);
    EXPECT_EQ(format.dwMask, CFE_ITALIC | CFE_UNDERLINE);
}
