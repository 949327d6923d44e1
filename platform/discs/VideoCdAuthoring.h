#pragma once

// Inside this folder: films and menus become a Video CD. Its image is raw, since its sectors fit into no file system,
// and a cue sheet beside it tells its tracks.

#include "platform/discs/DiscInputs.h"

inline constexpr char16_t videoCdImage[] = u"disc.bin", videoCdSheet[] = u"disc.cue";

// Both into the folder. There are no highlights on such discs: people type the number of a chapter.
void AuthorVideoCd(const OrvanBurnAS::CDiscProject& project, const DiscInputs& inputs, const CString& folder,
                   DiscTask& task);

CString GetCueSheetPath(const CString& imagePath);
// The same sheet for an image of another name.
void CopyCueSheet(const CString& from, const CString& to, const CString& imageName);
// Throws when there is no sheet that tells the tracks of this image, and of nothing else.
void CheckCueSheet(const CString& path, const CString& imageName);
