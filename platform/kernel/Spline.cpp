#include "platform/kernel/Spline.h"

#include "platform/base/Archive.h"

#include <algorithm>
#include <cmath>

namespace Kernel {

namespace {

constexpr double Apart = 1e-6; // what lies closer is the same

double Inside(double value) {
    return value > 0 ? std::min(value, 1.0) : 0; // also what is no number
}

} // namespace

bool CSpline::Knot::operator==(const Knot& other) const {
    return std::abs(x - other.x) <= Apart && std::abs(y - other.y) <= Apart;
}

void CSpline::Set(std::vector<Knot> knots) {
    for (Knot& knot : knots) {
        knot = {Inside(knot.x), Inside(knot.y)};
    }
    std::ranges::stable_sort(knots, {}, &Knot::x);
    const auto twice = std::ranges::unique(knots, [](const Knot& a, const Knot& b) { return b.x - a.x <= Apart; });
    knots.erase(twice.begin(), twice.end());
    m_knots = knots.empty() ? CSpline().m_knots : std::move(knots);
    Bend();
}

// The slopes on both sides of each inner knot are the same, and the ends are straight: a tridiagonal system.
void CSpline::Bend() {
    const int last = static_cast<int>(m_knots.size()) - 1;
    m_bends.assign(m_knots.size(), 0);
    std::vector<double> ofNext(m_knots.size(), 0);
    for (int i = 1; i < last; ++i) {
        const Knot &before = m_knots[i - 1], &knot = m_knots[i], &after = m_knots[i + 1];
        const double left = knot.x - before.x, right = after.x - knot.x;
        const double kink = (after.y - knot.y) / right - (knot.y - before.y) / left;
        const double pivot = 2 * (left + right) - left * ofNext[i - 1];
        ofNext[i] = right / pivot;
        m_bends[i] = (6 * kink - left * m_bends[i - 1]) / pivot;
    }
    for (int i = last - 1; i > 0; --i) {
        m_bends[i] -= ofNext[i] * m_bends[i + 1];
    }
}

double CSpline::GetValue(double x, bool bent) const {
    const auto next = std::ranges::upper_bound(m_knots, x, {}, &Knot::x);
    if (next == m_knots.begin() || next == m_knots.end()) {
        return next == m_knots.begin() ? next->y : m_knots.back().y;
    }
    const auto i = next - m_knots.begin();
    const double width = next->x - next[-1].x, b = (x - next[-1].x) / width, a = 1 - b;
    const double bulge = ((a * a - 1) * a * m_bends[i - 1] + (b * b - 1) * b * m_bends[i]) * width * width / 6;
    return a * next[-1].y + b * next->y + (bent ? bulge : 0);
}

double CSpline::LinearInterpolate(double x) const {
    return GetValue(x, false);
}
double CSpline::CubicInterpolate(double x) const {
    return GetValue(x, true);
}

void CSpline::CreateTable(BYTE* table, int count, double from, double to, double scale, double offset) const {
    for (int i = 0; i < count; ++i) {
        const double value = Interpolate(from + (to - from) * i / std::max(count - 1, 1));
        table[i] = static_cast<BYTE>(std::clamp(value * scale + offset, 0.0, 255.0) + 0.5);
    }
}

void CSpline::Serialize(CArchive& archive) {
    constexpr std::int32_t Current = 1;
    if (archive.IsStoring()) {
        archive << Current << m_linear << static_cast<std::uint32_t>(m_knots.size());
        for (const Knot& knot : m_knots) {
            archive << knot.x << knot.y;
        }
        return;
    }
    std::int32_t schema = 0;
    archive >> schema;
    if (schema > Current) {
        archive.Fail(CArchiveException::badSchema);
    }
    std::uint32_t count = 0;
    archive >> m_linear >> count;
    archive.CheckCount(count, sizeof(Knot));
    std::vector<Knot> knots(count);
    for (Knot& knot : knots) {
        archive >> knot.x >> knot.y;
    }
    Set(std::move(knots));
}

} // namespace Kernel
