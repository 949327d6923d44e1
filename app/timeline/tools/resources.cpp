#include "platform/base/Resources.h"
#include "app/timeline/tools/Texts.h"

namespace TimelineUI {
namespace {

constexpr Resources::Text Texts[] = {
    {Text_SelectTransition, u"Click to select transition"},
    {Text_SetTransitionDuration, u"Drag to set transition duration"},
    {Text_StretchStart, u"Drag to stretch /shrink the clip, pivoted at its end time"},
    {Text_ChangeStart, u"Drag to change the clip's start time"},
    {Text_TrimStart, u"Drag to trim / extend the clip at its start; also +Ctrl, +Shift"},
    {Text_StretchEnd, u"Drag to stretch / shrink the clip, pivoted at its start time"},
    {Text_ChangeEnd, u"Drag to change the duration of the clip"},
    {Text_TrimEnd, u"Drag to trim / extend the clip at its end; also +Ctrl, +Shift"},
    {Text_MoveClip, u"Drag to move the clip"},
    {Text_ChangeIn, u"Drag to change the 'in' point for the clip"},
    {Text_SlipClip, u"Drag to slip clip"},
    {Text_ChangeOut, u"Drag to change the 'out' point for the clip"},
    {Text_SelectClip, u"Click to select clip"},
    {Text_MoveKey, u"Drag to move the keyframe"},
    {Text_SelectEnvelope, u"Click to select"},
    {Text_Moving, u"Move selection: Start %s, End %s, Delta %s"},
    {Text_StretchingStart, u"Stretch start: Start %s, Duration %s, Play speed %.3f, Delta %s"},
    {Text_StretchingEnd, u"Stretch end: End %s, Duration %s, Play speed %.3f, Delta %s"},
    {Text_DraggingStart, u" Drag start point: Start %s, Duration %s, Delta %s"},
    {Text_DraggingEnd, u" Drag end point: End %s, Duration %s, Delta %s"},
    {Text_DraggingIn, u" Drag in point: In %s, Delta %s"},
    {Text_DraggingOut, u" Drag out point: Out %s, Delta %s"},
    {Text_TrimmingEnd, u" Drag trim end: End %s, Duration %s, Delta %s"},
    {Text_TrimmingStart, u" Drag trim start: Start %s, Duration %s, Delta %s"},
    {Text_Slipping, u" Drag slip: In %s, Out %s, Delta %s"},
    {Text_Repeat, u", Repeat %.3f"},
    {Text_DraggingKey, u"Drag keyframe: Time %s, Delta %s"},
    {Text_AddKey, u"Click to add keyframe"},
    {Text_DraggingNode, u"Drag keyframe: Time %s, Delta %s, Value %s"},
    {Text_DraggingTransition, u"Drag Transition: Time %s, Duration %s, Delta %s"},
    {Text_MoveNode, u"Drag to move the keyframe; double-click to reset value"},
    {Text_AddMedia, u"Add media; Drag onto the timeline"},
    {Text_ShiftLocksTrack, u"; Hold shift to lock on to a specific track"},
    {Text_AddMediaAt, u"Add media to timeline: Start %s, End %s"},
    {Text_ShowTransitionKeys, u"Double-click to show transition keyframes"},
    {Text_MoveFileClip, u"Drag to move the clip. Double-click to show the In/Out points (except for still images)."},
    {Text_SelectAnimation, u"Click to select animation"},
    {Text_SetAnimationDuration, u"Drag to set animation duration"},
    {Text_DraggingAnimation, u"Drag Animation: Time %s, Duration %s, Delta %s"},
    {Text_ShowAnimationKeys, u"Double-click to show animation keyframes"},
    {Text_MoveMadeClip, u"Drag to move the clip. Double-click to show the clip keyframes."},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Cursors[] = {
    {Picture::Cursor, Cursor_Select, "app/timeline/tools/select.png", 4, 3},
    {Picture::Cursor, Cursor_MoveRows, "app/timeline/tools/move-rows.png", 4, 3},
    {Picture::Cursor, Cursor_CopyRows, "app/timeline/tools/copy-rows.png", 4, 3},
    {Picture::Cursor, Cursor_AddKey, "app/timeline/tools/add-key.png", 4, 3},
    {Picture::Cursor, Cursor_Move, "app/timeline/tools/move.png", 16, 16},
    {Picture::Cursor, Cursor_Start, "app/timeline/tools/start.png", 16, 16},
    {Picture::Cursor, Cursor_End, "app/timeline/tools/end.png", 16, 16},
    {Picture::Cursor, Cursor_TrimStart, "app/timeline/tools/trim-start.png", 16, 16},
    {Picture::Cursor, Cursor_TrimEnd, "app/timeline/tools/trim-end.png", 16, 16},
    {Picture::Cursor, Cursor_StretchStart, "app/timeline/tools/stretch-start.png", 16, 16},
    {Picture::Cursor, Cursor_StretchEnd, "app/timeline/tools/stretch-end.png", 16, 16},
    {Picture::Cursor, Cursor_In, "app/timeline/tools/in.png", 16, 16},
    {Picture::Cursor, Cursor_Out, "app/timeline/tools/out.png", 16, 16},
    {Picture::Cursor, Cursor_Slip, "app/timeline/tools/slip.png", 16, 16},
    {Picture::Cursor, Cursor_StartMark, "app/timeline/tools/start-mark.png", 16, 16},
    {Picture::Cursor, Cursor_EndMark, "app/timeline/tools/end-mark.png", 16, 16},
};
const Resources::Add addCursors(Cursors);

} // namespace
} // namespace TimelineUI
