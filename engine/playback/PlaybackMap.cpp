#include "engine/playback/PlaybackMap.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace OrvanAV {

void PlaybackMap::Seek(CTPos timeline) {
    const std::lock_guard lock(m_lock);
    CTimeXForm transform;
    transform.SetFromAB(m_rate, timeline, 0);
    m_transforms = {{CTPos(), transform}};
    m_isSeeking = true;
}

void PlaybackMap::Start() {
    const std::lock_guard lock(m_lock);
    m_isSeeking = false;
}

bool PlaybackMap::SetRate(double rate, CTPos from) {
    constexpr std::size_t Maximum = 16; // what came before has been played long ago
    const std::lock_guard lock(m_lock);
    if (std::abs(rate - m_rate) <= 1e-6) {
        return false;
    }
    m_rate = rate;
    const CTPos timeline = Find(from).ApplyTo(from, Round_Nearest);
    m_transforms[from].SetFromAB(rate, timeline, from);
    if (m_transforms.size() > Maximum) {
        m_transforms.erase(m_transforms.begin());
    }
    return true;
}

double PlaybackMap::GetRate() const {
    const std::lock_guard lock(m_lock);
    return m_rate;
}

CTPos PlaybackMap::GetTimelineTime(CTPos playback) const {
    const std::lock_guard lock(m_lock);
    const CTPos at = m_isSeeking ? CTPos() : playback;
    return Find(at).ApplyTo(at, Round_Nearest);
}

CTimeXForm PlaybackMap::GetTransform(CTPos playback) const {
    const std::lock_guard lock(m_lock);
    return Find(playback);
}

std::optional<CTPos> PlaybackMap::FindArrival(CTPos timeline, CTPos earliest) const {
    const std::lock_guard lock(m_lock);
    for (auto piece = m_transforms.begin(); piece != m_transforms.end(); ++piece) {
        const auto next = std::next(piece);
        const bool isOver = next != m_transforms.end() && next->first <= earliest;
        if (isOver || piece->second.GetScale() <= 0) {
            continue;
        }
        const CTPos arrival =
            std::max({earliest, piece->first, piece->second.GetInverse().ApplyTo(timeline, Round_Up)});
        if (next == m_transforms.end() || arrival < next->first) {
            return arrival;
        }
    }
    return std::nullopt;
}

const CTimeXForm& PlaybackMap::Find(CTPos playback) const {
    const auto next = m_transforms.upper_bound(playback);
    return next == m_transforms.begin() ? next->second : std::prev(next)->second;
}

} // namespace OrvanAV
