#include "app/timeline/Snapper.h"

#include "app/document/KestravaDoc.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/timeline/BaseTimelineControl.h"
#include "engine/foundation/PictureUtilities.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CSource;

Snapper::Snapper(const BaseTimelineControl& control, const SourceSelection& dragged) : m_control(control) {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    if (!settings.GetBool(u"Snapping On", true)) {
        return;
    }
    if (settings.GetBool(u"Snap To Zero", true)) {
        m_targets.push_back(0);
    }
    if (settings.GetBool(u"Snap To Caret", true)) {
        m_targets.push_back(control.GetCaretPos());
    }
    if (settings.GetBool(u"Snap To Markers", true)) {
        for (const Timeline::CMarker* const marker : GetOpenDocument()->GetMarkers().GetAll()) {
            if (!marker->IsInfinitePos()) {
                m_targets.push_back(marker->GetPos());
            }
        }
    }
    if (settings.GetBool(u"Snap To Objects", true)) {
        struct Collector : Timeline::CVisitor {
            Collector(const SourceSelection& dragged, std::vector<CTPos>& ends) : dragged(dragged), ends(ends) {}
            using CVisitor::VisitSource;
            Timeline::Visit_Result VisitSource(CSource* clip) override {
                if (!dragged.Contains(clip)) {
                    const CTRange range = clip->GetTimelineRange();
                    ends.insert(ends.end(), {range.GetLeft(), range.GetRight()});
                }
                return Timeline::Visit_Continue;
            }
            const SourceSelection& dragged;
            std::vector<CTPos>& ends;
        } collector(dragged, m_targets);
        collector.Traverse(GetOpenDocument()->GetTimeline());
    }
    std::ranges::sort(m_targets);
}

bool Snapper::Find(std::span<const CTPos> positions, CTDur& way) const {
    CTDur nearest = m_control.PixelsToTime(GetAppAttributesMgr().GetInt(u"Snap Pixels", 5));
    bool found = false;
    const auto offer = [&](CTDur offered) {
        if (const CTDur length = std::max(offered, -offered); length < nearest) {
            nearest = length;
            way = offered;
            found = true;
        }
    };
    for (const CTPos position : positions) {
        const auto after = std::ranges::lower_bound(m_targets, position);
        if (after != m_targets.end()) {
            offer(*after - position);
        }
        if (after != m_targets.begin()) {
            offer(*(after - 1) - position);
        }
    }
    return found;
}

CTPos ToFrame(CTPos position) {
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames", true)) {
        GetOpenDocument()->QuantizeToFrames(position, Quantize_Nearest);
    }
    return position;
}

} // namespace TimelineUI
