#include "app/timeline/FileSourceStrip.h"

#include "app/document/FileSource.h"
#include "app/timeline/Colours.h"
#include "app/timeline/SourceController.h"
#include "platform/windows/DC.h"

namespace TimelineUI {

using namespace OrvanAV;

Timeline::CSource& FileSourceStrip::GetClip() const {
    return static_cast<SourceController&>(GetOwner()).GetSource();
}
Timeline::CFileSource& FileSourceStrip::GetSource() const {
    return dynamic_cast<Timeline::CFileSource&>(GetClip());
}

void FileSourceStrip::SourceRanges(CTRange& whole, CTRange& used) const {
    whole = GetExtentRange(GetClip(), MediaDisplay::WholeFile);
    used = GetSource().GetMediaDuration() > 0 ? GetSource().GetTimelineMediaRange(true) : whole;
}

HitZone FileSourceStrip::SourceZone(CPoint point) const {
    constexpr int Reach = 3;
    CTRange whole, used;
    SourceRanges(whole, used);
    const CRect rect = BodyRect(used);
    if (!CRect(rect.left - Reach, rect.top, rect.right + Reach, rect.bottom).PtInRect(point)) {
        return HitZone::Nothing;
    }
    return point.x < rect.left + Reach     ? HitZone::Start
           : point.x >= rect.right - Reach ? HitZone::End
           : GetSource().IsPartOfMedia()   ? HitZone::Body
                                           : HitZone::Nothing;
}

void FileSourceStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    CTRange whole, used;
    SourceRanges(whole, used);
    const CRect body = BodyRect(whole), inside = BodyRect(used);
    DrawShadow(dc, body, GetShadowColour());
    if (dc.IntersectClipRect(body) == NULLREGION) {
        return;
    }
    FillBody(dc, body, whole, !GetOwner().IsAudio());
    DrawBevel(dc, body);
    if (MediaDisplay* const content =
            static_cast<SourceController&>(GetOwner()).GetMediaDisplay(MediaDisplay::WholeFile)) {
        content->Draw(dc, body);
    }
    if (GetSource().GetMediaDuration() > 0) {
        for (const CRect& unused : {CRect(body.left, body.top, inside.left + 1, body.bottom),
                                    CRect(inside.right - 1, body.top, body.right, body.bottom)}) {
            Tint(dc, unused, RGB(192, 192, 255), 128);
            DrawFrame(dc, unused, RGB(128, 128, 255), 1);
        }
        for (const int x : {inside.left, inside.right - 1}) {
            dc.FillSolidRect(x, body.top, 1, body.Height(), RGB(0, 0, 255));
        }
    }
}

} // namespace TimelineUI
