#include "platform/common/Cmd.h"

#include <gtest/gtest.h>

namespace {

// Sets a number, and knows how to set it back. Two in a row on the same number merge when they may.
class SetCmd : public OCCmd {
public:
    SetCmd(int& number, int value, bool merges = false) : m_number(number), m_value(value), m_merges(merges) {}

    void Do() { m_old = std::exchange(m_number, m_value); }
    CString GetDescription(int) const override {
        CString text;
        text.Format(u"Set to %d", m_value);
        return text;
    }
    void Undo() override {
        EXPECT_EQ(m_number, m_value) << "undone out of order";
        m_number = m_old;
    }
    void Redo() override {
        EXPECT_EQ(m_number, m_old) << "redone out of order";
        m_number = m_value;
    }
    bool CanMerge(OCCmd* newer) const override {
        const auto* other = dynamic_cast<SetCmd*>(newer);
        return m_merges && other && &other->m_number == &m_number;
    }
    void Merge(OCCmd* newer) override { m_value = dynamic_cast<SetCmd&>(*newer).m_value; }

private:
    int& m_number;
    int m_value;
    int m_old = 0;
    bool m_merges;
};

class CmdTest : public testing::Test {
protected:
    void Do(int value, bool merges = false) { // as every edit does: in a group of its own
        stack.Open();
        auto* command = new SetCmd(number, value, merges);
        stack.Add(command);
        command->Do();
        stack.Close();
    }

    int number = 0;
    OCCmdStack stack{100};
};

TEST_F(CmdTest, AStateIsFoundAgainByUndoingAndRedoing) {
    Do(1, true);
    const std::uint64_t saved = stack.GetState();
    stack.MarkSaved();
    Do(2, true);
    Do(3, true); // merged
    EXPECT_NE(stack.GetState(), saved);
    stack.Undo();
    EXPECT_EQ(stack.GetState(), saved);
    stack.Redo();
    EXPECT_NE(stack.GetState(), saved);
    stack.Undo();
    stack.Undo();
    EXPECT_NE(stack.GetState(), saved);
    Do(4);
    stack.Undo();
    EXPECT_NE(stack.GetState(), saved) << "nothing leads back there any more";
}

TEST_F(CmdTest, AGroupIsOneStep) {
    Do(1);
    stack.Open(u"Move clip");
    Do(2);
    Do(3);
    EXPECT_EQ(stack.UndoSize(), 2) << "an open group with content counts";
    EXPECT_TRUE(stack.IsEdit());
    EXPECT_TRUE(stack.Close());
    stack.Open(u"Nothing");
    EXPECT_FALSE(stack.Close());
    EXPECT_EQ(stack.UndoSize(), 2);
    EXPECT_EQ(stack.GetUndoDescription(0, 25), u"Move clip");
    EXPECT_EQ(stack.GetUndoDescription(1, 25), u"Set to 1");
    EXPECT_EQ(stack.GetUndoDescription(0, 5), u"Move\u2026");

    stack.Undo();
    EXPECT_EQ(number, 1);
    stack.Undo();
    EXPECT_EQ(number, 0);
    EXPECT_FALSE(stack.CanUndo(0));
    EXPECT_EQ(stack.GetRedoDescription(1, 25), u"Move clip");
    stack.Redo();
    stack.Redo();
    EXPECT_EQ(number, 3);

    stack.Undo();
    Do(9);
    EXPECT_FALSE(stack.CanRedo(0)) << "a new command forgets what was undone";
}

TEST_F(CmdTest, AbandonTakesBackOnlyItsOwnGroup) {
    stack.Open();
    Do(1);
    stack.Open(u"Declined");
    Do(2);
    Do(3);
    stack.Abandon();
    EXPECT_EQ(number, 1);
    EXPECT_EQ(stack.GetDepth(), 1);
    EXPECT_TRUE(stack.Close());
    EXPECT_EQ(stack.UndoSize(), 1);
    EXPECT_EQ(stack.GetUndoDescription(0, 25), u"Set to 1");

    stack.Open();
    Do(5);
    stack.Abandon();
    EXPECT_EQ(number, 1);
    EXPECT_EQ(stack.UndoSize(), 1);
    EXPECT_FALSE(stack.CanRedo(0));
}

TEST_F(CmdTest, WhatWasRefusedLeavesTheUndoneSteps) {
    Do(1);
    Do(2);
    stack.Undo();
    stack.Undo();
    stack.Open();
    Do(5);
    stack.Abandon();
    Do(6);
    stack.UndoAndForget();
    stack.Redo();
    stack.Redo();
    EXPECT_EQ(number, 2);
}

// A drag replaces its preview at every movement of the mouse, inside a group or not.
TEST_F(CmdTest, PreviewsAreReplaced) {
    Do(1);
    for (const bool inGroup : {false, true}) {
        if (inGroup) {
            stack.Open();
        }
        const int atPress = stack.UndoSize();
        for (const int preview : {5, 6, 7}) {
            if (stack.UndoSize() > atPress) {
                stack.UndoAndForget();
            }
            EXPECT_EQ(number, 1);
            Do(preview);
        }
        if (inGroup) {
            stack.Close();
        }
        EXPECT_EQ(stack.UndoSize(), 2);
        stack.Undo();
        EXPECT_EQ(number, 1);
    }
}

TEST_F(CmdTest, MergesUpToTheLastSave) {
    Do(1, true);
    Do(2, true);
    EXPECT_EQ(stack.UndoSize(), 1);
    EXPECT_EQ(stack.GetUndoDescription(0, 25), u"Set to 2");
    stack.MarkSaved();
    stack.Undo();
    stack.Redo();
    Do(3, true);
    Do(4, true);
    EXPECT_EQ(stack.UndoSize(), 2);
    stack.Undo();
    EXPECT_EQ(number, 2) << "the saved state can be reached";
    stack.Undo();
    EXPECT_EQ(number, 0);

    Do(1, true);
    stack.Open();
    Do(2, true);
    Do(3, true);
    EXPECT_TRUE(stack.Close()) << "a group of several commands stays a step of its own";
    EXPECT_EQ(stack.UndoSize(), 2);
}

TEST_F(CmdTest, ForgetsTheOldestSteps) {
    for (int value = 1; value <= 150; ++value) {
        Do(value);
    }
    EXPECT_EQ(stack.UndoSize(), 100);
    while (stack.CanUndo(0)) {
        stack.Undo();
    }
    EXPECT_EQ(number, 50);
}

} // namespace
