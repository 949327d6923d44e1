#include "app/timeline/tools/StripCursors.h"

#include "app/edits/PositionCmds.h"
#include "app/edits/Selected.h"
#include "app/timeline/DrawObjectStrip.h"
#include "app/timeline/FileSourceStrip.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/tools/Handler.h"
#include "app/timeline/tools/Texts.h"
#include "platform/base/WindowMessages.h"

namespace TimelineUI {

using namespace Timeline;

namespace {

struct Promise {
    ToolCursor cursor;
    UINT text;
};
using Answer = std::optional<Promise>;

// 0 when the object is not among them.
template<class T>
int CountSelectedWith(const T* object) {
    const auto* const objects = dynamic_cast<const PtrSelection<T>*>(GetSelected());
    return objects && objects->Contains(object) ? objects->GetCount() : 0;
}

bool Repeats(const CTimeObject& clip) {
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    return file && file->GetRepeatMode() != CFileSource::RepeatNone;
}

template<class Mark>
Answer OverMark(const Mark& mark, HitZone zone, UINT selectText, UINT durationText) {
    if (zone == HitZone::MarkEdge) {
        return Promise{mark.IsOut() ? Cursor_EndMark : Cursor_StartMark, durationText};
    }
    return CountSelectedWith(&mark) ? Answer() : Promise{Cursor_Select, selectText};
}

Answer OverAnimation(const BodyStrip& strip, const CAnimation& animation, CPoint point) {
    return OverMark(animation, strip.AnimationZone(animation, point), Text_SelectAnimation, Text_SetAnimationDuration);
}

Answer OverClip(const CSource& clip, HitZone zone) {
    const int selected = CountSelectedWith(&clip);
    const bool start = zone == HitZone::Start;
    if (zone == HitZone::Attributes) {
        return Promise{Cursor_Select, Text_ShowAttributes};
    }
    if (zone == HitZone::Body || selected > 1 || (IsHeld(VK_CONTROL) && !selected)) {
        return Promise{Cursor_Move, Text_MoveClip};
    }
    if (IsHeld(VK_CONTROL)) {
        return start ? Promise{Cursor_StretchStart, Text_StretchStart} : Promise{Cursor_StretchEnd, Text_StretchEnd};
    }
    if (Repeats(clip)) {
        return start ? Promise{Cursor_Start, Text_ChangeStart} : Promise{Cursor_End, Text_ChangeEnd};
    }
    return start ? Promise{Cursor_TrimStart, Text_TrimStart} : Promise{Cursor_TrimEnd, Text_TrimEnd};
}

Answer OverTrack(const TrackMediaStrip& strip, CPoint point) {
    const auto [clip, transition, animation] = strip.FindAt(point);
    return clip         ? OverClip(*clip, strip.ClipZone(*clip, point, true))
           : transition ? OverMark(*transition, strip.TransitionZone(*transition, point), Text_SelectTransition,
                                   Text_SetTransitionDuration)
           : animation  ? OverAnimation(strip, *animation, point)
                        : Answer();
}

// A drawn object lasts as long as its title, and cannot be dragged itself.
Answer OverDrawObject(const DrawObjectStrip& strip, CPoint point) {
    const auto [object, animation] = strip.FindAt(point);
    return animation                              ? OverAnimation(strip, *animation, point)
           : object && !CountSelectedWith(object) ? Promise{Cursor_Select, Text_SelectEnvelope}
                                                  : Answer();
}

Answer OverFile(const FileSourceStrip& strip, CPoint point) {
    const CSource& clip = strip.GetClip();
    const int selected = CountSelectedWith(&clip);
    if (selected > 1 || !HasTimedMedia(clip)) {
        return std::nullopt;
    }
    switch (strip.SourceZone(point)) {
    case HitZone::Start:
        return Repeats(clip) ? Promise{Cursor_In, Text_ChangeIn} : Promise{Cursor_TrimStart, Text_TrimStart};
    case HitZone::Body:
        return Promise{Cursor_Slip, Text_SlipClip};
    case HitZone::End:
        return Repeats(clip) ? Promise{Cursor_Out, Text_ChangeOut} : Promise{Cursor_TrimEnd, Text_TrimEnd};
    default:
        return selected ? Answer() : Promise{Cursor_Select, Text_SelectClip};
    }
}

} // namespace

HCURSOR GetStripCursorAndHint(Strip& strip, CPoint point, CString& hint) {
    Answer answer;
    if (const auto* const track = dynamic_cast<const TrackMediaStrip*>(&strip)) {
        answer = OverTrack(*track, point);
    } else if (const auto* const object = dynamic_cast<const DrawObjectStrip*>(&strip)) {
        answer = OverDrawObject(*object, point);
    } else if (const auto* const file = dynamic_cast<const FileSourceStrip*>(&strip)) {
        answer = OverFile(*file, point);
    } else {
        return strip.GetCursorAndHint(point, hint);
    }
    return answer ? Offer(answer->cursor, answer->text, hint) : nullptr;
}

} // namespace TimelineUI
