#pragma once

// Finds out what plug-ins for sound were installed since the last time, while the user works: with many it takes half a
// minute.

#include "engine/foundation/TaskManager.h"

#include <functional>
#include <thread>

class CPluginTask : public OrvanAV::CTaskManager::CTask {
public:
    CPluginTask(OrvanAV::CTaskManager* manager, std::function<void()> atEnd)
        : CTask(manager), m_atEnd(std::move(atEnd)) {}
    ~CPluginTask() override { Stop(); }

    void GetProgress(CString& text, int& percent) const override;
    bool Start() override;
    void Suspend() override {} // the film that plays may need one
    void Resume() override {}
    void Cancel(bool) override { m_isCancelled = true; }
    bool IsWorthAsking() const override { return false; } // the next start goes on
    void OnNotify(WPARAM task, LPARAM) override;
    bool IsEqual(const CTask& other) const override { return dynamic_cast<const CPluginTask*>(&other); }

private:
    void Stop();

    const std::function<void()> m_atEnd;
    std::thread m_thread;
    std::atomic<bool> m_isCancelled = false;
    std::size_t m_count = 0;
};

// Names those that cannot be used, once.
void TellOfBadPlugins();
