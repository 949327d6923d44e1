#include "platform/drawing/Fill.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/kernel/Processor.h"
#include "platform/raster/Blend.h"

#include <numbers>

namespace OrvanGDI {

IMPLEMENT_DYNAMIC(CFill, CObject)
IMPLEMENT_SERIAL(CFillNone, CFill, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CFillSolid, CFill, 1 | CRuntimeClass::Versionable)
IMPLEMENT_DYNAMIC(CFillGradient, CFill)
IMPLEMENT_SERIAL(CFillLinear, CFillGradient, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CFillEllipse, CFillGradient, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CFillRadial, CFillEllipse, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CFillConical, CFillGradient, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CFillBitmap, CFill, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTransparencyNone, CFillNone, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTransparencyFlat, CFillSolid, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTransparencyLinear, CFillLinear, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTransparencyEllipse, CFillEllipse, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CTransparencyConical, CFillConical, 1 | CRuntimeClass::Versionable)

namespace {

constexpr int GradientEnd = 10000;

CRGBColour Mix(const CColour& a, const CColour& b, const OCInterpolater& at) {
    const COLORREF from = a.GetRGB(), to = b.GetRGB();
    return CRGBColour(RGB(at.Interpolate(GetRValue(from), GetRValue(to)),
                          at.Interpolate(GetGValue(from), GetGValue(to)),
                          at.Interpolate(GetBValue(from), GetBValue(to))));
}

// --- Rows of gradients. A background is drawn anew for every frame, so these loops work on several pixels at once. ---
constexpr int Steps = 4096; // from the first colour to the last

[[gnu::always_inline]] inline void ForPlaces(O2DDblPoint first, O2DDblPoint step, std::span<float> positions,
                                             auto position) {
    const auto x = static_cast<float>(first.x), y = static_cast<float>(first.y);
    const auto dx = static_cast<float>(step.x), dy = static_cast<float>(step.y);
    const int count = static_cast<int>(positions.size());
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        positions[i] = position(x + dx * i, y + dy * i);
    }
}

PIXEL_LOOP void GetWaysAcross(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) {
    ForPlaces(first, step, positions, [](float x, float) { return x; });
}

PIXEL_LOOP void GetDistances(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) {
    ForPlaces(first, step, positions, [](float x, float y) { return std::sqrt(x * x + y * y); });
}

// In half turns, to either side. The polynomial is within a fifth of a step of the arc tangent, up to 45 degrees.
PIXEL_LOOP void GetAngles(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) {
    ForPlaces(first, step, positions, [](float x, float y) {
        const float across = std::abs(x), down = std::abs(y);
        const bool steep = down > across;
        const float t = (steep ? across : down) / (steep ? down : across), t2 = t * t;
        const float flat =
            t * (0.999215f + t2 * (-0.321182f + t2 * (0.146277f - t2 * 0.038993f))) * std::numbers::inv_pi_v<float>;
        const float right = steep ? 0.5f - flat : flat;
        return x < 0 ? 1 - right : right;
    });
}

// What is no number gets the first colour.
PIXEL_LOOP void LookUp(std::span<float> positions, bool repeat, const DWORD* colours, DWORD* pixels) {
    if (repeat) {
        for (float& position : positions) {
            position -= std::floor(position);
        }
    }
    const int count = static_cast<int>(positions.size());
#pragma omp simd
    for (int i = 0; i < count; ++i) {
        const float above = positions[i] > 0 ? positions[i] : 0, within = above < 1 ? above : 1;
        pixels[i] = colours[static_cast<int>(within * Steps + 0.5f)];
    }
}

template<std::size_t Bytes>
void CopyFirstBytes(std::span<const DWORD> pixels, BYTE* to) {
    for (const DWORD& pixel : pixels) {
        to = std::copy_n(reinterpret_cast<const BYTE*>(&pixel), Bytes, to);
    }
}

} // namespace

// --- Any fill ------------------------------------------------------------------------------------------------------
void CFill::Transform(const O2DLtGeneral& transform) {
    for (O2DDblPoint& control : m_controls) {
        control = transform.ApplyTo(control);
    }
}

CFill* CFill::MakeTween(const CFill&, const OCInterpolater&) const {
    return Clone();
}

bool CFill::IsEqual(const CFill& other) const {
    return GetRuntimeClass() == other.GetRuntimeClass() && m_controls == other.m_controls;
}

// Version, then the number of controls and their places.
void CFill::Serialize(CArchive& archive) {
    std::int32_t schema = 10, count = static_cast<std::int32_t>(m_controls.size());
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, count);
    if (count != static_cast<std::int32_t>(m_controls.size())) { // which each class knows
        archive.Fail(CArchiveException::badIndex);
    }
    for (O2DDblPoint& control : m_controls) {
        control.Serialize(archive);
    }
}

CArchive& operator>>(CArchive& archive, CFill*& fill) {
    fill = dynamic_cast<CFill*>(archive.ReadObject(RUNTIME_CLASS(CFill)));
    return archive;
}

// --- One colour ----------------------------------------------------------------------------------------------------
void CFillSolid::Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral&) const {
    const PixelSurface pixels = bitmap.GetSurface();
    const DWORD pixel = m_colour.GetBGR() | 0xFF000000;
    for (int y = 0; y < pixels.height; ++y) {
        BYTE* at = pixels.At(0, y);
        for (int x = 0; x < pixels.width; ++x, at += pixels.bytesPerPixel) {
            std::memcpy(at, &pixel, static_cast<std::size_t>(pixels.bytesPerPixel));
        }
    }
}

CFill* CFillSolid::MakeTween(const CFill& other, const OCInterpolater& at) const {
    CFillSolid* const tween = Clone();
    if (GetRuntimeClass() == other.GetRuntimeClass()) {
        tween->SetColour(Mix(m_colour, static_cast<const CFillSolid&>(other).m_colour, at));
    }
    return tween;
}

bool CFillSolid::IsEqual(const CFill& other) const {
    return CFill::IsEqual(other) && m_colour == static_cast<const CFillSolid&>(other).m_colour;
}

void CFillSolid::Serialize(CArchive& archive) {
    CFill::Serialize(archive);
    m_colour.Serialize(archive);
}

// --- Gradients -----------------------------------------------------------------------------------------------------
O2DLtGeneral CFillGradient::GetPlane() const {
    const O2DDblPoint origin = GetControls().at(0), way = GetControls().at(1) - origin;
    return {way.x, -way.y, origin.x, way.y, way.x, origin.y};
}

O2DLtGeneral CFillEllipse::GetPlane() const {
    const O2DDblPoint origin = GetControls().at(0);
    const O2DDblPoint a = GetControls().at(1) - origin, b = GetControls().at(2) - origin;
    return {a.x, b.x, origin.x, a.y, b.y, origin.y};
}

void CFillLinear::GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const {
    GetWaysAcross(first, step, positions);
}

void CFillEllipse::GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const {
    GetDistances(first, step, positions);
}

void CFillConical::GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const {
    GetAngles(first, step, positions);
}

std::vector<DWORD> CFillGradient::GetPixels(int count) const {
    ColourIntPairs pairs = m_pairs;
    std::ranges::stable_sort(pairs, {}, &CColourIntPair::GetInt);
    std::vector<DWORD> pixels;
    std::size_t next = 0;
    for (int i = 0; i < count; ++i) {
        const double position = static_cast<double>(GradientEnd) * i / (count - 1);
        while (next < pairs.size() && pairs[next].GetInt() <= position) {
            ++next;
        }
        const CColourIntPair &before = pairs[next ? next - 1 : 0], &after = pairs[std::min(next, pairs.size() - 1)];
        const int way = after.GetInt() - before.GetInt();
        const OCInterpolater part(m_smooth && way > 0 ? (position - before.GetInt()) / way : 0);
        pixels.push_back(Mix(before.GetColour(), after.GetColour(), part).GetBGR() | 0xFF000000);
    }
    return pixels;
}

void CFillGradient::Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const {
    const PixelSurface pixels = bitmap.GetSurface();
    if (m_pairs.empty() || !pixels.bits) {
        return;
    }
    const std::vector<DWORD> colours = GetPixels(Steps + 1);
    // Without an extent every place lies behind the end.
    O2DLtGeneral toPlane(0, 0, 1, 0, 0, 0);
    (GetPlane() + transform).GetInverse(toPlane);
    const Kernel::CMatrix m = toPlane.GetMatrix();
#pragma omp parallel if (pixels.width * pixels.height > 250000)
    {
        std::vector<float> positions(static_cast<std::size_t>(pixels.width));
        std::vector<DWORD> row(positions.size());
#pragma omp for schedule(static)
        for (int y = 0; y < pixels.height; ++y) {
            BYTE* const to = pixels.At(0, y);
            GetPositions(toPlane.ApplyTo(O2DDblPoint(0.5, y + 0.5)), {m.M11, m.M21}, positions);
            LookUp(positions, m_repeat, colours.data(),
                   pixels.bytesPerPixel == 4 ? reinterpret_cast<DWORD*>(to) : row.data());
            if (pixels.bytesPerPixel < 4) {
                if (pixels.bytesPerPixel == 1) {
                    CopyFirstBytes<1>(row, to);
                } else {
                    CopyFirstBytes<3>(row, to);
                }
            }
        }
    }
}

void CFillGradient::SetShade(int tint) {
    for (CColourIntPair& pair : m_pairs) {
        CColour colour = pair.GetColour();
        colour.SetTint(tint);
        pair.SetColour(colour);
    }
}

CFill* CFillGradient::MakeTween(const CFill& other, const OCInterpolater& at) const {
    CFillGradient* const tween = Clone();
    if (GetRuntimeClass() != other.GetRuntimeClass()) {
        return tween;
    }
    const auto& to = static_cast<const CFillGradient&>(other);
    O2DArrayDblPoint controls = GetControls();
    for (std::size_t i = 0; i < controls.size() && i < to.GetControls().size(); ++i) {
        controls[i] = controls[i] + (to.GetControls()[i] - controls[i]) * at.GetPosition();
    }
    tween->SetControls(controls);
    // Each colour moves towards its counterpart. If one gradient has more colours, the last ones stay.
    for (std::size_t i = 0; i < m_pairs.size() && i < to.m_pairs.size(); ++i) {
        const CColourIntPair &a = m_pairs[i], &b = to.m_pairs[i];
        tween->m_pairs[i] = {Mix(a.GetColour(), b.GetColour(), at), at.Interpolate(a.GetInt(), b.GetInt())};
    }
    return tween;
}

bool CFillGradient::IsEqual(const CFill& other) const {
    if (!CFill::IsEqual(other)) {
        return false;
    }
    const auto& gradient = static_cast<const CFillGradient&>(other);
    return m_pairs == gradient.m_pairs && m_smooth == gradient.m_smooth && m_repeat == gradient.m_repeat;
}

// After the controls: smooth, repeat, the number of colours, and for each its place and itself.
void CFillGradient::Serialize(CArchive& archive) {
    CFill::Serialize(archive);
    std::int32_t count = static_cast<std::int32_t>(m_pairs.size());
    OCFF::Serialize(archive, m_smooth);
    OCFF::Serialize(archive, m_repeat);
    OCFF::Serialize(archive, count);
    if (archive.IsLoading()) {
        archive.CheckCount(static_cast<DWORD>(count), 9);
        m_pairs.resize(static_cast<std::size_t>(count));
    }
    for (CColourIntPair& pair : m_pairs) {
        std::int32_t position = pair.GetInt();
        CColour colour = pair.GetColour();
        OCFF::Serialize(archive, position);
        colour.Serialize(archive);
        if (archive.IsLoading()) { // several threads may store one fill
            pair = {colour, position};
        }
    }
}

// --- Pictures ------------------------------------------------------------------------------------------------------
void CFillBitmap::SetControlsForNonTiling(const CRect& rect) {
    SetControls(
        {O2DDblPoint(rect.left, rect.top), O2DDblPoint(rect.right, rect.top), O2DDblPoint(rect.left, rect.bottom)});
}

void CFillBitmap::Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const {
    const O2DDblPoint origin = GetControls().at(0);
    const O2DDblPoint across = GetControls().at(1) - origin, down = GetControls().at(2) - origin;
    const O2DLtGeneral fromTile = O2DLtGeneral(across.x, down.x, origin.x, across.y, down.y, origin.y) + transform;
    O2DLtGeneral toTile; // where one picture covers the square from 0 to 1
    if (!m_bitmap || !m_bitmap->GetBits() || !fromTile.GetInverse(toTile)) {
        return;
    }
    // A picture no larger than it will be seen, as often as the bitmap shows it.
    const CRect all(CPoint(), bitmap.Size()), tiles = toTile.ApplyToMaxRect(all);
    const auto shrunk = [](int length, double shown) {
        return std::clamp(static_cast<int>(std::ceil(shown)), 1, length);
    };
    CLtBitmap tile(*m_bitmap);
    tile.SetColourDepth(32);
    tile.Resize(shrunk(tile.Width(), fromTile.GetScale().GetRx()), shrunk(tile.Height(), fromTile.GetScale().GetRy()));
    CLtBitmap repeated(tiles.Width() * tile.Width(), tiles.Height() * tile.Height(), 32);
    for (int y = 0; y < repeated.Height(); y += tile.Height()) {
        for (int x = 0; x < repeated.Width(); x += tile.Width()) {
            repeated.BitBlt(x, y, tile.Width(), tile.Height(), tile, 0, 0);
        }
    }
    const O2DLtGeneral toRepeated =
        toTile + O2DLtTranslate(-tiles.left, -tiles.top) + O2DLtScale(tile.Width(), tile.Height());
    BlendPicture(bitmap, all, repeated, CRect(CPoint(), repeated.Size()), toRepeated, ResampleOption::CubicTaylor,
                 BlendMode::Copy);
}

bool CFillBitmap::IsEqual(const CFill& other) const {
    return CFill::IsEqual(other) && m_bitmap.Get() == static_cast<const CFillBitmap&>(other).m_bitmap.Get();
}

void CFillBitmap::Serialize(CArchive& archive) {
    CFill::Serialize(archive);
    if (archive.IsStoring()) {
        archive.WriteObject(m_bitmap);
    } else {
        CLtBitmap* bitmap = nullptr;
        archive >> bitmap;
        m_bitmap = bitmap;
    }
}

} // namespace OrvanGDI
