#pragma once

// The memory that a window's picture is kept in, for device contexts. The desktop only ever copies from it.

#include "platform/windows/Pixels.h"

#include <memory>
#include <mutex>
#include <vector>

class WindowPixels {
public:
    // Held for one drawing call, by any thread. Never send a message while holding it.
    std::mutex lock;

    // All that follows is read and written under the lock. A window that is resized keeps this object and gets new
    // pixels, so look at them again for every drawing call.
    Surface surface; // of the whole window, its frame included; blue, green, red, unused. Empty once it is destroyed
    CRect client;    // where the client area lies

    // What was drawn, as places of the whole window: it will be shown at the next chance.
    void Changed(const CRect& rect);

    // --- For the window itself ---
    static std::shared_ptr<WindowPixels> Add(HWND window);
    void Remove();
    void Resize(const CSize& size, const CRect& newClient, double scale); // keeps what still fits
    CRect TakeChanged();                                                  // what was drawn since the last call

private:
    std::vector<std::uint32_t> m_memory;
    CRect m_changed; // not yet shown
    HWND m_window = nullptr;
};

// Null for a window that does not exist. The object stays valid as long as it is held.
std::shared_ptr<WindowPixels> PixelsOf(HWND window);
// Pixels of the screen that one of the window takes, in each direction; 1 for a window that does not exist.
double GetWindowScale(HWND window);

// Begins WM_PAINT: answers the parts to paint, in client coordinates, and takes them off the window's list. When
// `erase` comes back true, WM_ERASEBKGND has to be sent with the device context first.
std::vector<CRect> BeginWindowPaint(HWND window, bool& erase);
std::vector<CRect> UpdateRectsOf(HWND window); // the same list, left as it is
