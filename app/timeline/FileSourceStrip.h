#pragma once

// The whole file of a clip, laid under it at the timeline's scale. What the clip does not use is tinted.

#include "app/timeline/Strip.h"

namespace Timeline {
class CFileSource;
class CSource;
} // namespace Timeline

namespace TimelineUI {

class FileSourceStrip : public SubStrip {
public:
    using SubStrip::SubStrip;
    Timeline::CSource& GetClip() const;
    Timeline::CFileSource& GetSource() const; // the same, as a file

    void SourceRanges(OrvanAV::CTRange& whole, OrvanAV::CTRange& used) const; // on the timeline
    HitZone SourceZone(CPoint point) const;                                   // the body only where it can be slipped

    bool GetObjectRange(OrvanAV::CTRange&) const override { return false; }
    void OnDraw(CDC& dc) override;
};

} // namespace TimelineUI
