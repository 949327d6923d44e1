#pragma once

// The program's own pictures, found by the number that they were entered with in Resources.h.

#include "platform/base/Resources.h"
#include "platform/base/String.h"
#include "platform/windows/Pixels.h"

#include <memory>
#include <vector>

class Picture {
public:
    Picture() = default; // an empty one
    Picture(int width, int height);
    // Relative to bin/pictures; empty when it cannot be read. Where a screen is fine, also the doubled one.
    static Picture FromFile(const char* path);

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    bool IsEmpty() const { return m_pixels.empty(); }
    PixelView GetPixels() const; // with alpha, rows from the top
    PixelSurface GetPixels();

private:
    int m_width = 0;
    int m_height = 0;
    std::vector<std::uint32_t> m_pixels, m_doubled;
};

// Read at the first call and kept. Empty, never null, when there is no such picture. Any thread may call it.
std::shared_ptr<const Picture> LoadPicture(Resources::Picture::Kind kind, UINT id);
CString FindPictureFile(Resources::Picture::Kind kind, UINT id); // the doubled one, for other programs
