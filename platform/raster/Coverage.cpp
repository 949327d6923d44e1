#include "platform/raster/Coverage.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <utility>

namespace {

// Some rows of the mask while edges are added. A number says by how much the coverage changes from the pixel before it.
class Band {
public:
    Band(int top, int width, int height) : m_top(top), m_width(width), m_height(height), m_changes(s_memory) {
        m_changes.assign(static_cast<std::size_t>(height) * static_cast<std::size_t>(width + 2), 0);
    }

    void AddPolygon(std::span<const O2DDblPoint> corners) {
        for (const O2DDblPoint* from = &corners.back(); const O2DDblPoint& to : corners) {
            AddEdge(*std::exchange(from, &to), to);
        }
    }

    const float* GetRow(int row) const { return &m_changes[static_cast<std::size_t>(row * (m_width + 2))]; }

private:
    void AddEdge(const O2DDblPoint& from, const O2DDblPoint& to) {
        const bool down = from.y < to.y;
        const O2DDblPoint &upper = down ? from : to, &lower = down ? to : from;
        const double top = std::max(upper.y - m_top, 0.0), bottom = std::min(lower.y - m_top, double(m_height));
        if (!(top < bottom) || !(std::abs(from.x) + std::abs(to.x) < 1e12)) { // also what is no number
            return;
        }
        const double slope = (lower.x - upper.x) / (lower.y - upper.y);
        const auto at = [&](double y) { return upper.x + (y + m_top - upper.y) * slope; };
        for (double y = top; y < bottom;) {
            const int row = static_cast<int>(y);
            const double next = std::min(row + 1.0, bottom);
            AddPiece(&m_changes[static_cast<std::size_t>(row * (m_width + 2))], at(y), at(next),
                     down ? next - y : y - next);
            y = next;
        }
    }

    // A piece of an edge within a row: everything to the right of it is covered by its height.
    void AddPiece(float* row, double a, double b, double height) {
        if (a > b) {
            std::swap(a, b);
        }
        if (a >= 0 && b < m_width && static_cast<int>(a) == static_cast<int>(b)) { // as most are: within one pixel
            const int x = static_cast<int>(a);
            const double left = (a + b) / 2 - x;
            row[x] += static_cast<float>(height * (1 - left));
            row[x + 1] += static_cast<float>(height * left);
            return;
        }
        // What lies beside the mask counts at its border.
        const double length = b - a;
        const double before = length > 0 ? std::clamp(-a / length, 0.0, 1.0) : a < 0;
        const double behind = length > 0 ? std::clamp((b - m_width) / length, 0.0, 1.0) : a > m_width;
        row[0] += static_cast<float>(height * before);
        if (before + behind >= 1) {
            return;
        }
        height *= 1 - before - behind;
        a = std::clamp(a, 0.0, double(m_width));
        b = std::clamp(b, 0.0, double(m_width));
        // The mean, along the piece, of how far a place lies to the right of it.
        const auto reach = [&](double x) {
            return x <= a ? 0 : x >= b ? x - (a + b) / 2 : (x - a) * (x - a) / (2 * (b - a));
        };
        double covered = 0, last = 0;
        for (int x = static_cast<int>(a), end = static_cast<int>(std::ceil(b)); x <= end; ++x) {
            const double next = reach(x + 1), part = next - last;
            row[x] += static_cast<float>(height * (part - covered));
            covered = part;
            last = next;
        }
    }

    static inline thread_local std::vector<float> s_memory; // fresh memory would cost more than the edges
    const int m_top, m_width, m_height;
    std::vector<float>& m_changes;
};

// A polygon, and the rows that it reaches.
struct Outline {
    std::span<const O2DDblPoint> corners;
    double top, bottom;
};

std::vector<Outline> GetOutlines(const O2DPolyDblPolygon& polygons) {
    std::vector<Outline> outlines;
    const O2DDblPoint* next = polygons.GetPoints().data();
    for (const int count : polygons.GetPointCounts()) {
        if (const std::span corners(std::exchange(next, next + count), static_cast<std::size_t>(count)); count > 0) {
            const auto [highest, lowest] = std::ranges::minmax(corners, {}, &O2DDblPoint::y);
            outlines.push_back({corners, highest.y, lowest.y});
        }
    }
    return outlines;
}

BYTE GetLevel(float covered, bool winding) {
    if (winding) {
        covered = std::min(covered, 1.0f);
    } else {
        covered -= 2 * static_cast<float>(static_cast<int>(covered / 2));
        covered = covered > 1 ? 2 - covered : covered;
    }
    return static_cast<BYTE>(covered * 255 + 0.5f);
}

} // namespace

void DrawCoverage(Kernel::CBaseBitmap& mask, const O2DPolyDblPolygon& polygons, bool winding) {
    constexpr int BandHeight = 32;
    const PixelSurface pixels = mask.GetSurface();
    const CRect box = polygons.GetBBox().RoundOut() & pixels.Bounds();
    const std::vector<Outline> outlines = GetOutlines(polygons);
#pragma omp parallel for schedule(dynamic) if (box.Width() * box.Height() > 2000000)
    for (int top = box.top; top < box.bottom; top += BandHeight) {
        const int height = std::min(BandHeight, box.bottom - top);
        Band band(top, box.right, height);
        for (const Outline& outline : outlines) {
            if (outline.bottom > top && outline.top < top + height) {
                band.AddPolygon(outline.corners);
            }
        }
        for (int row = 0; row < height; ++row) {
            const float* const changes = band.GetRow(row);
            BYTE* const to = pixels.At(0, top + row);
            float sum = 0;
            BYTE level = 0;
            for (int x = box.left; x < box.right;) {
                constexpr int Run = 8; // between edges nothing changes
                constexpr float None[Run] = {};
                if (x + Run <= box.right && std::memcmp(changes + x, None, sizeof(None)) == 0) {
                    std::fill_n(to + x, Run, level);
                    x += Run;
                    continue;
                }
                for (const int end = std::min(x + Run, int{box.right}); x < end; ++x) {
                    sum += changes[x];
                    to[x] = level = GetLevel(std::abs(sum), winding);
                }
            }
        }
    }
}
