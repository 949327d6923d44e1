#pragma once

#include "platform/base/String.h"

#include <utility>
#include <vector>

// Walks the entries of a folder as they were when the search began:
//
//   CFileFind find;
//   for (bool more = find.FindFile(folder + u"/*"); more;) {
//       more = find.FindNextFile();
//       ... find.GetFilePath() ...
//   }
class CFileFind {
public:
    bool FindFile(const CString& pattern); // a folder and a name with * and ?, whatever its case; false: nothing found
    bool FindNextFile();                   // goes to the next entry; false when it is the last
    void Close() { *this = {}; }
    bool HasFailed() const { return m_hasFailed; } // there may be more: the drive did not tell all

    CString GetFileName() const;
    CString GetFilePath() const { return m_folder + GetFileName(); }
    bool IsDirectory() const; // the folder tells: a question for each takes long over a network

private:
    CString m_folder;                                // with "/" at the end
    std::vector<std::pair<CString, bool>> m_entries; // name; is it a folder?
    std::size_t m_next = 0;
    bool m_hasFailed = false;
};
