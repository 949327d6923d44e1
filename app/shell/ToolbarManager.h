#pragma once

// The main window's tool bars.

#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/ToolBarManager.h"

inline constexpr UINT IDW_STANDARD_BAR = 59396;
inline constexpr UINT IDW_TASKS_BAR = 59397;

// Those that are always there: "Standard" and "Tasks".
class KVToolbarManager : public OUIToolBarManager {
public:
    KVToolbarManager() : OUIToolBarManager(u"1") {}

    void Define(OUIFrameWnd* frame, OUIBitmapManager& pictures);
};
