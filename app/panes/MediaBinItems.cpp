#include "app/panes/MediaBinItems.h"

#include "app/panes/MediaBinCells.h"
#include "app/panes/Texts.h"
#include "platform/base/FileFind.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

namespace MediaBinItems {

namespace {

// "Video|*.mp4;*.avi"
CString MakeFilter(UINT name, std::initializer_list<const std::vector<CString>*> types) {
    CString patterns;
    for (const std::vector<CString>* extensions : types) {
        for (const CString& extension : *extensions) {
            patterns += (patterns.IsEmpty() ? u"*." : u";*.") + extension;
        }
    }
    return LoadResourceString(name) + u"|" + patterns + u"|";
}

struct Found {
    CString path;
    bool isFolder;
};

// Without links to folders, which may lead in circles, and without what is hidden.
std::vector<Found> ListFolder(const CString& folder) {
    std::vector<Found> found;
    if (KnownFiles::IsSilent(folder)) {
        return found;
    }
    CFileFind find;
    for (bool more = find.FindFile(OCFileName::Join(folder, u"*")); more;) {
        more = find.FindNextFile();
        std::error_code ignored;
        const CString path = find.GetFilePath();
        const CString extension = OCFileName::GetExt(path).MakeLower();
        const bool skipped = find.IsDirectory() && (extension == u"cab" || extension == u"zip" ||
                                                    std::filesystem::is_symlink(ToNative(path), ignored));
        if (!skipped && find.GetFileName()[0] != u'.') {
            found.push_back({path, find.IsDirectory()});
        }
    }
    return found;
}

Items FromFound(const std::vector<Found>& found) {
    Items items;
    for (const auto& [path, isFolder] : found) {
        if (isFolder) {
            const CString name = OCFileName::GetFile(OCFileName::RemoveBackslash(path));
            auto folder = std::make_unique<CMediaBinFolder>(name, false, true);
            folder->AddItems(FromFound(ListFolder(path)));
            if (!folder->IsEmpty()) {
                items.push_back(std::move(folder));
            }
        } else if (IsMediaFile(path)) {
            items.push_back(CMediaBinCell::Create(CMediaItem(path)));
        }
    }
    SortByLabel(items);
    return items;
}

// Samples of several places meet in the folders of the same name.
void MergeSamples(Folder& into, Items items) {
    for (std::unique_ptr<Item>& item : items) {
        auto* const folder = dynamic_cast<Folder*>(item.get());
        if (!folder) {
            into.Add(std::move(item));
            continue;
        }
        const std::vector<Folder*>& known = into.GetFolders();
        if (std::ranges::count(known, folder->GetLabel(), &Folder::GetLabel) == 0) {
            into.Add(std::make_unique<CMediaBinFolder>(folder->GetLabel(), true, true));
        }
        MergeSamples(**std::ranges::find(known, folder->GetLabel(), &Folder::GetLabel), folder->TakeItems());
    }
}

} // namespace

void Store(const Item& item, CMediaFolder& into) {
    if (const auto* const folder = dynamic_cast<const Folder*>(&item)) {
        auto stored = std::make_unique<CMediaFolder>(folder->GetLabel(), folder->IsCollapsed());
        for (const Item* inside : folder->GetItems()) {
            Store(*inside, *stored);
        }
        into.folders.push_back(std::move(stored));
    } else {
        into.items.push_back(dynamic_cast<const CMediaBinCell&>(item).GetItem().Clone());
    }
}

Items FromStored(const CMediaFolder& stored) {
    Items items;
    for (const auto& inside : stored.folders) {
        auto folder = std::make_unique<CMediaBinFolder>(inside->GetName(), false, inside->IsCollapsed());
        folder->AddItems(FromStored(*inside));
        items.push_back(std::move(folder));
    }
    for (const auto& item : stored.items) {
        items.push_back(CMediaBinCell::Create(*item));
    }
    return items;
}

bool IsMediaFile(const CString& path) {
    const CString extension = OCFileName::GetExt(path).MakeLower();
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    return std::ranges::any_of(std::initializer_list{&settings.VideoTypes, &settings.AudioTypes, &settings.ImageTypes},
                               [&](const auto* types) { return std::ranges::find(*types, extension) != types->end(); });
}

CString GetFileFilter(bool withImages, bool withAudio) {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    const std::vector<CString> none;
    const auto& video = settings.VideoTypes;
    const auto& audio = withAudio ? settings.AudioTypes : none;
    const auto& images = withImages ? settings.ImageTypes : none;
    return MakeFilter(IDS_MEDIA_FILES, {&video, &audio, &images}) + MakeFilter(IDS_VIDEO_FILES, {&video}) +
           (withAudio ? MakeFilter(IDS_AUDIO_FILES, {&audio}) : CString()) +
           (withImages ? MakeFilter(IDS_IMAGE_FILES, {&images}) : CString()) + LoadResourceString(IDS_ALL_FILES) +
           u"|*.*||";
}

Items FromPaths(const std::vector<CString>& paths) {
    // A slow drive may have hundreds. From then on, what is called like a file is one.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
    const auto isFolder = [end](const CString& path) {
        return !(std::chrono::steady_clock::now() > end && IsMediaFile(path)) && KnownFiles::Recall(path).IsFolder();
    };
    std::vector<Found> found;
    for (const CString& path : paths) {
        found.push_back({path, isFolder(path)});
    }
    return FromFound(found);
}

std::unique_ptr<Folder> CreateSamples() {
    const auto getPath = [](const char16_t* name) {
        CString path;
        OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)->Get(u"Samples", name, path);
        return path;
    };
    auto samples = std::make_unique<CMediaBinFolder>(LoadResourceString(IDS_SAMPLES), true, true);
    for (const CString& file : {getPath(u"Program CG"), getPath(u"Resource CG")}) {
        if (CMediaBasket basket(true); !file.IsEmpty() && LoadObjectFile(file, basket)) {
            MergeSamples(*samples, FromStored(basket));
        }
    }
    for (const CString& folder : {getPath(u"Program Media"), getPath(u"Resource Media")}) {
        if (!folder.IsEmpty()) {
            MergeSamples(*samples, FromFound(ListFolder(folder)));
        }
    }
    const CString own[] = {ListText(u"Bars"), ListText(u"Dunes"), ListText(u"Lake")}; // named after their files
    for (auto* cell : samples->GetAllCells()) {
        if (const CString name = cell->GetLabel(); std::ranges::count(own, name) > 0) {
            cell->SetLabel(Translated(name));
        }
    }
    return samples;
}

} // namespace MediaBinItems
