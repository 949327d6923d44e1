#include "platform/raster/Sampler.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/FilterKernel.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/PixelRows.h"

#include <atomic>
#include <list>
#include <numeric>
#include <thread>
#include <vector>

namespace {

// A picture with four bytes a pixel, whose colours are multiplied by alpha. Rows that are so already are not copied.
// A row is looked at when it is first needed, by the thread that goes on to work with it.
class Source {
public:
    struct Row {
        const DWORD* pixels;
        bool isOpaque;
    };

    explicit Source(const PixelView& picture) : m_picture(picture), m_rows(static_cast<std::size_t>(picture.height)) {}

    int GetWidth() const { return m_picture.width; }
    int GetHeight() const { return m_picture.height; }

    Row GetRow(int y) const {
        const auto* const pixels = reinterpret_cast<const DWORD*>(m_picture.At(0, y));
        KnownRow& row = m_rows[static_cast<std::size_t>(y)];
        // Not std::call_once: that asks the system to wake other threads even when none waits.
        if (int state = Unknown; row.state.compare_exchange_strong(state, Begun)) {
            row.isOpaque = !m_picture.hasAlpha || PixelLoops::AreOpaque(pixels, m_picture.width);
            if (m_picture.bytesPerPixel != 4 || !row.isOpaque) {
                row.copy = Convert(m_picture, y);
            }
            row.state = Known;
        }
        while (row.state != Known) {
            std::this_thread::yield();
        }
        return {row.copy.empty() ? pixels : row.copy.data(), row.isOpaque};
    }

private:
    enum { Unknown, Begun, Known };
    struct KnownRow {
        std::atomic<int> state = Unknown;
        bool isOpaque = false;
        std::vector<DWORD> copy;
    };

    static std::vector<DWORD> Convert(const PixelView& picture, int y) {
        std::vector<DWORD> row;
        row.reserve(static_cast<std::size_t>(picture.width));
        const BYTE* at = picture.At(0, y);
        const int green = picture.bytesPerPixel > 1 ? 1 : 0, red = green * 2;
        for (int x = 0; x < picture.width; ++x, at += picture.bytesPerPixel) {
            const DWORD alpha = picture.hasAlpha ? at[3] : 255;
            row.push_back(Div255(at[0] * alpha) | Div255(at[green] * alpha) << 8 | Div255(at[red] * alpha) << 16 |
                          alpha << 24);
        }
        return row;
    }

    const PixelView m_picture;
    mutable std::vector<KnownRow> m_rows;
};

// What was calculated from the pixels of a source gets its colours as they are.
void Finish(DWORD* pixels, int count, bool isOpaque) {
    if (isOpaque) {
        return MakeOpaque(pixels, count);
    }
    for (int i = 0; i < count; ++i) {
        const DWORD alpha = pixels[i] >> 24;
        if (alpha == 255 || alpha == 0) {
            pixels[i] = alpha ? pixels[i] : 0;
            continue;
        }
        DWORD pixel = alpha << 24;
        for (int shift = 0; shift < 24; shift += 8) {
            pixel |= std::min(((pixels[i] >> shift & 0xFF) * 255 + alpha / 2) / alpha, 255u) << shift;
        }
        pixels[i] = pixel;
    }
}

using Filter = CFilterKernel::Type; // None takes the nearest pixel

Filter GetFilter(ResampleOption::Type option) {
    constexpr CFilterKernel::Type Kernels[] = {CFilterKernel::None, CFilterKernel::Linear, CFilterKernel::Cubic,
                                               CFilterKernel::Sinc};
    return Kernels[std::clamp<int>(option, ResampleOption::Nearest, ResampleOption::CubicSinc)];
}

// A side of the area: its places, and where they lie along the source's side of so many pixels.
struct Side {
    int begin, length;
    double scale, offset;
    int size;
    Filter filter;
    int copies; // of each weight

    bool operator==(const Side&) const = default;
};

// For each place along a side: which pixels of the source count, and how much.
struct Weights {
    int taps = 1; // for each place
    std::vector<int> first;
    std::vector<std::int16_t> values;

    explicit Weights(const Side& side);
};

Weights::Weights(const Side& side) {
    const auto [begin, length, scale, offset, size, filter, copies] = side;
    constexpr int One = 16384;
    CFilterKernel kernel(filter);
    kernel.SetScale(std::max(std::abs(scale), 1.0));
    const double reach = kernel.GetSupport() / 2;
    const auto inside = [&](double place) { return static_cast<int>(std::clamp(place, 0.0, side.size - 1.0)); };

    std::vector<std::vector<double>> all;
    for (int i = 0; i < length; ++i) {
        const double middle = (begin + i + 0.5) * scale + offset;
        if (filter == CFilterKernel::None) {
            first.push_back(inside(std::floor(middle)));
            all.push_back({1.0});
            continue;
        }
        const double low = std::ceil(middle - reach - 0.5), high = std::floor(middle + reach - 0.5);
        int from = inside(low);
        std::vector<double> weights(static_cast<std::size_t>(inside(high) - from + 1));
        double sum = 0;
        for (double at = low; at <= high; ++at) {
            const double weight = kernel.GetValue(at + 0.5 - middle);
            weights[static_cast<std::size_t>(inside(at) - from)] += weight;
            sum += weight;
        }
        for (double& weight : weights) {
            weight /= sum;
        }
        const auto ignore = [](double weight) { return std::abs(weight) < 1e-4; };
        while (weights.size() > 1 && ignore(weights.back())) {
            weights.pop_back();
        }
        while (weights.size() > 1 && ignore(weights.front())) {
            weights.erase(weights.begin());
            ++from;
        }
        taps = std::max(taps, static_cast<int>(weights.size()));
        first.push_back(from);
        all.push_back(std::move(weights));
    }
    if (copies > 1) {
        taps = (taps + 1) / 2 * 2;
    }
    for (const std::vector<double>& weights : all) {
        const std::size_t start = values.size();
        int left = RoundToInt(std::accumulate(weights.begin(), weights.end(), 0.0) * One);
        for (const double weight : weights) {
            const int rounded = RoundToInt(weight * One);
            left -= rounded;
            values.insert(values.end(), static_cast<std::size_t>(copies), static_cast<std::int16_t>(rounded));
        }
        // What rounding left goes to the largest, so that even colours stay even.
        const auto largest = std::ranges::max_element(weights) - weights.begin();
        for (int copy = 0; copy < copies; ++copy) {
            values[start + static_cast<std::size_t>(largest * copies + copy)] += static_cast<std::int16_t>(left);
        }
        values.resize(start + static_cast<std::size_t>(taps * copies));
    }
}

// Frame after frame of a clip is scaled alike.
std::shared_ptr<const Weights> GetWeights(const Side& side) {
    constexpr std::size_t Kept = 16;
    thread_local std::list<std::pair<Side, std::shared_ptr<const Weights>>> recent; // the last one comes first
    const auto found = std::ranges::find(recent, side, &decltype(recent)::value_type::first);
    if (found != recent.end()) {
        recent.splice(recent.begin(), recent, found);
    } else {
        recent.emplace_front(side, std::make_shared<Weights>(side));
        recent.resize(std::min(recent.size(), Kept));
    }
    return recent.front().second;
}

} // namespace

class PictureSampler::Way {
public:
    virtual ~Way() = default;
    virtual void GetRow(int y, int left, int right, DWORD* pixels) const = 0;
    virtual const DWORD* FindRow(int /*y*/, int /*left*/, int /*right*/) const { return nullptr; }
};

namespace {

// Pixels as they are, from a place in the picture that may lie beside it.
class CopyingWay : public PictureSampler::Way {
public:
    CopyingWay(const PixelView& picture, int dx, int dy) : m_picture(picture), m_dx(dx), m_dy(dy) {}

    const DWORD* FindRow(int y, int left, int right) const override {
        const CRect wanted(left + m_dx, y + m_dy, right + m_dx, y + m_dy + 1);
        return m_picture.bytesPerPixel == 4 && m_picture.hasAlpha && (wanted & m_picture.Bounds()) == wanted
                   ? reinterpret_cast<const DWORD*>(m_picture.At(wanted.left, wanted.top))
                   : nullptr;
    }

    void GetRow(int y, int left, int right, DWORD* pixels) const override {
        const int row = std::clamp(y + m_dy, 0, m_picture.height - 1);
        const int begin = std::clamp(-m_dx, left, right), end = std::clamp(m_picture.width - m_dx, begin, right);
        int x = left;
        const auto copyUpTo = [&](int end) {
            for (; x < end; ++x) {
                pixels[x - left] = GetPixel(std::clamp(x + m_dx, 0, m_picture.width - 1), row);
            }
        };
        if (m_picture.bytesPerPixel == 4 && begin < end) {
            copyUpTo(begin);
            std::memcpy(pixels + (x - left), m_picture.At(x + m_dx, row), static_cast<std::size_t>(end - x) * 4);
            x = end;
        }
        copyUpTo(right);
        if (!m_picture.hasAlpha) {
            MakeOpaque(pixels, right - left);
        }
    }

private:
    DWORD GetPixel(int x, int y) const {
        const BYTE* const at = m_picture.At(x, y);
        const int green = m_picture.bytesPerPixel > 1 ? 1 : 0;
        return DWORD{at[0]} | DWORD{at[green]} << 8 | DWORD{at[green * 2]} << 16 |
               DWORD{m_picture.hasAlpha ? at[3] : BYTE{255}} << 24;
    }

    const PixelView m_picture;
    const int m_dx, m_dy;
};

// Upright pictures: first the rows that fall into one are added, then the columns.
class ScalingWay : public PictureSampler::Way {
public:
    ScalingWay(const PixelView& picture, const Kernel::CMatrix& m, const CRect& area, Filter filter)
        : m_source(picture), m_area(area),
          m_columns(GetWeights({area.left, area.Width(), m.M11, m.M13, picture.width, filter, 4})),
          m_rows(GetWeights({area.top, area.Height(), m.M22, m.M23, picture.height, filter, 1})) {}

    void GetRow(int y, int left, int right, DWORD* pixels) const override {
        const int row = y - m_area.top, column = left - m_area.left, count = right - left;
        // The first pixels of neighbours can change their order where weights of 0 were left out.
        const auto [low, high] = std::minmax(m_columns->first[static_cast<std::size_t>(column)],
                                             m_columns->first[static_cast<std::size_t>(column + count - 1)]);
        const int begin = std::max(low - m_columns->taps, 0);
        const int end = std::min(high + 2 * m_columns->taps, m_source.GetWidth());

        thread_local std::vector<const BYTE*> rows;
        thread_local std::vector<PixelLoops::Sum> across, sums;
        rows.clear();
        bool isOpaque = true;
        for (int i = 0; i < m_rows->taps; ++i) { // those behind the end have no weight
            const int from = std::min(m_rows->first[static_cast<std::size_t>(row)] + i, m_source.GetHeight() - 1);
            const Source::Row source = m_source.GetRow(from);
            rows.push_back(reinterpret_cast<const BYTE*>(source.pixels + begin));
            isOpaque = isOpaque && source.isOpaque;
        }
        across.resize(static_cast<std::size_t>(m_source.GetWidth() + m_columns->taps + PixelLoops::Padding) * 4);
        sums.resize(static_cast<std::size_t>(m_area.Width() + PixelLoops::Padding) * 4);
        PixelLoops::AddRows(rows.data(), &m_rows->values[static_cast<std::size_t>(row * m_rows->taps)], m_rows->taps,
                            &across[static_cast<std::size_t>(begin) * 4], end - begin);
        PixelLoops::AddColumns(across.data(), &m_columns->first[static_cast<std::size_t>(column)],
                               &m_columns->values[static_cast<std::size_t>(column * m_columns->taps * 4)],
                               m_columns->taps, sums.data(), count);
        PixelLoops::Pack(sums.data(), pixels, count);
        Finish(pixels, count, isOpaque);
    }

private:
    const Source m_source;
    const CRect m_area;
    const std::shared_ptr<const Weights> m_columns, m_rows;
};

// Where in the picture the pixels of a row lie. Far outside, only the border counts.
PIXEL_LOOP void FindPlaces(const Kernel::CMatrix m, int left, int y, const CSize picture, PixelLoops::Place* places,
                           int count) {
    const double v = y + 0.5, width = picture.cx + 8, height = picture.cy + 8;
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const double h = left + i + 0.5, nearness = 1 / (m.M31 * h + m.M32 * v + m.M33);
        const auto limited = [](double place, double most) {
            const double below = place < most ? place : most;
            return static_cast<int>((below > -8 ? below : -8) * 256 + 4096.5) - 4096;
        };
        places[i].x = limited((m.M11 * h + m.M12 * v + m.M13) * nearness, width);
        places[i].y = limited((m.M21 * h + m.M22 * v + m.M23) * nearness, height);
    }
}

} // namespace

class PlaceSampler::Rows {
public:
    explicit Rows(const PixelView& picture) : m_source(picture), m_rows(static_cast<std::size_t>(picture.height)) {
        bool isOpaque = true;
#pragma omp parallel for reduction(&& : isOpaque) if (picture.width * picture.height > 1000000)
        for (int y = 0; y < picture.height; ++y) {
            const Source::Row row = m_source.GetRow(y);
            m_rows[static_cast<std::size_t>(y)] = row.pixels;
            isOpaque = isOpaque && row.isOpaque;
        }
        m_isOpaque = isOpaque;
    }

    PixelLoops::Picture GetPicture() const {
        return {m_rows.data(), m_source.GetWidth(), m_source.GetHeight()};
    }
    bool IsOpaque() const {
        return m_isOpaque;
    }

private:
    const Source m_source;
    std::vector<const DWORD*> m_rows;
    bool m_isOpaque;
};

PlaceSampler::PlaceSampler(const PixelView& picture, bool isCubic)
    : m_rows(std::make_shared<Rows>(picture)), m_isCubic(isCubic) {}

void PlaceSampler::GetPixels(const PixelLoops::Place* places, DWORD* pixels, int count) const {
    (m_isCubic ? PixelLoops::SampleCubic : PixelLoops::SampleLinear)(m_rows->GetPicture(), places, pixels, count);
    Finish(pixels, count, m_rows->IsOpaque());
}

namespace {

// Turned and tilted pictures: the pixels around each place. Where several pixels of the picture fall into one, a
// smaller picture is looked at instead.
class TurningWay : public PictureSampler::Way {
public:
    TurningWay(const PixelView& picture, const Kernel::CMatrix& m, ResampleOption::Type option)
        : m_sampler(picture, option >= ResampleOption::CubicTaylor), m_size(picture.Bounds().Size()), m_matrix(m),
          m_option(option) {}

    void GetRow(int y, int left, int right, DWORD* pixels) const override {
        thread_local std::vector<PixelLoops::Place> places;
        places.resize(static_cast<std::size_t>(right - left));
        FindPlaces(m_matrix, left, y, m_size, places.data(), right - left);
        if (m_option == ResampleOption::Nearest) {
            for (PixelLoops::Place& place : places) { // to the middle of its pixel
                place = {(place.x & ~255) + 128, (place.y & ~255) + 128};
            }
        }
        m_sampler.GetPixels(places.data(), pixels, right - left);
    }

private:
    const PlaceSampler m_sampler;
    const CSize m_size;
    const Kernel::CMatrix m_matrix;
    const ResampleOption::Type m_option;
};

class ShrinkingWay : public PictureSampler::Way {
public:
    ShrinkingWay(const PixelView& picture, const Kernel::CMatrix& m, const CSize& size, ResampleOption::Type option)
        : m_small(std::move(s_spare)) {
        m_small.resize(static_cast<std::size_t>(size.cx) * static_cast<std::size_t>(size.cy));
        const CRect all({}, size);
        const O2DLtGeneral toPicture = O2DLtGeneral::FromTo(all, picture.Bounds());
        const PictureSampler sampler(picture, toPicture, all, ResampleOption::Linear);
        sampler.GetPixels(all, m_small.data());
        const PixelView small{
            reinterpret_cast<const BYTE*>(m_small.data()), size.cx, size.cy, size.cx * 4, 4, picture.hasAlpha};
        m_turning = std::make_unique<TurningWay>(small, toPicture.GetInverse().GetMatrix() * m, option);
    }
    ~ShrinkingWay() override { s_spare = std::move(m_small); }
    void GetRow(int y, int left, int right, DWORD* pixels) const override { m_turning->GetRow(y, left, right, pixels); }

private:
    static inline thread_local std::vector<DWORD> s_spare; // the next frame needs as much memory again
    std::vector<DWORD> m_small;
    std::unique_ptr<TurningWay> m_turning;
};

// How large a picture would be of which no more than one pixel, each way, falls into one of the area.
CSize GetNeededSize(const PixelView& picture, const O2DLtPlanar& toPicture, const CRect& area) {
    double across = 1e9, down = 1e9;
    for (const O2DDblPoint corner : {O2DDblPoint(area.left, area.top), O2DDblPoint(area.right, area.top),
                                     O2DDblPoint(area.left, area.bottom), O2DDblPoint(area.right, area.bottom)}) {
        const O2DDblPoint at = toPicture.ApplyTo(corner);
        const O2DDblPoint right = toPicture.ApplyTo(corner + O2DDblPoint(1, 0)) - at;
        const O2DDblPoint below = toPicture.ApplyTo(corner + O2DDblPoint(0, 1)) - at;
        across = std::min(across, std::hypot(right.x, below.x));
        down = std::min(down, std::hypot(right.y, below.y));
    }
    const auto shrunk = [](int length, double step) { return std::max(RoundToInt(length / std::max(step, 1.0)), 1); };
    return {shrunk(picture.width, across), shrunk(picture.height, down)};
}

std::unique_ptr<const PictureSampler::Way> MakeWay(const PixelView& picture, const O2DLtPlanar& toPicture,
                                                   const CRect& area, ResampleOption::Type option) {
    const Kernel::CMatrix m = toPicture.GetMatrix();
    if (toPicture.IsTranslate() && IsWhole(m.M13, 1e-6) && IsWhole(m.M23, 1e-6)) {
        return std::make_unique<CopyingWay>(picture, RoundToInt(m.M13), RoundToInt(m.M23));
    }
    if (toPicture.IsScaleOrTranslate()) {
        return std::make_unique<ScalingWay>(picture, m, area, GetFilter(option));
    }
    const CSize size =
        option == ResampleOption::Nearest ? picture.Bounds().Size() : GetNeededSize(picture, toPicture, area);
    if (size.cx < picture.width * 3 / 4 || size.cy < picture.height * 3 / 4) {
        return std::make_unique<ShrinkingWay>(picture, m, size, option);
    }
    return std::make_unique<TurningWay>(picture, m, option);
}

} // namespace

PictureSampler::PictureSampler(const PixelView& picture, const O2DLtPlanar& toPicture, const CRect& area,
                               ResampleOption::Type option)
    : m_way(MakeWay(picture, toPicture, area, option)) {}
PictureSampler::~PictureSampler() = default;

void PictureSampler::GetPixels(const CRect& area, DWORD* pixels) const {
#pragma omp parallel for if (area.Width() * area.Height() > 250000)
    for (int y = area.top; y < area.bottom; ++y) {
        thread_local std::vector<DWORD> row;
        row.resize(static_cast<std::size_t>(area.Width() + PixelLoops::Padding));
        GetRow(y, area.left, area.right, row.data());
        std::copy_n(row.data(), area.Width(), pixels + std::ptrdiff_t{y - area.top} * area.Width());
    }
}

void PictureSampler::GetRow(int y, int left, int right, DWORD* pixels) const {
    m_way->GetRow(y, left, right, pixels);
}

const DWORD* PictureSampler::FindRow(int y, int left, int right, DWORD* pixels) const {
    if (const DWORD* const found = m_way->FindRow(y, left, right)) {
        return found;
    }
    GetRow(y, left, right, pixels);
    return pixels;
}
