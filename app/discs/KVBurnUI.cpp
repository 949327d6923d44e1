#include "app/discs/KVBurnUI.h"

#include "app/discs/ChapterDlg.h"
#include "app/discs/ChapterPlayer.h"
#include "app/discs/FilmChapters.h"
#include "app/discs/Texts.h"
#include "app/document/ExportCache.h"
#include "app/document/FilmPicture.h"
#include "app/edits/FilmCmds.h"
#include "app/exporting/ExportKinds.h"
#include "app/exporting/FilmExport.h"
#include "app/panes/MediaFileDialog.h"
#include "discdesigner/burning/ChapterPointServer.h"
#include "discdesigner/design/BurnDoc.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterServer.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateChoice.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/windows/Shell.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/UiHelpers.h"

#include <algorithm>
#include <cmath>
#include <ranges>

using namespace OrvanAV;

namespace {

constexpr std::int64_t ShortestChapter = 2'000; // milliseconds
constexpr double LowestBitrate = 1'000'000;     // of what players are sure to show

// A tenth smaller on each side, but wide enough for the galleries.
CRect GetDesignerPlace() {
    constexpr int LeastWidth = 680;
    CRect place;
    AfxGetMainWnd()->GetWindowRect(&place);
    place.DeflateRect(place.Width() / 10, place.Height() / 10);
    if (const int missing = LeastWidth - place.Width(); missing > 0) {
        place.InflateRect(missing, 0);
    }
    return place;
}

// A name that is too long for a disc loses whole words, if it has several.
CString ShortenToLabel(const CString& name) {
    const CString cut = name.Left(BurnPrefs::MostLabelLetters);
    const int space = cut.ReverseFind(u' ');
    const bool isInWord = name.GetLength() > cut.GetLength() && name[cut.GetLength()] != u' ';
    return isInWord && space > 0 ? cut.Left(space) : cut;
}

// Recordings that were copied for a larger disc can be too much for this one. What was encoded is not, even if it does
// not fit: another export would be as large.
bool IsTooLarge(const CString& path, const CExportTemplate& how, const FilmPart& part) {
    constexpr double Tolerance = 1.02; // an encoder does not keep its average to the bit
    const ULONGLONG encoded =
        EstimateMpegExportSize(*how.GetExportConfig()->GetExportOptions(), part.range.Size(), true, true, -1, false);
    CFileStatus file;
    return part.room > 0 && CFile::GetStatus(path, file) && file.m_size > part.room &&
           static_cast<double>(file.m_size) > Tolerance * static_cast<double>(encoded);
}

} // namespace

bool HasMinimumDiscDuration() {
    return GetOpenDocument()->GetExtent().Size().GetMilliseconds() >= ShortestChapter;
}

std::optional<DocSize> GetChosenDiscFormat(CKestravaDoc& document) {
    const BurnInfoStreamInfo settings(document.GetFilm().disc.burnSettings);
    return settings.docSizeIsChosen.value_or(false) ? settings.docSize : std::nullopt;
}

DocSize GetNearestDiscFormat(const CVideoStreamInfo& film) {
    const CDIBFormat& picture = film.GetDIBFormat();
    constexpr int MostLinesOfVcd = 288;
    const double rate = GetTelevisionRate(film.GetFrameRate());
    CSize frame = picture.GetFrameSize();
    if (frame.cy > MostLinesOfVcd) {
        frame.cy = DocSize(rate == 25 ? DocSize::PAL_DVD : DocSize::NTSC_DVD).GetDim().cy;
    }
    bool isExact = false;
    const DocSize nearest = DocSize::MatchSize(frame.cx, frame.cy, picture.GetPixelAspectRatio(), rate, isExact);
    const CSize shape = picture.GetSquarePixelSize();
    const bool isWide = 2 * shape.cx > 3 * shape.cy; // between 4:3 and 16:9
    return isWide ? nearest.WidescreenEquivalent() : nearest.NonWidescreenEquivalent();
}

static CKVBurnUI* GetOpenDesigner() {
    auto* const running = dynamic_cast<CKVBurnUI*>(BurnUI::Instance());
    return running && running->IsDesigner() && running->GetDoc()->IsModified() ? running : nullptr;
}

bool HasOpenDesign() {
    return GetOpenDesigner();
}

void TakeOpenDesign(CCmdSession& session) {
    if (CKVBurnUI* const designer = GetOpenDesigner()) {
        designer->TakeOpenDesign(session);
    }
}

CKVBurnUI::CKVBurnUI()
    : m_document(*GetOpenDocument()), m_fileTypes(CreateFileTypeFactory(ExportKind::DVD, m_document)) {}

CKVBurnUI::CKVBurnUI(const ExportWizardData& data, CExportTemplate& exportTemplate)
    : m_document(*GetOpenDocument()), m_record(&data.record), m_exportTemplate(&exportTemplate),
      m_fileTypes(CreateFileTypeFactory(ExportKind::DVD, m_document)), m_acceptedMissing(data.acceptedMissing) {}

unsigned CKVBurnUI::RunDiscExport(CWnd* parent, bool offersWriting, const DocSize* format) {
    BurnInfo info = CreateBurnInfo();
    if (!IsDesigner()) {
        SetChosenExport(info);
    } else {
        info.availableFunctionality = BurnInfo::MenuDesign | BurnInfo::ChapterEndAction |
                                      (offersWriting ? BurnInfo::WriteDVDOrVCD : 0u) |
                                      (format ? 0u : BurnInfo::DiscSettings);
        info.offersVCD = IsExportOffered(ExportKind::VCD);
        info.initialFramePos = GetDesignerPlace();
        info.burnDocSize =
            format ? *format
                   : GetChosenDiscFormat(m_document).value_or(GetNearestDiscFormat(*GetDocumentVideoStreamInfo()));
    }
    const unsigned result = DoModal(parent, info);
    if (result & (ResultContentChanged | ResultBurnInfoChanged | ResultChaptersChanged)) {
        CCmdSession session(&m_document, LoadResourceString(Text_EditDiscMenu));
        TakeOver(session, GetBurnInfo(), result);
    }
    if (IsDesigner()) {
        m_document.OpenWorkEnded();
    }
    return result;
}

std::array<Kernel::CPtr<OrvanGDI::CBitmap>, 2> CKVBurnUI::DrawMenu(const DocSize& format) {
    constexpr DWORD LongestWait = 1'000; // for pictures of the film
    const auto& asDesigned = m_document.GetFilm().disc.thumbnails;
    std::array pictures = {asDesigned[0], asDesigned[1]};
    BurnInfo info = CreateBurnInfo();
    if (info.xmlContentStream.IsEmpty() || Instance()) {
        return pictures;
    }
    info.burnDocSize = format;
    Begin(nullptr, info);
    GetDoc()->SetChapterPoints(GetDoc()->AddMissingChapter(info.GetChapterPoints()));
    if (OpenMenus()) {
        MakeThumbnails(LongestWait);
        std::ranges::copy(GetBurnInfo().thumbnails, pictures.begin());
    }
    End();
    return pictures;
}

void CKVBurnUI::TakeOpenDesign(CCmdSession& session) {
    MakeThumbnails(0); // an automatic copy, while the user goes on
    BurnInfo info = GetBurnInfo();
    GetDoc()->SaveOpenDesign(info);
    info.SaveXmlStream();
    TakeOver(session, info, ResultContentChanged | ResultChaptersChanged);
}

void CKVBurnUI::TakeOver(CCmdSession& session, const BurnInfo& info, unsigned result) {
    DiscSettings disc = m_document.GetFilm().disc;
    disc.burnSettings = info.xmlBurnInfoStream;
    if (result & ResultContentChanged) {
        disc.menuDesign = info.xmlContentStream;
        std::ranges::copy(info.thumbnails, disc.thumbnails);
    }
    session.Do(new DVDLayoutCmd(disc));
    if (result & ResultChaptersChanged) {
        SetChapterPoints(session, m_document, info.GetChapterPoints());
    }
}

BurnInfo CKVBurnUI::CreateBurnInfo() const {
    BurnInfo info;
    info.endTime = m_document.GetExtent().GetRight();
    info.xmlContentStream = m_document.GetFilm().disc.menuDesign;
    info.xmlBurnInfoStream = m_document.GetFilm().disc.burnSettings;
    info.SetChapterPoints(GetChapterPoints(m_document));
    info.filmName = OCFileName::GetName(m_document.GetPathName());
    info.prefs.SetBurnLabel(ShortenToLabel(info.filmName));
    info.prefs.minChapterLength = ShortestChapter;
    info.prefs.SetTempExportWorkspaceFolder(GetDiscExportFolder());
    return info;
}

void CKVBurnUI::SetChosenExport(BurnInfo& info) const {
    constexpr DWORD Writes[] = {BurnInfo::StartWriteDisc, BurnInfo::StartWriteDiscImage, BurnInfo::StartWriteFolder};
    const DiscExportSettings& disc = m_record->disc;
    info.availableFunctionality = BurnInfo::WriteDisc | Writes[std::min<std::size_t>(disc.target, 2)];
    info.burnDocSize = DocSize(m_exportTemplate);
    info.useMenus = disc.discMenu;
    info.loopPlayback = disc.loopPlayback;

    BurnPrefs& prefs = info.prefs;
    prefs.SetBurnLabel(ShortenToLabel(disc.exportName));
    prefs.preDeterminedExport = m_exportTemplate;
    prefs.preDeterminedQuality = m_record->quality;
    if (disc.target == DiscExportSettings::DiscImage) {
        prefs.isoBurnPath = disc.imagePath;
    } else if (disc.target == DiscExportSettings::Folder && !disc.outputFolder.IsEmpty()) {
        prefs.qdiBurnFolder = disc.outputFolder;
    }
    if (!disc.temporaryFiles) {
        prefs.SetExportWorkspaceFolder(disc.exportFolder);
        prefs.exportPathBaseName = disc.exportName;
    }
}

// On the server for pictures of the timeline, which are as large as these.
std::unique_ptr<ChapterPointServer> CKVBurnUI::CreateChapterPictures() {
    CPosterServer& server = *m_document.GetRenderEngine()->GetPosterServer(1);
    CVideoRenderUser* const film = server.GetVideoRenderUser();
    m_document.GetTimeline()->GetVideoMaster()->RenderVideo(film);
    return std::make_unique<ChapterPointServer>(server, film, *GetDocumentVideoStreamInfo());
}

bool CKVBurnUI::EditChapter(ChapterPoint& chapter, const CTRange& range, CWnd* parent) {
    return ChapterDlg(m_document, chapter, range, parent).DoModal() == IDOK;
}

bool CKVBurnUI::AddChapter(ChapterPoint& chapter, const std::vector<ChapterPoint>& others, CWnd* parent) {
    return ChapterDlg(m_document, chapter, others, parent).DoModal() == IDOK;
}

CString CKVBurnUI::DoImportMediaDialog(CWnd* parent, bool withPictures, bool withSound) {
    BurnPrefs& prefs = GetBurnInfo().prefs;
    CString& folder = withPictures ? prefs.userImportPath : prefs.userMusicPath;
    CMediaFileDialog dialog(parent, withPictures, withSound);
    dialog.initialFolder = folder;
    if (dialog.DoModal() != IDOK) {
        return {};
    }
    folder = OCFileName::GetPath(dialog.GetPathName());
    return dialog.GetPathName();
}

std::unique_ptr<PlayingFilm> CKVBurnUI::PlayFilm(CWnd& window, const CRect& place, const CTRange& range) {
    auto player = std::make_unique<ChapterPlayer>(m_document, window);
    return player->Play(place, range) ? std::move(player) : nullptr;
}

std::unique_ptr<PlayingFilm> CKVBurnUI::PlaySound(CWnd& window, const CString& path, double seconds) {
    auto player = std::make_unique<ChapterPlayer>(m_document, window);
    return player->PlaySound(path, seconds) ? std::move(player) : nullptr;
}

void CKVBurnUI::ShowHelpTopic(int topic) {
    constexpr int Pages[] = {98, 99, 100, 100, 101, 102, 96, 104, 105, 109, 110, 103, 103, 108};
    const OCRegistry* const installed = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine);
    CString tutorial; // may come with the program
    if (topic == HelpTutorial && installed && installed->Get(u"Misc", u"BurnTutorialPath", tutorial) &&
        ShellOpen(tutorial)) {
        return;
    }
    if (topic >= 0 && topic < static_cast<int>(std::size(Pages))) {
        ShowHelp(Pages[topic]);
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

bool CKVBurnUI::IsFilmComplete() {
    return IsMediaComplete(m_document, {CTPos(0), m_document.GetExtent().GetRight()}, m_acceptedMissing);
}

std::set<CString> CKVBurnUI::GetPresentMedia() {
    const NeededFiles files = FindNeededFiles(m_document, {CTPos(0), m_document.GetExtent().GetRight()});
    const auto paths = files | std::views::keys;
    return {paths.begin(), paths.end()};
}

std::shared_ptr<CExportFile> CKVBurnUI::CreateMovieExportFile(const CExportTemplate& how, const CString& path,
                                                              const FilmPart& part) {
    const auto film = std::make_shared<FilmExport>(m_document, how, path, part.range, part.quality, m_acceptedMissing);
    film->GetFile().SetChapters(part.chapters);
    film->GetFile().SetRoom(part.room);
    if (!film->DecideWhatIsCopied()) {
        return nullptr;
    }
    return {film, &film->GetFile()}; // the preview comes back when it is released
}

bool CKVBurnUI::FindCachedExport(const CExportTemplate& how, const FilmPart& part, CString& path, double& bitRate) {
    if (ExportCache::Instance().FindBest(*m_document.GetTimeline(), how, part.range, part.quality, part.chapters, path,
                                         bitRate) &&
        !IsTooLarge(path, how, part)) {
        return true;
    }
    path.Empty();
    bitRate = 0;
    return false;
}

void CKVBurnUI::CacheExportRange(const CExportTemplate& how, const CString& path, const FilmPart& part) {
    ExportCache::Instance().Add(path, *m_document.GetTimeline(), how, part.range, part.quality, part.chapters);
}

void CKVBurnUI::CacheCopy(const CString& path, const CString& copy) {
    ExportCache::Instance().AddCopy(path, copy);
}

bool CKVBurnUI::UsesFilesOf(const CString& place) const {
    return std::ranges::any_of(m_document.GetTimeline()->GetFileSources(), [&](const Timeline::CFileSource* source) {
        CString path = source->GetFileName();
        while (path.GetLength() > 1 && !OCFileName::IsSameFileAs(path, place)) {
            path = OCFileName::GetPath(path);
        }
        return path.GetLength() > 1;
    });
}

double CKVBurnUI::EstimateVideoBitRate(DocSize::Type type, ULONGLONG size, CTDur duration) {
    const CExportTemplate* const how = GetVideoExportTemplate(type, 0);
    if (!how) {
        return 0;
    }
    const Kernel::CPtr<CExportOptions> options = ReadTemplate(how->GetMediaTemplate(), CExportOptions::Mpeg);
    const double rate = EstimateMpegExportVideoBitRate(size, *options, duration, true);
    return std::trunc(std::max(rate, LowestBitrate) / 1'000) * 1'000;
}
