#include "app/document/DrawObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/tests/RunningProgram.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

class EditMenu : public RunningProgram {
protected:
    EditMenu() {
        Press(ID_FILE_NEW);
        track = static_cast<CTrack*>(GetOpenDocument()->GetTimeline()->GetVideoMaster()->GetChild());
        for (const int start : {0, 4}) {
            auto* const clip = new CDrawSource;
            clip->SetRange({0, 4 * TicksPerSecond});
            clip->SetTimeMap({1, start * TicksPerSecond});
            track->AddChild(clip);
        }
    }
    ~EditMenu() override {
        GetOpenDocument()->SetModifiedFlag(false);
        Press(ID_FILE_NEW);
    }
    static void Press(UINT command) { GetMainFrame()->SendMessage(WM_COMMAND, command); }

    CTrack* track;
};

TEST_F(EditMenu, ActsOnWhatIsSelected) {
    struct Step {
        UINT command;
        int clips;
    };
    const Step steps[] = {{ID_EDIT_SELECT_ALL, 2}, {ID_EDIT_COPY, 2},  {ID_EDIT_DELETE, 0}, {ID_EDIT_UNDO, 2},
                          {ID_EDIT_REDO, 0},       {ID_EDIT_PASTE, 2}, {ID_EDIT_PASTE, 4},  {ID_EDIT_SELECT_ALL, 4},
                          {ID_EDIT_CUT, 0},        {ID_EDIT_PASTE, 4}, {ID_EDIT_UNDO, 0},   {ID_EDIT_UNDO, 4}};
    for (const Step& step : steps) {
        Press(step.command);
        EXPECT_EQ(track->GetChildCount(), step.clips) << step.command;
    }
    EXPECT_EQ(GetOpenDocument()->GetCmdStack().GetRedoDescription(0, 50), u"Delete Objects");
    EXPECT_TRUE(GetOpenDocument()->IsModified());
}

} // namespace
