#include "discdesigner/templates/DocSize.h"

#include "engine/exporting/ExportTemplate.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/templates/OptionIds.h"
#include "platform/common/ArchiveHelpers.h"

#include <algorithm>
#include <cmath>
#include <tuple>

using namespace OrvanAV::PixelAspect;

namespace {

constexpr int LogicalDpi = 72'000;

struct Format {
    int width, height;
    double frameRate, pixelAspectRatio;
};
constexpr Format Formats[] = {
    {0, 0, 0, 1}, // Unknown; the rest in the order of DocSize::Type
    {720, 480, 29.97, Ntsc},
    {352, 240, 29.97, Ntsc},
    {720, 480, 29.97, NtscWide},
    {352, 240, 29.97, NtscWide},
    {720, 576, 25, Pal},
    {352, 288, 25, Pal},
    {720, 576, 25, PalWide},
    {352, 288, 25, PalWide},
};

constexpr bool IsWide(DocSize::Type type) {
    return type == DocSize::NTSC_DVD_WIDESCREEN || type == DocSize::NTSC_VCD_WIDESCREEN ||
           type == DocSize::PAL_DVD_WIDESCREEN || type == DocSize::PAL_VCD_WIDESCREEN;
}

bool AreEqual(double a, double b) {
    return std::abs(a - b) <= 1e-6;
}

CSize ToLogical(CSize pixels, CSize resolution) {
    const auto scaled = [](int length, int perInch) { return static_cast<int>(std::lround(length * perInch / 96.0)); };
    return {scaled(pixels.cx, resolution.cx), scaled(pixels.cy, resolution.cy)};
}

} // namespace

IMPLEMENT_SERIAL(DocSize, CObject, 0 | CRuntimeClass::Versionable)

DocSize::DocSize(Type type) {
    if (type > Unknown && type <= PAL_VCD_WIDESCREEN) {
        const Format& format = Formats[type];
        m_type = type;
        m_dim = {format.width, format.height};
        m_pixelAspectRatio = format.pixelAspectRatio;
        m_isWideScreen = IsWide(type);
        m_frameRate = format.frameRate;
    }
}

DocSize::DocSize(int width, int height, double pixelAspectRatio, double frameRate) {
    bool exact = false;
    *this = MatchSize(width, height, pixelAspectRatio, frameRate, exact);
    if (!exact) {
        m_type = Unknown;
    }
}

DocSize::DocSize(const OrvanAV::CExportTemplate* exportTemplate) {
    const OrvanAV::CExportOptions* const options =
        exportTemplate ? exportTemplate->GetExportConfig()->GetExportOptions() : nullptr;
    double aspect = 0, frameRate = 0;
    CSize size;
    if (!options || options->Get(OrvanAV::GUID_OptionPixelAspectRatio, aspect) != S_OK ||
        options->Get(OrvanAV::GUID_OptionSize, size) != S_OK ||
        options->Get(OrvanAV::GUID_OptionFramerate, frameRate) != S_OK) {
        return;
    }
    if (const std::optional<double> usual = MatchAspect(aspect, 0.001)) {
        *this = DocSize(size.cx, size.cy, *usual, frameRate);
    }
}

bool DocSize::IsDVD() const {
    return m_type == NTSC_DVD || m_type == NTSC_DVD_WIDESCREEN || m_type == PAL_DVD || m_type == PAL_DVD_WIDESCREEN;
}

bool DocSize::ValidBurnType() const {
    return IsDVD() || m_type == NTSC_VCD || m_type == PAL_VCD;
}

bool DocSize::ValidateBurnType() {
    if (m_type != Unknown && !ValidBurnType()) {
        *this = NonWidescreenEquivalent();
    }
    return m_type != Unknown;
}

CSize DocSize::GetAuthorDim() const {
    return {static_cast<int>(std::floor(m_dim.cx * m_pixelAspectRatio + 0.5)), m_dim.cy};
}

double DocSize::GetAuthorAspectRatio() const {
    const CSize size = GetAuthorDim();
    return size.cy ? static_cast<double>(size.cx) / size.cy : 0;
}

CSize DocSize::GetLogicalDim(CSize resolution) const {
    return ToLogical(m_dim, resolution);
}

CSize DocSize::GetLogicalAuthorDim(CSize resolution) const {
    return ToLogical(GetAuthorDim(), resolution);
}

CRect DocSize::GetLayoutSafeLogicalRect(const DocSize& layout) const {
    const double seen = GetAuthorAspectRatio(), designed = layout.GetAuthorAspectRatio();
    if (layout.m_type == Unknown || m_isWideScreen != layout.m_isWideScreen || seen > designed) {
        return {};
    }
    const CSize page = layout.GetLogicalAuthorDim({LogicalDpi, LogicalDpi});
    const int surplus = seen == designed ? 0 : page.cx - static_cast<int>(std::lrint(seen * page.cy));
    const int left = surplus / 2;
    return {left, 0, page.cx - (surplus - left), page.cy};
}

DocSize DocSize::WidescreenEquivalent() const {
    const bool hasOne = m_type != Unknown && !IsWide(m_type);
    return hasOne ? DocSize(static_cast<Type>(m_type + 2)) : *this;
}

DocSize DocSize::NonWidescreenEquivalent() const {
    return IsWide(m_type) ? DocSize(static_cast<Type>(m_type - 2)) : *this;
}

bool DocSize::operator==(const DocSize& other) const {
    return m_type == other.m_type && m_dim == other.m_dim && AreEqual(m_pixelAspectRatio, other.m_pixelAspectRatio) &&
           AreEqual(m_frameRate, other.m_frameRate) && m_isWideScreen == other.m_isWideScreen;
}

void DocSize::Serialize(CArchive& archive) {
    std::int32_t schema = 0;
    OCFF::SerializeSchema(archive, schema);
    OCFF::SerializeAs<std::int32_t>(archive, m_type);
    OCFF::SerializeAs<std::int32_t>(archive, m_dim.cx);
    OCFF::SerializeAs<std::int32_t>(archive, m_dim.cy);
    OCFF::Serialize(archive, m_pixelAspectRatio);
    OCFF::SerializeAs<std::int32_t>(archive, m_isWideScreen);
    OCFF::Serialize(archive, m_frameRate);
    if (m_type < Unknown || m_type > PAL_VCD_WIDESCREEN) {
        archive.Fail(CArchiveException::badIndex);
    }
}

std::vector<DocSize> DocSize::CreateSizes(bool widescreen, bool normal) {
    std::vector<DocSize> sizes;
    for (const bool wide : {true, false}) {
        if (wide ? widescreen : normal) {
            for (const Type type : {NTSC_DVD, NTSC_VCD, PAL_DVD, PAL_VCD}) {
                sizes.push_back(wide ? DocSize(type).WidescreenEquivalent() : DocSize(type));
            }
        }
    }
    return sizes;
}

DocSize DocSize::MatchSize(int width, int height, double pixelAspectRatio, double frameRate, bool& exact) {
    std::vector<DocSize> sizes = CreateSizes(true, true);
    std::erase_if(sizes, [](const DocSize& size) { return !size.ValidBurnType(); });
    std::ranges::stable_sort(sizes, DocSizeSort());

    // Each format is compared with the one before it, not with the best so far: between the lines of two standards
    // the walk ends at the last of those that get nearer.
    const DocSize* best = &sizes.front();
    for (const DocSize *size = best + 1, *previous = best; size != sizes.data() + sizes.size(); previous = size++) {
        const auto lines = [&](const DocSize* of) { return std::abs(of->m_dim.cy - height); };
        const auto rate = [&](const DocSize* of) { return std::abs(of->m_frameRate - frameRate); };
        const auto shape = [&](const DocSize* of) { return std::abs(of->m_pixelAspectRatio - pixelAspectRatio); };
        if (lines(size) > lines(previous)) {
            break;
        }
        if (lines(size) < lines(previous) || rate(size) < rate(previous) ||
            (AreEqual(rate(size), rate(previous)) && shape(size) < shape(previous))) {
            best = size;
        }
    }
    exact = best->m_dim == CSize(width, height) && AreEqual(best->m_frameRate, frameRate) &&
            AreEqual(best->m_pixelAspectRatio, pixelAspectRatio);
    return *best;
}

std::optional<double> DocSize::MatchAspect(double pixelAspectRatio, double tolerance) {
    static constexpr double Usual[] = {Ntsc,      Pal,       NtscWide,  PalWide, 15.0 / 11,
                                       20.0 / 11, 59.0 / 36, 59.0 / 27, 1.0,     4.0 / 3};
    const auto distance = [pixelAspectRatio](double ratio) { return std::abs(ratio - pixelAspectRatio); };
    const double nearest = *std::ranges::min_element(Usual, {}, distance);
    return distance(nearest) <= tolerance ? std::optional(nearest) : std::nullopt;
}

bool DocSizeSort::operator()(const DocSize& a, const DocSize& b) const {
    const auto key = [](const DocSize& size) {
        return std::tuple(size.GetDim().cy, size.GetFrameRate(), size.GetPixelAspectRatio());
    };
    return key(a) < key(b);
}
