#pragma once

// Reads a media file through once, so that any place in it can be shown at once from then on.

#include "engine/foundation/TaskManager.h"
#include "engine/mining/MpegCache.h"

#include <functional>

class CMpegIndexTask : public OrvanAV::CTaskManager::CTask, private OrvanAV::CMpegCacheObserver {
public:
    using AtEnd = std::function<void(const CString& path, bool success)>;

    CMpegIndexTask(OrvanAV::CTaskManager* manager, const CString& path, int kinds, AtEnd atEnd)
        : CTask(manager), m_path(path), m_kinds(kinds), m_atEnd(std::move(atEnd)) {}

    void GetProgress(CString& text, int& percent) const override;
    bool Start() override;
    // It is never held: whoever plays the file waits for the very same index.
    void Suspend() override {}
    void Resume() override {}
    void Cancel(bool ask) override; // the user cannot; the end of the program does
    bool CanCancel() const override { return false; }
    void OnNotify(WPARAM task, LPARAM progress) override;
    bool IsEqual(const CTask& other) const override;

private:
    enum Progress : LPARAM { Failed = -2, Succeeded = -1 }; // or a percentage
    void OnProgress(int percent) override { m_manager->Notify(GetId(), percent); }
    void OnEnd(bool success) override { m_manager->Notify(GetId(), success ? Succeeded : Failed); }

    const CString m_path;
    const int m_kinds; // MpegIndexFlags
    const AtEnd m_atEnd;
    int m_percent = 0;
    bool m_isCancelled = false;
};
