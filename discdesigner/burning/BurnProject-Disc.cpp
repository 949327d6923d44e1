// The disc is built of the exported films, and written.

#include "discdesigner/burning/BurnProject.h"
#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/Texts.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/windows/DriveWait.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Texts.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanAV;
using namespace OrvanBurnAS;

bool BurnProject::MakeScratchFolder() {
    m_scratchFolder = OCFileName::Join(m_workFolder, u"disc");
    OCFileName::DeleteDirectory(m_scratchFolder); // of a job that went wrong
    if (!OCFileName::CreateFolder(m_scratchFolder)) {
        m_errorDetail = LoadAndFormat(Text_NoBurnFolder, m_scratchFolder);
        return false;
    }
    return true;
}

void BurnProject::BeginWriting() {
    if (!InitialiseBurn()) {
        GenericError(ErrorCode::BurnError);
    }
}

bool BurnProject::InitialiseBurn() {
    const bool isReady = m_isFromImage && m_imageType == DiscImageType::ISO;
    return isReady ? Burn({}) : Burn(m_qdiInfo ? m_qdiInfo->CreateProject(m_scratchFolder) : CreateProject());
}

CDiscProject BurnProject::CreateProject() const {
    const BurnInfo& info = m_host->GetBurnInfo();
    CDiscProject project;
    project.type = IsDVD() ? ProjectType::DVD : ProjectType::VCD;
    project.format = info.burnDocSize.IsPAL() ? TVFormat::PAL : TVFormat::NTSC;
    project.isWidescreen = info.burnDocSize.IsWideScreen();
    project.label = m_burnLabel;
    project.scratchFolder = m_scratchFolder;
    constexpr int MenuBitRates[] = {5'000'000, 7'000'000, 9'000'000}; // the last is as much as players read
    project.menuBitRate = MenuBitRates[info.prefs.transcodeQuality];
    for (const ExportStage& stage : m_stages) {
        CDiscMovie& movie = project.movies.emplace_back(stage.path);
        movie.copy = stage.copy;
        if (stage.goesOn) {
            movie.next = {CDiscLink::Movie, static_cast<int>(project.movies.size())};
        } else if (!m_menus.empty()) {
            movie.next = {CDiscLink::Menu, stage.returnMenu};
        }
        const double rate = info.burnDocSize.GetFrameRate();
        const std::int64_t first = GetFirstPicture(stage.range.GetLeft(), rate);
        for (const CTPos chapter : stage.chapters) {
            movie.chapters.push_back((FrameStart(GetFirstPicture(chapter, rate) - first, rate) - CTPos()).GetSeconds());
        }
    }
    project.menus = m_menus;
    project.first = {m_menus.empty() || info.HasIntro() ? CDiscLink::Movie : CDiscLink::Menu};
    if (m_menus.empty() && info.loopPlayback) {
        project.movies.back().next = project.first;
    }
    return project;
}

bool BurnProject::Burn(const CDiscProject& project) {
    SetProgress(0);
    SetState(State::Burning);
    CBurnEngine& engine = CBurnEngine::Instance();
    const CDeviceInfo* const device = GetActiveDevice();
    if (m_writesImage && m_imageType == DiscImageType::QDI) {
        engine.BuildProjectToFolder(project, m_imagePath, m_notify);
    } else if (m_writesImage && m_imageType == DiscImageType::ISO) {
        engine.BuildProjectToISO(project, m_imagePath, m_notify);
    } else if (m_writesImage || !device) {
        return false;
    } else if (m_isFromImage && m_imageType == DiscImageType::ISO) {
        engine.BuildISOToDisc(m_imagePath, *device, m_speed, m_notify);
    } else {
        engine.BuildProjectToDisc(project, *device, m_speed, m_notify);
    }
    return true;
}

void BurnProject::SetDiscImageWrite(DiscImageType type, const CString& path) {
    m_writesImage = true;
    m_imageType = type;
    m_imagePath = FullPath(path);
}

CString BurnProject::GetImageFolder() const {
    return m_imageType == DiscImageType::QDI ? m_imagePath : OCFileName::GetPath(m_imagePath);
}

bool BurnProject::ValidateWriteDst() {
    return !m_writesImage || (!IsOnSilentDrive(GetImageFolder(), StandardTexts::DriveIsSilent) &&
                              (m_imageType == DiscImageType::QDI ? ValidateFolder() : ValidateImage()));
}

// Before the film is exported for an hour.
static bool MayBeMade(const CString& path) {
    if (const CString folder = OCFileName::GetPath(path); !OCFileName::CreateFolder(folder)) {
        AfxMessageBox(LoadAndFormat(Text_NoBurnFolder, folder), MB_ICONERROR);
        return false;
    }
    CFileException error;
    if (CReplaceFile().Open(path, CFile::modeCreate | CFile::modeWrite, &error)) {
        return true;
    }
    CString reason;
    error.GetErrorMessage(reason);
    AfxMessageBox(reason, MB_ICONERROR);
    return false;
}

bool BurnProject::ValidateImage() {
    if (const CString sheet = IsDVD() ? CString() : FindForeignCueSheet(m_imagePath); !sheet.IsEmpty()) {
        MessageBoxW(LoadAndFormat(Text_ForeignCueSheet, sheet), MB_ICONERROR);
        return false;
    }
    if (m_host && m_host->UsesFilesOf(m_imagePath)) {
        MessageBoxW(LoadAndFormat(Text_ImageInUse, m_imagePath), MB_ICONERROR);
        return false;
    }
    return MayBeMade(m_imagePath);
}

// The disc goes into a folder of its name. An older disc there is replaced once the new one is complete. Any other
// folder is refused: it may hold all the user's photos, and just have the film's name.
bool BurnProject::ValidateFolder() {
    if (m_burnLabel.IsEmpty() || m_burnLabel == u"." || m_burnLabel == u".." || m_burnLabel.FindOneOf(u"/\\") >= 0) {
        MessageBoxW(LoadAndFormat(Text_BadFolderName, m_burnLabel), MB_ICONERROR);
        return false;
    }
    const CString folder = OCFileName::Join(m_imagePath, m_burnLabel);
    if (!OCFileName::ExistsAsDir(folder) && !OCFileName::Exists(folder)) {
        return MayBeMade(folder);
    }
    if (!CQDIInfo::Read(OCFileName::Join(folder, m_burnLabel + u".qdi"))) {
        MessageBoxW(LoadAndFormat(Text_FolderNotOurs, folder), MB_ICONERROR);
        return false;
    }
    if (m_host && m_host->UsesFilesOf(folder)) {
        MessageBoxW(LoadAndFormat(Text_FolderInUse, folder), MB_ICONERROR);
        return false;
    }
    return MessageBoxW(LoadAndFormat(Text_ReplaceFolder, m_burnLabel), MB_YESNO | MB_DEFBUTTON2 | MB_ICONQUESTION) ==
           IDYES;
}
