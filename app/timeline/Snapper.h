#pragma once

// Times that the mouse chooses lock into what is near: the ends of clips, markers, the caret, the start of the film.
// The user says what of it counts.

#include "app/edits/Selections.h"

#include <span>

namespace TimelineUI {

class BaseTimelineControl;

class Snapper {
public:
    // Clips that are dragged are no targets of their own.
    Snapper(const BaseTimelineControl& control, const SourceSelection& dragged);
    // The way from one of the positions to the nearest target; false when none of them is near one.
    bool Find(std::span<const OrvanAV::CTPos> positions, OrvanAV::CTDur& way) const;

private:
    const BaseTimelineControl& m_control;
    std::vector<OrvanAV::CTPos> m_targets; // in order
};

// The nearest frame of the film, if the user wants clips and caret to lie on frames.
OrvanAV::CTPos ToFrame(OrvanAV::CTPos position);

} // namespace TimelineUI
