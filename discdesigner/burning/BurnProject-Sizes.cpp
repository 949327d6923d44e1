// Does it all fit?

#include "discdesigner/burning/BurnProject.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/burning/DiscSizes.h"
#include "discdesigner/design/Texts.h"
#include "engine/exporting/ExportTemplate.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/discs/WorkFolder.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanAV;

namespace {

constexpr double LowestBitrate = 3'000'000; // below it, sizes are a guess
constexpr ULONGLONG Reserve = 10 << 20;     // of a disk, which is never counted on
constexpr ULONGLONG LargestFatFile = 0xFFFFFFFF;

double ToMegabytes(ULONGLONG bytes) {
    return static_cast<double>(bytes) / (1 << 20);
}

ULONGLONG EstimateSize(const CExportTemplate* how, CTDur duration) {
    return how ? EstimateMpegExportSize(*how->GetExportConfig()->GetExportOptions(), duration, true, true, -1, false)
               : 0;
}

} // namespace

CTDur BurnProject::GetFilmDuration() const {
    CTDur duration;
    for (const ExportStage& stage : m_stages) {
        duration += stage.range.Size();
    }
    return duration;
}

ULONGLONG BurnProject::GetFilmRoom() const {
    const DocSize& disc = m_host->GetBurnInfo().burnDocSize;
    const ULONGLONG capacity = m_writesImage ? GetUsualCapacity(disc) : m_medium.freeBytes;
    const ULONGLONG safety = GetSafetySpace(disc) + GetMenuSize();
    return EstimateMPEGSize(disc, capacity > safety ? capacity - safety : 0);
}

// The bit rate of the chosen template, or the highest with which the film fits on the disc.
double BurnProject::EstimateOptimalBitrate() const {
    if (const CExportTemplate* const chosen = GetPrefs().preDeterminedExport) {
        return chosen->GetExportConfig()->GetExportOptions()->GetOr(GUID_OptionVideoBitrate, 0.0);
    }
    return m_host->EstimateVideoBitRate(m_host->GetBurnInfo().burnDocSize.GetType(), GetFilmRoom(), GetFilmDuration());
}

bool BurnProject::ValidateExportBitrate() {
    return !IsDVD() || m_videoBitrate >= LowestBitrate ||
           MessageBoxW(LoadAndFormat(Text_LowBitrate, static_cast<int>(LowestBitrate / 1000)),
                       MB_YESNO | MB_ICONEXCLAMATION) == IDYES;
}

ULONGLONG BurnProject::EstimateBurnSize() const {
    ULONGLONG size = 0;
    for (const ExportStage& stage : m_stages) {
        size += EstimateSize(GetExportTemplate(), stage.range.Size());
    }
    return EstimateFilmSize(m_host->GetBurnInfo().burnDocSize, size, GetFilmDuration()) + GetMenuSize();
}

// Menus take about as long as they play. Films are only copied: as fast as the drive writes, or as disks usually do.
double BurnProject::EstimateWriteSeconds() const {
    constexpr double DiskSpeed = 60e6, SingleDvd = 1'385e3, SingleCd = 176.4e3; // bytes a second
    const double speed = m_writesImage ? DiskSpeed : std::max(m_speed, 1) * (IsDVD() ? SingleDvd : SingleCd);
    return ToMegabytes(GetMenuSize()) + static_cast<double>(EstimateBurnSize()) / speed;
}

bool BurnProject::ValidateOpticalMediaSize() {
    return m_writesImage || m_medium.freeBytes >= EstimateBurnSize() ||
           MessageBoxW(LoadResourceString(Text_ProjectTooBig), MB_YESNO | MB_DEFBUTTON2 | MB_ICONEXCLAMATION) == IDYES;
}

// The films that are still to be exported or copied, all of them once more when the disc is put together, and the
// image. A folder on the same disk is put together in its place.
bool BurnProject::ValidateHDSpace() {
    struct Need {
        CString folder;
        ULONGLONG bytes;
        UINT question;
    };
    const ULONGLONG disc = EstimateBurnSize();
    ULONGLONG exports = 0;
    for (const ExportStage& stage : m_stages) {
        exports +=
            stage.path.IsEmpty() || IsToBeCopied(stage) ? EstimateSize(GetExportTemplate(), stage.range.Size()) : 0;
    }
    const CString& kept = GetPrefs().exportWorkspaceFolder;
    const bool isInPlace =
        m_writesImage && m_imageType == DiscImageType::QDI && AreOnOneDisk(m_workFolder, GetImageFolder());
    std::vector<Need> needs = {{m_workFolder, isInPlace ? GetMenuSize() : disc, Text_NoSpaceForExports},
                               {kept.IsEmpty() ? m_workFolder : kept, exports, Text_NoSpaceForExports}};
    if (m_writesImage) {
        if (disc > LargestFatFile && m_imageType == DiscImageType::ISO && !KnownFiles::IsSilent(m_imagePath) &&
            IsFatVolume(m_imagePath)) {
            MessageBoxW(LoadAndFormat(Text_FatVolume, m_imagePath), MB_ICONERROR);
            return false;
        }
        needs.push_back({GetImageFolder(), disc, Text_NoSpaceForImage});
    }
    std::erase_if(needs, [](const auto& need) { return KnownFiles::IsSilent(need.folder); });
    for (auto need = needs.begin(); need != needs.end(); ++need) {
        for (auto other = needs.end(); --other != need;) { // what goes to one disk counts together
            if (AreOnOneDisk(need->folder, other->folder)) {
                need->question = need->question == other->question ? need->question : UINT{Text_NoSpaceAtAll};
                need->bytes += other->bytes;
                other = needs.erase(other);
            }
        }
        ULONGLONG free = 0;
        if (!GetDiskFreeSpaceExW(need->folder, free)) {
            continue;
        }
        free = free > Reserve ? free - Reserve : 0;
        if (free < need->bytes &&
            MessageBoxW(LoadAndFormat(need->question, ToMegabytes(need->bytes), ToMegabytes(free)),
                        MB_YESNO | MB_DEFBUTTON2 | MB_ICONEXCLAMATION) != IDYES) {
            return false;
        }
    }
    return true;
}
