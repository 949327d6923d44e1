#pragma once

// The handlers of selected clips. The place that is grabbed decides what a drag does:
//
//                   start                 body      end
//   on the track    trim; Ctrl: stretch   move      trim; Ctrl: stretch    a clip that repeats only changes its length
//   several clips   stretch               move      stretch
//   the whole file  trim                  slip      trim                   a clip that repeats changes what it repeats

#include "app/timeline/Strip.h"
#include "app/timeline/tools/DragOperation.h"

namespace TimelineUI {

struct Action;

class SourceHandler : public StripHandler {
public:
    SourceHandler(ToolLayout& area, const SourceSelection& clips)
        : StripHandler(area), m_selection(clips), m_clip(clips.GetSingle()) {}

    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    void OnModifierChanged() override;
    void Draw(CDC& dc) override;

protected:
    virtual const Action* GetAction() const = 0; // for the zone and the keys that are held now; may be null
    virtual UINT GetIdleHint() const { return 0; }
    const char16_t* GetMenuName() const override { return u"Source"; }
    bool Repeats() const;
    std::optional<Edge> GetEdgeOf(const OrvanAV::CTRange& range) const; // that the zone stands for

    void OnDragStart(UINT keys, const TimePoint& start) override;
    void OnDrag(const DragDelta& drag) override;
    void OnDragEnd(const DragDelta& drag) override;
    void AbortDrag() override;

    const SourceSelection m_selection;
    Timeline::CSource* m_clip; // under the pointer
    HitZone m_zone = HitZone::Nothing;

private:
    const Action* m_action = nullptr; // of the operation
    std::unique_ptr<CDragOperation> m_operation;
};

// One clip on its track.
class TrackStripSourceHandler : public SourceHandler {
public:
    using SourceHandler::SourceHandler;
    void OnDoubleClick() override;

protected:
    bool HitTest(CPoint point) override;
    const Action* GetAction() const override;
    UINT GetIdleHint() const override;
    std::optional<Edge> GetEdgeTime() const override { return GetEdgeOf(m_clip->GetTimelineRange()); }
};

// One clip in the row that shows its whole file.
class SourceStripSourceHandler : public SourceHandler {
public:
    using SourceHandler::SourceHandler;

protected:
    bool HitTest(CPoint point) override;
    const Action* GetAction() const override;
    std::optional<Edge> GetEdgeTime() const override;
};

class MultiSourceHandler : public SourceHandler {
public:
    using SourceHandler::SourceHandler;

protected:
    bool HitTest(CPoint point) override;
    const Action* GetAction() const override;
    UINT GetIdleHint() const override;
    bool PreClick(UINT keys, CPoint point, bool selectedByPress) override; // leaves only that clip selected
    const char16_t* GetMenuName() const override { return u"SourceMulti"; }
};

} // namespace TimelineUI
