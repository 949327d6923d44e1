#include "engine/effects/filters/OldFilm.h"

#include "engine/effects/filters/FilterOp.h"
#include "platform/base/Resources.h"
#include "platform/drawing/FilterManager.h"
#include "platform/raster/Blend.h"
#include "platform/raster/MemoryBitmap.h"
#include "platform/raster/PixelRows.h"

namespace OrvanAV::Effects {

namespace {

// --- Time ----------------------------------------------------------------------------------------------------------
// Flashes, shakes and scratches are events that follow each other through a minute. Every frame of that minute draws
// the same events from the same seed, until it finds the one that it lies in.
using Ticks = std::int64_t;
constexpr Ticks Minute = 60 * TicksPerSecond;

Ticks FloorTo(Ticks time, Ticks unit) {
    return time - (time % unit + unit) % unit;
}
CEffectRandom RandomAt(Ticks time, std::uint32_t seed) {
    return CEffectRandom(seed + static_cast<std::uint32_t>(CTPos(time).GetMilliseconds()));
}

struct Event {
    Ticks start, end;
    double first = 0, second = 0; // what chance has given it, 0 to 1

    double GetPhase(Ticks time) const { return static_cast<double>(time - start) / static_cast<double>(end - start); }
    double GetRamp(Ticks time) const { // rises from 0 to 1 twice
        const double phase = GetPhase(time);
        return 2 * (phase <= 0.5 ? phase : phase - 0.5);
    }
};

struct Events {
    double shortest, longest; // seconds
    int values;               // that each draws after its length

    Event FindInMinute(Ticks time, std::uint32_t seed, Ticks start) const {
        CEffectRandom random = RandomAt(start, seed);
        Event event{start, start};
        while (event.end <= time) {
            const Ticks length = RoundHalfUp(random.NextBetween(shortest, longest) * TicksPerSecond);
            event = {event.end, std::min(event.end + length, start + Minute), random.NextUnit()};
            event.second = values > 1 ? random.NextUnit() : 0;
        }
        return event;
    }
};
constexpr Events Flashes{0.2, 1, 1}, Shakes{0.2, 1, 2}, Scratches{3, 15, 2};

Ticks GetTime(const COldFilmParams& params) { // with room for a minute on each side
    return std::clamp<Ticks>(params.GetObjectTime().GetSamples(), INT64_MIN / 2, INT64_MAX / 2);
}

// --- Pixels --------------------------------------------------------------------------------------------------------
constexpr UINT SpecksPicture = 7005;
constexpr int SpeckSize = 16;
constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, SpecksPicture, "engine/effects/filters/specks.png"}};
const Resources::Add addPictures(Pictures);

PixelView GetSpecks() { // side by side
    static const auto strip = OrvanGDI::FilterManager::GetInstance()->LoadResource(SpecksPicture, 32);
    return strip ? strip->GetPixels() : PixelView();
}

PIXEL_LOOP void Tint(DWORD* to, const DWORD* from, const DWORD* table, DWORD strength, int count) {
    ForPixels(count, [=](int i) {
        const DWORD pixel = from[i], tint = table[Luminance(pixel)];
        to[i] = WithColours(pixel, [=](int shift) {
            return Div255((pixel >> shift & 255) * (255 - strength) + (tint >> shift & 255) * strength);
        });
    });
}

PIXEL_LOOP void Brighten(DWORD* pixels, int more, int count) {
    ForPixels(count, [=](int i) {
        const DWORD pixel = pixels[i];
        pixels[i] = WithColours(pixel, [=](int shift) { return ToByte(ByteAt(pixel, shift) + more); });
    });
}

struct Canvas {
    CBitmap& bitmap;
    CPoint origin; // of the bitmap, in the frame
    CRect area;    // of the picture

    void Draw(const CRasterMemoryBitmap& damage, O2DDblRect place, int opacity) const {
        const CRect covered = (place.RoundOut() & area) - origin;
        place.Offset(-origin.x, -origin.y);
        if (!covered.IsRectEmpty() && !place.IsRectEmpty()) {
            BlendPicture(bitmap, covered, damage, damage.GetClipRect(),
                         O2DLtGeneral::FromTo(place, damage.GetClipRect()), ResampleOption::Linear, BlendMode::Normal,
                         opacity);
        }
    }
};

} // namespace

class COldFilmOp : public TFilterOp<COldFilmParams, CLumTableOp> {
    bool IsInPlace() const override { return false; }

    CmdResult ExecuteOutOfPlace(OUTOFPLACESTRUCT& work) override {
        if (!GiveFourBytes(work.input) || !GiveFourBytes(work.output)) {
            return CmdFailed;
        }
        SetTable(m_params.GetLumTable());
        const CPoint shake = m_params.GetJitterOffset();
        const CRect area = work.requestedRect &= work.frameRect + shake;
        const PlacedPixels from = ToRead(*work.input, work.inputBitmapRect + shake);
        const PlacedPixels to = ToWrite(*work.output, work.outputBitmapRect);

        const Grain grain{GetFrameSize(),
                          m_params.GetSeed() + static_cast<std::uint32_t>(m_params.GetObjectTime().GetMilliseconds()),
                          RoundWithin(m_params.GetNoise() * 50, 1 << 20), m_params.GetGrainSize()};
        ForRows(m_threadCount, area.Height(), [&](int row) {
            const int y = area.top + row;
            TintRow(to.At(area.left, y), from.At(area.left, y), area.Width());
            grain.AddTo(to.At(area.left, y), {area.left, y}, area.Width());
        });
        const Canvas canvas{*work.output, work.outputBitmapRect.TopLeft(), area};
        DrawSpecks(canvas);
        if (const int flash = GetFlash()) {
            ForRows(m_threadCount, area.Height(),
                    [&](int row) { Brighten(to.At(area.left, area.top + row), flash, area.Width()); });
        }
        // Four layers of scratches, whose minutes begin a quarter apart. Each further quarter of strength shows one.
        const Ticks quarter = FloorTo(GetTime(m_params), Minute / 4);
        for (Ticks start = quarter - Minute * 3 / 4; start <= quarter; start += Minute / 4) {
            const double layer = static_cast<double>(start - FloorTo(start, Minute)) / Minute;
            if (m_params.GetScratches() > layer) {
                DrawScratch(canvas, start, m_params.GetScratches() - layer);
            }
        }
        return CmdDone;
    }

    CSize GetFrameSize() const { return m_params.GetScaledProjectRect().Size(); }
    void TintRow(DWORD* to, const DWORD* from, int count) const {
        Tint(to, from, m_pixels.data(), ToByte(RoundWithin(m_params.GetColourize() * 255, 255)), count);
    }

    void DrawSpecks(const Canvas& canvas) const {
        const PixelView specks = GetSpecks();
        CEffectRandom random = RandomAt(GetTime(m_params), m_params.GetSeed());
        const int most = std::max(RoundWithin(m_params.GetSplotches() * 16, 1000), 2);
        const int count = m_params.GetSplotches() > 0 ? random.Poisson(4 * m_params.GetSplotches(), most) : 0;
        const double half = SpeckSize / 2 * m_params.GetGrainSize();
        CRasterMemoryBitmap speck(SpeckSize, specks.height, 32);
        for (int i = 0; i < count && specks.width >= SpeckSize; ++i) {
            const int x = RoundWithin(random.NextUnit() * GetFrameSize().cx, INT_MAX);
            const int y = RoundWithin(random.NextUnit() * GetFrameSize().cy, INT_MAX);
            const int left = random.Next() % (specks.width / SpeckSize) * SpeckSize;
            for (int row = 0; row < specks.height; ++row) {
                TintRow(reinterpret_cast<DWORD*>(speck.GetBits(CPoint(0, row))),
                        reinterpret_cast<const DWORD*>(specks.At(left, row)), SpeckSize);
            }
            canvas.Draw(speck, {x - half, y - half, x + half, y + half}, 255);
        }
    }

    int GetFlash() const { // levels of brightness
        const Ticks time = GetTime(m_params);
        const Event flash = Flashes.FindInMinute(time, m_params.GetSeed(), FloorTo(time, Minute));
        return RoundWithin(flash.first * 0.5 * flash.GetRamp(time) * m_params.GetFlashing() * 255, 255);
    }

    // Two pixels wide. It swerves from side to side, and fades during the last quarter of its life.
    void DrawScratch(const Canvas& canvas, Ticks minute, double strength) const {
        const Ticks time = GetTime(m_params);
        const Event scratch = Scratches.FindInMinute(time, m_params.GetSeed(), minute);

        CEffectRandom random = RandomAt(scratch.start, m_params.GetSeed());
        const int speed = RoundWithin(random.NextBetween(0.01, 0.1) * GetFrameSize().cx, INT_MAX);
        int side = scratch.start % 2 == 0 ? 1 : -1;
        Event swerve{scratch.start, scratch.start};
        while (swerve.end <= time) {
            side = -side;
            swerve = {swerve.end, swerve.end + RoundHalfUp(random.NextBetween(0.2, 5) * TicksPerSecond)};
        }
        const double away = static_cast<double>(std::min(time - swerve.start, swerve.end - time)) / TicksPerSecond;
        const int x =
            RoundWithin(away * speed * side, 1 << 20) + RoundWithin(scratch.first * GetFrameSize().cx, 1 << 20);

        const DWORD grey = static_cast<DWORD>(20 + 230 * scratch.second) * 0x010101;
        const DWORD columns[] = {grey | 150u << 24, grey | 200u << 24};
        CRasterMemoryBitmap row(2, 1, 32);
        TintRow(reinterpret_cast<DWORD*>(row.GetBits()), columns, 2);
        O2DDblRect place = CRect(x, canvas.area.top, x, canvas.area.bottom);
        place.Inflate(m_params.GetGrainSize(), 0);
        canvas.Draw(row, place, RoundWithin(std::min(4 * (1 - scratch.GetPhase(time)), 1.0) * 255 * strength, 255));
    }
};
ENTER_FILTER(COldFilmParams, COldFilmOp)

CPoint COldFilmParams::GetJitterOffset() const {
    const Ticks time = GetTime(*this);
    const Event shake = Shakes.FindInMinute(time, GetSeed(), FloorTo(time, Minute));
    const auto along = [&](int length, double chance) {
        return RoundWithin(length * shake.GetRamp(time) * (2 * chance - 1) * 0.02 * GetJitter(), 1 << 20);
    };
    const CRect frame = GetScaledProjectRect();
    return {along(frame.Width(), shake.first), along(frame.Height(), shake.second)};
}

CParams* COldFilmParams::TweenParams(double progress, const CParams* other) const {
    if (!dynamic_cast<const COldFilmParams*>(other)) {
        return nullptr;
    }
    auto* const between = static_cast<COldFilmParams*>(WithSettings::TweenParams(progress, other));
    between->SetSeed(GetSeed());
    return between;
}

bool COldFilmParams::IsIdentity() const {
    const double damages[] = {GetNoise(), GetSplotches(), GetScratches(), GetColourize(), GetFlashing(), GetJitter()};
    return std::ranges::all_of(damages, [](double damage) { return std::abs(damage) <= 1e-6; });
}

void COldFilmParams::MakeLumTable(ColourList& table) const {
    CColourizeParams tint;
    tint.SetHue(GetHue());
    tint.SetSaturation(GetSaturation());
    tint.SetLuminanceOffset(GetLuminanceOffset());
    table = tint.GetLumTable();
}

} // namespace OrvanAV::Effects
