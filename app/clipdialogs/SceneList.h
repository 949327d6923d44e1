#pragma once

// How a film is cut into scenes: where its shots change, and what the user makes of that. All in frames of the film.

#include "engine/servers/ShotFile.h"

#include <set>

class SceneList {
public:
    struct Scene {
        std::int64_t begin, end;
        bool isSelected;
        bool isOwnCut; // the user has put its beginning there
    };
    const std::vector<Scene>& GetScenes() const { return m_scenes; }
    std::size_t Find(std::int64_t frame) const; // which scene it is in

    void SetChanges(std::vector<OrvanAV::ShotChange> changes, std::int64_t length); // all is one scene without them

    // How different two pictures must be for a cut, from 0 to 1.
    double GetThreshold() const { return m_threshold; }
    void SetThreshold(double threshold);
    double GetThresholdForMore() const; // scenes than now; at least one, if there can be
    double GetThresholdForFewer() const;

    // What is selected stays so when the cuts change.
    void Select(std::size_t scene, bool select);
    void SelectAll(bool select);

    // --- The user's own cuts, which every threshold leaves alone ---
    bool IsCut(std::int64_t frame) const;
    void Cut(std::int64_t frame);
    void RemoveCut(std::int64_t frame);
    std::int64_t MoveCut(std::int64_t from, std::int64_t to); // as far as its neighbours let it; answers where it is

private:
    std::size_t CountShots(double threshold) const;
    void Rebuild();
    void RememberSelection();

    std::vector<OrvanAV::ShotChange> m_changes;
    std::int64_t m_length = 0;
    double m_threshold = 0.5;
    std::set<std::int64_t> m_added, m_removed;
    std::vector<Scene> m_scenes;
    std::vector<Scene> m_selected; // when the user last chose
};
