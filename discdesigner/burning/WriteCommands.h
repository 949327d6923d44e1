#pragma once

// The dialogs in which discs are written.

class CString;
class CWnd;

// The film of the running BurnUI. True: it was written, to its end.
bool WriteDisc(CWnd* parent);
bool WriteDiscImage(CWnd* parent);  // to an ISO file
bool WriteDiscFolder(CWnd* parent); // to be written to a disc later

// Asks for an image and writes it to a disc. The folder is for what is made on the way.
void WriteDiscFromImage(CWnd* parent, const CString& temporaryFolder);
