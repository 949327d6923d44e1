#pragma once

// Where a film may cut from one shot to the next: kept, so that each film is only looked through once.

#include "platform/base/String.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace OrvanAV {

struct ShotChange {
    std::int64_t frame; // the first of the new shot
    double score;       // how different it is from the one before, up to 1
};

inline constexpr double LeastShotScore = 0.1; // lower ones are not kept
// Where a new file is wanted for each shot, one begins from here on, if the last has so many pictures.
inline constexpr double NewFileScore = 0.3;
inline constexpr std::int64_t ShortestShot = 10;

bool SaveShotFile(const CString& path, const std::vector<ShotChange>& changes);
std::optional<std::vector<ShotChange>> LoadShotFile(const CString& path); // none: it is missing or damaged

// The frames at which shots begin: where the score is above the threshold and the highest around.
std::vector<std::int64_t> ChooseShots(const std::vector<ShotChange>& changes, double threshold,
                                      std::int64_t leastDistance);

} // namespace OrvanAV
