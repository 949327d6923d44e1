#include "app/capture/CapturedMediaImport.h"
#include "app/edits/Tracks.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/media/tests/TestMedia.h"

namespace {

using namespace OrvanAV;

class Narration : public OpenFilm {};

TEST_F(Narration, LeavesNothingOfAnOlderOneThatIsShorterThanAFrame) {
    const CString voice = MakeMedia("voice.wav", "-f lavfi -i sine=duration=1");
    for (const CTPos place : {CTPos(Seconds(1)), CTPos(Seconds(1.017))}) {
        ImportNarration(voice, {.from = place, .start = place}, std::nullopt);
    }
    const Timeline::CTrack* const track = FindTrack(NamedTrack::Narration);
    ASSERT_TRUE(track);
    EXPECT_TRUE(track->GetChild() && !track->GetChild()->GetRightSibling());
}

} // namespace
