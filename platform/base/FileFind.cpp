#include "platform/base/FileFind.h"

#include "platform/base/FolderList.h"
#include "platform/base/Path.h"

#include <fnmatch.h>

bool CFileFind::FindFile(const CString& pattern) {
    Close();
    CString path = pattern;
    path.Replace(u'\\', u'/');
    const int cut = path.ReverseFind(u'/') + 1;
    m_folder = path.Left(cut);
    // By custom "*.*" means every name, also one without a dot, and brackets are letters like others.
    CString names = path.Mid(cut) == u"*.*" ? CString(u"*") : path.Mid(cut);
    names.Replace(u"[", u"[[]");
    const std::string wanted = ToNative(names);
    std::error_code failed;
    const std::filesystem::path folder = cut ? ToNative(m_folder) : ".";
    for (const auto& entry : ListFolder(folder, failed)) {
        const std::string name = entry.path().filename();
        if (fnmatch(wanted.c_str(), name.c_str(), FNM_CASEFOLD | FNM_NOESCAPE) == 0) {
            std::error_code ignored;
            m_entries.emplace_back(FromNative(name), entry.is_directory(ignored));
        }
    }
    m_hasFailed = failed && failed != std::errc::no_such_file_or_directory;
    return !m_entries.empty();
}

bool CFileFind::FindNextFile() {
    return ++m_next < m_entries.size();
}
CString CFileFind::GetFileName() const {
    return m_next > 0 && m_next <= m_entries.size() ? m_entries[m_next - 1].first : CString();
}
bool CFileFind::IsDirectory() const {
    return m_next > 0 && m_next <= m_entries.size() && m_entries[m_next - 1].second;
}
