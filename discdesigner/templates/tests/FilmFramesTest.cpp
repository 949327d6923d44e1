#include "discdesigner/templates/FilmFrames.h"

#include "discdesigner/templates/SyncBitmapCache.h"
#include "platform/media/tests/TestMedia.h"

namespace {

TEST(FilmFrames, FollowTheFilmWhichBeginsAgain) {
    const CString film = MakeMedia("behind.mp4", "-f lavfi -i color=red:s=64x48:d=1 -f lavfi -i color=blue:s=64x48:d=1 "
                                                 "-filter_complex [0][1]concat");
    const CString photo = MakeMedia("behind.png", "-f lavfi -i color=red:s=64x48 -frames:v 1");
    EXPECT_TRUE(IsFilm(film));
    EXPECT_FALSE(IsFilm(photo) || IsFilm({}) || IsFilm(u"/gone.mp4"));
    EXPECT_FALSE(HasSound(film) || HasSound(photo));
    EXPECT_TRUE(HasSound(MakeMedia("behind.wav", "-f lavfi -i sine=d=1")));

    FilmFrames frames;
    for (const auto& [seconds, isBlue] : {std::pair(0.5, false), {1.5, true}, {2.5, false}, {7.5, true}}) {
        const Kernel::CPtr<OrvanGDI::CLtBitmap> frame = frames.GetFrame(film, seconds);
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->GetBits()[0] > 200, isBlue) << seconds; // blue comes first
    }
    EXPECT_FALSE(frames.GetFrame(photo, 1));
}

// Of a telephone that was held upright, the right side of the stored pictures is the upper one. The page that stands
// still shows the same as the one that begins to move.
TEST(FilmFrames, StandUpright) {
    const CString film =
        MakeMedia("standing.mp4", "-f lavfi -i color=red:s=64x48:d=1 -vf drawbox=w=32:h=48:c=blue:t=fill");
    MarkAsUpright(film);
    FilmFrames frames;
    SyncBitmapCache pictures;
    for (const Kernel::CPtr<OrvanGDI::CLtBitmap>& frame :
         {frames.GetFrame(film, 0.5), pictures.GetUserPicture(film).bitmap}) {
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->Size(), CSize(48, 64));
        EXPECT_LT(frame->GetBits(CPoint(24, 10))[0], 50);
        EXPECT_GT(frame->GetBits(CPoint(24, 54))[0], 200);
    }
}

} // namespace
