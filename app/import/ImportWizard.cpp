#include "app/import/ImportWizard.h"

#include "app/import/ImportThreads.h"
#include "app/import/RemovableDevices.h"
#include "app/panes/MediaBinCells.h"
#include "app/panes/MediaGallery.h"
#include "app/program/ThreadDlg.h"
#include "platform/base/FolderList.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/DC.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/PropertySheet.h"
#include "platform/windows/TypedPath.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

namespace {

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;

struct RemovableImportState {
    RemovableDevice device;
    std::vector<CString> found;
    std::vector<CString> copies; // for the media pane
};

// --- The device ------------------------------------------------------------------------------------------------------
namespace Devices {
enum Control : UINT { Template = 1145, ListId = 1137, BrowseId = 1143, FolderId, ShowAllId = 1146 };
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF,
     u"The following removable devices have been found.  Select which device you would like to download media from.",
     WS_VISIBLE, 7, 7, 366, 18},
    {u"STATIC", 0xFFFF,
     u"If the chosen device contains multiple folders, you can then choose the specific folder from which you wish to "
     u"download media by clicking Browse.  If the chosen device does not contain any folders, this option will not be "
     u"available.",
     WS_VISIBLE, 7, 29, 366, 26},
    {u"STATIC", 0xFFFF, u"When you are finished, click Next to proceed.", WS_VISIBLE, 7, 59, 366, 10},
    {u"STATIC", 0xFFFF, u"&Devices:", WS_VISIBLE, 7, 82, 40, 8},
    {u"COMBOBOX", ListId, u"", Tab | CBS_DROPDOWNLIST, 50, 79, 250, 100},
    {u"BUTTON", ShowAllId, u"&Show non-removable storage devices", Tab | BS_AUTOCHECKBOX, 50, 98, 250, 10},
    {u"STATIC", 0xFFFF, u"&Folder:", WS_VISIBLE, 7, 120, 40, 8},
    {u"EDIT", FolderId, u"", WS_VISIBLE | WS_BORDER | WS_DISABLED | ES_AUTOHSCROLL, 50, 117, 250, 14},
    {u"BUTTON", BrowseId, u"&Browse...", Tab, 306, 117, 60, 14},
};
} // namespace Devices

// Directly in it; none when the device has been taken away, or does not answer.
std::vector<std::filesystem::path> ListFolders(const std::filesystem::path& path) {
    std::vector<std::filesystem::path> folders;
    if (KnownFiles::IsSilent(FromNative(path.native()))) {
        return folders;
    }
    std::error_code failed, unknown;
    for (const auto& entry : ListFolder(path, failed)) {
        if (entry.is_directory(unknown)) {
            folders.push_back(entry.path());
        }
    }
    return folders;
}

// Where phones keep what was filmed; else the whole device.
CString FindCameraFolder(const RemovableDevice& device) {
    if (device.isRemote) {
        for (const auto& storage : ListFolders(ToNative(device.path))) {
            std::error_code unknown;
            for (const auto& folder : {storage, storage / "DCIM"}) {
                if (folder.filename() == "DCIM" && std::filesystem::is_directory(folder, unknown)) {
                    return FromNative(folder.string());
                }
            }
        }
    }
    return {};
}

class CRemovableDeviceSheetPageOne : public CPropertyPage {
public:
    explicit CRemovableDeviceSheetPageOne(RemovableImportState& state)
        : CPropertyPage(Devices::Template), m_state(state) {}

private:
    static constexpr const char16_t* ShowAllSetting = u"RemovableDevices_ShowAll";

    bool OnInitDialog() override {
        CPropertyPage::OnInitDialog();
        FillList();
        return true;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Control(exchange, Devices::ListId, m_list);
        DDX_Check(exchange, Devices::ShowAllId, m_showsAll);
    }
    void OnSetActive() override { UpdateNext(); } // who comes back finds the chosen folder

    // Devices without files are there to be seen, but cannot be chosen.
    void FillList() {
        const CWaitCursor wait;
        m_devices = FindRemovableDevices(m_showsAll);
        m_hasFiles = HaveFiles(m_devices);
        m_list.ResetContent();
        for (std::size_t i = 0; i < m_devices.size(); ++i) {
            m_list.AddString(m_devices[i].name +
                             (m_hasFiles[i] ? CString() : u"   " + Translated(u"(No files detected)")));
        }
        if (m_devices.empty()) {
            m_list.AddString(Translated(u"<No removable devices found>"));
        }
        m_list.AddString(Translated(u"<Refresh device list...>"));
        m_list.SetCurSel(0);
        OnChosen();
    }

    const RemovableDevice* GetDevice() const {
        const auto chosen = static_cast<std::size_t>(m_list.GetCurSel());
        return chosen < m_devices.size() && m_hasFiles[chosen] ? &m_devices[chosen] : nullptr;
    }
    void OnChosen() {
        if (m_list.GetCurSel() == m_list.GetCount() - 1) {
            return FillList();
        }
        const RemovableDevice* const device = GetDevice();
        SetDlgItemText(Devices::FolderId, device ? FindCameraFolder(*device) : CString());
        GetDlgItem(Devices::BrowseId)->EnableWindow(device && !ListFolders(ToNative(device->path)).empty());
        UpdateNext();
    }
    void UpdateNext() {
        GetSheet()->SetWizardButtons(PSWIZB_NEXT);
        GetSheet()->GetDlgItem(ID_WIZNEXT)->EnableWindow(GetDevice() != nullptr);
    }
    void OnShowAll() {
        UpdateData(true);
        GetAppAttributesMgr().Set(ShowAllSetting, m_showsAll);
        FillList();
    }
    void OnBrowse() {
        const CString typed = GetDlgItemText(Devices::FolderId);
        const CString folder =
            ChooseFolder(Translated(u"Select the folder from which you would like to download media"),
                         typed.IsEmpty() ? GetDevice()->path : typed, this);
        if (!folder.IsEmpty()) {
            SetDlgItemText(Devices::FolderId, folder);
        }
    }

    int OnWizardNext() override {
        m_state.device = *GetDevice();
        const CString folder = GetDlgItemText(Devices::FolderId);
        std::set<CString> extensions;
        for (const auto* const types : {&GetAppAttributesMgr().VideoTypes, &GetAppAttributesMgr().ImageTypes,
                                        &GetAppAttributesMgr().AudioTypes}) {
            extensions.insert(types->begin(), types->end());
        }
        CFindItemsThread scan(folder.IsEmpty() ? m_state.device.path : folder, std::move(extensions));
        if (CThreadDlg(scan, false).DoModal() != IDOK) {
            return -1;
        }
        m_state.found = scan.GetPaths();
        return 0;
    }
    DECLARE_MESSAGE_MAP()

    RemovableImportState& m_state;
    CComboBox m_list;
    std::vector<RemovableDevice> m_devices;
    std::vector<bool> m_hasFiles;
    bool m_showsAll = GetAppAttributesMgr().GetBool(ShowAllSetting);
};

BEGIN_MESSAGE_MAP(CRemovableDeviceSheetPageOne, CPropertyPage)
ON_CONTROL(CBN_SELCHANGE, Devices::ListId, OnChosen)
ON_COMMAND(Devices::ShowAllId, OnShowAll)
ON_COMMAND(Devices::BrowseId, OnBrowse)
END_MESSAGE_MAP()

// --- The media -------------------------------------------------------------------------------------------------------
namespace Media {
enum Control : UINT {
    Template = 705,
    SelectAllId = 3,
    SelectNoneId,
    FolderId = 1005,
    BrowseId = 1051,
    GalleryId = 1067,
    ByDateId = 1140,
    AddId
};
constexpr CRect GalleryPlace(7, 84, 373, 186);
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF,
     u"Select the media you wish to download from the list below, and where on your computer you wish to download to.  "
     u"You can also choose to create subfolders within the chosen download location of the media item's modified date.",
     WS_VISIBLE, 7, 7, 366, 26},
    {u"STATIC", 0xFFFF, u"When you are done, click Finish to begin the download.", WS_VISIBLE, 7, 36, 366, 10},
    {u"STATIC", 0xFFFF, u"&Destination:", WS_VISIBLE, 7, 53, 46, 8},
    {u"EDIT", FolderId, u"", Tab | WS_BORDER | ES_AUTOHSCROLL, 56, 50, 286, 14},
    {u"BUTTON", BrowseId, u"...", Tab, 348, 50, 25, 14},
    {u"BUTTON", ByDateId, u"&Create subfolders of media modified date", Tab | BS_AUTOCHECKBOX, 56, 69, 286, 10},
    {u"BUTTON", SelectAllId, u"Select &All", Tab, 7, 190, 60, 14},
    {u"BUTTON", SelectNoneId, u"Select &None", Tab, 71, 190, 60, 14},
    {u"BUTTON", AddId, u"Automatically add downloaded media to the &Media Pane", Tab | BS_AUTOCHECKBOX, 140, 192, 230,
     10},
};
} // namespace Media

constexpr UINT VideoPicture = 41501, PhotoPicture = 41502;
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, VideoPicture, "app/panes/media-video.png"},
                                           {Resources::Picture::Png, PhotoPicture, "app/import/photo.png"}};
const Resources::Add addPictures(Pictures);

// Of a file that is only fetched when it is read: its name must do.
class CRemoteFileCell : public GalleryCell {
public:
    explicit CRemoteFileCell(const CString& path) : m_path(path) {}
    const CString& GetPath() const { return m_path; }

    CString GetLabel() const override { return OCFileName::GetTitle(m_path); }
    std::unique_ptr<Cell> Clone() const override { return std::make_unique<CRemoteFileCell>(m_path); }
    void DrawIcon(CDC& dc, const CRect& rect) override {
        const CString extension = OCFileName::GetExt(m_path).MakeLower();
        const auto isOneOf = [&](const std::vector<CString>& types) {
            return std::ranges::count(types, extension) > 0;
        };
        DrawPicture(dc,
                    isOneOf(GetAppAttributesMgr().AudioTypes)   ? AudioPicture
                    : isOneOf(GetAppAttributesMgr().ImageTypes) ? PhotoPicture
                                                                : VideoPicture,
                    rect);
    }
    std::optional<Preview> BuildPreview(const PreviewTarget&) override { return {}; }

private:
    const CString m_path;
};

class CRemovableDeviceSheetPageTwo : public CPropertyPage {
public:
    explicit CRemovableDeviceSheetPageTwo(RemovableImportState& state)
        : CPropertyPage(Media::Template), m_state(state) {}

private:
    // Tells the page how much is selected.
    class Gallery : public CMediaGallery {
    public:
        explicit Gallery(CRemovableDeviceSheetPageTwo& page) : m_page(page) { SetDraggable(false); }

    private:
        bool CanRename(const OrvanUiGdi::TreeList::Item&) const override { return false; }
        void OnSelectionChanged() override {
            CMediaGallery::OnSelectionChanged();
            m_page.UpdateFinish();
        }
        void OnPaintBackground(CDC& dc, const CRect& rect) override {
            CMediaGallery::OnPaintBackground(dc, rect);
            if (m_page.m_state.found.empty()) {
                CRect place = rect;
                place.DeflateRect(10, rect.Height() / 2 - 10, 10, 0);
                dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
                dc.DrawText(Translated(u"No media were found there"), &place, DT_CENTER | DT_WORDBREAK);
            }
        }
        CRemovableDeviceSheetPageTwo& m_page;
    };

    bool OnInitDialog() override {
        CPropertyPage::OnInitDialog();
        CRect place = Media::GalleryPlace;
        MapDialogRect(&place);
        m_gallery.Create(this, Media::GalleryId);
        m_gallery.MoveWindow(place);
        return true;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Path(exchange, Media::FolderId, m_folder);
        DDX_Check(exchange, Media::ByDateId, m_byDate);
        DDX_Check(exchange, Media::AddId, m_adds);
    }
    void OnSetActive() override {
        m_gallery.SetSelection({});
        m_gallery.Clear();
        for (const CString& path : m_state.found) {
            if (m_state.device.isRemote) {
                m_gallery.GetRootFolder().Add(std::make_unique<CRemoteFileCell>(path));
            } else {
                m_gallery.GetRootFolder().Add(CMediaBinCell::Create(CMediaItem(path)));
            }
        }
        m_gallery.UpdateLayout();
        m_gallery.SelectAllCells();
        UpdateFinish();
    }
    void UpdateFinish() { // also when there is nothing to copy: the wizard has done its work
        const bool canFinish = m_state.found.empty() || !m_gallery.GetSelectedCells().empty();
        GetSheet()->SetWizardButtons(PSWIZB_BACK | (canFinish ? PSWIZB_FINISH : PSWIZB_DISABLEDFINISH));
    }

    void OnBrowse() {
        const CString folder = ChooseFolder(Translated(u"Destination"), GetDlgItemText(Media::FolderId), this);
        if (!folder.IsEmpty()) {
            SetDlgItemText(Media::FolderId, folder);
        }
    }
    void OnSelectAll() { m_gallery.SelectAllCells(); }
    void OnSelectNone() { m_gallery.SetSelection({}); }

    bool OnWizardFinish() override {
        if (m_folder.IsEmpty() || KnownFiles::IsSilent(m_folder) || !OCFileName::CreateFolder(m_folder)) {
            AfxMessageBox(FormatTranslated(u"Could not create folder '%s'", m_folder), MB_ICONWARNING);
            return false;
        }
        GetAppAttributesMgr().Set(u"Capture Path", m_folder);
        std::vector<CString> paths;
        for (const OrvanUiGdi::TreeList::Cell* const cell : m_gallery.GetSelectedCells()) {
            const auto* const remote = dynamic_cast<const CRemoteFileCell*>(cell);
            paths.push_back(remote ? remote->GetPath() : dynamic_cast<const CFileCell&>(*cell).GetPath());
        }
        if (paths.empty()) {
            return true;
        }
        CDownloadItemsThread copying(std::move(paths), m_folder, m_byDate);
        if (CThreadDlg(copying, true).DoModal() != IDOK) {
            return false;
        }
        if (m_adds) {
            m_state.copies = copying.GetCopies();
        }
        return true;
    }
    DECLARE_MESSAGE_MAP()

    RemovableImportState& m_state;
    Gallery m_gallery{*this};
    CString m_folder = GetFolderSetting(u"Capture Path");
    bool m_byDate = false;
    bool m_adds = true;
};

BEGIN_MESSAGE_MAP(CRemovableDeviceSheetPageTwo, CPropertyPage)
ON_COMMAND(Media::BrowseId, OnBrowse)
ON_COMMAND(Media::SelectAllId, OnSelectAll)
ON_COMMAND(Media::SelectNoneId, OnSelectNone)
END_MESSAGE_MAP()

constexpr Resources::Dialog Dialogs[] = {
    {Devices::Template, u"Choose removable device", WS_CHILD, 380, 205, Devices::Controls},
    {Media::Template, u"Choose media to download", WS_CHILD, 380, 211, Media::Controls},
};
const Resources::Add addDialogs(Dialogs);

} // namespace

std::vector<CString> RunRemovableDeviceImport() {
    RemovableImportState state;
    CRemovableDeviceSheetPageOne devices(state);
    CRemovableDeviceSheetPageTwo media(state);
    CPropertySheet wizard(Translated(u"Get Media"));
    wizard.AddPage(&devices);
    wizard.AddPage(&media);
    return wizard.DoModal() == static_cast<int>(ID_WIZFINISH) ? state.copies : std::vector<CString>();
}
