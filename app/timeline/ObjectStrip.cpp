#include "app/timeline/ObjectStrip.h"

#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/timeline/Colours.h"
#include "app/timeline/ObjectController.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

using namespace OrvanAV;

namespace {

// Where clips of the group lie, in order: those that touch count as one.
std::vector<CTRange> GetExtents(Timeline::CTimeObject& group, const CTRange& within) {
    TrackEnum tracks;
    tracks.Traverse(&group);
    std::vector<CTRange> clips, extents;
    for (const Timeline::CTrack* const track : tracks.Of(group.GetMediaObject()->IsVideo())) {
        for (const SourceRangeMap::Entry& clip : SourceRangeMap(*track, within, 0)) {
            clips.push_back(clip.range);
        }
    }
    std::ranges::sort(clips, {}, [](const CTRange& range) { return range.GetLeft(); });
    for (const CTRange& clip : clips) {
        if (extents.empty() || clip.GetLeft() > extents.back().GetRight() + CTDur(1)) {
            extents.push_back(clip);
        } else {
            extents.back() |= clip;
        }
    }
    return extents;
}

void DrawBracket(CDC& dc, const CRect& rect, COLORREF colour) {
    constexpr int Width = 3;
    dc.FillSolidRect(rect.left - 1, rect.top, Width, rect.Height(), colour);
    dc.FillSolidRect(rect.left, (rect.top + rect.bottom) / 2 - 1, rect.Width(), Width, colour);
    dc.FillSolidRect(rect.right - 1, rect.top, Width, rect.Height(), colour);
}

} // namespace

ObjectStrip::ObjectStrip(Controller& controller, std::unique_ptr<MediaStrip> media)
    : Strip(controller), m_media(media.release()) {
    if (m_media) {
        m_media->Create(this);
    }
}

void ObjectStrip::SetRect(const CRect& rect) {
    Strip::SetRect(rect);
    if (m_media) {
        m_media->SetRect(GetRowRect());
    }
}

void GroupMediaStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    const int height = GetRect().Height();
    const COLORREF light = Lighter(GetSysColor(COLOR_BTNFACE), 0.08);
    for (const CTRange& extent : GetExtents(GetObject().GetTimeObject(), GetRangeToDraw(dc))) {
        const CRect rect(TimeToX(extent.GetLeft()) + 2, height / 3, TimeToX(extent.GetRight()) - 1, 2 * height / 3);
        DrawBracket(dc, rect, GetSysColor(COLOR_BTNSHADOW));
        DrawBracket(dc, rect + CPoint(-1, -1), light);
    }
}

} // namespace TimelineUI
