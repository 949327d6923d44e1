#pragma once

// What the status bar says about the place under the pointer and about a drag, and how the pointer looks.

#include "engine/foundation/TimeBase.h"
#include "ui/controls/UiHelpers.h"

namespace TimelineUI {

enum ToolText : UINT {
    Text_SelectTransition = 397,
    Text_SetTransitionDuration,
    Text_StretchStart,
    Text_ChangeStart,
    Text_TrimStart,
    Text_StretchEnd,
    Text_ChangeEnd,
    Text_TrimEnd,
    Text_MoveClip,
    Text_ChangeIn,
    Text_SlipClip,
    Text_ChangeOut,
    Text_SelectClip,
    Text_MoveKey,
    Text_SelectEnvelope,
    Text_Moving,
    Text_StretchingStart,
    Text_StretchingEnd,
    Text_DraggingStart,
    Text_DraggingEnd,
    Text_DraggingIn,
    Text_DraggingOut,
    Text_TrimmingEnd,
    Text_TrimmingStart,
    Text_Slipping,
    Text_Repeat,
    Text_DraggingKey,
    Text_AddKey,
    Text_DraggingNode,
    Text_DraggingTransition,
    Text_MoveNode,
    Text_AddMedia = 482,
    Text_ShiftLocksTrack,
    Text_AddMediaAt,
    Text_ShowAttributes = 648,
    Text_ShowTransitionKeys = 654,
    Text_MoveFileClip = 656,
    Text_SelectAnimation = 755,
    Text_SetAnimationDuration,
    Text_DraggingAnimation = 760,
    Text_ShowAnimationKeys,
    Text_MoveMadeClip = 949
};

enum ToolCursor : UINT {
    Cursor_Select = 143,
    Cursor_EndMark = 353, // the inner edge of a transition or an animation at the end of a clip
    Cursor_MoveRows = 1002,
    Cursor_CopyRows,
    Cursor_Start,
    Cursor_End,
    Cursor_Move,
    Cursor_In,
    Cursor_Out,
    Cursor_Slip,
    Cursor_StretchStart,
    Cursor_StretchEnd,
    Cursor_TrimStart,
    Cursor_TrimEnd,
    Cursor_AddKey = 1016,
    Cursor_StartMark
};

// Times are written in the units of the ruler.
CString ToHint(const OrvanAV::CTBase& time);
inline double ToHint(double number) {
    return number;
}
inline CString ToHint(const CString& text) {
    return text;
}
template<class... Values>
CString FormatHint(UINT pattern, const Values&... values) {
    return LoadAndFormat(pattern, ToHint(values)...);
}

// For GetCursorAndHint: gives the one and answers the other.
HCURSOR Offer(ToolCursor cursor, UINT text, CString& hint);

} // namespace TimelineUI
