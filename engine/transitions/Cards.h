#pragma once

// Pictures that are moved, scaled, turned or tilted, with smooth edges.

#include "engine/transitions/Stage.h"

#include <optional>

namespace OrvanAV::Compositors {

struct Lighting {
    double brightness = 1;
    double sheen = 0;      // how white the middle of a streak of light is
    HalfPlane streak = {}; // in pixels: it lies where the depth is between -1 and 1
};

struct Card {
    Picture picture;
    O2DLtPlanar pose{}; // from its place of rest on the stage; no part of it may come behind the eye
    double opacity = 1;
    Lighting lighting{};
    std::optional<CRect> part{}; // of the frame's pixels, when it is not the whole
};

// Each card takes the place of what lies under it.
Image Laid(const Stage& stage, Image below, const std::vector<Card>& cards);

} // namespace OrvanAV::Compositors
