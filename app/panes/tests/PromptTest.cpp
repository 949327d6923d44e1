#include "app/panes/tests/Answering.h"
#include "app/shell/tests/RunningProgram.h"
#include "ui/program/PromptManager.h"

namespace {

class PromptTest : public RunningProgram {
protected:
    // Shows the prompt, and presses keys as soon as it is there.
    int Answer(int number, const std::function<void()>& keys) {
        const Answering answering(keys);
        const int answer = PromptManager::Instance().ShowPrompt(number, u"<b>100%</b>");
        m_asked = answering.WasAsked();
        return answer;
    }
    static void TickAndEscape() {
        TestInput::Key(VK_TAB, {VK_SHIFT});
        TestInput::Key(VK_SPACE);
        TestInput::Key(VK_ESCAPE);
    }
    static void Accept() { TestInput::Key(VK_RETURN); }

    bool m_asked = false;
};

TEST_F(PromptTest, AnAnswerForAlwaysHoldsUntilAllAreReset) {
    EXPECT_EQ(Answer(Prompt_ResetPanAndZoom, TickAndEscape), 1);
    EXPECT_EQ(Answer(Prompt_ResetPanAndZoom, Accept), 0) << "Cancel is never for always";
    EXPECT_TRUE(m_asked);

    EXPECT_EQ(Answer(Prompt_IndexMpegs, TickAndEscape), 1);
    EXPECT_EQ(Answer(Prompt_IndexMpegs, Accept), 1);
    EXPECT_FALSE(m_asked);
    PromptManager::Instance().ResetAnswers();
    EXPECT_EQ(Answer(Prompt_IndexMpegs, Accept), 0);
    EXPECT_TRUE(m_asked);

    EXPECT_EQ(Answer(99, Accept), -1);
}

} // namespace
