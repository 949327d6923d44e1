#pragma once

// The main window's tool bars.

#include "app/program/MainWindow.h"
#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/ToolBarManager.h"

// The tool bars that are always there: "Standard" and "Tasks".
class KVToolbarManager : public OUIToolBarManager {
public:
    KVToolbarManager() : OUIToolBarManager(u"1") {}
    void Define(OUIFrameWnd* frame, OUIBitmapManager& pictures);
};

// The tool bars that the timeline and the storyboard borrow and show over themselves.
class KVToolbarManager2 : public OUIToolBarManager {
public:
    KVToolbarManager2() : OUIToolBarManager(u"2") {}
    void Define(OUIFrameWnd* frame, const OUIBitmapManager& pictures);

    OUIToolBar* ContextToolbar(bool storyboard) const;
    OUIToolBar* ContextToolbar2(bool storyboard) const;
    // Only these buttons stay on both context bars. Whoever shows the bars lays them out again.
    void ShowContextCommands(std::span<const UINT> commands, bool storyboard);
};
