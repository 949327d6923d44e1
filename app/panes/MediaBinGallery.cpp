#include "app/panes/MediaBinGallery.h"

#include "app/document/Clipboard.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Paster.h"
#include "app/panes/Texts.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/Shell.h"
#include "platform/base/FileFind.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/Clipboard.h"
#include "platform/windows/DC.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/Look.h"
#include "platform/windows/Shell.h"

#include <algorithm>
#include <filesystem>

using namespace OrvanUiGdi::TreeList;

namespace {

constexpr UINT MediaKeys = 424;
using Resources::Accelerator;
constexpr Accelerator keys[] = {
    {Accelerator::Control, 'X', ID_MEDIA_CUT},       {Accelerator::Shift, VK_DELETE, ID_MEDIA_CUT},
    {Accelerator::Control, 'C', ID_EDIT_COPY},       {Accelerator::Control, VK_INSERT, ID_EDIT_COPY},
    {Accelerator::Control, 'V', ID_EDIT_PASTE},      {Accelerator::Shift, VK_INSERT, ID_EDIT_PASTE},
    {Accelerator::None, VK_DELETE, ID_MEDIA_REMOVE}, {Accelerator::None, VK_F1 + 1, ID_ITEM_RENAME},
    {Accelerator::Control, 'A', ID_EDIT_SELECT_ALL},
};
constexpr Resources::Accelerators tables[] = {{MediaKeys, keys}};
const Resources::Add addKeys(tables);

UINT GetMediaClipboardFormat() {
    static const UINT format = RegisterClipboardFormatW(u"Kestrava2Basket");
    return format;
}

// --- The list and what is stored of it -------------------------------------------------------------------------------
void Store(const Folder& folder, CMediaFolder& stored) {
    for (const Folder* inside : folder.GetFolders()) {
        stored.folders.push_back(std::make_unique<CMediaFolder>(inside->GetLabel(), inside->IsCollapsed()));
        Store(*inside, *stored.folders.back());
    }
    for (const Cell* cell : folder.GetCells()) {
        stored.items.push_back(static_cast<const CMediaCell*>(cell)->GetItem().Clone());
    }
}

std::vector<std::unique_ptr<Item>> CreateItems(const CMediaFolder& stored) {
    std::vector<std::unique_ptr<Item>> items;
    for (const auto& inside : stored.folders) {
        auto folder = std::make_unique<Folder>(inside->IsCollapsed());
        folder->SetLabel(inside->GetName());
        for (std::unique_ptr<Item>& item : CreateItems(*inside)) {
            folder->Add(std::move(item));
        }
        items.push_back(std::move(folder));
    }
    for (const auto& item : stored.items) {
        items.push_back(CMediaCell::Create(item->Clone()));
    }
    return items;
}

// --- Files -----------------------------------------------------------------------------------------------------------
// Cells for media files, folders for folders with media in them, in the order of their names.
std::vector<std::unique_ptr<Item>> CreateItems(const std::vector<CString>& paths) {
    std::vector<std::unique_ptr<Item>> items;
    std::vector<std::unique_ptr<Cell>> cells;
    for (const CString& path : paths) {
        if (OCFileName::ExistsAsDir(path)) {
            std::vector<CString> inside;
            CFileFind find;
            for (bool more = find.FindFile(path + u"/*"); more;) {
                more = find.FindNextFile();
                std::error_code ignored;
                const bool isLink = std::filesystem::is_symlink(ToNative(find.GetFilePath()), ignored);
                if (!find.IsDirectory() || !isLink) { // a link may lead in circles
                    inside.push_back(find.GetFilePath());
                }
            }
            auto folder = std::make_unique<Folder>(true);
            folder->SetLabel(OCFileName::GetFile(path));
            for (std::unique_ptr<Item>& item : CreateItems(inside)) {
                folder->Add(std::move(item));
            }
            if (!folder->IsEmpty()) {
                items.push_back(std::move(folder));
            }
        } else if (CMediaBinGallery::IsMediaFile(path)) {
            cells.push_back(CMediaCell::Create(std::make_unique<CMediaItem>(path)));
        }
    }
    Cell::Sort(cells);
    std::ranges::move(cells, std::back_inserter(items));
    return items;
}

// "Video|*.mp4;*.avi"
CString MakeFilter(const CString& name, std::initializer_list<const std::vector<CString>*> types) {
    CString patterns;
    for (const std::vector<CString>* extensions : types) {
        for (const CString& extension : *extensions) {
            patterns += (patterns.IsEmpty() ? u"*." : u";*.") + extension;
        }
    }
    return name + u"|" + patterns + u"|";
}

} // namespace

BEGIN_MESSAGE_MAP(CMediaBinGallery, CMediaGallery)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_MESSAGE(WM_FILES_DROPPED, OnFilesDropped)
ON_COMMAND(ID_MEDIA_IMPORT, OnImport)
ON_COMMAND(ID_MEDIA_ADD_TO_TIMELINE, OnAddToTimeline)
ON_COMMAND(ID_MEDIA_NEW_FOLDER, OnNewFolder)
ON_COMMAND(ID_EDIT_COPY, OnCopy)
ON_COMMAND(ID_MEDIA_CUT, OnCut)
ON_COMMAND(ID_EDIT_PASTE, OnPaste)
ON_COMMAND(ID_ITEM_RENAME, OnRename)
ON_COMMAND(ID_MEDIA_REMOVE, OnRemove)
ON_COMMAND(ID_EDIT_SELECT_ALL, OnSelectAll)
ON_COMMAND(ID_MEDIA_OPEN, OnOpen)
ON_COMMAND(ID_MEDIA_OPEN_FOLDER, OnOpenFolder)
END_MESSAGE_MAP()

CMediaBinGallery::CMediaBinGallery() {
    SetAccelerators(MediaKeys);
}

bool CMediaBinGallery::Create(CWnd* parent, UINT id) {
    if (!CMediaGallery::Create(parent, id)) {
        return false;
    }
    InsertColumn(2, LoadResourceString(IDS_COLUMN_START));
    InsertColumn(3, LoadResourceString(IDS_COLUMN_END));
    RegisterDragDrop(m_hWnd, this);
    return true;
}

std::unique_ptr<CMediaBasket> CMediaBinGallery::CreateBasket() const {
    auto basket = std::make_unique<CMediaBasket>();
    Store(GetRootFolder(), *basket);
    return basket;
}

void CMediaBinGallery::LoadBasket(const CMediaBasket& basket) {
    for (std::unique_ptr<Item>& item : CreateItems(basket)) {
        GetRootFolder().Add(std::move(item));
    }
    UpdateLayout();
}

void CMediaBinGallery::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_DocumentEmptied) {
        Clear();
    }
    CMediaGallery::OnHint(hint);
}

// --- Importing -------------------------------------------------------------------------------------------------------
bool CMediaBinGallery::IsMediaFile(const CString& path) {
    const CString extension = OCFileName::GetExt(path).MakeLower();
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    return std::ranges::any_of(std::initializer_list{&settings.VideoTypes, &settings.AudioTypes, &settings.ImageTypes},
                               [&](const auto* types) { return std::ranges::find(*types, extension) != types->end(); });
}

bool CMediaBinGallery::ImportMedia() {
    AppAttributesMgr& settings = GetAppAttributesMgr();
    const auto& [video, audio, images] = std::tie(settings.VideoTypes, settings.AudioTypes, settings.ImageTypes);
    const CString filter = MakeFilter(LoadResourceString(IDS_MEDIA_FILES), {&video, &audio, &images}) +
                           MakeFilter(LoadResourceString(IDS_VIDEO_FILES), {&video}) +
                           MakeFilter(LoadResourceString(IDS_AUDIO_FILES), {&audio}) +
                           MakeFilter(LoadResourceString(IDS_IMAGE_FILES), {&images}) + u"|";
    CFileDialog dialog(true, {}, {}, OFN_HIDEREADONLY | OFN_ALLOWMULTISELECT | OFN_FILEMUSTEXIST, filter, this);
    dialog.title = LoadResourceString(IDS_ADD_MEDIA_TITLE);
    dialog.initialFolder = settings.GetString(u"AddMedia Path", {});
    if (dialog.DoModal() != IDOK) {
        return false;
    }
    settings.Set(u"AddMedia Path", dialog.GetFolderPath());
    AddFiles(dialog.GetPathNames(), GetCurrentFolder());
    return true;
}

void CMediaBinGallery::AddFiles(const std::vector<CString>& paths, Folder& folder) {
    AddToFolder(CreateItems(paths), folder);
}

void CMediaBinGallery::DragEnter(const std::vector<CString>&, CPoint point) {
    DragOver(point);
}
void CMediaBinGallery::DragOver(CPoint point) {
    ScreenToClient(&point);
    SetDropFolder(HitTestFolders(point));
}

void CMediaBinGallery::Drop(const std::vector<CString>& files, CPoint point) {
    SetDropFolder(nullptr);
    m_dropped = files;
    m_dropPoint = point;
    PostMessage(WM_FILES_DROPPED);
}

LRESULT CMediaBinGallery::OnFilesDropped(WPARAM, LPARAM) {
    ScreenToClient(&m_dropPoint);
    Folder* const folder = HitTestFolders(m_dropPoint);
    AddFiles(std::exchange(m_dropped, {}), folder ? *folder : GetRootFolder());
    return 0;
}

// --- To the timeline -------------------------------------------------------------------------------------------------
void CMediaBinGallery::AddToTimeline() {
    SourceSelection clips = CreateClips();
    CKestravaDoc* const film = GetOpenDocument();
    const OrvanAV::CTPos caret = film->GetCaret();
    if (clips.IsEmpty()) {
        return ShowStatusMessage(IDS_FILE_UNREADABLE, 3000);
    }
    if (PasteAt(clips, caret)) {
        film->Seek(caret + clips.GetRange().Size()); // the next one follows
    }
    clips.DeleteObjects(); // the film has copies
}

void CMediaBinGallery::OnActivated() {
    if (GetSelectedCells().empty()) {
        ImportMedia();
    } else {
        AddToTimeline();
    }
}

// --- Commands --------------------------------------------------------------------------------------------------------
void CMediaBinGallery::OnContextMenu(CWnd*, CPoint screen) {
    if (screen == CPoint(-1, -1)) { // by a key
        const Item* const item = GetFirstSelectedItem();
        screen = item ? item->LocalToScreen(item->GetLocalRect().CenterPoint()) : GetRootFolder().LocalToScreen({});
    }
    const OUIMenuSession session(u"MediaBasket");
    CMenu* const menu = session.GetMenu();
    if (!menu) {
        return;
    }
    const auto cells = GetSelectedCells().size(), files = GetFileCells(true).size();
    const bool any = GetFirstSelectedItem() != nullptr;
    const bool single = cells + GetSelectedFolders().size() == 1;
    const struct {
        UINT command;
        bool enabled;
    } states[] = {
        {ID_MEDIA_ADD_TO_TIMELINE, cells > 0},
        {ID_MEDIA_CUT, any},
        {ID_EDIT_COPY, any},
        {ID_EDIT_PASTE, IsClipboardFormatAvailable(GetMediaClipboardFormat())},
        {ID_ITEM_RENAME, single},
        {ID_MEDIA_REMOVE, any},
        {ID_MEDIA_OPEN, files == 1},
        {ID_MEDIA_OPEN_FOLDER, files == 1},
    };
    for (const auto& state : states) {
        menu->EnableMenuItem(state.command, state.enabled ? MF_ENABLED : MF_GRAYED);
    }
    for (const UINT missing : {ID_MEDIA_ADD_TO_LIBRARY, ID_MEDIA_TRIM, ID_MEDIA_SCENES, ID_MEDIA_PROPERTIES,
                               ID_MEDIA_CREATE_INDEX, ID_MEDIA_CONVERT_MP3}) {
        menu->EnableMenuItem(missing, MF_GRAYED);
    }
    menu->DeleteMenu(ID_MEDIA_ADD_TO_PROJECT, MF_BYCOMMAND); // for the library
    if (const int command = session.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, screen.x, screen.y, this)) {
        SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    }
}

void CMediaBinGallery::OnNewFolder() {
    std::vector<std::unique_ptr<Item>> items;
    items.push_back(std::make_unique<Folder>());
    items.back()->SetLabel(LoadResourceString(IDS_NEW_FOLDER));
    Item& folder = *items.back();
    AddToFolder(std::move(items), GetCurrentFolder());
    StartRename(folder);
}

void CMediaBinGallery::OnCopy() {
    CMediaFolder copied;
    for (const Folder* folder : GetSelectedFolders()) {
        copied.folders.push_back(std::make_unique<CMediaFolder>(folder->GetLabel(), folder->IsCollapsed()));
        Store(*folder, *copied.folders.back());
    }
    for (const Cell* cell : GetSelectedCells()) {
        copied.items.push_back(static_cast<const CMediaCell*>(cell)->GetItem().Clone());
    }
    if (GetFirstSelectedItem()) {
        CClipboardWriter writer(GetMediaClipboardFormat());
        copied.Serialize(writer.GetArchive());
    }
}

void CMediaBinGallery::OnCut() {
    OnCopy();
    RemoveSelected();
}

void CMediaBinGallery::OnPaste() {
    CClipboardReader reader(GetMediaClipboardFormat());
    if (reader.HasData()) {
        CMediaFolder pasted;
        pasted.Serialize(reader.GetArchive());
        AddToFolder(CreateItems(pasted), GetCurrentFolder());
    }
}

void CMediaBinGallery::OnRename() {
    if (Item* const item = GetFirstSelectedItem()) {
        StartRename(*item);
    }
}

void CMediaBinGallery::OnOpen() {
    for (const CMediaBinFileCell* file : GetFileCells(true)) {
        ShellOpen(file->GetPath());
    }
}
void CMediaBinGallery::OnOpenFolder() {
    for (const CMediaBinFileCell* file : GetFileCells(true)) {
        ShellShowInFolder(file->GetPath());
    }
}

void CMediaBinGallery::OnPaintBackground(CDC& dc, const CRect& rect) {
    CMediaGallery::OnPaintBackground(dc, rect);
    if (GetRootFolder().IsEmpty()) {
        CRect place = rect;
        place.DeflateRect(10, 10);
        dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
        dc.DrawText(LoadResourceString(IDS_EMPTY_MEDIA_BIN), &place, DT_CENTER | DT_WORDBREAK);
    }
}
