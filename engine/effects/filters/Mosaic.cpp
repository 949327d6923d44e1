#include "engine/effects/filters/FilterOp.h"
#include "engine/effects/filters/FilterParams.h"

#include <numeric>

namespace OrvanAV::Effects {

namespace {

// Where the cells begin, from one place up to another, which are the first and the last. They are whole pixels of the
// film, also when the picture is made in another size.
std::vector<int> GetEdges(int begin, int end, double scaledCell, double middle, double scale) {
    const int cell = std::max(RoundWithin(scaledCell / scale, 1 << 20), 1);
    const double origin = middle - cell / 2 * scale, step = std::max(cell * scale, 1.0);
    std::vector<int> edges{begin};
    for (double i = std::floor((begin - origin) / step); edges.back() < end; ++i) {
        if (const int edge = RoundWithin(origin + i * step, INT_MAX); edge > edges.back()) {
            edges.push_back(std::min(edge, end));
        }
    }
    return edges;
}

// Of the pixels in each column of a row of cells. What is transparent has no colour, so colours count by their alpha.
struct ColumnSums {
    explicit ColumnSums(int width) : blue(static_cast<std::size_t>(width)), green(blue), red(blue), alpha(blue) {}

    DWORD GetMean(int left, int right, int rows) const {
        const auto sum = [=](const std::vector<DWORD>& sums) {
            return static_cast<double>(std::accumulate(sums.data() + left, sums.data() + right, std::int64_t{0}));
        };
        const auto round = [](double value) { return static_cast<DWORD>(std::lrint(value)); };
        const double weight = sum(alpha);
        return weight == 0 ? 0
                           : MakePixel(round(sum(blue) / weight), round(sum(green) / weight), round(sum(red) / weight),
                                       round(weight / (right - left) / rows));
    }

    std::vector<DWORD> blue, green, red, alpha;
};

PIXEL_LOOP void Add(ColumnSums& sums, const DWORD* pixels, DWORD missingAlpha, int count) {
    DWORD *const blue = sums.blue.data(), *const green = sums.green.data(), *const red = sums.red.data();
    DWORD* const alpha = sums.alpha.data();
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const DWORD pixel = pixels[i], weight = (pixel | missingAlpha) >> 24;
        blue[i] += (pixel & 255) * weight;
        green[i] += (pixel >> 8 & 255) * weight;
        red[i] += (pixel >> 16 & 255) * weight;
        alpha[i] += weight;
    }
}

} // namespace

class CMosaicOp : public TFilterOp<CMosaicParams> {
    CmdResult ExecuteInPlace(INPLACESTRUCT& work) override {
        const CRect area = work.requestedRect &= work.frameRect;
        const O2DDblPoint scale = m_params.GetPixelSize();
        if (m_params.IsIdentity() || area.IsRectEmpty() || !(scale.x > 0 && scale.y > 0)) {
            return CmdDone;
        }
        if (!GiveFourBytes(work.bitmap)) {
            return CmdFailed;
        }
        const PlacedPixels picture = ToWrite(*work.bitmap, work.bitmapRect);
        const CSize frame = m_params.GetProjectSize();
        const O2DDblPoint middle = m_params.GetTakenTransform().ApplyTo(O2DDblPoint(frame.cx / 2, frame.cy / 2));
        const std::vector<int> columns = GetEdges(area.left, area.right, m_params.GetXSize(), middle.x, scale.x);
        const std::vector<int> rows = GetEdges(area.top, area.bottom, m_params.GetYSize(), middle.y, scale.y);
        ForRows(m_threadCount, static_cast<int>(rows.size()) - 1, [&](int row) {
            const int top = rows[static_cast<std::size_t>(row)], bottom = rows[static_cast<std::size_t>(row) + 1];
            ColumnSums sums(area.Width());
            for (int y = top; y < bottom; ++y) {
                Add(sums, picture.At(area.left, y), picture.GetMissingAlpha(), area.Width());
            }
            for (std::size_t i = 1; i < columns.size(); ++i) {
                const DWORD mean = sums.GetMean(columns[i - 1] - area.left, columns[i] - area.left, bottom - top);
                std::fill(picture.At(columns[i - 1], top), picture.At(columns[i], top), mean);
            }
            for (int y = top + 1; y < bottom; ++y) {
                std::copy_n(picture.At(area.left, top), area.Width(), picture.At(area.left, y));
            }
        });
        return CmdDone;
    }
};
ENTER_FILTER(CMosaicParams, CMosaicOp)

bool CMosaicParams::Scale(double x, double y) {
    SetXSize(GetXSize() * x);
    SetYSize(GetYSize() * y);
    m_pixelSize = {m_pixelSize.x * x, m_pixelSize.y * y};
    return true;
}

} // namespace OrvanAV::Effects
