#include "app/program/MainWindow.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class IndexedMedia : public OpenFilm {
protected:
    // As long as its file was taken to be before that was read; it shows a part of that.
    CVideoFileSource& AddMisjudged(double seconds, double from, double to) const {
        CVideoFileSource& clip = AddClip(m_path);
        CVideoStreamInfo known(*clip.GetStreamInfo());
        known.SetSampleCount(std::llround(seconds * 25));
        clip.SetStreamInfo(known);
        clip.SetMediaRange({Seconds(from), Seconds(to)}, true);
        clip.SetRange({0, Seconds(to - from)});
        return clip;
    }
    static double LengthOf(const CVideoFileSource& clip) { return clip.GetTimelineRange().Size().GetSeconds(); }

    const CString m_path = MakeMedia("ten.mp4", "-f lavfi -i testsrc2=s=160x90:r=25:d=10 -pix_fmt yuv420p");
};

TEST_F(IndexedMedia, ClipsThatWentToTheEndOfTheirFileDoSoStill) {
    constexpr struct {
        double known, from, to, next, length, nextLater; // next: where another clip begins
        bool rippling;
    } Cases[] = {
        {13, 0, 13, 13, 10, 13, false}, {13, 0, 13, 13, 10, 10, true}, {7, 0, 7, 20, 10, 20, false},
        {7, 0, 7, 7, 7, 7, false},      {7, 0, 7, 7, 10, 10, true},    {13, 2, 13, 20, 8, 20, false},
        {13, 2, 5, 20, 3, 20, false},   {7, 2, 7, 20, 5, 20, false},
    };
    for (const auto& [known, from, to, next, length, nextLater, rippling] : Cases) {
        NewFilm();
        GetAppAttributesMgr().Set(u"Rippling", rippling);
        const CVideoFileSource& clip = AddMisjudged(known, from, to);
        CVideoFileSource& other = AddMisjudged(10, 3, 5);
        other.SetTimeMap({1, CTPos(Seconds(next)).GetSamples()});
        NotifyIndexed(m_path, true);
        EXPECT_EQ(clip.GetMediaDuration(), CTDur(Seconds(10)));
        EXPECT_EQ(LengthOf(clip), length) << known << ' ' << from;
        EXPECT_EQ(other.GetTimelineRange().GetLeft().GetSeconds(), nextLater) << known << ' ' << from;
        EXPECT_EQ(LengthOf(other), 2);
    }
    GetAppAttributesMgr().Set(u"Rippling", false);
}

TEST_F(IndexedMedia, ClipsOfAStoredFilmStayAsTheyAreWhenTheirFileIsIndexedAnew) {
    CVideoFileSource& clip = AddMisjudged(10, 0, 8);
    CVideoStreamInfo guess(*clip.GetStreamInfo());
    guess.SetSampleCount(7 * 25);
    clip.SetStreamInfo(guess);
    clip.ClampMediaRangeTo(Seconds(7));
    NotifyIndexed(m_path, true);
    EXPECT_EQ(LengthOf(clip), 8);
    EXPECT_FALSE(Document().GetCmdStack().CanUndo(0));
}

} // namespace
