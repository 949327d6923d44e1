#include "app/document/MediaWatch.h"

#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <atomic>
#include <iterator>
#include <thread>
#include <utility>

struct MediaWatch::Round {
    Versions found;
    std::set<CString> asleep;
    std::atomic<bool> hasEnded = false; // until this is true, only the thread uses the other members
};

std::set<CString> MediaWatch::Look(const Versions& files) {
    for (const auto& [path, read] : files) {
        std::optional<FileVersion>& told = m_told.try_emplace(path, read).first->second;
        told = told == Unread ? read : told;
    }
    std::set<CString> changed;
    if (m_round && !m_round->hasEnded) {
        return changed;
    }
    if (m_round) {
        for (const auto& [path, found] : m_round->found) {
            const auto seen = m_seen.find(path);
            std::optional<FileVersion>& told = m_told[path];
            if (seen != m_seen.end() && seen->second == found && told != Unread &&
                std::exchange(told, found) != found) {
                changed.insert(path);
            }
        }
        m_seen = std::move(m_round->found);
        std::ranges::set_difference(m_asleep, m_round->asleep, std::inserter(changed, changed.end()));
        m_asleep = std::move(m_round->asleep);
    }
    m_round = std::make_shared<Round>();
    std::thread([files, round = m_round] {
        for (const auto& [path, read] : files) {
            const auto [state, status] = KnownFiles::Ask(path);
            if (state == KnownFiles::Silent) {
                round->asleep.insert(path);
            } else { // an empty file is only about to be written
                const bool isThere = state == KnownFiles::There && status.m_size > 0;
                round->found[path] = isThere ? std::optional(FileVersion(status)) : std::nullopt;
            }
        }
        round->hasEnded = true;
    }).detach();
    return changed;
}

bool MediaWatch::HasNewNeighbours(const std::set<CString>& files) {
    constexpr int Looks = 2; // a drive has its name a moment before it has its files
    std::map<CString, CString> fileIn;
    for (const CString& path : files) {
        fileIn.emplace(OCFileName::GetPath(path), path);
    }
    std::map<CString, FILETIME> above;
    for (const auto& [gone, path] : fileIn) {
        CString folder = gone;
        KnownFiles::Answer found = KnownFiles::Ask(folder);
        if (!KnownFiles::IsMissing(path) || found.IsFolder()) {
            continue;
        }
        while (folder.GetLength() > 1 && found.state == KnownFiles::Missing && !found.IsFolder()) {
            folder = OCFileName::GetPath(folder);
            found = KnownFiles::Ask(folder);
        }
        if (found.state != KnownFiles::Silent) {
            above[folder] = found.status.m_mtime;
        }
    }
    m_newLooks = std::exchange(m_above, above) == above ? std::max(0, m_newLooks - 1) : Looks;
    return !above.empty() && m_newLooks > 0;
}
