// A page of a disc's menu, as it is drawn for each step of a drag: a step at 60 a second lasts 16 ms.
// Needs QT_QPA_PLATFORM=offscreen where there is no screen.

#include "discdesigner/design/PageDrawObjects.h"
#include "discdesigner/design/PageThemes.h"
#include "discdesigner/menus/MenuValues.h"
#include "discdesigner/rendering/Renderer.h"
#include "platform/windows/TestInput.h"

#include <benchmark/benchmark.h>
#include <omp.h>

namespace {

class Film : public PosterFrames {
public:
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetPosterFrame(const OrvanAV::CTPos&, const CSize& size, bool& pending) override {
        pending = false;
        if (!m_picture || m_picture->Size() != size) {
            m_picture = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
            m_picture->Clear(0xFF804020);
        }
        return m_picture;
    }

private:
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_picture;
};

void Page(benchmark::State& state, const char16_t* name) {
    TestInput::Start();
    omp_set_num_threads(2);
    const MenuResources resources(GetInstalledMenus());
    XmlPage page;
    ApplyTemplate(page, *MenuResources::Find<XmlTemplate>(MenuPlaces::Templates, name));
    const PageContent content{std::vector<PageChapter>(6, {u"Chapter", {}})};
    Film film;
    RendererInfo info = GetRendererInfo(page);
    info.size = resources.GetDocSize().GetAuthorDim();
    info.posterFrames = &film;
    for (auto _ : state) {
        benchmark::DoNotOptimize(RenderPage(CreateDrawObjects(page, content), info));
    }
}
BENCHMARK_CAPTURE(Page, Shapes, u"Evening")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(Page, Frames, u"Film strip")->Unit(benchmark::kMillisecond)->UseRealTime();

void Galleries(benchmark::State& state) { // read when the designer opens
    TestInput::Start();
    for (auto _ : state) {
        const MenuResources resources(GetInstalledMenus());
    }
}
BENCHMARK(Galleries)->Unit(benchmark::kMillisecond);

} // namespace
