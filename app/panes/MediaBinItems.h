#pragma once

// Where the folders and cells of a media bin come from, and where they go: stored folders and files on a disk. No
// window is needed.

#include "app/document/MediaBin.h"
#include "platform/uikit/TreeListItems.h"

namespace MediaBinItems {

using OrvanUiGdi::TreeList::Folder;
using OrvanUiGdi::TreeList::Item;
using OrvanUiGdi::TreeList::Items;

void Store(const Item& item, CMediaFolder& into); // a copy; of a folder, with all that is in it
Items FromStored(const CMediaFolder& stored);     // what is in it

bool IsMediaFile(const CString& path);                                // by its name
CString GetFileFilter(bool withImages = true, bool withAudio = true); // of the dialog that asks for such files
// Cells for media files, folders for folders with media in them, in the order of their names.
Items FromPaths(const std::vector<CString>& paths);

// What came with the program, in a folder that cannot be changed.
std::unique_ptr<Folder> CreateSamples();

} // namespace MediaBinItems
