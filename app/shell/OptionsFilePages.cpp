#include "app/capture/CodecManagerDlg.h"
#include "app/discs/Texts.h"
#include "app/document/KestravaDoc.h"
#include "app/shell/OptionsPages.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/TypedPath.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"

// The pages about files: which are media, and where others are written.

namespace {

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr DWORD Field = Tab | WS_BORDER | ES_AUTOHSCROLL;

// --- File types ------------------------------------------------------------------------------------------------------
namespace AddType {
enum Control : UINT { Template = 140, ExtensionId = 1005 };
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"Extension:", WS_VISIBLE, 7, 10, 40, 8},
    {u"EDIT", ExtensionId, u"", Field, 50, 7, 100, 14},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 46, 28, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 100, 28, 50, 14},
};
} // namespace AddType

class CAddMediaTypeDlg : public CDialog {
public:
    explicit CAddMediaTypeDlg(CWnd* parent) : CDialog(AddType::Template, parent) {}
    const CString& GetExtension() const { return m_extension; }

private:
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Text(exchange, AddType::ExtensionId, m_extension);
        const CString invalid =
            OCFileName::GetInvalidCharacters() + u".|"; // the last one separates them in the settings
        if (exchange->m_bSaveAndValidate && m_extension.FindOneOf(invalid) >= 0) {
            AfxMessageBox(
                FormatTranslated(u"A file extension cannot contain any of the following characters:\n%s", invalid));
            exchange->Fail();
        }
    }
    CString m_extension;
};

namespace FileTypes {
enum Control : UINT { Template = 221, AddId = 1006, RemoveId, ListId, CodecsId = 1046, CodecManagerId };
constexpr Resources::DialogControl Controls[] = {
    {u"LISTBOX", ListId, u"", Tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_SORT, 7, 7, 100, 106},
    {u"BUTTON", AddId, u"&Add...", Tab, 114, 7, 50, 14},
    {u"BUTTON", RemoveId, u"&Remove", Tab, 114, 25, 50, 14},
    {u"BUTTON", CodecsId, u"&Enable third-party codecs", Tab | BS_AUTOCHECKBOX, 180, 9, 126, 10},
    {u"BUTTON", CodecManagerId, u"Codec &Manager...", Tab, 180, 25, 76, 14},
};
} // namespace FileTypes

class COptionsFileTypes : public COptionsPage {
public:
    COptionsFileTypes()
        : COptionsPage(FileTypes::Template, {{FileTypes::CodecsId, u"Use Custom Filters"}}),
          m_types(GetAppAttributesMgr().VideoTypes) {}
    void SaveSettings() override {
        const bool before = GetAppAttributesMgr().GetBool(u"Use Custom Filters");
        COptionsPage::SaveSettings();
        GetAppAttributesMgr().SetVideoTypes(m_types);
        if (before != GetAppAttributesMgr().GetBool(u"Use Custom Filters")) {
            GetOpenDocument()->UpdateCustomFilters();
        }
    }

private:
    bool OnInitDialog() override {
        COptionsPage::OnInitDialog();
        for (const CString& type : m_types) {
            m_list.AddString(type);
        }
        UpdateRemove();
        return true;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        COptionsPage::DoDataExchange(exchange);
        DDX_Control(exchange, FileTypes::ListId, m_list);
        if (exchange->m_bSaveAndValidate) {
            m_types.clear();
            for (int i = 0; i < m_list.GetCount(); ++i) {
                m_types.push_back(m_list.GetText(i).MakeLower());
            }
        }
    }
    void UpdateRemove() {
        if (m_list.GetCurSel() < 0) {
            m_list.SetCurSel(0);
        }
        GetDlgItem(FileTypes::RemoveId)->EnableWindow(m_list.GetCount() > 0);
    }
    void OnAdd() {
        CAddMediaTypeDlg dialog(this);
        if (dialog.DoModal() == IDOK && !dialog.GetExtension().IsEmpty()) {
            m_list.SetCurSel(m_list.AddString(dialog.GetExtension()));
            UpdateRemove();
        }
    }
    void OnRemove() {
        m_list.DeleteString(m_list.GetCurSel());
        UpdateRemove();
    }
    // Its choices count at once, whatever becomes of the options.
    void OnCodecManager() {
        if (CCodecManagerDlg(this).DoModal() == IDOK) {
            GetOpenDocument()->UpdateCustomFilters();
        }
    }
    DECLARE_MESSAGE_MAP()

    CListBox m_list;
    std::vector<CString> m_types;
};

BEGIN_MESSAGE_MAP(COptionsFileTypes, COptionsPage)
ON_COMMAND(FileTypes::AddId, OnAdd)
ON_COMMAND(FileTypes::RemoveId, OnRemove)
ON_COMMAND(FileTypes::CodecManagerId, OnCodecManager)
END_MESSAGE_MAP()

// --- Folders ---------------------------------------------------------------------------------------------------------
namespace Folders {
enum Control : UINT {
    Template = 139,
    CaptureId = 132,
    ExportId = 134,
    ProxyId = 136,
    DiscId = 138,
    PreRenderedId = 140,
    PluginsId = 142,
    TempId = 1065,
    CustomId
};
constexpr UINT BrowseFor(UINT edit) {
    return edit + 1;
}
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0xFFFF, u"&Capture folder:", WS_VISIBLE, 7, 10, 86, 8},
    {u"EDIT", CaptureId, u"", Field, 96, 7, 154, 14},
    {u"BUTTON", BrowseFor(CaptureId), u"Browse...", Tab, 255, 7, 50, 14},
    {u"STATIC", 0xFFFF, u"&Export folder:", WS_VISIBLE, 7, 28, 86, 8},
    {u"EDIT", ExportId, u"", Field, 96, 25, 154, 14},
    {u"BUTTON", BrowseFor(ExportId), u"Browse...", Tab, 255, 25, 50, 14},
    {u"STATIC", 0xFFFF, u"&Proxy files folder:", WS_VISIBLE, 7, 46, 86, 8},
    {u"EDIT", ProxyId, u"", Field, 96, 43, 154, 14},
    {u"BUTTON", BrowseFor(ProxyId), u"Browse...", Tab, 255, 43, 50, 14},
    {u"STATIC", 0xFFFF, u"Pre-&rendered video folder:", WS_VISIBLE, 7, 64, 88, 8},
    {u"EDIT", PreRenderedId, u"", Field, 96, 61, 154, 14},
    {u"BUTTON", BrowseFor(PreRenderedId), u"Browse...", Tab, 255, 61, 50, 14},
    {u"STATIC", 0xFFFF, u"&VST plug-ins folder:", WS_VISIBLE, 7, 82, 86, 8},
    {u"EDIT", PluginsId, u"", Field, 96, 79, 154, 14},
    {u"BUTTON", BrowseFor(PluginsId), u"Browse...", Tab, 255, 79, 50, 14},
    {u"STATIC", 0xFFFF, u"&Temporary export folder:", WS_VISIBLE, 7, 102, 88, 8},
    {u"BUTTON", TempId, u"Use the system's temporary &folder", Tab | WS_GROUP | BS_AUTORADIOBUTTON, 96, 101, 200, 10},
    {u"BUTTON", CustomId, u"Use C&ustom folder:", WS_VISIBLE | BS_AUTORADIOBUTTON, 96, 113, 200, 10},
    {u"EDIT", DiscId, u"", Field | WS_GROUP, 96, 126, 154, 14},
    {u"BUTTON", BrowseFor(DiscId), u"Browse...", Tab, 255, 126, 50, 14},
};
} // namespace Folders

class COptionsDirectories : public COptionsPage {
public:
    COptionsDirectories() : COptionsPage(Folders::Template) {
        for (Folder& folder : m_folders) {
            folder.path = GetAppAttributesMgr().GetString(folder.setting);
        }
    }
    void SaveSettings() override {
        for (const Folder& folder : m_folders) {
            GetAppAttributesMgr().Set(folder.setting, folder.path);
        }
        GetAppAttributesMgr().Set(u"Custom Disc Export Path", m_custom == 1);
    }
    bool OnKillActive() override {
        return COptionsPage::OnKillActive() && std::ranges::all_of(m_folders, [this](const Folder& folder) {
                   return IsThere(folder) || (GotoDlgCtrl(GetDlgItem(folder.field)), false);
               });
    }

private:
    struct Folder {
        int field;
        const char16_t* setting;
        bool isMadeWhenNeeded = false;
        CString path{};
    };

    static bool IsThere(const Folder& folder) {
        if (folder.isMadeWhenNeeded || folder.path.IsEmpty()) {
            return true;
        }
        if (const KnownFiles::Answer found = KnownFiles::Ask(folder.path);
            found.IsFolder() || found.state == KnownFiles::Silent) { // it may be asleep
            return true;
        }
        if (AfxMessageBox(LoadAndFormat(Text_CreateFolder, folder.path), MB_YESNO | MB_ICONQUESTION) != IDYES) {
            return false;
        }
        const bool created = OCFileName::CreateFolder(folder.path);
        if (!created) {
            AfxMessageBox(LoadAndFormat(Text_FolderNotCreated, folder.path), MB_ICONWARNING);
        }
        return created;
    }

    bool OnInitDialog() override {
        COptionsPage::OnInitDialog();
        OnChoice();
        return true;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        for (Folder& folder : m_folders) {
            DDX_Path(exchange, folder.field, folder.path);
        }
        DDX_Radio(exchange, Folders::TempId, m_custom);
    }
    void OnChoice() {
        for (const UINT id : {UINT{Folders::DiscId}, Folders::BrowseFor(Folders::DiscId)}) {
            GetDlgItem(static_cast<int>(id))->EnableWindow(IsDlgButtonChecked(Folders::CustomId));
        }
    }
    void OnBrowse(UINT button) {
        const int field = static_cast<int>(button) - 1;
        const CString chosen = ChooseFolder(Translated(u"Options"), GetDlgItemText(field), this);
        if (!chosen.IsEmpty()) {
            SetDlgItemText(field, chosen);
            GotoDlgCtrl(GetDlgItem(field));
        }
    }
    DECLARE_MESSAGE_MAP()

    Folder m_folders[6] = {
        {Folders::CaptureId, u"Capture Path"},     {Folders::ExportId, u"Export Path"},
        {Folders::PluginsId, u"VST Plugins Path"}, {Folders::DiscId, u"Disc Export Path"},
        {Folders::ProxyId, u"Proxy Path", true},   {Folders::PreRenderedId, u"Preview Files Path", true}};
    int m_custom = GetAppAttributesMgr().GetBool(u"Custom Disc Export Path");
};

BEGIN_MESSAGE_MAP(COptionsDirectories, COptionsPage)
ON_COMMAND_RANGE(Folders::TempId, Folders::CustomId, OnChoice)
ON_COMMAND(Folders::BrowseFor(Folders::CaptureId), OnBrowse)
ON_COMMAND(Folders::BrowseFor(Folders::ExportId), OnBrowse)
ON_COMMAND(Folders::BrowseFor(Folders::ProxyId), OnBrowse)
ON_COMMAND(Folders::BrowseFor(Folders::DiscId), OnBrowse)
ON_COMMAND(Folders::BrowseFor(Folders::PreRenderedId), OnBrowse)
ON_COMMAND(Folders::BrowseFor(Folders::PluginsId), OnBrowse)
END_MESSAGE_MAP()

constexpr Resources::Dialog Dialogs[] = {
    {AddType::Template, u"Add Media Type", WS_POPUP | WS_CAPTION | WS_SYSMENU, 157, 49, AddType::Controls},
    {FileTypes::Template, u"File Types", WS_CHILD, 312, 120, FileTypes::Controls},
    {Folders::Template, u"Folders", WS_CHILD, 312, 144, Folders::Controls},
};
const Resources::Add addDialogs(Dialogs);

} // namespace

std::unique_ptr<COptionsPage> CreateFileTypesPage() {
    return std::make_unique<COptionsFileTypes>();
}
std::unique_ptr<COptionsPage> CreateFoldersPage() {
    return std::make_unique<COptionsDirectories>();
}
