#include "app/clipdialogs/SceneList.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

namespace {

constexpr std::int64_t ShortestScene = 10;

} // namespace

void SceneList::SetChanges(std::vector<ShotChange> changes, std::int64_t length) {
    m_changes = std::move(changes);
    m_length = length;
    m_selected = {{0, length, true, false}};
    Rebuild();
}

std::size_t SceneList::CountShots(double threshold) const {
    return ChooseShots(m_changes, threshold, ShortestScene).size();
}

void SceneList::Rebuild() {
    std::set<std::int64_t> cuts{0};
    for (const std::int64_t shot : ChooseShots(m_changes, m_threshold, ShortestScene)) {
        if (!m_removed.contains(shot)) {
            cuts.insert(shot);
        }
    }
    cuts.insert(m_added.begin(), m_added.end());
    cuts.erase(cuts.lower_bound(m_length), cuts.end());
    m_scenes.clear();
    for (auto cut = cuts.begin(); cut != cuts.end(); ++cut) {
        const std::int64_t end = std::next(cut) == cuts.end() ? m_length : *std::next(cut);
        const bool isSelected = std::ranges::any_of(
            m_selected, [&](const Scene& selected) { return selected.begin < end && *cut < selected.end; });
        m_scenes.push_back({*cut, end, isSelected, m_added.contains(*cut)});
    }
}

std::size_t SceneList::Find(std::int64_t frame) const {
    const auto after = std::ranges::find_if(m_scenes, [=](const Scene& scene) { return scene.begin > frame; });
    return after == m_scenes.begin() ? 0 : static_cast<std::size_t>(after - m_scenes.begin()) - 1;
}

// --- The threshold ---------------------------------------------------------------------------------------------------
void SceneList::SetThreshold(double threshold) {
    m_threshold = std::clamp(threshold, 0.0, 1.0);
    Rebuild();
}

double SceneList::GetThresholdForMore() const {
    std::set<double, std::greater<>> thresholds; // a shot counts below its score
    for (const ShotChange& change : m_changes) {
        if (change.score <= m_threshold) {
            thresholds.insert(std::nextafter(change.score, 0.0));
        }
    }
    const auto more = std::ranges::find_if(
        thresholds, [&](double threshold) { return CountShots(threshold) > CountShots(m_threshold); });
    return more == thresholds.end() ? 0 : *more;
}

double SceneList::GetThresholdForFewer() const {
    std::set<double> thresholds;
    for (const ShotChange& change : m_changes) {
        if (change.score > m_threshold) {
            thresholds.insert(change.score);
        }
    }
    const auto fewer = std::ranges::find_if(
        thresholds, [&](double threshold) { return CountShots(threshold) < CountShots(m_threshold); });
    return fewer == thresholds.end() ? 1 : *fewer;
}

// --- Selecting -------------------------------------------------------------------------------------------------------
void SceneList::RememberSelection() {
    m_selected.clear();
    std::ranges::copy_if(m_scenes, std::back_inserter(m_selected), &Scene::isSelected);
}

void SceneList::Select(std::size_t scene, bool select) {
    m_scenes.at(scene).isSelected = select;
    RememberSelection();
}

void SceneList::SelectAll(bool select) {
    for (Scene& scene : m_scenes) {
        scene.isSelected = select;
    }
    RememberSelection();
}

// --- Own cuts --------------------------------------------------------------------------------------------------------
bool SceneList::IsCut(std::int64_t frame) const {
    return frame > 0 && std::ranges::any_of(m_scenes, [=](const Scene& scene) { return scene.begin == frame; });
}

void SceneList::Cut(std::int64_t frame) {
    if (frame > 0 && frame < m_length) {
        m_added.insert(frame);
        Rebuild();
        RememberSelection();
    }
}

void SceneList::RemoveCut(std::int64_t frame) {
    m_added.erase(frame);
    Rebuild();
    if (IsCut(frame)) { // the shot changes there too
        m_removed.insert(frame);
        Rebuild();
    }
    RememberSelection();
}

std::int64_t SceneList::MoveCut(std::int64_t from, std::int64_t to) {
    const std::size_t scene = Find(from);
    if (scene == 0) {
        return from;
    }
    to = std::clamp(to, m_scenes[scene - 1].begin + 1, m_scenes[scene].end - 1);
    if (to != from) {
        const bool before = m_scenes[scene - 1].isSelected, after = m_scenes[scene].isSelected;
        RemoveCut(from);
        m_added.insert(to);
        Rebuild();
        m_scenes[scene - 1].isSelected = before;
        m_scenes[scene].isSelected = after;
        RememberSelection();
    }
    return to;
}
