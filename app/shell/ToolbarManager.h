#pragma once

// The main window's tool bars.

#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/ToolBarManager.h"

inline constexpr UINT IDW_STANDARD_BAR = 59396;
inline constexpr UINT IDW_TASKS_BAR = 59397;
inline constexpr UINT IDW_TIMELINE_BAR = 59398;
inline constexpr UINT IDW_STORYBOARD_BAR = 59401;
// What can be done with the selection, and where it is edited; over the timeline and over the storyboard.
inline constexpr UINT IDW_TIMELINE_CONTEXT = 59402;
inline constexpr UINT IDW_STORYBOARD_CONTEXT = 59403;
inline constexpr UINT IDW_TIMELINE_EDIT = 59404;
inline constexpr UINT IDW_STORYBOARD_EDIT = 59405;

// Those that are always there: "Standard" and "Tasks".
class KVToolbarManager : public OUIToolBarManager {
public:
    KVToolbarManager() : OUIToolBarManager(u"1") {}
    void Define(OUIFrameWnd* frame, OUIBitmapManager& pictures);
};

// Those that the timeline and the storyboard borrow and show over themselves.
class KVToolbarManager2 : public OUIToolBarManager {
public:
    KVToolbarManager2() : OUIToolBarManager(u"2") {}
    void Define(OUIFrameWnd* frame, const OUIBitmapManager& pictures);

    OUIToolBar* ContextToolbar(bool storyboard) const;
    OUIToolBar* ContextToolbar2(bool storyboard) const;
    // Only these buttons stay on both context bars. Whoever shows the bars lays them out again.
    void ShowContextCommands(std::span<const UINT> commands, bool storyboard);
};
