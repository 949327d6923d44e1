#pragma once

// The two long jobs of an import, each on a thread of its own. The window that waits for one gets the notifications of
// OCWorkerThread.

#include "platform/base/String.h"
#include "platform/common/WorkerThread.h"

#include <filesystem>
#include <set>
#include <vector>

// Looks for media in a folder and all below it on the same drive, where people keep theirs.
class CFindItemsThread : public OCWorkerThread {
public:
    CFindItemsThread(const CString& root, std::set<CString> extensions); // in small letters
    ~CFindItemsThread() override;
    const std::vector<CString>& GetPaths() const { return m_paths; } // once it has finished

private:
    void Go() override;
    void Scan(const std::filesystem::path& folder);
    bool IsWorthALook(const std::filesystem::path& folder) const;

    const CString m_root;
    const std::uint64_t m_drive;
    const std::set<CString> m_extensions;
    std::vector<CString> m_paths;
    int m_looked = 0; // at so many files
};

// Copies media into a folder. Asks the user before it replaces what was there already.
class CDownloadItemsThread : public OCWorkerThread {
public:
    CDownloadItemsThread(std::vector<CString> paths, const CString& folder, bool byDate); // a folder for each day
    ~CDownloadItemsThread() override;
    const std::vector<CString>& GetCopies() const { return m_copies; } // once it has finished

private:
    void Go() override;
    void OnAbort() override { m_cancel = true; }
    // Of these two, false: the user wants no more.
    bool FindTarget(const CString& path, CString& target);
    bool CopyItem(std::size_t index, const CString& target);
    CString GetTargetFolder(const CString& path) const;

    const std::vector<CString> m_paths;
    const CString m_folder;
    const bool m_byDate;
    std::set<CString> m_names; // of this run, in capital letters
    std::vector<CString> m_copies;
    int m_rule = -1; // the answer for all files that are there already; -1: ask
    std::atomic<bool> m_cancel = false;
};
