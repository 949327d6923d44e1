#pragma once

// A bar for each channel, as long as the sound is loud. It falls slowly, and a line stays a while at the loudest
// moment.

#include "engine/foundation/LevelsSampler.h"
#include "platform/windows/Wnd.h"

#include <vector>

namespace OrvanAV::UI {

class CLevelsCtrl : public CWnd {
public:
    // Shows what the sampler has for the key. It must outlive this window.
    explicit CLevelsCtrl(const CLevelsSampler& sampler, std::uint32_t key = 0) : m_sampler(sampler), m_key(key) {}

    bool Create(CWnd* parent, UINT id);
    void Refresh(); // to be called as long as there is sound
    static constexpr int Always = -1;
    void SetRefreshCount(int count) { m_refreshes = count; } // how many more of those calls count; at first all
    void ResetPeaks();

protected:
    void OnTimer(UINT_PTR id);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    DECLARE_MESSAGE_MAP()

private:
    struct Channel {
        double level;
        double peak;
        double sound; // when it was last refreshed
        DWORD peakTime = 0;
    };

    const CLevelsSampler& m_sampler;
    const std::uint32_t m_key;
    std::vector<Channel> m_channels;
    int m_refreshes = Always;
    DWORD m_refreshTime = 0;
    bool m_falling = false; // the timer runs
};

} // namespace OrvanAV::UI
