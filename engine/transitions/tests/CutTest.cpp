#include "engine/transitions/TransitionValues.h"
#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"

#include <gtest/gtest.h>

namespace OrvanAV {
namespace {

TEST(Transitions, OneThatIsNotDrawnCutsHalfWay) {
    MemoryEngine engine{CSize(64, 36)};
    engine.AddFile(u"red", [](int, int) { return 0xC80000; });
    engine.AddFile(u"blue", [](int, int) { return 0x0000C8; });
    const Compositors::CIrisParams iris;
    const CParamsEnvelope<CCompositorParams, CCompositorOp> transition(&iris);
    const CTRange both(CTPos(1.0), CTPos(3.0));
    Rec::AV::Video::CRecTree film;
    Place(film, 0, u"red", 0, 0, 3);
    film.PushCompositor(&transition, &both, KeyInterpolation_Linear, false, nullptr);
    Place(film, 1, u"blue", 0, 0, 3);
    film.PopCompositor();

    for (const auto& [number, blue] : {std::pair(45, 0), std::pair(55, 200)}) {
        const auto frame = RenderFrame(engine, *film.GetRecList(), engine.format, number);
        ASSERT_TRUE(frame);
        EXPECT_EQ(std::as_const(*frame->GetBitmap()).GetBits(CPoint(32, 18))[0], blue) << number;
    }
}

} // namespace
} // namespace OrvanAV
