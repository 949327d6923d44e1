#include "platform/raster/Sampler.h"

#include "platform/raster/FilterKernel.h"

#include <omp.h>

namespace {

// One pixel with room for sums: blue, green, red, alpha; the colours are multiplied by alpha / 255.
using Sum = float __attribute__((vector_size(16)));

// --- Between bytes and sums ----------------------------------------------------------------------------------------
void ToSums(const PixelView& picture, int first, int count, int y, Sum* sums) {
    const BYTE* at = picture.At(first, y);
    for (int x = 0; x < count; ++x, at += picture.bytesPerPixel) {
        const int green = picture.bytesPerPixel > 1 ? 1 : 0, red = picture.bytesPerPixel > 1 ? 2 : 0;
        Sum sum = {float(at[0]), float(at[green]), float(at[red]), 255};
        if (picture.hasAlpha) {
            sum *= at[3] * (1 / 255.0f);
        }
        sums[x] = sum;
    }
}

DWORD Pack(Sum sum) {
    const auto byte = [](float value) { return static_cast<DWORD>(std::clamp(value, 0.0f, 255.0f) + 0.5f); };
    return byte(sum[0]) | byte(sum[1]) << 8 | byte(sum[2]) << 16 | byte(sum[3]) << 24;
}

DWORD ToPixel(Sum sum) {
    const float alpha = std::min(sum[3], 255.0f);
    if (alpha < 0.5f) {
        return 0;
    }
    if (alpha < 254.5f) {
        sum *= 255 / alpha;
    }
    sum[3] = alpha;
    return Pack(sum);
}

// --- Upright pictures: columns and rows are weighted one after the other
// ----------------------------------------------- For each place of a row or column: which pixels count, and how much.
struct Weights {
    int count = 1; // for each place
    std::vector<int> first;
    std::vector<float> values;

    Weights(int begin, int length, double scale, double offset, int size, ResampleOption::Type option);
};

CFilterKernel MakeKernel(ResampleOption::Type option, double scale) {
    CFilterKernel kernel(option == ResampleOption::CubicSinc     ? CFilterKernel::Sinc
                         : option == ResampleOption::CubicTaylor ? CFilterKernel::Cubic
                                                                 : CFilterKernel::Linear);
    kernel.SetScale(std::max(std::abs(scale), 1.0));
    return kernel;
}

Weights::Weights(int begin, int length, double scale, double offset, int size, ResampleOption::Type option) {
    const CFilterKernel kernel = MakeKernel(option, scale);
    const double reach = option == ResampleOption::Nearest ? 0 : kernel.GetSupport() / 2;
    std::vector<std::vector<float>> all;
    for (int i = 0; i < length; ++i) {
        const double middle = (begin + i + 0.5) * scale + offset;
        const auto inside = [&](double place) { return static_cast<int>(std::clamp(place, 0.0, size - 1.0)); };
        std::vector<float> values(1, 1.0f);
        int from = inside(std::floor(middle));
        if (reach > 0) {
            const double low = std::ceil(middle - reach - 0.5), high = std::floor(middle + reach - 0.5);
            from = inside(low);
            values.assign(static_cast<std::size_t>(inside(high) - from + 1), 0.0f);
            double sum = 0;
            for (double at = low; at <= high; ++at) {
                const double value = kernel.GetValue(at + 0.5 - middle);
                values[static_cast<std::size_t>(inside(at) - from)] += static_cast<float>(value);
                sum += value;
            }
            for (float& value : values) {
                value /= static_cast<float>(sum);
            }
        }
        while (values.size() > 1 && std::abs(values.back()) < 1e-5f) {
            values.pop_back();
        }
        while (values.size() > 1 && std::abs(values.front()) < 1e-5f) {
            values.erase(values.begin());
            ++from;
        }
        count = std::max(count, static_cast<int>(values.size()));
        first.push_back(from);
        all.push_back(std::move(values));
    }
    this->values.resize(static_cast<std::size_t>(length) * static_cast<std::size_t>(count));
    for (std::size_t i = 0; i < all.size(); ++i) {
        const int from = std::min(first[i], size - count); // so that all counted pixels exist
        std::ranges::copy(all[i], this->values.begin() + static_cast<std::ptrdiff_t>(i) * count + (first[i] - from));
        first[i] = from;
    }
}

class UprightSampler {
public:
    UprightSampler(const PixelView& picture, const Kernel::CMatrix& m, const CRect& area, ResampleOption::Type option)
        : m_picture(picture), m_area(area), m_columns(area.left, area.Width(), m.M11, m.M13, picture.width, option),
          m_rows(area.top, area.Height(), m.M22, m.M23, picture.height, option),
          m_begin(std::ranges::min(m_columns.first)), m_end(std::ranges::max(m_columns.first) + m_columns.count) {}

    // One for each thread: keeps the rows of the picture that it weighted last.
    class Thread {
    public:
        explicit Thread(const UprightSampler& sampler)
            : m_sampler(sampler), m_source(static_cast<std::size_t>(sampler.m_end)),
              m_width(static_cast<std::size_t>(sampler.m_area.Width())),
              m_ring(m_width * static_cast<std::size_t>(sampler.m_rows.count)),
              m_rowInRing(static_cast<std::size_t>(sampler.m_rows.count), -1), m_sums(m_width) {}

        void GetRow(int y, DWORD* pixels) {
            const Weights& rows = m_sampler.m_rows;
            const auto place = static_cast<std::size_t>(y - m_sampler.m_area.top);
            for (int i = 0; i < rows.count; ++i) {
                const float weight =
                    rows.values[place * static_cast<std::size_t>(rows.count) + static_cast<std::size_t>(i)];
                const Sum* const row = GetWeighted(rows.first[place] + i);
                for (std::size_t x = 0; x < m_width; ++x) {
                    m_sums[x] = i ? m_sums[x] + row[x] * weight : row[x] * weight;
                }
            }
            for (std::size_t x = 0; x < m_width; ++x) {
                pixels[x] = ToPixel(m_sums[x]);
            }
        }

    private:
        const Sum* GetWeighted(int y) {
            const auto slot = static_cast<std::size_t>(y) % m_rowInRing.size();
            Sum* const row = &m_ring[slot * m_width];
            if (m_rowInRing[slot] != y) {
                m_rowInRing[slot] = y;
                ToSums(m_sampler.m_picture, m_sampler.m_begin, m_sampler.m_end - m_sampler.m_begin, y,
                       &m_source[static_cast<std::size_t>(m_sampler.m_begin)]);
                const Weights& columns = m_sampler.m_columns;
                const float* weight = columns.values.data();
                for (std::size_t x = 0; x < m_width; ++x) {
                    const Sum* from = &m_source[static_cast<std::size_t>(columns.first[x])];
                    Sum sum = *from * *weight++;
                    for (int i = 1; i < columns.count; ++i) {
                        sum += from[i] * *weight++;
                    }
                    row[x] = sum;
                }
            }
            return row;
        }

        const UprightSampler& m_sampler;
        std::vector<Sum> m_source;
        std::size_t m_width;
        std::vector<Sum> m_ring;
        std::vector<int> m_rowInRing;
        std::vector<Sum> m_sums;
    };

private:
    const PixelView m_picture;
    const CRect m_area;
    const Weights m_columns, m_rows;
    const int m_begin, m_end; // the columns of the picture that count
};

// --- Turned and tilted pictures: four or sixteen pixels around each place
// ---------------------------------------------
class TurnedSampler {
public:
    TurnedSampler(const PixelView& picture, const Kernel::CMatrix& m, const CRect& area, ResampleOption::Type option)
        : m_picture(picture), m_matrix(m), m_area(area), m_option(option) {
        // Where several pixels of the picture fall into one, a smaller picture is looked at instead.
        const CSize shrink = option == ResampleOption::Nearest ? CSize(1, 1) : GetShrink();
        if (shrink == CSize(1, 1)) {
            return;
        }
        const CRect small(0, 0, std::max(picture.width / shrink.cx, 1), std::max(picture.height / shrink.cy, 1));
        const O2DLtGeneral toPicture = O2DLtGeneral::FromTo(small, picture.Bounds());
        m_small.resize(static_cast<std::size_t>(small.Width() * small.Height()));
        SampleRows(picture, toPicture, small, ResampleOption::Linear, [&](int y, DWORD* pixels) {
            std::copy_n(pixels, small.Width(), &m_small[static_cast<std::size_t>(y * small.Width())]);
        });
        m_picture = {reinterpret_cast<const BYTE*>(m_small.data()),
                     small.Width(),
                     small.Height(),
                     small.Width() * 4,
                     4,
                     picture.hasAlpha};
        m_matrix = toPicture.GetInverse().GetMatrix() * m;
    }

    void GetRow(int y, DWORD* pixels) const {
        const Kernel::CMatrix& m = m_matrix;
        for (int i = 0; i < m_area.Width(); ++i) {
            const double x = m_area.left + i + 0.5, v = y + 0.5;
            const double depth = m.M31 * x + m.M32 * v + m.M33;
            const double h = (m.M11 * x + m.M12 * v + m.M13) / depth, k = (m.M21 * x + m.M22 * v + m.M23) / depth;
            // Far outside, only the border counts.
            pixels[i] = GetPixel(static_cast<float>(std::clamp(h, -8.0, m_picture.width + 8.0)),
                                 static_cast<float>(std::clamp(k, -8.0, m_picture.height + 8.0)));
        }
    }

private:
    // How many pixels of the picture, each way, at least fall into one of the area.
    CSize GetShrink() const {
        const O2DLtPlanar toPicture(m_matrix);
        double across = 1e9, down = 1e9;
        for (const CPoint corner : {m_area.TopLeft(), m_area.BottomRight(), CPoint(m_area.left, m_area.bottom),
                                    CPoint(m_area.right, m_area.top), m_area.CenterPoint()}) {
            const O2DDblPoint at = toPicture.ApplyTo(O2DDblPoint(corner));
            const O2DDblPoint right = toPicture.ApplyTo(O2DDblPoint(corner.x + 1, corner.y)) - at;
            const O2DDblPoint below = toPicture.ApplyTo(O2DDblPoint(corner.x, corner.y + 1)) - at;
            across = std::min(across, std::hypot(right.x, below.x));
            down = std::min(down, std::hypot(right.y, below.y));
        }
        const auto whole = [](double factor) { return std::clamp(RoundToInt(factor), 1, 1000); };
        return {whole(across), whole(down)};
    }

    Sum GetSum(int x, int y) const {
        Sum sum;
        ToSums(m_picture, std::clamp(x, 0, m_picture.width - 1), 1, std::clamp(y, 0, m_picture.height - 1), &sum);
        return sum;
    }

    DWORD GetPixel(float x, float y) const {
        if (m_option == ResampleOption::Nearest) {
            return ToPixel(GetSum(static_cast<int>(std::floor(x)), static_cast<int>(std::floor(y))));
        }
        x -= 0.5f;
        y -= 0.5f;
        const int left = static_cast<int>(std::floor(x)), top = static_cast<int>(std::floor(y));
        const float h = x - static_cast<float>(left), v = y - static_cast<float>(top);
        if (m_option == ResampleOption::Linear) {
            const Sum upper = GetSum(left, top) * (1 - h) + GetSum(left + 1, top) * h;
            const Sum lower = GetSum(left, top + 1) * (1 - h) + GetSum(left + 1, top + 1) * h;
            return ToPixel(upper * (1 - v) + lower * v);
        }
        float across[4], down[4];
        GetCubicWeights(h, across);
        GetCubicWeights(v, down);
        Sum sum = {};
        for (int j = 0; j < 4; ++j) {
            Sum row = {};
            for (int i = 0; i < 4; ++i) {
                row += GetSum(left - 1 + i, top - 1 + j) * across[i];
            }
            sum += row * down[j];
        }
        return ToPixel(sum);
    }

    static void GetCubicWeights(float t, float* weights) {
        weights[0] = ((-0.5f * t + 1) * t - 0.5f) * t;
        weights[1] = (1.5f * t - 2.5f) * t * t + 1;
        weights[2] = ((-1.5f * t + 2) * t + 0.5f) * t;
        weights[3] = (0.5f * t - 0.5f) * t * t;
    }

    PixelView m_picture;
    Kernel::CMatrix m_matrix;
    const CRect m_area;
    const ResampleOption::Type m_option;
    std::vector<DWORD> m_small;
};

// Pixels as they are, from a place in the picture that may lie beside it.
void CopyPixels(const PixelView& picture, int x, int y, int count, DWORD* pixels) {
    const int inside = std::clamp(y, 0, picture.height - 1);
    for (int i = 0; i < count;) {
        const int from = std::clamp(x + i, 0, picture.width - 1);
        const BYTE* at = picture.At(from, inside);
        if (picture.bytesPerPixel == 4 && x + i == from) { // as many as there are
            const int run = std::min(count - i, picture.width - from);
            std::memcpy(pixels + i, at, static_cast<std::size_t>(run) * 4);
            for (int j = i; j < i + run && !picture.hasAlpha; ++j) {
                pixels[j] |= 0xFF000000;
            }
            i += run;
            continue;
        }
        const bool grey = picture.bytesPerPixel == 1;
        const DWORD alpha = picture.hasAlpha ? at[3] : 255;
        pixels[i++] = DWORD{at[0]} | DWORD{at[grey ? 0 : 1]} << 8 | DWORD{at[grey ? 0 : 2]} << 16 | alpha << 24;
    }
}

bool IsWhole(double value) {
    return std::abs(value - std::floor(value + 0.5)) < 1e-6;
}

// Each thread takes a run of neighbouring rows.
template<class MakeThread>
void ForRows(const CRect& area, const UseRow& use, MakeThread&& makeThread) {
    const int threads = area.Width() * area.Height() < 16384 ? 1 : std::min(omp_get_max_threads(), area.Height());
#pragma omp parallel for num_threads(threads) schedule(static, 1)
    for (int part = 0; part < threads; ++part) {
        std::vector<DWORD> pixels(static_cast<std::size_t>(area.Width()));
        auto getRow = makeThread();
        for (int y = area.top + area.Height() * part / threads, end = area.top + area.Height() * (part + 1) / threads;
             y < end; ++y) {
            getRow(y, pixels.data());
            use(y, pixels.data());
        }
    }
}

} // namespace

void SampleRows(const PixelView& picture, const O2DLtPlanar& toPicture, const CRect& area, ResampleOption::Type option,
                const UseRow& use) {
    if (area.IsRectEmpty() || !picture.bits) {
        return;
    }
    const Kernel::CMatrix m = toPicture.GetMatrix();
    if (toPicture.IsTranslate() && IsWhole(m.M13) && IsWhole(m.M23)) {
        const int dx = RoundToInt(m.M13), dy = RoundToInt(m.M23);
        ForRows(area, use, [&] {
            return [&](int y, DWORD* row) { CopyPixels(picture, area.left + dx, y + dy, area.Width(), row); };
        });
    } else if (toPicture.IsScaleOrTranslate()) {
        const UprightSampler sampler(picture, m, area, option);
        ForRows(area, use, [&] {
            return [thread = UprightSampler::Thread(sampler)](int y, DWORD* row) mutable { thread.GetRow(y, row); };
        });
    } else {
        const TurnedSampler sampler(picture, m, area, option);
        ForRows(area, use, [&] { return [&](int y, DWORD* row) { sampler.GetRow(y, row); }; });
    }
}
