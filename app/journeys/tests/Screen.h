#pragma once

// A screen of the test's own, with a window manager, and what is to be seen on it.

#include "app/journeys/tests/Process.h"
#include "platform/base/Rect.h"

#include <filesystem>
#include <memory>

// Compared loosely: colours of films have been through a codec.
struct Colour {
    int red, green, blue;
    bool IsNear(const Colour& other) const;
};
inline constexpr Colour Red{255, 0, 0}, Green{0, 255, 0}, Blue{0, 0, 255}, Yellow{255, 255, 0}, Magenta{255, 0, 255},
    Cyan{0, 255, 255}, Black{0, 0, 0};

class Screen {
public:
    Screen(const std::filesystem::path& folder, CSize size);
    ~Screen();

    const std::string& GetDisplay() const { return m_display; } // ":7"
    CRect GetRect() const { return {CPoint(), m_size}; }

    Colour GetPixel(CPoint point) const;
    // The largest rectangle that is all of this colour; empty when there is none of at least 4 x 4 pixels.
    CRect FindPatch(Colour colour, const CRect& within) const;
    std::size_t GetHash(const CRect& part) const; // changes when anything changes there
    void SavePicture(const std::filesystem::path& png) const;

private:
    const CSize m_size;
    const std::filesystem::path m_pixelFile;
    std::unique_ptr<Process> m_server;
    std::unique_ptr<Process> m_windowManager;
    std::string m_display;
    std::size_t m_fileSize = 0;
    void* m_file = nullptr;
    const std::uint32_t* m_pixels = nullptr; // in it; the server draws right there
};
