#include "platform/windows/PropertySheet.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT FirstTemplate = 101, SecondTemplate = 102, Field = 10;
constexpr Resources::DialogControl Controls[] = {
    {u"EDIT", Field, u"", WS_VISIBLE | WS_TABSTOP | WS_BORDER, 7, 7, 60, 14}};
constexpr Resources::Dialog Dialogs[] = {{FirstTemplate, u"General", WS_CHILD, 200, 80, Controls},
                                         {SecondTemplate, u"Folders", WS_CHILD, 240, 60, Controls}};
const Resources::Add addDialogs(Dialogs);

class Page final : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;
    int number = 5;

private:
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Text(exchange, Field, number);
        if (exchange->m_bSaveAndValidate && number > 9) {
            exchange->Fail();
        }
    }
};

class Sheet final : public CTabSheet {
public:
    Sheet() : CTabSheet(u"Options", 19) {
        AddPage(&first);
        AddPage(&second);
    }
    Page first{FirstTemplate};
    Page second{SecondTemplate};

private:
    void OnTimer(UINT_PTR id) {
        KillTimer(id);
        CRect tabs;
        m_tabs.GetWindowRect(&tabs);
        const CPoint secondTab(tabs.left + 75, tabs.CenterPoint().y);

        first.SetDlgItemText(Field, u"12");
        TestInput::Click(secondTab);
        EXPECT_EQ(GetActivePage(), &first); // what it holds is wrong
        EXPECT_EQ(m_tabs.GetCurSel(), 0);

        first.SetDlgItemText(Field, u"7");
        TestInput::Click(secondTab);
        EXPECT_EQ(GetActivePage(), &second);
        second.SetDlgItemText(Field, u"8");
        TestInput::Key(VK_RETURN);
    }
    bool OnInitDialog() override {
        SetTimer(1, 1);
        return CTabSheet::OnInitDialog();
    }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(Sheet, CTabSheet)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

TEST(TabSheet, LeavesAPageOnlyWhenItIsRight) {
    TestInput::Start();
    Sheet sheet;
    EXPECT_EQ(sheet.DoModal(), IDOK);
    EXPECT_EQ(sheet.first.number, 7);
    EXPECT_EQ(sheet.second.number, 8);
}

} // namespace
