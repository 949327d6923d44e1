// A blur is a chain through which rows flow, so that they stay in the processor's cache:
//
//   picture -> halved -> ... -> halved -> Gaussian -> doubled -> ... -> doubled -> result
//
// The stronger the blur, the more often the picture is halved; the Gaussian in the middle is always a small one.

#include "platform/raster/Convolver.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelLoops.h"
#include "platform/raster/PixelRows.h"

#include <omp.h>

#include <climits>
#include <cmath>
#include <cstring>
#include <numbers>
#include <numeric>
#include <vector>

namespace {

constexpr double Strongest = 2000; // more would only take time

// --- Loops. Counts are channels, unless they are called pixels -------------------------------------------------------
using Fine = std::uint16_t; // a byte with eight more bits; colours are multiplied by alpha

PIXEL_LOOP void Refine(Fine* to, const BYTE* from, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<Fine>(from[i] << 8);
    }
}

PIXEL_LOOP void RoundToBytes(BYTE* to, const Fine* from, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<BYTE>(static_cast<Fine>(from[i] + 128) >> 8);
    }
}

using FinePair [[gnu::may_alias]] = std::uint32_t;

PIXEL_LOOP void MultiplyByAlpha(Fine* to, const DWORD* from, int pixels) {
    auto* const pairs = reinterpret_cast<FinePair*>(to);
#pragma omp simd
    for (int i = 0; i < pixels; ++i) {
        const DWORD pixel = from[i], alpha = pixel >> 24;
        const auto multiplied = [=](int shift) { return ((pixel >> shift & 255) * alpha * 257 + 128) >> 8; };
        pairs[2 * i] = multiplied(0) | multiplied(8) << 16;
        pairs[2 * i + 1] = multiplied(16) | alpha << 24;
    }
}

PIXEL_LOOP void DivideByAlpha(DWORD* to, const Fine* from, int pixels) {
    const auto* const pairs = reinterpret_cast<const FinePair*>(from);
#pragma omp simd
    for (int i = 0; i < pixels; ++i) {
        const DWORD low = pairs[2 * i], high = pairs[2 * i + 1];
        const int alpha = static_cast<int>(high >> 16);
        const float factor = 255 / (static_cast<float>(alpha) + 0.01f);
        const auto divided = [=](DWORD colour) {
            const int value = static_cast<int>(static_cast<float>(static_cast<int>(colour)) * factor + 0.5f);
            return static_cast<DWORD>(value < 255 ? value : 255);
        };
        to[i] = divided(low & 0xFFFF) | divided(low >> 16) << 8 | divided(high & 0xFFFF) << 16 |
                static_cast<DWORD>(alpha + 128) >> 8 << 24;
    }
}

// (a + 3 b + 3 c + d) / 8
PIXEL_LOOP void Smooth(Fine* to, const Fine* a, const Fine* b, const Fine* c, const Fine* d, int count) {
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        to[i] = static_cast<Fine>((a[i] >> 3) + 3 * ((b[i] >> 3) + (c[i] >> 3)) + (d[i] >> 3) + 3);
    }
}

template<class Pixel>
PIXEL_LOOP void TakeEveryOther(void* __restrict to, const void* __restrict from, int pixels) {
    using Any [[gnu::may_alias]] = Pixel;
#pragma omp simd
    for (int i = 0; i < pixels; ++i) {
        static_cast<Any*>(to)[i] = static_cast<const Any*>(from)[2 * i];
    }
}

template<class Pixel>
PIXEL_LOOP void Interleave(void* __restrict to, const void* __restrict even, const void* __restrict odd, int pairs) {
    using Any [[gnu::may_alias]] = Pixel;
#pragma omp simd
    for (int i = 0; i < pairs; ++i) {
        static_cast<Any*>(to)[2 * i] = static_cast<const Any*>(even)[i];
        static_cast<Any*>(to)[2 * i + 1] = static_cast<const Any*>(odd)[i];
    }
}

constexpr int TapsAtOnce = 4;

// Adds so many weighted rows; with `kept` 0 to nothing, with all its bits set to what is there.
PIXEL_LOOP void AddWeighted(Fine* sums, Fine kept, const Fine* const* rows, const Fine* weights, int count) {
    const Fine *const a = rows[0], *const b = rows[1], *const c = rows[2], *const d = rows[3];
    const Fine ofA = weights[0], ofB = weights[1], ofC = weights[2], ofD = weights[3];
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const auto part = [](Fine value, Fine weight) { return static_cast<Fine>(DWORD{value} * weight >> 16); };
        sums[i] =
            static_cast<Fine>((sums[i] & kept) + part(a[i], ofA) + part(b[i], ofB) + part(c[i], ofC) + part(d[i], ofD));
    }
}

// --- The chain -----------------------------------------------------------------------------------------------------
// What each pixel gets of its neighbours, from `first` pixels away on, when it is blurred and moved.
class Taps {
public:
    Taps(double strength, double move) {
        const double reach = std::max(3 * strength + 0.5, 1.0), width = std::max(strength, 0.01) * std::numbers::sqrt2;
        const auto before = [&](int i) { return std::erf((i - 0.5 + move) / width); };
        std::vector<double> shares;
        m_first = static_cast<int>(std::ceil(-move - reach));
        for (int i = m_first; i <= -move + reach; ++i) {
            const double sharp = std::max(1 - std::abs(i + move), 0.0); // shares itself between two pixels
            shares.push_back(strength < 0.3 ? sharp : before(i + 1) - before(i));
        }
        const double all = std::accumulate(shares.begin(), shares.end(), 0.0);
        for (const double share : shares) {
            m_weights.push_back(static_cast<Fine>(share / all * 65535 + 0.5));
        }
        m_count = static_cast<int>(shares.size());
        m_weights.resize(m_weights.size() + TapsAtOnce);
    }

    int GetFirst() const { return m_first; }
    int GetCount() const { return m_count; }

    template<class Function>
    void Sum(Fine* sums, int count, Function&& getTap) const { // getTap(0) are the values of the first neighbours
        for (int tap = 0; tap < m_count; tap += TapsAtOnce) {
            const Fine* rows[TapsAtOnce];
            for (int i = 0; i < TapsAtOnce; ++i) {
                rows[i] = getTap(std::min(tap + i, m_count - 1));
            }
            AddWeighted(sums, tap ? 0xFFFF : 0, rows, m_weights.data() + tap, count);
        }
    }

private:
    int m_first, m_count;
    std::vector<Fine> m_weights; // 65535 is all; zeros follow
};

// A link of the chain. It makes the same columns of any row, and keeps as many of the last ones as its reader needs.
class Rows {
public:
    explicit Rows(int channels) : m_channels(channels) {}
    virtual ~Rows() = default;

    void Open(int left, int right, int kept) {
        m_left = left;
        m_width = right - left;
        m_kept.assign(static_cast<std::size_t>(kept), {INT_MIN, MakeRow(m_width)});
        Prepare();
    }
    const Fine* Get(int y) {
        const int count = static_cast<int>(m_kept.size());
        auto& [number, values] = m_kept[static_cast<std::size_t>((y % count + count) % count)];
        if (std::exchange(number, y) != y) {
            Make(values.data(), y);
        }
        return values.data();
    }

protected:
    virtual void Prepare() = 0;
    virtual void Make(Fine* row, int y) = 0;
    std::vector<Fine> MakeRow(int pixels) const {
        return std::vector<Fine>(static_cast<std::size_t>(pixels * m_channels));
    }

    const int m_channels;
    int m_left = 0, m_width = 0;

private:
    std::vector<std::pair<int, std::vector<Fine>>> m_kept;
};

class PictureRows : public Rows {
public:
    PictureRows(const PixelView& picture, const CRect& world)
        : Rows(picture.bytesPerPixel == 1 ? 1 : 4), m_picture(picture), m_world(world) {}

private:
    void Prepare() override { m_converted.resize(static_cast<std::size_t>(m_width)); }

    void Make(Fine* row, int y) override {
        y = std::clamp(y, m_world.top, m_world.bottom - 1);
        const int right = m_left + m_width;
        const int begin = std::clamp(std::max(m_world.left, 0), m_left, right);
        const int end = std::clamp(std::min(m_world.right, m_picture.width), begin, right);
        Repeat(row, m_world.left, y, begin - m_left);
        Read(row + (begin - m_left) * m_channels, begin, y, end - begin);
        Repeat(row + (end - m_left) * m_channels, m_world.right - 1, y, right - end);
    }

    void Repeat(Fine* to, int x, int y, int pixels) {
        Read(to, x, y, std::min(pixels, 1));
        for (int done = 1; done < pixels; done *= 2) {
            std::copy_n(to, std::min(done, pixels - done) * m_channels, to + done * m_channels);
        }
    }

    void Read(Fine* to, int x, int y, int pixels) { // all in the picture, or all beside it
        if (!m_picture.Bounds().PtInRect({x, y})) {
            std::fill_n(to, pixels * m_channels, 0);
            return;
        }
        const BYTE* const from = m_picture.At(x, y);
        const auto* const colours = reinterpret_cast<const DWORD*>(from);
        if (m_channels == 1 || (m_picture.bytesPerPixel == 4 && PixelLoops::AreOpaque(colours, pixels))) {
            Refine(to, from, pixels * m_channels);
        } else if (m_picture.hasAlpha) {
            MultiplyByAlpha(to, colours, pixels);
        } else {
            auto* const converted = reinterpret_cast<BYTE*>(m_converted.data());
            ConvertRow(converted, 4, from, m_picture.bytesPerPixel, pixels);
            MakeOpaque(m_converted.data(), pixels);
            Refine(to, converted, pixels * 4);
        }
    }

    const PixelView m_picture;
    const CRect m_world;
    std::vector<DWORD> m_converted;
};

// Made of the rows of another link.
class Filter : public Rows {
public:
    Filter(std::unique_ptr<Rows> source, int channels) : Rows(channels), m_source(std::move(source)) {}

protected:
    void OpenSource(int left, int right, int kept) {
        m_source->Open(left, right, kept);
        m_column = MakeRow(right - left);
        m_count = static_cast<int>(m_column.size());
    }
    const Fine* Column(int pixel) const { return m_column.data() + pixel * m_channels; }

    const std::unique_ptr<Rows> m_source;
    std::vector<Fine> m_column; // a row that is filtered from top to bottom, and not yet from left to right
    int m_count = 0;            // of its channels
};

class HalvedRows : public Filter {
public:
    using Filter::Filter;

private:
    void Prepare() override {
        OpenSource(2 * m_left - 1, 2 * (m_left + m_width) + 2, 4);
        m_smooth = MakeRow(2 * m_width);
    }
    void Make(Fine* row, int y) override {
        const Fine* const rows[] = {m_source->Get(2 * y - 1), m_source->Get(2 * y), m_source->Get(2 * y + 1),
                                    m_source->Get(2 * y + 2)};
        Smooth(m_column.data(), rows[0], rows[1], rows[2], rows[3], m_count);
        Smooth(m_smooth.data(), Column(0), Column(1), Column(2), Column(3), 2 * m_width * m_channels);
        (m_channels == 1 ? TakeEveryOther<Fine> : TakeEveryOther<std::uint64_t>)(row, m_smooth.data(), m_width);
    }

    std::vector<Fine> m_smooth;
};

class GaussianRows : public Filter {
public:
    GaussianRows(std::unique_ptr<Rows> source, int channels, double strength, const O2DDblPoint& move)
        : Filter(std::move(source), channels), m_across(strength, move.x), m_down(strength, move.y) {}

private:
    void Prepare() override {
        const int left = m_left + m_across.GetFirst();
        OpenSource(left, left + m_width + m_across.GetCount() - 1, m_down.GetCount());
    }
    void Make(Fine* row, int y) override {
        m_down.Sum(m_column.data(), m_count, [&](int tap) { return m_source->Get(y + m_down.GetFirst() + tap); });
        m_across.Sum(row, m_width * m_channels, [&](int tap) { return Column(tap); });
    }

    const Taps m_across, m_down;
};

class DoubledRows : public Filter {
public:
    using Filter::Filter;

private:
    void Prepare() override {
        // Each pair of pixels lies between two of the source, or around one.
        m_pairs = (m_width + 1) / 2;
        OpenSource((m_left - 1) >> 1, ((m_left - 1) >> 1) + m_pairs + 2, 3);
        m_first = m_second = MakeRow(m_pairs);
    }
    void Make(Fine* row, int y) override {
        const Fine *const near = m_source->Get(y >> 1), *const far = m_source->Get((y >> 1) + (y & 1 ? 1 : -1));
        Smooth(m_column.data(), far, near, near, far, m_count);
        const auto mix = [&](std::vector<Fine>& to, int nearer, int farther) {
            Smooth(to.data(), Column(farther), Column(nearer), Column(nearer), Column(farther), m_pairs * m_channels);
        };
        const bool between = m_left & 1;
        mix(m_first, between ? 0 : 1, between ? 1 : 0);
        mix(m_second, 1, between ? 0 : 2);
        (m_channels == 1 ? Interleave<Fine> : Interleave<std::uint64_t>)(row, m_first.data(), m_second.data(),
                                                                         m_width / 2);
        if (m_width & 1) {
            std::copy(m_first.end() - m_channels, m_first.end(), row + (m_width - 1) * m_channels);
        }
    }

    int m_pairs = 0;
    std::vector<Fine> m_first, m_second;
};

std::unique_ptr<Rows> Blurred(std::unique_ptr<Rows> rows, int channels, double strength, const O2DDblPoint& move) {
    if (strength <= 2.5) {
        return std::make_unique<GaussianRows>(std::move(rows), channels, strength, move);
    }
    const double left = std::sqrt(strength * strength - 1.75) / 2; // halving and doubling blur too
    rows = Blurred(std::make_unique<HalvedRows>(std::move(rows), channels), channels, left, move * 0.5);
    return std::make_unique<DoubledRows>(std::move(rows), channels);
}

void WriteRow(const PixelSurface& to, int y, const Fine* row, std::vector<DWORD>& spare) {
    if (to.bytesPerPixel == 1) {
        return RoundToBytes(to.At(0, y), row, to.width);
    }
    DWORD* const pixels = to.bytesPerPixel == 4 ? reinterpret_cast<DWORD*>(to.At(0, y)) : spare.data();
    RoundToBytes(reinterpret_cast<BYTE*>(pixels), row, to.width * 4);
    if (!PixelLoops::AreOpaque(pixels, to.width)) {
        DivideByAlpha(pixels, row, to.width);
    }
    if (pixels == spare.data()) {
        ConvertRow(to.At(0, y), to.bytesPerPixel, reinterpret_cast<const BYTE*>(pixels), 4, to.width);
    }
}

} // namespace

void BlurPicture(const PixelSurface& to, const PixelView& picture, const CPoint& from, const GaussianBlur& blur) {
    const int channels = picture.bytesPerPixel == 1 ? 1 : 4;
    if (!to.bits || !picture.bits || blur.world.IsRectEmpty() || (to.bytesPerPixel == 1) != (channels == 1)) {
        return;
    }
    const double strength = blur.strength > 0 ? std::min(blur.strength, Strongest) : 0;
    // Each thread has to begin with the rows above its own.
    const int bands = std::clamp(to.height / (CConvolver::GetGaussianRadius(strength) + 32), 1, omp_get_max_threads());
#pragma omp parallel for num_threads(bands) if (std::int64_t{to.width} * to.height > 250000)
    for (int band = 0; band < bands; ++band) {
        const auto rows = Blurred(std::make_unique<PictureRows>(picture, blur.world), channels, strength, blur.move);
        rows->Open(from.x, from.x + to.width, 1);
        std::vector<DWORD> spare(static_cast<std::size_t>(to.width));
        for (int y = to.height * band / bands; y < to.height * (band + 1) / bands; ++y) {
            WriteRow(to, y, rows->Get(from.y + y), spare);
        }
    }
}

int CConvolver::GetGaussianRadius(double strength) {
    return strength > 0 ? static_cast<int>(std::ceil(3 * std::min(strength, Strongest))) : 0;
}

bool CConvolver::SetGaussian(double strength) {
    m_strength = strength;
    return strength > 0.01;
}

bool CConvolver::Convolve(Kernel::CBaseBitmap& destination, const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                          const CPoint& to) const {
    const bool inPlace = &destination == &source, placed = to != CPoint(-1, -1);
    if (sourceRect.IsRectEmpty() || !source.GetBits() ||
        (!inPlace && !placed &&
         !destination.Create(sourceRect.Width(), sourceRect.Height(), source.GetBitsPerPixel()))) {
        return false;
    }
    const CRasterMemoryBitmap copy = inPlace ? CRasterMemoryBitmap(source) : CRasterMemoryBitmap();
    const PixelView picture = inPlace ? copy.GetPixels() : source.GetPixels();
    const CPoint place = placed ? to : inPlace ? sourceRect.TopLeft() : CPoint();
    const CRect area = CRect(place, sourceRect.Size()) & CRect(CPoint(), destination.Size());
    BlurPicture(destination.GetSurface().Part(area), picture, sourceRect.TopLeft() + (area.TopLeft() - place),
                {m_strength, m_edges == Transparent ? GaussianBlur::InTheVoid(picture.Bounds()) : picture.Bounds()});
    return picture.bits;
}
