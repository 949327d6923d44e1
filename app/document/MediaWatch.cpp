#include "app/document/MediaWatch.h"

#include "platform/common/KnownFiles.h"

#include <atomic>
#include <thread>
#include <utility>

struct MediaWatch::Round {
    Times found;
    std::atomic<bool> hasEnded = false; // until then only its thread uses `found`
};

std::set<CString> MediaWatch::Look(const std::set<CString>& files) {
    std::set<CString> changed;
    if (m_round && !m_round->hasEnded) {
        return changed;
    }
    if (m_round) {
        for (const auto& [path, time] : m_round->found) {
            const auto seen = m_seen.find(path);
            if (seen == m_seen.end() || seen->second != time) {
                continue;
            }
            const auto [told, isFirst] = m_told.try_emplace(path, time);
            if (!isFirst && std::exchange(told->second, time) != time) {
                changed.insert(path);
            }
        }
        m_seen = std::move(m_round->found);
    }
    m_round = std::make_shared<Round>();
    std::thread([files, round = m_round] {
        for (const CString& path : files) {
            const auto [state, status] = KnownFiles::Ask(path);
            if (state != KnownFiles::Silent) {
                round->found[path] = state == KnownFiles::There ? std::optional(status.m_mtime) : std::nullopt;
            }
        }
        round->hasEnded = true;
    }).detach();
    return changed;
}
