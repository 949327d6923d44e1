#pragma once

// What the row of a track and that of a drawn object have in common: bodies that lie in time, with a mark at either end
// for how they come and go (a transition, an animation). A triangle beside a mark is the handle of its duration.
//
//   ______________________________________________
//  | o Name                                       |
//  | v                                            |
//  |[ in ]>                               <[ out ]|

#include "app/timeline/Strip.h"

namespace Timeline {
class CAnimation;
class EndAttribute;
} // namespace Timeline

namespace TimelineUI {

class BodyStrip : public MediaStrip {
public:
    using MediaStrip::MediaStrip;

    CRect ClipRect(const Timeline::CTimeObject& object) const;
    virtual CRect AttributesIconRect(const CRect& /*body*/) const { return {}; } // empty where it has no room
    // With `widen`, the edges are also found a little outside.
    HitZone ClipZone(const Timeline::CTimeObject& object, CPoint point, bool widen) const;
    virtual CRect AnimationRect(const Timeline::CAnimation& animation) const = 0;
    HitZone AnimationZone(const Timeline::CAnimation& animation, CPoint point) const;

protected:
    static constexpr int NarrowBody = 9;   // all of it is for moving
    static constexpr int SmallestBody = 5; // has no marks

    struct Mark {
        const Timeline::EndAttribute& attribute;
        CRect rect;
        bool isSelected;
        bool hasHandle;
        CString name;
    };
    struct MarkColours {
        COLORREF faint, full; // where the object is hardly there, and where all of it is
        COLORREF light, dark; // of its edges
    };

    HitZone ClipZone(const CRect& body, CPoint point, bool widen) const;
    static bool HitsNarrowBody(const CRect& body, CPoint point);
    static int MarkSize(int room);
    CRect MarkRect(const Timeline::EndAttribute& attribute, int bottom, int size) const;
    HitZone MarkZone(const Timeline::EndAttribute& attribute, const CRect& rect, CPoint point) const;
    static bool IsNearerToEnd(const CRect& startMark, const CRect& endMark, int x);
    // The one of the two that is hit, or null. Either may be null.
    Timeline::CAnimation* FindAnimation(Timeline::CAnimation* in, Timeline::CAnimation* out, CPoint point) const;

    bool IsMinimised() const;
    void DrawMarks(CDC& dc, const CRect& body, const std::vector<Mark>& marks, const MarkColours& colours) const;
    void DrawAnimations(CDC& dc, const CRect& body, const Timeline::CAnimation* in,
                        const Timeline::CAnimation* out) const;
    static void DrawInactive(CDC& dc, const CRect& body); // over what is muted

private:
    static CRect HandleRect(const CRect& body, const CRect& mark, bool endMark);
    static void DrawTriangle(CDC& dc, const CRect& rect, const Mark& mark, const MarkColours& colours);
    void DrawBox(CDC& dc, const Mark& mark, const MarkColours& colours) const;
};

} // namespace TimelineUI
