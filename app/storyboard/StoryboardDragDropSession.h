#pragma once

// New clips on their way from a gallery to the storyboard: pictures land between two cells, one sound on an audio row.

#include "app/document/Selections.h"
#include "app/timeline/tools/DragDropSession.h"

namespace Storyboard {
class Control;
}

class StoryboardDragDropSession : public DragDropSession {
public:
    StoryboardDragDropSession(const SourceSelection& audio, const SourceSelection& video); // it deletes the clips
    ~StoryboardDragDropSession() override;

    bool DragOver() override;
    bool Drop() override;
    bool HasTarget() const override { return m_hasTarget; }
    void Leave() override;

private:
    Storyboard::Control& m_storyboard;
    SourceSelection m_audio, m_video;
    bool m_hasTarget = false;
};
