#include "engine/video/Composite.h"
#include "engine/video/DataCache.h"
#include "engine/video/DuplicateCmd.h"
#include "engine/video/Memento.h"
#include "engine/video/VideoCommand.h"
#include "platform/base/Archive.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace OrvanAV::Cmd;

namespace {

class Number : public CData {
public:
    explicit Number(int value) : value(value) {}
    CData* Clone() const override { return new Number(*this); }
    int value;
};

// Adds up what comes in, and a number of its own.
class Adder : public CCmd {
    DECLARE_DYNCREATE(Adder)
public:
    explicit Adder(int value = 0, int inputCount = 0) : CCmd(inputCount, 1), value(value) {}
    void CopyFrom(const CCmd& other) override {
        CCmd::CopyFrom(other);
        value = static_cast<const Adder&>(other).value;
    }
    void Serialize(CArchive& archive) override {
        CCmd::Serialize(archive);
        archive << value;
    }
    CString GetName() const override { return u"Adder"; }
    CmdResult Execute() override {
        ++runs;
        int sum = value;
        for (int i = 0; i < GetInputCount(); ++i) {
            const auto* const data = static_cast<const Number*>(GetInputPin(i)->GetData());
            sum += data ? data->value : 0;
        }
        if (answer == CmdDone) {
            GetOutputPin(0)->SetData(new Number(sum));
        }
        return answer;
    }

    int value;
    int runs = 0;
    CmdResult answer = CmdDone;
};
IMPLEMENT_DYNCREATE(Adder, CCmd)

int GetResult(const CCmd& command) {
    return static_cast<const Number*>(command.GetOutputPin(0)->GetData())->value;
}

// Two sources that feed a sum.
class CommandTest : public testing::Test {
protected:
    CommandTest() {
        for (Adder* const command : {a, b, sum}) {
            graph->AddCommand(command);
        }
        ConnectPins(a->GetOutputPin(0), sum->GetInputPin(0));
        ConnectPins(b->GetOutputPin(0), sum->GetInputPin(1));
        graph->AddOutput(sum->GetOutputPin(0));
    }

    const Kernel::CPtr<CComposite> graph{new CComposite};
    Adder* const a = new Adder(1);
    Adder* const b = new Adder(10);
    Adder* const sum = new Adder(100, 2);
};

} // namespace

TEST_F(CommandTest, WhatHasComeInWaitsForTheRest) {
    a->answer = CmdNotReady;
    EXPECT_EQ(graph->Pull(), CmdNotReady);
    EXPECT_EQ(sum->runs, 0);
    a->answer = CmdDone;
    EXPECT_EQ(graph->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*graph), 111);
    EXPECT_EQ(a->runs, 2);
    EXPECT_EQ(b->runs, 1);
    b->answer = CmdFailed;
    graph->GetOutputPin(0)->SetData(nullptr);
    EXPECT_EQ(graph->Pull(), CmdFailed);
}

TEST_F(CommandTest, ResultsAreKeptForEqualGraphs) {
    CDataCache cache;
    graph->SetCache(&cache);
    sum->SetCacheable(true);
    const Kernel::CPtr<CComposite> twin(static_cast<CComposite*>(graph->Clone()));
    twin->SetCache(&cache);
    EXPECT_EQ(twin->GetHash(), graph->GetHash());
    EXPECT_EQ(graph->Pull(), CmdDone);
    EXPECT_EQ(twin->Pull(), CmdDone);
    EXPECT_EQ(twin->GetOutputPin(0)->GetData(), graph->GetOutputPin(0)->GetData());
    EXPECT_TRUE(graph->GetOutputPin(0)->GetData()->IsShared());

    auto* const other = static_cast<Adder*>(twin->GetCommand(0));
    twin->GetOutputPin(0)->SetData(nullptr);
    other->value = 2;
    EXPECT_NE(twin->GetHash(), graph->GetHash());
    EXPECT_EQ(twin->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*twin), 112);
}

TEST_F(CommandTest, HashesTellWhichInputIsFedByWhom) {
    const std::uint32_t before = sum->GetHash();
    a->DisconnectAll();
    b->DisconnectAll();
    ConnectPins(b->GetOutputPin(0), sum->GetInputPin(0));
    ConnectPins(a->GetOutputPin(0), sum->GetInputPin(1));
    EXPECT_NE(sum->GetHash(), before);
}

TEST_F(CommandTest, CompositesNestAndDissolve) {
    const Kernel::CPtr<CComposite> outer(new CComposite);
    auto* const last = new Adder(1000, 1);
    outer->AddCommand(graph);
    outer->AddCommand(last);
    ConnectPins(graph->GetOutputPin(0), last->GetInputPin(0));
    outer->AddOutput(last->GetOutputPin(0));
    EXPECT_EQ(outer->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*outer), 1111);

    outer->GetOutputPin(0)->SetData(nullptr);
    EXPECT_TRUE(outer->Flatten());
    EXPECT_EQ(outer->GetCommandCount(), 4);
    EXPECT_EQ(outer->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*outer), 1111);
    EXPECT_EQ(outer->FindCommandById(last->GetID()), last);
}

TEST_F(CommandTest, MementosPutCommandsBack) {
    const std::unique_ptr<CCmdMemento> memento = graph->CreateMemento();
    a->value = 5;
    b->Detach();
    EXPECT_EQ(graph->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*graph), 105);
    graph->GetOutputPin(0)->SetData(nullptr);
    memento->Restore();
    EXPECT_EQ(graph->Pull(), CmdDone);
    EXPECT_EQ(GetResult(*graph), 111);
}

// 40 times the same picture twice: 2^40 ways lead to the source.
TEST(CommandGraph, SharedCommandsAreLookedAtOnce) {
    const Kernel::CPtr<CComposite> graph(new CComposite);
    CCmd* last = new Adder;
    graph->AddCommand(last);
    for (int i = 0; i < 40; ++i) {
        auto* const both = new CDuplicateCmd(2);
        auto* const sum = new Adder(0, 2);
        graph->AddCommand(both);
        graph->AddCommand(sum);
        ConnectPins(last->GetOutputPin(0), both->GetInputPin(0));
        ConnectPins(both->GetOutputPin(0), sum->GetInputPin(0));
        ConnectPins(both->GetOutputPin(1), sum->GetInputPin(1));
        sum->SetCacheable(true);
        last = sum;
    }
    graph->AddOutput(last->GetOutputPin(0));
    CDataCache cache;
    graph->SetCache(&cache);
    const Video::CVideoConfig config(CRect(0, 0, 10, 10));
    graph->GetOutputPin(0)->QueryPreConfig();
    graph->GetOutputPin(0)->SetConfig(&config);
    EXPECT_EQ(graph->Pull(), CmdDone);
    EXPECT_NE(graph->GetHash(), 0u);
}

TEST(DataCache, SmallerResultsDoNotServeLargerReaders) {
    using Video::CVideoConfig;
    CDataCache cache;
    const auto pull = [&](const CRect& rect) {
        const Kernel::CPtr<Adder> command(new Adder(7));
        command->SetCacheable(true);
        command->SetCache(&cache);
        const CVideoConfig config(rect);
        command->GetOutputPin(0)->SetConfig(&config);
        command->Pull();
        return command->runs;
    };
    EXPECT_EQ(pull({100, 100, 200, 200}), 1);
    EXPECT_EQ(pull({0, 0, 720, 576}), 1);
    EXPECT_EQ(pull({100, 100, 200, 200}), 0);
}
