#pragma once

// Asks for a file to open or to save, or for a folder.

#include "platform/windows/MessageBox.h"
#include "platform/windows/Pixels.h"

#include <vector>

class CWnd;

inline constexpr DWORD OFN_OVERWRITEPROMPT = 0x00000002;
inline constexpr DWORD OFN_HIDEREADONLY = 0x00000004; // nobody is asked about that here
inline constexpr DWORD OFN_ALLOWMULTISELECT = 0x00000200;
inline constexpr DWORD OFN_PATHMUSTEXIST = 0x00000800; // the folder always must
inline constexpr DWORD OFN_FILEMUSTEXIST = 0x00001000;

class CFileDialog {
public:
    // Filter: "Films|*.ksf|Sounds|*.wav;*.mp3||". The extension is added to a name that is saved without it.
    explicit CFileDialog(bool open, const CString& extension = {}, const CString& fileName = {},
                         DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, const CString& filter = {},
                         CWnd* parent = nullptr);
    virtual ~CFileDialog() = default;
    CFileDialog(const CFileDialog&) = delete;
    CFileDialog& operator=(const CFileDialog&) = delete;

    CString title;           // empty: "Open" or "Save As"
    CString initialFolder;   // empty: where a file was chosen last
    int filterIndex = 1;     // from 1; afterwards the one that was chosen
    bool hasPreview = false; // with a place for SetPreview beside the files

    virtual int DoModal(); // IDOK or IDCANCEL

    // Afterwards what was chosen; while it is shown, what is marked.
    CString GetPathName() const { return m_paths.empty() ? CString() : m_paths.front(); }
    const std::vector<CString>& GetPathNames() const { return m_paths; }
    CString GetFileName() const;  // "film.ksf"
    CString GetFileTitle() const; // "film"
    CString GetFileExt() const;   // "ksf"
    CString GetFolderPath() const { return m_folder; }

protected:
    virtual void OnFileNameChange() {}
    virtual void OnFolderChange() {}
    // What is known of the marked file, also when it is found out later. Without pixels there is no picture.
    void SetPreview(const PixelView& picture, const CString& text);
    // What can be played has a button and a slider below its picture. The position goes from 0 to 1.
    void ShowPlayer(bool plays, double position);
    void HidePlayer();
    virtual void OnPlayOrPause() {}
    virtual void OnPlayPosition(double /*position*/) {} // the user has moved the slider

private:
    class Preview;

    const bool m_open;
    const CString m_extension, m_fileName, m_filter;
    const DWORD m_flags;
    CWnd* const m_parent;
    std::vector<CString> m_paths;
    CString m_folder;
    Preview* m_preview = nullptr; // while it is shown
};

// A folder, which may be made in the dialog; empty when nothing was chosen.
CString ChooseFolder(const CString& title, const CString& initialFolder, CWnd* parent = nullptr);
