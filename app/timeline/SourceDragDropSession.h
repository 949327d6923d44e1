#pragma once

// New clips that are dragged onto the timeline from another window: shows where they would land, and puts them there.

#include "app/timeline/Snapper.h"

namespace TimelineUI {
class Strip;
}

class SourceDragDropSession {
public:
    explicit SourceDragDropSession(SourceSelection clips); // laid out from 0 on. They become its own
    ~SourceDragDropSession();
    SourceDragDropSession(const SourceDragDropSession&) = delete;
    SourceDragDropSession& operator=(const SourceDragDropSession&) = delete;

    bool DragOver(CPoint screen); // false: they cannot land there
    bool Drop();                  // where they were shown last
    void Leave();                 // shows them nowhere

private:
    void DrawFrame() const;

    SourceSelection m_clips;
    const TimelineUI::Snapper m_snapper;
    TimelineUI::Strip* m_strip = nullptr; // of the track that takes them
    OrvanAV::CTPos m_position;
};
