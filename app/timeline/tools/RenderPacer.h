#pragma once

// Keeps a drag fluent in a long film, which takes longer to describe to the engine than a move of the mouse may last.
// While the film is paused, each step describes only what the preview shows (Glimpse). While it plays, all of it is
// needed: steps are left out then, so that describing takes a tenth of the time at most. At the end nothing is owed.

#include "app/document/Glimpse.h"
#include "app/program/MainWindow.h"

#include <chrono>

namespace TimelineUI {

class RenderPacer {
public:
    RenderPacer();

    void BeforePlay();
    void AfterStep();
    void CatchUp(); // the pointer rests

private:
    using Clock = std::chrono::steady_clock;

    std::optional<Glimpse> m_glimpse;
    std::optional<RenderHold> m_hold;
    Clock::time_point m_next;
};

} // namespace TimelineUI
