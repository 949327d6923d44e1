#include "discdesigner/burning/BurnProject.h"

#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/Texts.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/discs/WorkFolder.h"
#include "platform/windows/MessageBox.h"
#include "platform/windows/Wnd.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanAV;
using namespace OrvanBurnAS;

// --- Its life --------------------------------------------------------------------------------------------------------
BurnProject::BurnProject(bool writesImage)
    : m_host(BurnUI::Instance()), m_notify(AddWindow(*this)), m_writesImage(writesImage) {
    Init();
}

BurnProject::BurnProject(const CString& imagePath)
    : m_host(BurnUI::Instance()), m_notify(AddWindow(*this)), m_isFromImage(true), m_imagePath(imagePath) {
    const CString extension = OCFileName::GetExt(imagePath);
    if (extension.CompareNoCase(u"iso") == 0) {
        m_imageType = DiscImageType::ISO;
        m_isVideoCdImage = IsVideoCdImage(imagePath);
    } else if (extension.CompareNoCase(u"qdi") == 0) {
        m_qdiInfo = CQDIInfo::Read(imagePath);
        m_imageType = m_qdiInfo ? DiscImageType::QDI : DiscImageType::None;
    }
    Init();
    if (m_qdiInfo) {
        m_burnLabel = m_qdiInfo->name;
    }
}

void BurnProject::Init() {
    if (!m_host) {
        m_ownPrefs = std::make_unique<BurnPrefs>();
    }
    const BurnPrefs& prefs = GetPrefs();
    m_burnLabel = prefs.burnLabel;
    m_wantedSpeed = prefs.burnSpeed;
    CBurnEngine& engine = CBurnEngine::Instance();
    engine.StartUp();
    if (prefs.logging) {
        engine.StartLogging(OCFileName::Join(GetSpecialFolder(CSIDL_PERSONAL), u"Disc writing log.txt"));
    }
    if (!m_writesImage) { // which needs no drive
        m_devices = engine.GetDevices();
        const auto last = std::ranges::find(m_devices, prefs.burnDevice, &CDeviceInfo::GetName);
        SetActiveDevice(last == m_devices.end() ? 0 : static_cast<int>(last - m_devices.begin()));
    }
}

BurnProject::~BurnProject() {
    m_exportFile = nullptr;
    RemoveWindow(m_notify);
    CBurnEngine::Instance().ShutDown();
    OCFileName::DeleteDirectory(m_scratchFolder);
    if (m_ownPrefs) {
        m_ownPrefs->WriteCU();
    }
}

BurnPrefs& BurnProject::GetPrefs() const {
    return m_ownPrefs ? *m_ownPrefs : m_host->GetBurnInfo().prefs;
}

bool BurnProject::Initialised() const {
    return m_isFromImage ? m_imageType != DiscImageType::None
                         : m_host && m_host->GetDoc() && m_host->GetDoc()->GetNumChapters() > 0;
}

// --- What others report ----------------------------------------------------------------------------------------------
LRESULT BurnProject::WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == CExportFile::Message && wParam == CExportFile::Notice_Status) {
        OnExportStatus(static_cast<HRESULT>(lParam));
    } else if (message == CProgressInfo::Message) {
        OnBurnProgress(*TakeProgress(lParam));
    } else if (message == WM_TIMER && wParam == renderTimer) {
        if (m_state == State::Rendering) {
            RenderNextPage();
        } else {
            GenericError(ErrorCode::RenderError); // it was given up
        }
    } else if (message == WM_TIMER && m_exportFile) {
        const CTRange film(m_stages.front().range.GetLeft(), m_stages.back().range.GetRight());
        EstimateTimeLeft();
        SetProgress(std::clamp(film.GetParam(m_exportFile->GetPos()), 0.0, 1.0) * 100);
    }
    return 0;
}

void BurnProject::OnBurnProgress(const CProgressInfo& info) {
    const bool isErase = m_state == State::Erasing || m_state == State::EraseCancelling;
    const bool isBurn = m_state == State::Burning || m_state == State::BurnCancelling;
    if (info.type == CProgressInfo::Failed) {
        m_errorDetail = info.message;
        GenericError(isErase ? ErrorCode::EraseError : isBurn ? ErrorCode::BurnError : ErrorCode::BurnASError);
    } else if (!IsCancelled() && (isErase || isBurn)) {
        if (info.type == CProgressInfo::Done) {
            for (const ExportStage& stage : m_stages) {
                if (!stage.copy.IsEmpty()) {
                    m_host->CacheCopy(stage.path, stage.copy);
                }
            }
            SetProgress(100);
            return GenericError(isErase ? ErrorCode::EraseComplete : ErrorCode::BurnComplete);
        }
        if (!info.message.IsEmpty()) {
            m_burnMessage = info.message;
        }
        if (info.secondsRemaining >= 0 || isErase) { // until then, what was thought before
            m_secondsRemaining = info.secondsRemaining;
        }
        SetProgress(info.percent);
    }
}

// --- States ----------------------------------------------------------------------------------------------------------
void BurnProject::SetState(State state) {
    if (state != m_state) {
        m_previousState = std::exchange(m_state, state);
        m_keepAwake.Set(state == State::Idle || state == State::Failed ? KeepAwake::Nothing : KeepAwake::Working);
    }
}

void BurnProject::SetProgress(double percent) {
    m_progress = percent;
}

void BurnProject::GenericError(ErrorCode code) {
    KillTimer(m_notify, progressTimer);
    KillTimer(m_notify, renderTimer);
    m_exportFile = nullptr;
    m_menus.clear();
    m_isExportPaused = false;
    m_secondsRemaining = -1;
    m_burnMessage.Empty();
    OCFileName::DeleteDirectory(m_scratchFolder);
    m_scratchFolder.Empty();
    m_lastErrorCode = code;
    const bool isDone = code == ErrorCode::BurnComplete || code == ErrorCode::EraseComplete;
    SetProgress(0);
    SetState(isDone ? State::Idle : State::Failed);
}

bool BurnProject::Reset() {
    if (m_state == State::Failed) {
        m_errorDetail.Empty();
        SetState(State::Idle);
    }
    return m_state == State::Idle;
}

int BurnProject::MessageBoxW(const CString& text, UINT style) {
    const CWnd* const owner = m_host ? m_host->GetMainWnd() : nullptr;
    return ::MessageBoxW(owner ? owner->m_hWnd : nullptr, text, {}, style);
}

bool BurnProject::CancelMsg() {
    return MessageBoxW(LoadResourceString(Text_CancelWrite), MB_YESNO | MB_DEFBUTTON2 | MB_ICONEXCLAMATION) == IDYES;
}

bool BurnProject::Cancel() {
    const bool isBusy =
        IsExporting() || m_state == State::Rendering || m_state == State::Burning || m_state == State::Erasing;
    if (isBusy && !CancelMsg()) {
        return false;
    }
    if (IsExporting()) {
        SetState(State::ExportCancelled);
        m_exportFile = nullptr; // nothing of its file stays
        PostMessage(m_notify, CExportFile::Message, CExportFile::Notice_Status, E_ABORT);
    } else if (m_state == State::Rendering) {
        SetState(State::RenderCancelled);
    } else if (m_state == State::Burning || m_state == State::Erasing) {
        SetState(m_state == State::Burning ? State::BurnCancelling : State::EraseCancelling);
        CBurnEngine::Instance().AbortOperation();
    } else {
        return !isBusy; // else it has ended while the user was asked, and shall see how
    }
    return true;
}

bool BurnProject::PauseExport() {
    if (IsExporting() && m_exportFile && !m_isExportPaused) {
        m_isExportPaused = true;
        m_keepAwake.Set(KeepAwake::Nothing);
        m_pausedSince = GetTickCount();
        m_exportFile->Suspend();
    }
    return IsExporting();
}

bool BurnProject::ResumeExport() {
    if (IsExporting() && m_exportFile && m_isExportPaused) {
        m_isExportPaused = false;
        m_keepAwake.Set(KeepAwake::Working);
        m_exportSince += GetTickCount() - m_pausedSince;
        m_exportFile->Resume();
    }
    return IsExporting();
}
