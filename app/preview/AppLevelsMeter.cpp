#include "app/preview/AppLevelsMeter.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "engine/audio/AudioLevelsCache.h"
#include "engine/playback/Clock.h"
#include "engine/playback/RenderEngine.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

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

// While the film stands still, it shows the moment of sound that is heard at a new caret.
void AppLevelsMeter::OnHint(const HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_Playing:
        if (!std::exchange(m_playing, true)) { // not again for each new speed
            ResetPeaks();
        }
        return SetRefreshCount(Always);
    case Hint_Paused:
        m_playing = false;
        return SetRefreshCount(0);
    case Hint_CaretMoved:
        return SetRefreshCount(m_playing ? Always : 3);
    case Hint_NewDocument:
        return ResetPeaks();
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
    const OrvanAV::CTPos now = GetRenderEngine()->GetClock()->GetPlaybackTime();
    m_heard.SetRange(std::min(m_heard.GetRight(), now), now); // it begins anew with each seek
    Refresh();
    return 0;
}

double AppLevelsMeter::GetLevel(std::uint32_t key, int channel) const {
    // Half of a measured stretch. Without it one could be left out between two updates.
    static const OrvanAV::CTDur overlap(OrvanAV::Seconds(0.012));
    float level = 0;
    GetRenderEngine()->GetAudioLevelsCache()->GetCacheLevel(key, level, m_heard.GetLeft() - overlap, channel,
                                                            m_heard.Size() + overlap);
    return level > 1e-6F ? 20 * std::log10(level) : -std::numeric_limits<double>::infinity();
}
