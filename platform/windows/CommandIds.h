#pragma once

// Numbers that the layer's own windows give a meaning to: commands, and the children of a frame.

#include "platform/base/Types.h"

inline constexpr UINT ID_FILE_NEW = 57600;
inline constexpr UINT ID_FILE_OPEN = 57601;
inline constexpr UINT ID_FILE_CLOSE = 57602;
inline constexpr UINT ID_FILE_SAVE = 57603;
inline constexpr UINT ID_FILE_SAVE_AS = 57604;
inline constexpr UINT ID_FILE_MRU_FIRST = 57616; // a menu item with it is replaced by the list of recent files
inline constexpr UINT ID_FILE_MRU_LAST = 57631;
inline constexpr UINT ID_EDIT_COPY = 57634;
inline constexpr UINT ID_EDIT_CUT = 57635;
inline constexpr UINT ID_EDIT_PASTE = 57637;
inline constexpr UINT ID_EDIT_UNDO = 57643;
inline constexpr UINT ID_EDIT_REDO = 57644;
inline constexpr UINT ID_APP_ABOUT = 57664;
inline constexpr UINT ID_APP_EXIT = 57665;
inline constexpr UINT ID_HELP = 57670;

inline constexpr UINT AFX_IDW_CONTROLBAR_FIRST = 0xE800; // bars take their space first
inline constexpr UINT AFX_IDW_CONTROLBAR_LAST = 0xE8FF;
inline constexpr UINT AFX_IDW_STATUS_BAR = 0xE801;
inline constexpr UINT AFX_IDW_PANE_FIRST = 0xE900; // the view, which gets what they leave

inline constexpr UINT AFX_IDS_IDLEMESSAGE = 57345; // "Ready"
