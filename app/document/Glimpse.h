#pragma once

// While an edit is dragged, the paused preview shows one frame after the other, and a long film would be described
// anew for each. As long as a Glimpse lives, the engine is told only of the pictures around that frame, and keeps the
// sound that it has. At its end the engine gets the whole film again: nothing must be played before that.

#include "engine/foundation/TimeRange.h"

#include <optional>

class Glimpse {
public:
    Glimpse() { current = this; }
    ~Glimpse();
    Glimpse(const Glimpse&) = delete;
    Glimpse& operator=(const Glimpse&) = delete;

    static bool IsLive() { return current != nullptr; }

    // Around the description of the film for the preview, which shows this position.
    struct Describing {
        explicit Describing(OrvanAV::CTPos position);
        ~Describing() { part.reset(); }
    };
    // Clips outside are left out of what is being described; none: all belong to it.
    static const std::optional<OrvanAV::CTRange>& GetPart() { return part; }

private:
    static inline Glimpse* current = nullptr;
    static inline std::optional<OrvanAV::CTRange> part;

    bool m_wasUsed = false;
};
