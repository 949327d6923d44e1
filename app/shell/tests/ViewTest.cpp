#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/shell/KestravaView.h"
#include "app/shell/tests/RunningProgram.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <gtest/gtest.h>

namespace {

std::string asked; // which targets were, in their order

// Two targets, of which the first one handles a command that both know.
template<char name, bool handles>
class Recorder : public BaseCmdTarget {
public:
    bool OnCmdMsg(UINT id, int code, void*, HandlerInfo*) override {
        if (id != ID_DEBUG_3D_FIRST || code != CN_COMMAND) {
            return false;
        }
        asked += name;
        return handles;
    }
    void OnHint(HintObject& hint) override { asked += hint.GetID() == Hint_RowHeight ? name : ' '; }
    using BaseCmdTarget::EscapeAmpersands;
};
using First = Recorder<'f', true>;
using Second = Recorder<'s', false>;
const BaseCmdTarget::Add<First> addFirst(BaseCmdTarget::Insert);
const BaseCmdTarget::Add<Second> addSecond(BaseCmdTarget::Debug);

class View : public RunningProgram {};

TEST_F(View, AsksTheLastTargetFirst) {
    asked.clear();
    SendCommand(ID_DEBUG_3D_FIRST);
    EXPECT_EQ(asked, "sf");
    asked.clear();
    GetOpenDocument()->SendHint(Hint_RowHeight);
    EXPECT_EQ(asked, "sf");
}

TEST_F(View, ShowsTimesInTheChosenUnit) {
    CKestravaView& view = *GetKestravaView();
    const OrvanAV::CTPos time = 3 * OrvanAV::TicksPerSecond / 2;
    const std::pair<int, const char16_t*> units[] = {{CKestravaView::Units_Time, u"0:00:01.500"},
                                                     {CKestravaView::Units_Samples, u"72000"}};
    for (const auto& [unit, text] : units) {
        view.SetRulerUnits(unit);
        EXPECT_EQ(FormatTime(time), text);
        EXPECT_EQ(ParseTime(text), time);
    }
}

TEST(CommandTargets, KeepTheMnemonicOfAMenuText) {
    EXPECT_EQ(First::EscapeAmpersands(u"&Undo Cut & Paste"), u"&Undo Cut && Paste");
    EXPECT_EQ(First::EscapeAmpersands(u"Undo"), u"Undo");
}

} // namespace
