#pragma once

// The row of a text or a shape in a title: when it is there, and the animations with which it comes and goes.

#include "app/timeline/BodyStrip.h"

namespace Timeline {
class CDrawObject;
}

namespace TimelineUI {

class DrawObjectController;

class DrawObjectStrip : public BodyStrip {
public:
    struct Hit { // at most one of them
        Timeline::CDrawObject* object = nullptr;
        Timeline::CAnimation* animation = nullptr;
    };

    explicit DrawObjectStrip(DrawObjectController& controller);
    Timeline::CDrawObject& GetDrawObject() const;

    Hit FindAt(CPoint point) const;
    CRect AnimationRect(const Timeline::CAnimation& animation) const override;
    std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position) override;
    std::optional<DropTargetInfo> GetDropTarget(Timeline::CSelectionToken& token, CPoint point, bool perform,
                                                bool copy) override;
    void OnDraw(CDC& dc) override;
};

} // namespace TimelineUI
