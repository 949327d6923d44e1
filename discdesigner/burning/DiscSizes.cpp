#include "discdesigner/burning/DiscSizes.h"

#include "discdesigner/templates/XmlCollections.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlPage.h"

namespace {

struct Conversion {
    double factor;
    ULONGLONG offset;
};

Conversion GetConversion(const DocSize& disc) {
    return disc.GetType() == DocSize::Unknown ? Conversion{1, 0}
           : disc.IsDVD()                     ? Conversion{1.013, 20 << 20}
                                              : Conversion{0.89, 3 << 20};
}

} // namespace

ULONGLONG EstimateVOBSize(const DocSize& disc, ULONGLONG mpegSize) {
    const auto [factor, offset] = GetConversion(disc);
    return static_cast<ULONGLONG>(static_cast<double>(mpegSize) * factor) + offset;
}

ULONGLONG EstimateFilmSize(const DocSize& disc, ULONGLONG mpegSize, OrvanAV::CTDur duration) {
    constexpr double BytesInSecond = 75 * 2048; // its sectors, as free space is counted
    if (disc.GetType() == DocSize::Unknown || disc.IsDVD()) {
        return EstimateVOBSize(disc, mpegSize);
    }
    return static_cast<ULONGLONG>(duration.GetSeconds() * BytesInSecond) + GetConversion(disc).offset;
}

ULONGLONG EstimateMPEGSize(const DocSize& disc, ULONGLONG discSize) {
    const auto [factor, offset] = GetConversion(disc);
    return discSize <= offset ? 0 : static_cast<ULONGLONG>(static_cast<double>(discSize - offset) / factor);
}

// About as much as a player reads in each second; a page that stands still is one.
ULONGLONG EstimateMenuSize(const DocSize& disc, const XmlPage& page) {
    constexpr ULONGLONG OfDvd = 1 << 20, OfVideoCd = 176'400;
    const bool plays =
        page.GetAnimateChapters() || page.GetAnimateBackground() || page.GetMusicUsage() != XmlPage::None;
    return (plays ? static_cast<ULONGLONG>(page.GetAnimateLoopSecs()) : 1) * (disc.IsDVD() ? OfDvd : OfVideoCd);
}

ULONGLONG EstimateMenuSize(const DocSize& disc, const CString& design) {
    XmlObjectLoader loader;
    const auto* const pages = loader.LoadText(design) ? loader.GetObject<XmlObjectCollection>() : nullptr;
    ULONGLONG size = 0;
    for (const XmlPage* const page : pages ? pages->GetObjects<XmlPage>() : std::vector<XmlPage*>()) {
        size += EstimateMenuSize(disc, *page);
    }
    return size;
}

ULONGLONG GetSafetySpace(const DocSize& disc) {
    return disc.GetType() == DocSize::Unknown ? 0 : (disc.IsDVD() ? 50 : 16) << 20;
}

ULONGLONG GetUsualCapacity(const DocSize& disc) {
    return disc.IsDVD() ? 4'700'000'000 : 800 << 20;
}
