// The film becomes files, one for each stage. Those of earlier exports are used again.

#include "discdesigner/burning/BurnProject.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/burning/MenuPages.h"
#include "discdesigner/design/Texts.h"
#include "engine/exporting/ExportTemplate.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/discs/WorkFolder.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanAV;

namespace {

constexpr std::size_t MostStages = 99; // on a disc

bool CanWriteInto(const CString& folder) {
    const bool isThere = !KnownFiles::IsSilent(folder) && OCFileName::CreateFolder(folder);
    const CString trial = isThere ? GetTempFileNameW(folder, u"ksf") : CString();
    return !trial.IsEmpty() && DeleteFileW(trial);
}

} // namespace

void BurnProject::PlanExport() {
    if (m_isFromImage || !Initialised()) {
        return;
    }
    m_stages = MakeExportStages(*m_host->GetDoc(), m_host->GetBurnInfo(), GetChapterPlaces());
    m_videoBitrate = EstimateOptimalBitrate();
    if (const CExportTemplate* const how = GetExportTemplate()) {
        for (ExportStage& stage : m_stages) {
            m_host->FindCachedExport(*how, GetFilmPart(stage), stage.path, stage.bitRate);
        }
    }
}

bool BurnProject::IsExported() const {
    return m_isFromImage || (!m_stages.empty() && std::ranges::all_of(m_stages, [this](const ExportStage& stage) {
               return !stage.path.IsEmpty() && stage.bitRate >= m_videoBitrate;
           }));
}

bool BurnProject::ExportStages() {
    if (!Initialised() || m_state != State::Idle) {
        return false;
    }
    m_lastErrorCode = ErrorCode::NoError;
    m_errorDetail.Empty();
    if (m_writesImage && !CanWriteInto(GetImageFolder())) {
        MessageBoxW(LoadAndFormat(Text_NoBurnFolder, GetImageFolder()), MB_ICONERROR);
        return false;
    }
    const CString& base = GetPrefs().tempExportWorkspaceFolder;
    m_workFolder = GetWorkFolder(base.IsEmpty() ? GetTempPathW() : base);
    if (m_workFolder.IsEmpty()) {
        MessageBoxW(LoadAndFormat(Text_NoBurnFolder, base), MB_ICONERROR);
        return false;
    }
    if (!m_isFromImage) {
        PlanExport();
        if (!ValidateLimits() || !ValidateExportBitrate()) {
            return false;
        }
        ChooseEarlierExports();
        if (!ValidateOpticalMediaSize() || !ValidateHDSpace()) {
            return false;
        }
    }
    m_exportStage = 0;
    m_exportSince = GetTickCount();
    m_filmToExport = GetFilmLeft();
    const bool hasPictures = HasMenus() && m_host->GetBurnInfo().showChapters;
    if ((m_filmToExport > 0 || hasPictures) && !m_host->IsFilmComplete()) {
        return false;
    }
    m_shownMedia = hasPictures ? m_host->GetPresentMedia() : std::set<CString>();
    m_writeSeconds = m_isFromImage ? -1 : EstimateWriteSeconds();
    SetState(State::ExportingStages);
    ExportNextStage();
    return true;
}

// What players can't read is refused before the film has been exported for an hour.
bool BurnProject::ValidateLimits() {
    if (m_stages.size() > MostStages) {
        MessageBoxW(LoadAndFormat(Text_TooManyStages, MostStages), MB_ICONERROR);
        return false;
    }
    return !m_stages.empty() && ValidateMenus();
}

CExportTemplate* BurnProject::GetExportTemplate() const {
    CExportTemplate* const chosen = GetPrefs().preDeterminedExport;
    return chosen ? chosen
                  : m_host->GetVideoExportTemplate(m_host->GetBurnInfo().burnDocSize.GetType(), m_videoBitrate);
}

FilmPart BurnProject::GetFilmPart(const ExportStage& stage) const {
    const double share = stage.range.Size().GetSeconds() / std::max(GetFilmDuration().GetSeconds(), 0.001);
    return {stage.range, stage.chapters, GetPrefs().preDeterminedExport ? GetPrefs().preDeterminedQuality : 4,
            IsDVD() ? static_cast<ULONGLONG>(share * static_cast<double>(GetFilmRoom())) : 0};
}

// Exports of a lower bit rate only if the user likes.
void BurnProject::ChooseEarlierExports() {
    const bool areAllThere =
        std::ranges::none_of(m_stages, [](const ExportStage& stage) { return stage.path.IsEmpty(); });
    if (IsExported() || (areAllThere && MessageBoxW(LoadResourceString(Text_LowerBitrateExports),
                                                    MB_YESNO | MB_ICONQUESTION) == IDYES)) {
        return;
    }
    for (ExportStage& stage : m_stages) {
        if (stage.bitRate < m_videoBitrate) {
            stage.path.Empty();
        }
    }
}

// Those who design templates can try them with a film that they have already.
CString BurnProject::ChooseReadyFilm() const {
    if (!m_host->IsDevMode() || GetKeyState(VK_CONTROL) >= 0) {
        return {};
    }
    CFileDialog dialog(true, {}, {}, OFN_FILEMUSTEXIST | OFN_HIDEREADONLY);
    dialog.title = LoadResourceString(Text_ChooseFilm);
    return dialog.DoModal() == IDOK ? dialog.GetPathName() : CString();
}

void BurnProject::ExportNextStage() {
    for (; m_exportStage < m_stages.size(); ++m_exportStage) {
        ExportStage& stage = m_stages[m_exportStage];
        if (const CString ready = ChooseReadyFilm(); !ready.IsEmpty()) {
            stage.path = ready;
            continue;
        }
        if (!stage.path.IsEmpty()) {
            stage.copy = IsToBeCopied(stage) ? MakeStagePath() : CString();
            continue;
        }
        stage.path = MakeStagePath();
        const CExportTemplate* const how = GetExportTemplate();
        const DWORD before = GetTickCount();
        m_exportFile = how ? m_host->CreateMovieExportFile(*how, stage.path, GetFilmPart(stage)) : nullptr;
        m_exportSince += GetTickCount() - before; // the user may have waited for it
        if (how && !m_exportFile) {               // which was too long
            SetState(State::ExportCancelled);
        }
        if (!m_exportFile || !m_exportFile->Start(m_notify)) {
            return OnExportStatus(ExportResult_NotBuilt);
        }
        SetTimer(m_notify, progressTimer, 250);
        return;
    }
    FinaliseExport();
}

double BurnProject::GetFilmLeft() const {
    double seconds = 0;
    for (std::size_t i = m_exportStage; i < m_stages.size(); ++i) {
        const ExportStage& stage = m_stages[i];
        if (m_exportFile && i == m_exportStage) {
            seconds += std::max((stage.range.GetRight() - m_exportFile->GetPos()).GetSeconds(), 0.0);
        } else if (stage.path.IsEmpty()) {
            seconds += stage.range.Size().GetSeconds();
        }
    }
    return seconds;
}

void BurnProject::EstimateTimeLeft() {
    constexpr double LeastShare = 0.005, LeastSeconds = 3; // before, it would be a guess
    const double left = GetFilmLeft(), done = m_filmToExport - left, took = (GetTickCount() - m_exportSince) / 1e3;
    if (!m_isExportPaused && done > m_filmToExport * LeastShare && took > LeastSeconds) {
        m_secondsRemaining = static_cast<int>(took * left / done + m_writeSeconds);
    }
}

// An earlier export may lie where it goes with the program, or in another folder.
bool BurnProject::IsToBeCopied(const ExportStage& stage) const {
    const CString& kept = GetPrefs().exportWorkspaceFolder;
    return !kept.IsEmpty() && !stage.path.IsEmpty() && !OCFileName::IsSameFileAs(OCFileName::GetPath(stage.path), kept);
}

// In the folder where the user keeps them they replace those of the last time, but none that this disc needs.
CString BurnProject::MakeStagePath() const {
    const BurnPrefs& prefs = GetPrefs();
    const bool isKept = !prefs.exportWorkspaceFolder.IsEmpty();
    CString name;
    name.Format(u"%s[%d].mpg", isKept ? prefs.exportPathBaseName : CString(u"Stage"), static_cast<int>(m_exportStage));
    OCFileName path = OCFileName::Join(isKept ? prefs.exportWorkspaceFolder : m_workFolder, name);
    if (!isKept || std::ranges::count(m_stages, CString(path), &ExportStage::path) > 0) {
        path.MakeUnique();
    }
    return path;
}

void BurnProject::OnExportStatus(HRESULT result) {
    if (m_state == State::ExportCancelled) {
        return GenericError(ErrorCode::ExportError);
    }
    if (!IsExporting()) {
        return;
    }
    if (result == ExportResult_NextPass) {
        return m_exportFile->Restart();
    }
    if (FAILED(result)) {
        m_errorDetail = m_exportFile ? m_exportFile->GetReason() : CString();
        return GenericError(ErrorCode::ExportError);
    }
    m_exportFile = nullptr; // the engine has the film again
    KillTimer(m_notify, progressTimer);
    ExportStage& stage = m_stages[m_exportStage++];
    stage.bitRate = m_videoBitrate;
    m_host->CacheExportRange(*GetExportTemplate(), stage.path, GetFilmPart(stage));
    ExportNextStage();
}

void BurnProject::FinaliseExport() {
    m_secondsRemaining = static_cast<int>(m_writeSeconds);
    SetProgress(100);
    if (!MakeScratchFolder()) {
        GenericError(ErrorCode::BurnError);
    } else if (HasMenus()) {
        BeginRendering();
    } else {
        SetState(State::Rendering);
        BeginWriting();
    }
}

std::optional<int> BurnProject::GetExportedChapter() const {
    return m_exportFile ? m_host->GetDoc()->GetChapterAt(m_exportFile->GetPos()) : std::nullopt;
}
