#include "engine/parameters/tests/Stored.h"
#include "engine/text/Animators.h"
#include "engine/text/tests/AnimatorNames.h"
#include "engine/transitions/Transitions.h"
#include "engine/transitions/tests/TransitionNames.h"

#include <gtest/gtest.h>

namespace OrvanAV {
namespace {

using namespace Compositors;

Kernel::CPtr<CParams> Create(const std::string& name) {
    return dynamic_cast<CParams*>(Dynamic::CFactoryMap::Instance()->CreateObject(name));
}

void ExpectKnown(const std::string& space, const std::string& name) {
    SCOPED_TRACE(name);
    const Kernel::CPtr<CParams> made = Create("class OrvanAV::" + space + "::" + name), plain = Create(name);
    ASSERT_TRUE(made && plain);
    const Kernel::CPtr<CParams> copy = made->Clone();
    EXPECT_TRUE(*made == *plain && *made == *copy && *made == *StoreAndLoad(*made));
    EXPECT_FALSE(*made == CLinearWipeParams() && *made == CPushParams());
}

TEST(Values, FilmsKeepEveryTransitionAndAnimator) {
    for (const std::string name : TransitionNames) {
        ExpectKnown("Compositors", "C" + name + "Params");
    }
    for (const std::string name : AnimatorNames) {
        ExpectKnown("Animators", "CText" + name + "Params");
    }
}

TEST(Values, TheSettingsOfEveryLevelCount) {
    C3DBlindsParams from, to;
    to.SetPerspective(65);
    to.SetAmbient(1);
    to.SetSpins(4);
    to.SetDirection(WipeDirection::Left);
    EXPECT_FALSE(from == to);
    EXPECT_TRUE(*StoreAndLoad(to) == to);

    const Kernel::CPtr<CParams> early = from.TweenParams(0.25, &to), late = from.TweenParams(0.5, &to);
    C3DBlindsParams expected;
    expected.SetPerspective(50);
    expected.SetAmbient(0.625);
    EXPECT_TRUE(*early == expected);
    EXPECT_EQ(dynamic_cast<C3DBlindsParams&>(*late).GetSpins(), 4);
    const CFlipParams other;
    EXPECT_EQ(from.TweenParams(0.5, &other), nullptr);

    Animators::CTextGhostParams ghost, words;
    words.SetUnit(Animators::CTextAnimatorParams::Unit_Word);
    words.SetOverlap(1);
    const Kernel::CPtr<CParams> between = ghost.TweenParams(0.5, &words);
    words.SetOverlap(0.75);
    EXPECT_TRUE(*StoreAndLoad(*between) == words);
}

TEST(Values, WhatIsReadStaysInItsRange) {
    CPushParams push;
    WriteAndRead(
        [](CArchive& archive) {
            archive << std::int32_t{10};
            CPushParams().CCompositorParams::Serialize(archive);
            archive << std::int32_t{77};
        },
        [&](CArchive& archive) { push.Serialize(archive); });
    EXPECT_EQ(push.GetDirection(), MoveDirection::Right);
    EXPECT_TRUE(Kernel::CPtr<CParamsTarget>(push.CreateTarget()));
}

} // namespace
} // namespace OrvanAV
