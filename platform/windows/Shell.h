#pragma once

// Handing things to other programs, through the desktop.

#include "platform/base/String.h"

// With the program that the user has chosen for it: a file, a folder, or a link. False when there is none.
bool ShellOpen(const CString& target);

void ShellShowInFolder(const CString& file); // the file manager, with the file marked

// A kind of file that this program opens when it is double-clicked in the file manager.
struct ShellFileType {
    CString id;        // "Kestrava.Document"
    CString name;      // "Kestrava Document"
    CString extension; // ".ksf"
    CString icon;      // the program's: a picture file
};
// Tells the user's desktop, unless it knows already.
void ShellRegister(const ShellFileType& type, const CString& programName);
void ShellUnregister(const ShellFileType& type);
