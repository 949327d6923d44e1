#include "engine/audio/AudioLevelsCache.h"

#include <algorithm>
#include <iterator>

namespace OrvanAV {

void CAudioLevelsCache::AddToCache(std::uint32_t source, const SegLevel& level) {
    const std::lock_guard lock(m_lock);
    m_sources[source].emplace(level.range.GetLeft(), level);
}

bool CAudioLevelsCache::GetCacheLevel(std::uint32_t source, float& level, CTPos position, int channel,
                                      CTDur duration) const {
    const std::lock_guard lock(m_lock);
    const auto found = m_sources.find(source);
    if (found == m_sources.end()) {
        return false;
    }
    const Levels& levels = found->second;
    const auto end = levels.upper_bound(position + duration);
    if (end == levels.begin()) {
        return false;
    }
    const auto last = std::prev(end);
    const CTPos middle = last->second.range.GetLeft() + CTDur(last->second.range.Size().GetSamples() / 2);
    level = 0;
    for (auto segment =
             std::min(levels.lower_bound(middle - duration), last, [](auto a, auto b) { return a->first < b->first; });
         segment != end; ++segment) {
        level = std::max(level, segment->second.peaks.at(static_cast<std::size_t>(channel)));
    }
    return true;
}

void CAudioLevelsCache::TidyCache(CTPos position) {
    const std::lock_guard lock(m_lock);
    for (auto& [source, levels] : m_sources) {
        auto first = levels.upper_bound(position);
        if (first != levels.begin() && position < std::prev(first)->second.range.GetRight()) {
            --first; // it holds the position
        }
        levels.erase(levels.begin(), first);
    }
}

void CAudioLevelsCache::Flush() {
    const std::lock_guard lock(m_lock);
    m_sources.clear();
}

} // namespace OrvanAV
