#include "app/preview/AppLevelsMeter.h"

#include "app/shell/Shell.h"
#include "engine/playback/Clock.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/AudioLevelsCache.h"

#include <cmath>
#include <limits>

namespace {

constexpr UINT WM_SOUND_GOES_OUT = 0x590;

} // namespace

BEGIN_MESSAGE_MAP(AppLevelsMeter, CLevelsCtrl)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_MESSAGE(WM_SOUND_GOES_OUT, OnUpdate)
END_MESSAGE_MAP()

void AppLevelsMeter::ConnectEngine() {
    if (OrvanAV::CRenderEngine* const engine = GetRenderEngine()) {
        engine->SetLevelsMeter(this);
    }
}

void AppLevelsMeter::OnDestroy() {
    if (OrvanAV::CRenderEngine* const engine = GetRenderEngine()) {
        engine->SetLevelsMeter(nullptr);
    }
    CLevelsCtrl::OnDestroy();
}

void AppLevelsMeter::Update() {
    if (!m_posted.exchange(true)) {
        PostMessage(WM_SOUND_GOES_OUT);
    }
}

LRESULT AppLevelsMeter::OnUpdate(WPARAM, LPARAM) {
    m_posted = false;
    Refresh();
    return 0;
}

double AppLevelsMeter::GetLevel(std::uint32_t key, int channel) const {
    OrvanAV::CRenderEngine& engine = *GetRenderEngine();
    const OrvanAV::CTPos now = engine.GetClock()->GetPlaybackTime();
    float level = 0;
    engine.GetAudioLevelsCache()->GetCacheLevel(key, level, now, channel, 0);
    return level > 1e-6F ? 20 * std::log10(level) : -std::numeric_limits<double>::infinity();
}
