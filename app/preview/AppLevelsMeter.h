#pragma once

// Shows how loud the film is that is being heard.

#include "engine/foundation/TimeRange.h"
#include "engine/playback/AVDispatch.h"
#include "ui/controls/LevelsCtrl.h"

#include <atomic>

class HintObject;

class AppLevelsMeter : public OrvanAV::UI::CLevelsCtrl, private OrvanAV::CLevelsSampler, private OrvanAV::CLevelsMeter {
public:
    AppLevelsMeter() : CLevelsCtrl(static_cast<const CLevelsSampler&>(*this)) {}
    void ConnectEngine(); // the open film's
    void OnHint(const HintObject& hint);

protected:
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    int GetChannelCount(std::uint32_t) const override { return 2; }
    double GetLevel(std::uint32_t key, int channel) const override;
    void Update() override; // on a thread of the engine
    LRESULT OnUpdate(WPARAM, LPARAM);

    OrvanAV::CTRange m_heard; // since the last update, in playback time
    bool m_playing = false;
    std::atomic<bool> m_posted = false;
};
