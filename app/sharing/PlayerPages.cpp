// An export for a small player: the user chooses the player, and a connected one gets the file at once.

#include "app/document/FilmPicture.h"
#include "app/exporting/ExportWizard.h"
#include "app/import/RemovableDevices.h"
#include "app/program/ThreadDlg.h"
#include "app/sharing/PlayerFolder.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

#include <cmath>

using namespace OrvanAV;

namespace {

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr DWORD First = Tab | WS_GROUP | BS_AUTORADIOBUTTON, Other = WS_VISIBLE | BS_AUTORADIOBUTTON;

namespace Player {
enum Control : UINT { Template = 1424, TransferId = 1141, PALId = 5000, NTSCId, iPodId, PSPId, LowId, HighId };
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Player", WS_VISIBLE | BS_GROUPBOX, 10, 8, 164, 32},
    {u"BUTTON", iPodId, u"&iPod", First, 18, 21, 60, 12},
    {u"BUTTON", PSPId, u"P&SP", Other, 92, 21, 60, 12},
    {u"BUTTON", 0xFFFF, u"Video standard", WS_VISIBLE | BS_GROUPBOX, 10, 46, 164, 32},
    {u"BUTTON", PALId, u"&PAL", First, 18, 59, 60, 12},
    {u"BUTTON", NTSCId, u"N&TSC", Other, 92, 59, 60, 12},
    {u"BUTTON", 0xFFFF, u"Quality", WS_VISIBLE | BS_GROUPBOX, 10, 84, 164, 32},
    {u"BUTTON", LowId, u"&Low", First, 18, 97, 60, 12},
    {u"BUTTON", HighId, u"&High", Other, 92, 97, 60, 12},
    {u"BUTTON", TransferId, u"&Upload exported file to PSP", Tab | WS_GROUP | BS_AUTOCHECKBOX, 10, 124, 164, 12},
};
} // namespace Player

namespace Upload {
enum Control : UINT { Template = 133, KeepId = 1071, DevicesId = 1123, TitleId = 1125 };
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"Select a &PSP to upload to:", WS_VISIBLE, 10, 10, 200, 9},
    {u"COMBOBOX", DevicesId, u"", Tab | CBS_DROPDOWNLIST, 10, 22, 240, 100},
    {u"STATIC", 0xFFFF, u"Movie &title:", WS_VISIBLE, 10, 46, 200, 9},
    {u"EDIT", TitleId, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 10, 58, 240, 14},
    {u"BUTTON", KeepId, u"&Keep a local copy of the exported movie", Tab | BS_AUTOCHECKBOX, 10, 82, 240, 12},
};
} // namespace Upload

constexpr Resources::Dialog Dialogs[] = {
    {Player::Template, u"iPod/PSP", WS_CHILD, 360, 194, Player::Controls},
    {Upload::Template, u"Upload to PSP", WS_CHILD, 360, 194, Upload::Controls},
};
const Resources::Add addDialogs(Dialogs);

// --- The player ------------------------------------------------------------------------------------------------------
struct PlayerFormat { // as its radio buttons count
    int player = 0;
    int standard = 0;
    int quality = 1;
    bool isWide = false;

    friend bool operator==(const PlayerFormat&, const PlayerFormat&) = default;
};

std::optional<PlayerFormat> GetFormat(const CMediaTemplate& of) {
    const Kernel::CPtr<CExportOptions> options = ReadTemplate(of, CExportOptions::Mp4);
    const std::int32_t type = options->GetOr(GUID_OptionMP4Type, 0);
    if (type != MP4_iPod && type != MP4_PSP) {
        return {};
    }
    const FrameAspectRatio shape =
        GetFrameAspectRatio(options->GetOr(GUID_OptionPixelAspectRatio, 1.0), options->GetOr(GUID_OptionSize, CSize()));
    return PlayerFormat{.player = type == MP4_PSP,
                        .standard = options->GetOr(GUID_OptionVideoStandard, 0) != VideoStandard_PAL,
                        .quality = of.GetCategory().Find(u"HIGH") >= 0,
                        .isWide = shape == Aspect_16x9};
}

class ExportWizardMP4Page : public ExportWizardPage {
public:
    explicit ExportWizardMP4Page(ExportWizard& wizard) : ExportWizardPage(Player::Template, wizard) {}

private:
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Radio(exchange, Player::iPodId, m_format.player);
        DDX_Radio(exchange, Player::PALId, m_format.standard);
        DDX_Radio(exchange, Player::LowId, m_format.quality);
        DDX_Check(exchange, Player::TransferId, GetData().record.autoTransfer);
    }
    // As the last time, or as the film is.
    void OnSetActive() override {
        ExportWizardPage::OnSetActive();
        GetData().record.quality = ExportRecord::BestQuality;
        const CVideoStreamInfo& film = GetData().fileTypeFactory->GetVideoFormat();
        const CExportTemplate* const last = GetData().GetTemplate();
        m_format = last ? GetFormat(last->GetMediaTemplate()).value_or(m_format) : m_format;
        m_format.standard = std::fmod(film.GetFrameRate(), 25) != 0;
        m_format.isWide = GetFrameAspectRatio(film.GetDIBFormat()) == Aspect_16x9;
        UpdateData(false);
        OnChange();
    }
    void ApplyControls() override {
        UpdateData(true);
        CExportFileType* const type = GetData().GetFileType();
        for (int i = 0; const CMediaTemplate* const candidate = type ? type->GetTemplate(i) : nullptr; ++i) {
            if (!candidate->IsCustomTemplate() && GetFormat(*candidate) == m_format) {
                type->SelectExporter(i);
                return;
            }
        }
    }
    void OnChange() {
        ApplyControls();
        const bool isPSP = m_format.player == 1;
        GetDlgItem(Player::TransferId)->ShowWindow(isPSP ? SW_SHOW : SW_HIDE);
        m_wizard.SetWizardButtons(isPSP && GetData().record.autoTransfer ? PSWIZB_NEXT : PSWIZB_FINISH);
    }
    int OnWizardNext() override {
        m_wizard.PushHistory(*this);
        return Upload::Template;
    }
    bool OnWizardFinish() override { return m_wizard.ChooseOutputFile() && m_wizard.Finish(); }
    DECLARE_MESSAGE_MAP()

    PlayerFormat m_format;
};

BEGIN_MESSAGE_MAP(ExportWizardMP4Page, ExportWizardPage)
ON_COMMAND_RANGE(Player::PALId, Player::HighId, OnChange)
ON_COMMAND(Player::TransferId, OnChange)
END_MESSAGE_MAP()

// --- Onto it ---------------------------------------------------------------------------------------------------------
class ExportWizardPSPUploadPage : public ExportWizardPage {
public:
    explicit ExportWizardPSPUploadPage(ExportWizard& wizard) : ExportWizardPage(Upload::Template, wizard) {}

private:
    static constexpr UINT LookTime = 2000; // milliseconds until players are looked for again

    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Control(exchange, Upload::DevicesId, m_list);
        DDX_Text(exchange, Upload::TitleId, GetData().title);
        DDX_Check(exchange, Upload::KeepId, m_keepsCopy);
    }
    void OnSetActive() override {
        ExportWizardPage::OnSetActive();
        UpdateData(false);
        m_wizard.SetWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
        FindPlayers();
        SetTimer(1, LookTime);
    }
    bool OnKillActive() override {
        KillTimer(1);
        return ExportWizardPage::OnKillActive();
    }

    void FindPlayers() {
        std::vector<RemovableDevice> players = FindRemovableDevices(false);
        std::erase_if(players,
                      [](const RemovableDevice& device) { return device.identifier.Find(u"DiskSony____PSP") < 0; });
        const auto getPath = [](const RemovableDevice& player) { return player.path; };
        if (std::ranges::equal(players, m_players, {}, getPath, getPath)) {
            return;
        }
        m_players = std::move(players);
        m_list.ResetContent();
        for (const RemovableDevice& player : m_players) {
            m_list.AddString(player.path + u" (" + player.name + u")");
        }
        m_list.SetCurSel(0);
    }
    void OnTimer(UINT_PTR) { FindPlayers(); }

    // A copy that nobody wants to keep goes when the program ends; until then, the same film is not exported again.
    bool OnWizardFinish() override {
        const auto chosen = static_cast<std::size_t>(m_list.GetCurSel());
        const bool isThere = chosen < m_players.size();
        if (!isThere) {
            if (AfxMessageBox(
                    Translated(u"No PSP found. Click \"OK\" to export a file to the local hard disk only. Click "
                               u"\"Cancel\" to return to the dialog. Then make sure a PSP is connected to the machine "
                               u"and in USB Connection mode."),
                    MB_OKCANCEL | MB_ICONWARNING) != IDOK) {
                return Stay();
            }
            m_keepsCopy = true;
            UpdateData(false);
        }
        const CString folder = GetAppAttributesMgr().GetString(u"PSP Upload Path");
        const CString target = isThere ? FindFreeFilmPath(OCFileName::Join(m_players[chosen].path, folder)) : CString();
        if (!(m_keepsCopy ? m_wizard.ChooseOutputFile() : m_wizard.UseTemporaryFile()) || !m_wizard.Finish()) {
            return Stay();
        }
        return !isThere || Transfer(target) || Stay();
    }
    bool Stay() {
        SetTimer(1, LookTime);
        return false;
    }

    bool Transfer(const CString& target) {
        CCopyFilmThread copying(GetData().fileTypeFactory->GetPathName(), target);
        CThreadDlg(copying, true, Translated(u"Uploading to PSP")).DoModal();
        if (!copying.HasSucceeded()) {
            AfxMessageBox(Translated(u"Upload failed"), MB_ICONWARNING);
            return false;
        }
        const CTPos start = GetData().GetExportRange().GetLeft();
        SaveFilmPicture(GrabTimelinePicture(start, false, true), target); // it plays without one, too
        AfxMessageBox(Translated(u"Upload succeeded"), MB_ICONINFORMATION);
        return true;
    }
    DECLARE_MESSAGE_MAP()

    CComboBox m_list;
    std::vector<RemovableDevice> m_players;
    bool m_keepsCopy = false;
};

BEGIN_MESSAGE_MAP(ExportWizardPSPUploadPage, ExportWizardPage)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

// --- The kind of export ----------------------------------------------------------------------------------------------
std::vector<std::unique_ptr<ExportWizardPage>> CreatePages(ExportWizard& wizard) {
    std::vector<std::unique_ptr<ExportWizardPage>> pages;
    pages.push_back(std::make_unique<ExportWizardMP4Page>(wizard));
    pages.push_back(std::make_unique<ExportWizardPSPUploadPage>(wizard));
    return pages;
}

// The other player takes films from a program of its own.
bool IsForPSP(const ExportWizardData& data) {
    const CExportTemplate* const chosen = data.GetTemplate();
    const std::optional<PlayerFormat> format = chosen ? GetFormat(chosen->GetMediaTemplate()) : std::nullopt;
    return format && format->player == 1;
}

const ExportKindSteps::Add addPlayer({.kind = ExportKind::Player,
                                      .isPossible = [] { return true; },
                                      .createPages = CreatePages,
                                      .basicPage = Player::Template,
                                      .lastPage = Upload::Template,
                                      .needsLastPage = IsForPSP,
                                      .advancedSetting = u"Advanced MP4 Export"});

} // namespace
