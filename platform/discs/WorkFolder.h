#pragma once

// Room for the large files that are needed while discs are made.

#include "platform/base/String.h"

// This program's own folder below the given one, without "/" at the end; empty when it can't be made. It is deleted
// when the program ends. What programs that crashed have left there is deleted too.
CString GetWorkFolder(const CString& base);
bool IsInWorkFolder(const CString& path); // and does not stay
// Of such programs, up to the size of a disc each. A program that still runs locks this file in its folder.
inline constexpr char16_t WorkFolderLock[] = u"lock", WorkFolders[] = u"kestrava-discs-*";
void DeleteLeftWorkFolders(const CString& base, const CString& pattern = WorkFolders);

bool AreOnOneDisk(const CString& a, const CString& b); // they need not exist yet
