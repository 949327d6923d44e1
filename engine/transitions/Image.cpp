#include "engine/transitions/Image.h"

#include "platform/geometry/DblPoint.h"
#include "platform/kernel/Processor.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/PixelRows.h"

#include <cstring>

namespace OrvanAV::Compositors {

namespace {

enum class Share { None, Some, All };

// Calls what(share, first, count) for stretches of a row in which the shares are of one kind. It looks at blocks of
// them, so a stretch of Some may have others at its ends.
template<class What>
void ForStretches(const BYTE* shares, int count, What what) {
    const auto ofBlock = [&](int first) {
        std::uint64_t block[4];
        if (count - first < int{sizeof block}) {
            const BYTE* const end = shares + count;
            return std::all_of(shares + first, end, [](BYTE share) { return share == 0; })     ? Share::None
                   : std::all_of(shares + first, end, [](BYTE share) { return share == 255; }) ? Share::All
                                                                                               : Share::Some;
        }
        std::memcpy(block, shares + first, sizeof block);
        return !(block[0] | block[1] | block[2] | block[3])    ? Share::None
               : !~(block[0] & block[1] & block[2] & block[3]) ? Share::All
                                                               : Share::Some;
    };
    for (int first = 0, end = 0; first < count; first = end) {
        const Share share = ofBlock(first);
        do {
            end = std::min(end + 32, count);
        } while (end < count && ofBlock(end) == share);
        what(share, first, end - first);
    }
}

PIXEL_LOOP void Fill(DWORD* pixels, int count, DWORD colour) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = colour;
    }
}

PIXEL_LOOP void MixOpaque(DWORD* pixels, const DWORD* others, const BYTE* shares, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        pixels[i] = 0xFF000000 | MixColours(pixels[i], others[i], shares[i] + (shares[i] >> 7));
    }
}

PIXEL_LOOP void MixTransparent(DWORD* pixels, const DWORD* others, const BYTE* shares, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const int own = int(pixels[i] >> 24) * (255 - shares[i]), other = int(others[i] >> 24) * shares[i];
        const auto part = DWORD(int(float(other) * 256 / (float(own + other) + 1e-6f) + 0.5f));
        pixels[i] = Div255(DWORD(own + other)) << 24 | MixColours(pixels[i], others[i], part);
    }
}

void Mix(DWORD* pixels, const DWORD* others, const BYTE* shares, int count) {
    const bool areOpaque = PixelLoops::AreOpaque(pixels, count) && PixelLoops::AreOpaque(others, count);
    (areOpaque ? MixOpaque : MixTransparent)(pixels, others, shares, count);
}

} // namespace

// --- Pictures --------------------------------------------------------------------------------------------------------
void Picture::operator()(const Run& run, DWORD* to) const {
    const int first = std::clamp(rect.left, run.left, run.right);
    const int end = run.y >= rect.top && run.y < rect.bottom ? std::clamp(rect.right, first, run.right) : first;
    DWORD* const inside = std::fill_n(to, first - run.left, 0);
    if (first < end) {
        ConvertRow(reinterpret_cast<BYTE*>(inside), 4, pixels.At(first - rect.left, run.y - rect.top),
                   pixels.bytesPerPixel, end - first);
        if (!pixels.hasAlpha) {
            MakeOpaque(inside, end - first);
        }
    }
    std::fill(inside + (end - first), to + run.Count(), 0);
}

Picture Picture::Within(const CRect& part) const {
    const CRect inside = rect & part;
    return inside.IsRectEmpty() ? Picture() : Picture{pixels.Part(inside - rect.TopLeft()), inside};
}

// --- Images made of others -------------------------------------------------------------------------------------------
Image Flat(DWORD colour) {
    return [=](const Run& run, DWORD* pixels) { Fill(pixels, run.Count(), colour); };
}

Image Wiped(Image from, Image to, Mask mask) {
    return [from = std::move(from), to = std::move(to), mask = std::move(mask)](const Run& run, DWORD* pixels) {
        BYTE shares[Run::Longest];
        mask(run, shares);
        ForStretches(shares, run.Count(), [&](Share share, int first, int count) {
            const Run stretch{run.y, run.left + first, run.left + first + count};
            (share == Share::All ? to : from)(stretch, pixels + first);
            if (share == Share::Some) {
                DWORD others[Run::Longest];
                to(stretch, others);
                Mix(pixels + first, others, shares + first, count);
            }
        });
    };
}

Image Faded(Image from, Image to, double share) {
    const int ofAll = std::clamp(RoundToInt(share * 255), 0, 255);
    return Wiped(std::move(from), std::move(to),
                 [=](const Run& run, BYTE* shares) { std::fill_n(shares, run.Count(), static_cast<BYTE>(ofAll)); });
}

void MixRow(DWORD* pixels, const DWORD* others, const BYTE* shares, int count) {
    ForStretches(shares, count, [&](Share share, int first, int length) {
        if (share == Share::All) {
            std::copy_n(others + first, length, pixels + first);
        } else if (share == Share::Some) {
            Mix(pixels + first, others + first, shares + first, length);
        }
    });
}

bool Paint(const Image& image, const PixelSurface& surface, const CPoint& origin) {
    bool isOpaque = true;
    // Some rows are much more work than others.
#pragma omp parallel for schedule(dynamic, 16) reduction(&& : isOpaque) if (surface.width * surface.height > 250000)
    for (int y = 0; y < surface.height; ++y) {
        for (int x = 0; x < surface.width; x += Run::Longest) {
            const int count = std::min(surface.width - x, Run::Longest);
            auto* const pixels = reinterpret_cast<DWORD*>(surface.At(x, y));
            image({origin.y + y, origin.x + x, origin.x + x + count}, pixels);
            isOpaque = isOpaque && PixelLoops::AreOpaque(pixels, count);
        }
    }
    return isOpaque;
}

Run HalfPlane::Clip(Run run, double leastDepth) const {
    const double spare = GetDepth(0, run.y) - leastDepth;
    if (std::abs(perX) < 1e-12) {
        run.right = spare < 0 ? run.left : run.right;
        return run;
    }
    const double border = -spare / perX;
    const int x = static_cast<int>(
        std::clamp<double>(perX > 0 ? std::ceil(border) : std::floor(border) + 1, run.left, run.right));
    (perX > 0 ? run.left : run.right) = x;
    return run;
}

} // namespace OrvanAV::Compositors
