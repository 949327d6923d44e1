#include "app/discs/KVBurnUI.h"

#include "app/discs/Texts.h"
#include "app/document/ExportCache.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/FilmCmds.h"
#include "app/exporting/FilmExport.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateChoice.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/common/FileName.h"
#include "ui/controls/UiHelpers.h"

#include <cmath>

using namespace OrvanAV;

namespace {

constexpr std::int64_t shortestChapter = 2'000; // milliseconds
constexpr double lowestBitrate = 1'000'000;     // of what players are sure to show

std::vector<ChapterPoint> GetChapterPoints(CKestravaDoc& document) {
    std::vector<ChapterPoint> points;
    for (const Timeline::CMarker* const marker : document.GetMarkers().GetAll()) {
        if (marker->GetKind() == Timeline::CMarker::KindChapter) {
            points.push_back(
                {.text = marker->GetName(),
                 .position = marker->GetPos(),
                 .posterFrameOffset = marker->GetPosterPos() - CTPos(),
                 .progress = marker->GetChapterOption() ? ChapterPoint::ReturnToTitle : ChapterPoint::NextChapter});
        }
    }
    return points;
}

} // namespace

bool HasMinimumDiscDuration() {
    return GetOpenDocument()->GetExtent().Size().GetMilliseconds() >= shortestChapter;
}

CKVBurnUI::CKVBurnUI(const ExportRecord& record, CExportTemplate& exportTemplate)
    : m_document(*GetOpenDocument()), m_record(record), m_exportTemplate(exportTemplate),
      m_fileTypes(CreateFileTypeFactory(ExportKind::DVD, m_document)) {}

unsigned CKVBurnUI::RunDiscExport(CWnd* parent) {
    const unsigned result = DoModal(parent, CreateBurnInfo());
    if (result & ResultBurnInfoChanged) {
        DiscSettings disc = m_document.GetFilm().disc;
        disc.burnSettings = GetBurnInfo().xmlBurnInfoStream;
        CCmdSession(&m_document, LoadResourceString(Text_EditDiscMenu)).Do(new DVDLayoutCmd(disc));
    }
    return result;
}

BurnInfo CKVBurnUI::CreateBurnInfo() const {
    constexpr DWORD writes[] = {BurnInfo::StartWriteDisc, BurnInfo::StartWriteDiscImage, BurnInfo::StartWriteFolder};
    const DiscExportSettings& disc = m_record.disc;
    BurnInfo info;
    info.availableFunctionality = BurnInfo::WriteDisc | writes[std::min<std::size_t>(disc.target, 2)];
    info.endTime = m_document.GetExtent().GetRight();
    info.burnDocSize = DocSize(&m_exportTemplate);
    info.xmlContentStream = m_document.GetFilm().disc.menuDesign;
    info.xmlBurnInfoStream = m_document.GetFilm().disc.burnSettings;
    info.SetChapterPoints(GetChapterPoints(m_document));
    info.useMenus = false; // there are none yet
    info.loopPlayback = disc.loopPlayback;

    BurnPrefs& prefs = info.prefs;
    prefs.SetBurnLabel(disc.exportName);
    prefs.minChapterLength = shortestChapter;
    prefs.SetTempExportWorkspaceFolder(GetDiscExportFolder());
    prefs.preDeterminedExport = &m_exportTemplate;
    prefs.preDeterminedQuality = m_record.quality;
    if (disc.target == DiscExportSettings::DiscImage) {
        prefs.isoBurnPath = disc.imagePath;
    } else if (disc.target == DiscExportSettings::Folder && !disc.outputFolder.IsEmpty()) {
        prefs.qdiBurnFolder = disc.outputFolder;
    }
    if (!disc.temporaryFiles) {
        prefs.SetExportWorkspaceFolder(disc.exportFolder);
        prefs.exportPathBaseName = disc.exportName;
    }
    return info;
}

void CKVBurnUI::ShowHelpTopic(int topic) {
    constexpr int pages[] = {98, 99, 100, 100, 101, 102, 96, 104, 105, 109, 110, 103, 0, 108};
    if (topic >= 0 && topic < static_cast<int>(std::size(pages)) && pages[topic]) {
        ShowHelp(pages[topic]);
    }
}

// --- Exports ---------------------------------------------------------------------------------------------------------
CExportTemplate* CKVBurnUI::GetVideoExportTemplate(DocSize::Type type, double bitRate) {
    const DocSize disc(type);
    CExportFileType* const mpeg = m_fileTypes ? m_fileTypes->GetCurrentFileType() : nullptr;
    const CMediaTemplate* const suitable =
        mpeg ? CMatchBurningMediaTemplate().MatchTemplate(&mpeg->GetTemplates(), disc.IsDVD() ? Mpeg_DVD : Mpeg_VCD,
                                                          disc.IsPAL() ? VideoStandard_PAL : VideoStandard_NTSC,
                                                          disc.IsWideScreen(), nullptr, true)
             : nullptr;
    CExportTemplate* const how = suitable ? mpeg->SelectExporterFromTemplate(suitable) : nullptr;
    if (how && bitRate > 0) {
        how->SetAndGetExportOptions().Set(GUID_OptionVideoBitrate, bitRate);
        how->TakeOverOptions();
    }
    return how;
}

std::shared_ptr<CExportFile> CKVBurnUI::CreateMovieExportFile(const CExportTemplate& how, const CString& path,
                                                              const CTRange& range, int quality) {
    const auto film = std::make_shared<FilmExport>(m_document, how, path, range, quality);
    return {film, &film->GetFile()}; // the preview comes back when it is released
}

bool CKVBurnUI::FindCachedExport(const CExportTemplate& how, const CTRange& range, int quality, CString& path,
                                 double& bitRate) {
    return ExportCache::Instance().Find(*m_document.GetTimeline(), how, range, quality, path, &bitRate);
}

void CKVBurnUI::CacheExportRange(const CExportTemplate& how, const CString& path, const CTRange& range, int quality) {
    ExportCache::Instance().Add(path, *m_document.GetTimeline(), how, range, quality);
}

double CKVBurnUI::EstimateVideoBitRate(DocSize::Type type, ULONGLONG size, CTDur duration) {
    const CExportTemplate* const how = GetVideoExportTemplate(type, 0);
    if (!how) {
        return 0;
    }
    const Kernel::CPtr<CExportOptions> options = ReadTemplate(how->GetMediaTemplate(), CExportOptions::Mpeg);
    const double rate = EstimateMpegExportVideoBitRate(size, *options, duration, true);
    return std::trunc(std::max(rate, lowestBitrate) / 1'000) * 1'000;
}
