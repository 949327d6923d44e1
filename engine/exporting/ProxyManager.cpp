#include "engine/exporting/ProxyManager.h"

#include "platform/base/File.h"
#include "platform/common/FileName.h"

namespace OrvanAV {

CProxyManager& CProxyManager::Instance() {
    static auto* const manager = new CProxyManager; // never destroyed: engines may end late
    return *manager;
}

void CProxyManager::Register(const Stream& source, const Stream& proxy) {
    const std::lock_guard lock(m_lock);
    m_proxies.insert_or_assign(source, proxy);
}

bool CProxyManager::LookUp(const Stream& source, bool allow, const FILETIME& sourceTime, Stream& proxy) const {
    {
        const std::lock_guard lock(m_lock);
        const auto found = m_proxies.find(source);
        if (!allow || found == m_proxies.end()) {
            return false;
        }
        proxy = found->second;
    }
    CFileStatus status;
    return CFile::GetStatus(proxy.path, status) && CompareFileTime(status.m_mtime, sourceTime) >= 0;
}

bool CProxyManager::OnSourcePathChanged(const CString& oldPath, const CString& newPath) {
    if (oldPath == newPath || OCFileName::GetFile(oldPath) != OCFileName::GetFile(newPath)) {
        return false;
    }
    const std::lock_guard lock(m_lock);
    bool hadProxies = false;
    for (auto entry = m_proxies.lower_bound({oldPath, 0}); entry != m_proxies.end() && entry->first.path == oldPath;
         hadProxies = true) {
        auto moved = m_proxies.extract(entry++);
        moved.key().path = newPath;
        m_proxies.insert(std::move(moved));
    }
    return hadProxies;
}

CTRange ToProxyTime(CTRange range, bool mediaTime, const CMediaStreamInfo& source, const CMediaStreamInfo& proxy) {
    const CTimeXForm shift(1, (source.GetStartTime() - proxy.GetStartTime()).GetSamples());
    (mediaTime ? source.GetScaleMedia2Std() + shift + proxy.GetScaleMedia2Std().GetInverse() : shift)
        .ApplyTo(range, Round_Nearest);
    return range;
}

} // namespace OrvanAV
