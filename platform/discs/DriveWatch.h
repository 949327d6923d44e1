#pragma once

// While it lives, a window gets WM_DEVICECHANGE when a disc or a drive has come or gone.

#include "platform/base/Types.h"

#include <memory>

inline constexpr WPARAM DBT_DEVICEARRIVAL = 0x8000;
inline constexpr WPARAM DBT_DEVICEREMOVECOMPLETE = 0x8004;

class CDriveWatch {
public:
    explicit CDriveWatch(HWND window);
    ~CDriveWatch();
    CDriveWatch(const CDriveWatch&) = delete;
    CDriveWatch& operator=(const CDriveWatch&) = delete;

private:
    class Watcher;
    std::unique_ptr<Watcher> m_watcher;
};
