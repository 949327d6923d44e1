#include "app/journeys/tests/Screen.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <stdexcept>

bool Colour::IsNear(const Colour& other) const {
    constexpr int Tolerance = 48;
    return std::abs(red - other.red) <= Tolerance && std::abs(green - other.green) <= Tolerance &&
           std::abs(blue - other.blue) <= Tolerance;
}

Screen::Screen(const std::filesystem::path& folder, CSize size) : m_size(size), m_pixelFile(folder / "Xvfb_screen0") {
    const std::string geometry = std::to_string(size.cx) + 'x' + std::to_string(size.cy) + "x24";
    m_server = std::make_unique<Process>(Process::Words{"Xvfb", "-displayfd", "1", "-screen", "0", geometry, "-fbdir",
                                                        folder, "-nolisten", "tcp", "-noreset", "-nocursor"},
                                         Process::Words{}, Process::Hidden); // of displays that are taken
    const std::string number = m_server->ReadLine();                         // comes when it is ready
    if (number.empty()) {
        throw std::runtime_error("Xvfb does not start");
    }
    m_display = ':' + number;

    m_windowManager = std::make_unique<Process>(
        Process::Words{"openbox", "--sm-disable", "--startup", "echo ready"},
        Process::Words{"DISPLAY=" + m_display, "HOME=" + folder.string(), "XDG_CONFIG_HOME", "XDG_CACHE_HOME"});
    while (m_windowManager->ReadLine() != "ready") {
        if (m_windowManager->GetExitCode()) {
            throw std::runtime_error("the window manager does not start");
        }
    }

    m_fileSize = std::filesystem::file_size(m_pixelFile);
    const int file = open(m_pixelFile.c_str(), O_RDONLY | O_CLOEXEC);
    m_file = mmap(nullptr, m_fileSize, PROT_READ, MAP_SHARED, file, 0);
    close(file);
    if (m_file == MAP_FAILED) {
        throw std::runtime_error("the screen cannot be read");
    }
    m_pixels =
        reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(m_file) + m_fileSize) - size.cx * size.cy;
}

Screen::~Screen() {
    munmap(m_file, m_fileSize);
}

Colour Screen::GetPixel(CPoint point) const {
    if (!GetRect().PtInRect(point)) {
        throw std::out_of_range("a point beside the screen");
    }
    const auto pixel = static_cast<int>(m_pixels[point.y * m_size.cx + point.x] & 0xFFFFFF);
    return {pixel >> 16, pixel >> 8 & 0xFF, pixel & 0xFF};
}

// Row by row: for each column, how far up the colour reaches; each run of such columns is a candidate.
CRect Screen::FindPatch(Colour colour, const CRect& within) const {
    constexpr int Least = 4;
    const CRect area = within & GetRect();
    std::vector<int> heights(static_cast<std::size_t>(area.Width()) + 1);
    CRect best;
    for (int y = area.top; y < area.bottom; ++y) {
        std::vector<std::pair<int, int>> open; // where a run began, and its height
        for (int x = area.left; x <= area.right; ++x) {
            int& height = heights[static_cast<std::size_t>(x - area.left)];
            height = x < area.right && GetPixel({x, y}).IsNear(colour) ? height + 1 : 0;
            int left = x;
            for (; !open.empty() && open.back().second >= height; open.pop_back()) {
                left = open.back().first;
                const CRect patch(left, y + 1 - open.back().second, x, y + 1);
                if (patch.Width() >= Least && patch.Height() >= Least &&
                    patch.Width() * patch.Height() > best.Width() * best.Height()) {
                    best = patch;
                }
            }
            open.emplace_back(left, height);
        }
    }
    return best;
}

std::size_t Screen::GetHash(const CRect& part) const {
    const CRect area = part & GetRect();
    std::size_t hash = 0;
    for (int y = area.top; y < area.bottom; ++y) {
        for (int x = area.left; x < area.right; ++x) {
            hash = hash * 1'000'003 + (m_pixels[y * m_size.cx + x] & 0xFFFFFF);
        }
    }
    return hash;
}

void Screen::SavePicture(const std::filesystem::path& png) const {
    Process({"convert", "xwd:" + m_pixelFile.string(), png}, {}).ReadAll();
}
