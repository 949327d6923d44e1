#include "platform/raster/PixelLoops.h"

#include "platform/kernel/Processor.h"
#include "platform/raster/FilterKernel.h"

#include <algorithm>
#include <cmath>
#include <vector>

// One version for processors of the last ten years, and one for older ones.
#define HWY_DISABLED_TARGETS (HWY_SSE4 | HWY_AVX3 | HWY_AVX3_DL)
#undef HWY_TARGET_INCLUDE
#define HWY_TARGET_INCLUDE "platform/raster/PixelLoops.cpp"
#include <hwy/foreach_target.h>
#include <hwy/highway.h>

HWY_BEFORE_NAMESPACE();
namespace PixelLoops::HWY_NAMESPACE {

namespace hn = hwy::HWY_NAMESPACE;

using Bytes = hn::Half<hn::ScalableTag<std::uint8_t>>; // as many as fit when each becomes a word
using Words = hn::Rebind<std::uint16_t, Bytes>;
using Signed = hn::Rebind<std::int16_t, Bytes>;
constexpr int Block = static_cast<int>(hn::MaxLanes(Bytes()) / 4); // pixels

HWY_INLINE auto Load(const DWORD* pixels) {
    return hn::LoadU(Bytes(), reinterpret_cast<const BYTE*>(pixels));
}

// v / 255 to the nearest.
template<class V>
HWY_INLINE V DivideBy255(V v) {
    return hn::ShiftRight<8>(hn::Add(hn::Add(v, hn::ShiftRight<8>(v)), hn::Set(Words(), 128)));
}

// Gives each block of both rows to a function that answers the new pixels.
template<class Function>
HWY_INLINE void ForBlocks(DWORD* to, const DWORD* from, int count, Function&& function) {
    const auto change = [&](DWORD* target, const DWORD* source) {
        const auto words = function(hn::PromoteTo(Words(), Load(target)), Load(source));
        hn::StoreU(hn::DemoteTo(Bytes(), hn::BitCast(Signed(), words)), Bytes(), reinterpret_cast<BYTE*>(target));
    };
    int i = 0;
    for (; i + Block <= count; i += Block) {
        change(to + i, from + i);
    }
    if (i < count) {
        DWORD lastTo[Block] = {}, lastFrom[Block] = {};
        std::copy_n(to + i, count - i, lastTo);
        std::copy_n(from + i, count - i, lastFrom);
        change(lastTo, lastFrom);
        std::copy_n(lastTo, count - i, to + i);
    }
}

void OverOpaque(DWORD* to, const DWORD* from, int count) {
    alignas(16) static constexpr BYTE AlphaOfEach[16] = {3, 3, 3, 3, 7, 7, 7, 7, 11, 11, 11, 11, 15, 15, 15, 15};
    const auto alphaOfEach = hn::LoadDup128(Bytes(), AlphaOfEach);
    const auto full = hn::Set(Words(), 255);
    const auto opaque = hn::BitCast(Bytes(), hn::Set(hn::Repartition<std::uint32_t, Bytes>(), 0xFF000000));
    ForBlocks(to, from, count, [&](auto below, auto above) {
        const auto alpha = hn::PromoteTo(Words(), hn::TableLookupBytes(above, alphaOfEach));
        const auto colours = hn::PromoteTo(Words(), hn::Or(above, opaque));
        return DivideBy255(hn::Add(hn::Mul(below, hn::Sub(full, alpha)), hn::Mul(colours, alpha)));
    });
}

void Mix(DWORD* to, const DWORD* from, int count, int opacity) {
    const auto part = hn::Set(Words(), static_cast<std::uint16_t>(opacity));
    const auto rest = hn::Set(Words(), static_cast<std::uint16_t>(255 - opacity));
    ForBlocks(to, from, count, [&](auto below, auto above) {
        return DivideBy255(hn::Add(hn::Mul(below, rest), hn::Mul(hn::PromoteTo(Words(), above), part)));
    });
}

void Weaken(DWORD* to, const DWORD* from, int count, int opacity, const BYTE* mask) {
    const hn::ScalableTag<std::uint32_t> words;
    const hn::Rebind<std::uint8_t, decltype(words)> bytes;
    const int lanes = static_cast<int>(hn::Lanes(words));
    const auto change = [&](DWORD* at, const DWORD* source, const BYTE* maskAt) {
        const auto pixel = hn::LoadU(words, source);
        auto part = hn::Set(words, static_cast<DWORD>(opacity));
        const auto divided = [&](auto v) {
            return hn::ShiftRight<8>(hn::Add(hn::Add(v, hn::ShiftRight<8>(v)), hn::Set(words, 128)));
        };
        if (maskAt) {
            part = divided(hn::Mul(part, hn::PromoteTo(words, hn::LoadU(bytes, maskAt))));
        }
        const auto alpha = divided(hn::Mul(part, hn::ShiftRight<24>(pixel)));
        hn::StoreU(hn::Or(hn::And(pixel, hn::Set(words, 0x00FFFFFF)), hn::ShiftLeft<24>(alpha)), words, at);
    };
    int i = 0;
    for (; i + lanes <= count; i += lanes) {
        change(to + i, from + i, mask ? mask + i : nullptr);
    }
    if (i < count) {
        DWORD last[hn::MaxLanes(words)] = {};
        BYTE lastMask[hn::MaxLanes(words)] = {};
        std::copy_n(from + i, count - i, last);
        if (mask) {
            std::copy_n(mask + i, count - i, lastMask);
        }
        change(last, last, mask ? lastMask : nullptr);
        std::copy_n(last, count - i, to + i);
    }
}

// Calls a function with a number of taps that the compiler knows, if it is a usual one: then their loop falls away.
template<class Function>
HWY_INLINE void WithTaps(int taps, Function&& function) {
    switch (taps) {
    case 2:
        return function(std::integral_constant<int, 2>());
    case 4:
        return function(std::integral_constant<int, 4>());
    default:
        return function(taps);
    }
}

void AddRows(const BYTE* const* __restrict rows, const std::int16_t* __restrict weights, int rowCount,
             Sum* __restrict sums, int count) {
    const int bytes = count * 4, lanes = Block * 4;
    int i = 0;
    WithTaps(rowCount, [&](auto given) {
        const int taps = given;
        for (; i + lanes <= bytes; i += lanes) {
            auto sum = hn::Zero(Signed());
#pragma GCC unroll 4
            for (int row = 0; row < taps; ++row) {
                const auto value = hn::PromoteTo(Signed(), hn::LoadU(Bytes(), rows[row] + i));
                sum = hn::Add(sum, hn::MulFixedPoint15(hn::ShiftLeft<7>(value), hn::Set(Signed(), weights[row])));
            }
            hn::StoreU(sum, Signed(), sums + i);
        }
    });
    for (; i < bytes; ++i) {
        int sum = 0;
        for (int row = 0; row < rowCount; ++row) {
            sum += (rows[row][i] * 128 * weights[row] + 0x4000) >> 15;
        }
        sums[i] = static_cast<Sum>(sum);
    }
}

void AddColumns(const Sum* from, const int* first, const std::int16_t* weights, int tapCount, Sum* sums, int count) {
    const hn::CappedTag<std::int16_t, 8> two; // pixels
    const hn::Half<decltype(two)> one;
    WithTaps(tapCount, [=](auto taps) {
        for (std::ptrdiff_t i = 0; i < count; ++i) {
            const Sum* const at = from + std::ptrdiff_t{first[i]} * 4;
            const std::int16_t* const own = weights + i * taps * 4;
            auto sum = hn::MulFixedPoint15(hn::LoadU(two, at), hn::LoadU(two, own));
            for (int tap = 2; tap < taps; tap += 2) {
                sum = hn::Add(sum, hn::MulFixedPoint15(hn::LoadU(two, at + tap * 4), hn::LoadU(two, own + tap * 4)));
            }
            hn::StoreU(hn::Add(hn::LowerHalf(one, sum), hn::UpperHalf(one, sum)), one, sums + i * 4);
        }
    });
}

void Pack(const Sum* sums, DWORD* pixels, int count) {
    const auto half = hn::Set(Signed(), 16);
    for (int i = 0; i < count; i += Block) {
        const auto sum = hn::Add(hn::LoadU(Signed(), sums + std::ptrdiff_t{i} * 4), half);
        hn::StoreU(hn::DemoteTo(Bytes(), hn::ShiftRight<5>(sum)), Bytes(), reinterpret_cast<BYTE*>(pixels + i));
    }
}

// Looks at the pixels around each place: as many in each direction as a weight has taps. The weights of each of 256
// offsets follow each other; a weight of 1 is 16384, and each stands there four times.
template<int Taps>
HWY_INLINE void Sample(const Picture picture, const Place* places, DWORD* pixels, int count,
                       const std::int16_t* weights) {
    const hn::CappedTag<std::int16_t, 8> two; // pixels
    const hn::Half<decltype(two)> one;
    const hn::Rebind<std::uint8_t, decltype(two)> twoInBytes;
    const hn::Rebind<std::uint8_t, decltype(one)> oneInBytes;
    for (int i = 0; i < count; ++i) {
        const int x = places[i].x - 128, y = places[i].y - 128; // between the middles of pixels
        const int left = (x >> 8) - Taps / 2 + 1, top = (y >> 8) - Taps / 2 + 1;
        const std::int16_t* const across = weights + (x & 255) * Taps * 4;
        const std::int16_t* const down = weights + (y & 255) * Taps * 4;
        const auto addUp = [&](auto&& getTwo) {
            auto sum = hn::Zero(two);
#pragma GCC unroll 2
            for (int tap = 0; tap < Taps; tap += 2) {
                auto column = hn::Zero(two);
#pragma GCC unroll 4
                for (int row = 0; row < Taps; ++row) {
                    const auto* const at = reinterpret_cast<const BYTE*>(getTwo(left + tap, top + row));
                    const auto value = hn::ShiftLeft<7>(hn::PromoteTo(two, hn::LoadU(twoInBytes, at)));
                    column = hn::Add(column, hn::MulFixedPoint15(value, hn::Set(two, down[row * 4])));
                }
                sum = hn::Add(sum, hn::MulFixedPoint15(column, hn::LoadU(two, across + tap * 4)));
            }
            return sum;
        };
        DWORD border[2];
        const auto inside = [&](int column, int row) { return picture.rows[row] + column; };
        const auto anywhere = [&](int column, int row) {
            const DWORD* const line = picture.rows[std::clamp(row, 0, picture.height - 1)];
            border[0] = line[std::clamp(column, 0, picture.width - 1)];
            border[1] = line[std::clamp(column + 1, 0, picture.width - 1)];
            return border;
        };
        const bool isInside = left >= 0 && top >= 0 && left + Taps <= picture.width && top + Taps <= picture.height;
        const auto sum = isInside ? addUp(inside) : addUp(anywhere);
        // Now 32 times as large as a byte.
        const auto pixel = hn::Add(hn::Add(hn::LowerHalf(one, sum), hn::UpperHalf(one, sum)), hn::Set(one, 16));
        hn::StoreU(hn::DemoteTo(oneInBytes, hn::ShiftRight<5>(pixel)), oneInBytes, reinterpret_cast<BYTE*>(pixels + i));
    }
}

void SampleLinear(const Picture& picture, const Place* places, DWORD* pixels, int count, const std::int16_t* weights) {
    Sample<2>(picture, places, pixels, count, weights);
}
void SampleCubic(const Picture& picture, const Place* places, DWORD* pixels, int count, const std::int16_t* weights) {
    Sample<4>(picture, places, pixels, count, weights);
}

} // namespace PixelLoops::HWY_NAMESPACE
HWY_AFTER_NAMESPACE();

#if HWY_ONCE
namespace PixelLoops {

HWY_EXPORT(OverOpaque);
HWY_EXPORT(Mix);
HWY_EXPORT(Weaken);
HWY_EXPORT(AddRows);
HWY_EXPORT(AddColumns);
HWY_EXPORT(Pack);
HWY_EXPORT(SampleLinear);
HWY_EXPORT(SampleCubic);

// The weights of a filter at 256 offsets, as Sample takes them.
std::vector<std::int16_t> GetWeights(CFilterKernel::Type type, int taps) {
    const CFilterKernel kernel(type);
    std::vector<std::int16_t> weights;
    for (int offset = 0; offset < 256; ++offset) {
        for (int tap = 0; tap < taps; ++tap) {
            const double weight = kernel.GetValue(tap + 1 - taps / 2 - offset / 256.0);
            weights.insert(weights.end(), 4, static_cast<std::int16_t>(std::lround(weight * 16384)));
        }
    }
    return weights;
}

PIXEL_LOOP bool AreOpaque(const DWORD* pixels, int count) {
    DWORD all = 0xFF000000;
#pragma omp simd reduction(& : all)
    for (int i = 0; i < count; ++i) {
        all &= pixels[i];
    }
    return all == 0xFF000000;
}
void OverOpaque(DWORD* to, const DWORD* from, int count) {
    HWY_DYNAMIC_DISPATCH(OverOpaque)(to, from, count);
}
void Mix(DWORD* to, const DWORD* from, int count, int opacity) {
    HWY_DYNAMIC_DISPATCH(Mix)(to, from, count, opacity);
}
void Weaken(DWORD* to, const DWORD* from, int count, int opacity, const BYTE* mask) {
    if (mask || opacity < 255) {
        HWY_DYNAMIC_DISPATCH(Weaken)(to, from, count, opacity, mask);
    } else if (to != from) {
        std::copy_n(from, count, to);
    }
}
void AddRows(const BYTE* const* rows, const std::int16_t* weights, int rowCount, Sum* sums, int count) {
    HWY_DYNAMIC_DISPATCH(AddRows)(rows, weights, rowCount, sums, count);
}
void AddColumns(const Sum* from, const int* first, const std::int16_t* weights, int taps, Sum* sums, int count) {
    HWY_DYNAMIC_DISPATCH(AddColumns)(from, first, weights, taps, sums, count);
}
void Pack(const Sum* sums, DWORD* pixels, int count) {
    HWY_DYNAMIC_DISPATCH(Pack)(sums, pixels, count);
}
void SampleLinear(const Picture& picture, const Place* places, DWORD* pixels, int count) {
    static const std::vector<std::int16_t> weights = GetWeights(CFilterKernel::Linear, 2);
    HWY_DYNAMIC_DISPATCH(SampleLinear)(picture, places, pixels, count, weights.data());
}
void SampleCubic(const Picture& picture, const Place* places, DWORD* pixels, int count) {
    static const std::vector<std::int16_t> weights = GetWeights(CFilterKernel::Cubic, 4);
    HWY_DYNAMIC_DISPATCH(SampleCubic)(picture, places, pixels, count, weights.data());
}

} // namespace PixelLoops
#endif
