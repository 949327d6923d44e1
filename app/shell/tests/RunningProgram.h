#pragma once

// The whole program in the process of the test, started as on the very first day. One for all tests of a fixture.

#include "app/docking/PaneManager.h"
#include "app/shell/KestravaApp.h"
#include "platform/base/Registry.h"
#include "platform/windows/Dialog.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

#include <chrono>
#include <functional>

class RunningProgram : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (!app) {
            TestInput::Start();
            RegistryKey(RegistryArea::User, u"Software").Delete();
            app = new CKestravaApp;
            ASSERT_TRUE(app->InitInstance());
        }
    }

    // The screen of the tests is small: beside two columns of panes the picture is tiny.
    static void MakeRoomForPreview() {
        if (PaneManager& panes = GetPaneManager(); panes.IsPaneVisible(Pane_Properties)) {
            panes.TogglePane(Pane_Properties);
        }
    }

    // Handles messages until it is so; false after a minute.
    template<class Condition>
    static bool WaitUntil(const Condition& condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) {
                return false;
            }
            TestInput::HandleMessages(2);
        }
        return true;
    }

    // Runs the action, which opens a dialog, and uses that once it is there.
    static void InDialog(const std::function<void()>& action, const std::function<void(CDialog&)>& use) {
        static const std::function<void(CDialog&)>* due;
        static const CWnd* before; // which may be a dialog too
        due = &use;
        before = CWnd::GetActiveWindow();
        const UINT_PTR timer = SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR, DWORD) {
            auto* const dialog = dynamic_cast<CDialog*>(CWnd::GetActiveWindow());
            if (due && dialog && dialog != before && dialog->ContinueModal()) {
                (*std::exchange(due, nullptr))(*dialog);
            }
        });
        action();
        KillTimer(nullptr, timer);
        EXPECT_FALSE(due) << "no dialog came";
    }

    static inline CKestravaApp* app = nullptr; // until the process ends
};
