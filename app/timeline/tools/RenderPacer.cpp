#include "app/timeline/tools/RenderPacer.h"

#include "app/document/KestravaDoc.h"
#include "engine/playback/RenderEngine.h"

namespace TimelineUI {

RenderPacer::RenderPacer() {
    if (GetRenderEngine()->IsPlaying()) {
        m_hold.emplace();
    } else {
        m_glimpse.emplace();
    }
}

void RenderPacer::BeforePlay() {
    m_glimpse.reset();
    m_hold.emplace();
}

void RenderPacer::AfterStep() {
    if (Clock::now() >= m_next) {
        CatchUp();
    }
}

void RenderPacer::CatchUp() {
    if (m_hold) {
        const Clock::time_point start = Clock::now();
        m_hold.emplace(); // the end of the old one describes what is due
        m_next = start + 10 * (Clock::now() - start);
    }
}

} // namespace TimelineUI
