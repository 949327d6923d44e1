// A title of 200 letters with outline and shadow at 1920 x 1080, on one thread. A frame at 25 a second lasts 40 ms.
// Needs QT_QPA_PLATFORM=offscreen where there is no screen.

#include "engine/effects/TextParams.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/text/TextAttributes.h"
#include "engine/text/TextZoomFadeParams.h"
#include "engine/text/tests/AnimatorNames.h"
#include "platform/windows/TestInput.h"

#include <benchmark/benchmark.h>
#include <omp.h>

namespace {

using namespace OrvanAV;
using Title = Kernel::CPtr<Sources::CTextParams>;

const CRect Frame(0, 0, 1920, 1080);

Title MakeTitle(int lines) {
    TestInput::Start();
    omp_set_num_threads(1);
    CString text;
    for (int i = 0; i < lines; ++i) {
        text += CString(i ? u"\n" : u"") + u"Sphinx of black quartz, judge my vow. Go";
    }
    const Title title = new Sources::CTextParams;
    title->SetDIBFormat(CDIBFormat(Frame.Size()));
    title->SetText(text, 72);
    title->SetSourceTransform(O2DLtTranslate(0, -200));
    CLayerEffects shadow;
    shadow.GetEffect(Effect::OuterShadow)->SetOn(true);
    Story::CGlyphAttsDelta style(Story::GlyphAtt::Pen, new CTextPenAtt(CPen(2000, RGB(0, 0, 128)), {}));
    style.Add(Story::GlyphAtt::Effects, new CTextEffectsAtt(shadow));
    title->GetWritableColumn()->GetStory()->Apply(0, text.GetLength(), style);
    return title;
}

// As the renderer does it for each frame.
void Render(const Title& title, const O2DLtPlanar& motion, const CAnimatorParams* animator = nullptr) {
    const Title ofFrame = title->Clone();
    ofFrame->SetSourceTransform(title->GetSourceTransform() + motion);
    const Kernel::CPtr<CSourceOp> operation = static_cast<CSourceOp*>(ofFrame->CreateTarget());
    ofFrame->SetIntoTarget(operation);
    if (animator) {
        animator->SetIntoTarget(operation);
    }
    CBitmapAllocator allocator;
    Kernel::CPtr<CVideoFrame> frame;
    operation->Render(frame, &allocator, {}, ofFrame->GetSourceRect(animator) & Frame);
}

void DrawnAnew(benchmark::State& state) {
    const Title title = MakeTitle(5);
    double scale = 1;
    for (auto _ : state) {
        scale += 1e-6;
        Render(title, O2DLtScale(scale, scale));
    }
}

void OnlyMoved(benchmark::State& state) {
    const Title title = MakeTitle(5);
    double way = 0;
    const auto move = [&] {
        way = std::fmod(way + 0.37, 50);
        Render(title, O2DLtTranslate(way, way / 3));
    };
    for (int i = 0; i < 400; ++i) { // it is drawn once for each of 16 places within a pixel
        move();
    }
    for (auto _ : state) {
        move();
    }
}

void Animated(benchmark::State& state, Animators::CTextAnimatorParams::TextUnit unit) {
    const Title title = MakeTitle(5);
    Animators::CTextZoomFadeParams animator;
    animator.SetUnit(unit);
    animator.SetProgress(0.8);
    for (auto _ : state) {
        Render(title, {}, &animator);
    }
}

void OneLineComing(benchmark::State& state, const char* animatorName) { // the mean over its course
    const Title title = MakeTitle(1);
    const auto animator = CreateAnimator(animatorName);
    int frame = 0;
    for (auto _ : state) {
        animator->SetProgress((1 + frame++ % 24) / 25.0);
        Render(title, {}, animator);
    }
}

void CreditsRolling(benchmark::State& state) {
    const Title title = MakeTitle(300);
    double way = 0;
    for (auto _ : state) {
        way = std::fmod(way + 3.3, 20000);
        Render(title, O2DLtTranslate(0, -1000 - way));
    }
}

void CreditsTyped(benchmark::State& state) { // one key, until the text is laid out and measured
    const Title title = MakeTitle(300);
    Story::CStory& story = *title->GetWritableColumn()->GetStory();
    title->GetTextRect();
    int typed = 0;
    for (auto _ : state) {
        story.Replace(5000, 1, ++typed % 2 ? u"a" : u"b");
        benchmark::DoNotOptimize(title->GetTextRect());
    }
}

BENCHMARK(DrawnAnew)->Unit(benchmark::kMillisecond);
BENCHMARK(OnlyMoved)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Animated, whole, Animators::CTextAnimatorParams::Unit_All)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Animated, letters, Animators::CTextAnimatorParams::Unit_Character)->Unit(benchmark::kMillisecond);
[[maybe_unused]] const bool entered = [] {
    for (const char* name : AnimatorNames) {
        benchmark::RegisterBenchmark(name, OneLineComing, name)->Iterations(48)->Unit(benchmark::kMillisecond);
    }
    return true;
}();
BENCHMARK(CreditsRolling)->Unit(benchmark::kMillisecond);
BENCHMARK(CreditsTyped)->Unit(benchmark::kMillisecond);

} // namespace
