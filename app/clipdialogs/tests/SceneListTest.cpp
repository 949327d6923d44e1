#include "app/clipdialogs/SceneList.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct Scenes : SceneList {
    Scenes() { SetChanges({{50, 0.9}, {200, 0.4}, {300, 0.2}}, 400); }
    std::vector<std::int64_t> GetCuts() const {
        std::vector<std::int64_t> cuts;
        for (const Scene& scene : GetScenes()) {
            cuts.push_back(scene.begin);
        }
        return cuts;
    }
};

TEST(SceneList, EachStepOfTheThresholdShowsMoreOrLess) {
    Scenes scenes;
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50));
    scenes.SetThreshold(scenes.GetThresholdForMore());
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50, 200));
    scenes.SetThreshold(scenes.GetThresholdForMore());
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50, 200, 300));
    EXPECT_EQ(scenes.GetThresholdForMore(), 0);
    scenes.SetThreshold(scenes.GetThresholdForFewer());
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50, 200));
}

TEST(SceneList, CutsOfTheUserLeaveNothingBehind) {
    Scenes scenes;
    scenes.Cut(200);
    scenes.Cut(250);
    EXPECT_EQ(scenes.MoveCut(250, 260), 260);
    scenes.RemoveCut(200);
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50, 260));
    scenes.SetThreshold(0.1);
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 50, 200, 260, 300));
    scenes.Cut(200); // where there is one already
    scenes.RemoveCut(200);
    EXPECT_EQ(scenes.MoveCut(50, 70), 70);
    scenes.SetThreshold(0.15);
    EXPECT_THAT(scenes.GetCuts(), ElementsAre(0, 70, 260, 300));
}

} // namespace
