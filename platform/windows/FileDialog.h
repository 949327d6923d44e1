#pragma once

// Asks for a file to open or to save.

#include "platform/windows/Dialog.h"

#include <vector>

inline constexpr DWORD OFN_HIDEREADONLY = 0x00000004;
inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x00000002;
inline constexpr DWORD OFN_ALLOWMULTISELECT = 0x00000200;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x00000800;
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x00001000;
inline constexpr DWORD OFN_ENABLESIZING = 0x00800000;

class CFileDialog : public CDialog {
    DECLARE_DYNAMIC(CFileDialog)
public:
    // Filter: "Films (*.ksf)|*.ksf|All files|*.*||". The extension is added to a name without one.
    explicit CFileDialog(bool open, const CString& extension = {}, const CString& fileName = {},
                         DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, const CString& filter = {},
                         CWnd* parent = nullptr);

    CString title;         // empty: "Open" or "Save As"
    CString initialFolder; // empty: the one used last
    int filterIndex = 1;   // counted from 1; afterwards the one that was chosen

    int DoModal() override; // IDOK or IDCANCEL

    CString GetPathName() const { return m_paths.empty() ? CString() : m_paths.front(); }
    const std::vector<CString>& GetPathNames() const { return m_paths; }
    CString GetFileName() const;   // "film.ksf"
    CString GetFileTitle() const;  // "film"
    CString GetFileExt() const;    // "ksf"
    CString GetFolderPath() const; // while it is shown: the folder it shows

    // While it is shown, the name is that of the marked file.
    virtual void OnFileNameChange() {}
    virtual void OnFolderChange() {}

private:
    const bool m_open;
    const CString m_extension, m_fileName, m_filter;
    const DWORD m_flags;
    std::vector<CString> m_paths;
    CString m_folder;
};
