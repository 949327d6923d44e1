#include "app/timeline/tools/RubberBand.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/windows/DC.h"

namespace TimelineUI {

using namespace OrvanAV;

RubberBand::RubberBand(ToolLayout& area, UINT keys, CPoint point)
    : m_area(area), m_pane(area.GetStrips(area.GetSectionAt(point))), m_adds(keys & MK_SHIFT),
      m_start(area.ToTimePoint(m_pane, point)), m_current(m_start) {
    if (!(keys & (MK_SHIFT | MK_CONTROL))) {
        SelectionHolder::Current()->Select(nullptr);
    } else if (const SourceSelection* const clips = GetSelectedClips(false)) {
        m_initial = *clips;
    }
}

void RubberBand::Update(CPoint point) {
    constexpr int Margin = 20;
    m_current = m_area.ToTimePoint(m_pane, m_area.AutoScroll(m_pane, point, Margin, false));
    const SourceSelection touched = GetTouchedClips();
    SourceSelection clips = m_initial;
    clips.AddAll(touched.GetAll());
    if (!m_adds) {
        SourceSelection both;
        for (Timeline::CSource* clip : touched) {
            if (m_initial.Contains(clip)) {
                both.Add(clip);
            }
        }
        clips.RemoveAll(both);
    }
    Select(clips);
}

// The row of a group stands for all tracks in it.
SourceSelection RubberBand::GetTouchedClips() const {
    struct Finder : Visitor {
        explicit Finder(const RubberBand& band) : band(band) {}
        bool VisitObjectController(ObjectController& object) override {
            const MediaStrip* const strip = object.IsClip() ? nullptr : object.GetMediaStrip();
            const auto [top, bottom] = std::minmax(band.m_start.y, band.m_current.y);
            if (strip && strip->IsChildOf(&band.m_pane) && object.IsVisible() &&
                band.m_area.GetRowSpan(*strip).Overlaps({top, bottom + 1})) {
                SourceSelectionCreator(inRows).Traverse(&object.GetTimeObject());
            }
            return true;
        }
        const RubberBand& band;
        SourceSelection inRows;
    } finder(*this);
    Traverse(finder, m_area.GetTimeline().GetRootController());

    const auto [from, to] = std::minmax(m_start.time, m_current.time);
    SourceSelection touched;
    for (Timeline::CSource* clip : finder.inRows) {
        if (clip->GetTimelineRange().Overlaps({from, to})) {
            touched.Add(clip);
        }
    }
    return touched;
}

// The windows only paint anew; what else follows from a selection waits for the end.
void RubberBand::Select(const SourceSelection& clips) const {
    SelectionHolder::Current()->Set(clips.IsEmpty() ? nullptr : clips.Clone());
    HintObject hint(Hint_BeforeSelectionChange, &clips);
    GetOpenDocument()->SendHint(hint);
}

void RubberBand::Finish() {
    m_area.GetTimeline().StopAutoScroll();
    HintObject hint(Hint_SelectionChanged, GetSelected());
    GetOpenDocument()->SendHint(hint);
    GetOpenDocument()->SendHint(Hint_Selected);
}

void RubberBand::Cancel() {
    Select(m_initial);
    Finish();
}

void RubberBand::Draw(CDC& dc) const {
    const CClipRectRgn clip(dc);
    dc.IntersectClipRect(m_pane.GetRect());
    DrawBand(dc, CRect(m_area.ToPoint(m_pane, m_start), m_area.ToPoint(m_pane, m_current)));
    dc.SelectClipRgn(&clip);
}

} // namespace TimelineUI
