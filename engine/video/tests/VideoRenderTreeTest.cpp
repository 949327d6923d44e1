#include "engine/description/ConstEnvelope.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/video/VideoRenderContext.h"
#include "engine/video/tests/FakeEngine.h"

#include <functional>
#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

// Every file is a film of 100 frames, 25 a second, as large as the frame.
class FilmEngine : public FakeEngine {
public:
    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString&, int) override {
        CVideoStreamInfo info;
        info.SetFrameRate(25);
        info.SetSampleCount(100);
        info.GetDIBFormat().SetFrameSize({720, 576});
        CVideoStreamInfoArray formats;
        formats.AddFormat(info);
        streams = new CMediaFileStreamsInfo;
        return streams->SetStream(0, formats);
    }
};

// The nodes that make a frame of the film, one a line.
std::string NodesOf(int frame, const std::function<void(CVideoRenderUser&)>& describe) {
    FilmEngine engine;
    CVideoRenderContext context(engine);
    context.m_quality.frameBlendLimit = 2;
    CVideoStreamInfo format;
    format.SetFrameRate(25);
    format.GetDIBFormat().SetFrameSize({720, 576});
    context.SetFrameToTimeline(CTimeXForm(GetScaleToStandard(25), 0));
    context.Begin(CTRange(CTPos(frame), CTPos(frame + 1)), CRect(0, 0, 720, 576), WholeFrame, format, 1);
    describe(static_cast<CVideoRenderTree&>(*context.GetRenderTree()));
    context.End();
    const std::unique_ptr<CVideoNode> root = context.TakeRoot();
    root->Optimise(true);
    CString text;
    root->DumpTree(text);
    return text.ToUtf8();
}

// A clip of four seconds.
void Place(CVideoRenderUser& user, double start, const char16_t* file) {
    user.PushTimelineTransform(CTimeXForm(1, CDouble128(CTPos(Seconds(start)).GetSamples())));
    user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(4))));
    user.Compose(file, 0, 0, CTPos(Seconds(4)), false, nullptr, 0, false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

int Count(const std::string& text, const std::string& part) {
    int count = 0;
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) {
        ++count;
    }
    return count;
}

TEST(VideoRenderTree, ClipsShowWhereTheyStand) {
    const auto film = [](CVideoRenderUser& user) {
        Place(user, 0, u"first.avi");
        Place(user, 2, u"second.avi");
    };
    const std::string early = NodesOf(30, film), late = NodesOf(60, film);
    EXPECT_NE(early.find("first.avi"), early.npos) << early;
    EXPECT_EQ(early.find("second.avi"), early.npos) << early;
    EXPECT_EQ(late.find("first.avi"), late.npos) << late; // of two clips on a track the later one shows
    EXPECT_NE(late.find("second.avi"), late.npos) << late;
    EXPECT_EQ(Count(NodesOf(200, film), ".avi"), 0);
}

TEST(VideoRenderTree, TracksLieOverEachOther) {
    const CConstEnvelope<double> half(0.5);
    const std::string nodes = NodesOf(10, [&](CVideoRenderUser& user) {
        for (const char16_t* file : {u"below.avi", u"above.avi"}) {
            user.PushOpacityEnvelope(&half);
            CVideoRenderUser* const track = user.BeginComposite(nullptr);
            Place(*track, 0, file);
            track->EndComposite();
            user.PopOpacityEnvelope();
        }
    });
    EXPECT_EQ(Count(nodes, ".avi"), 2) << nodes;
    EXPECT_EQ(Count(nodes, "128"), 2) << nodes;
}

TEST(VideoRenderTree, BlendsFramesThatLastLongerThanThoseOfTheFilm) {
    const auto countFrames = [](double longer) {
        const auto film = [=](CVideoRenderUser& user) {
            user.PushTimelineTransform(CTimeXForm(longer, 0));
            user.Compose(u"a.avi", 0, 0, CTPos(Seconds(4)), false, nullptr, 0, false);
            user.PopTimelineTransform();
        };
        return Count(NodesOf(50, film), "a.avi");
    };
    EXPECT_GT(countFrames(1.2), 1);
    EXPECT_EQ(countFrames(1.001), 1); // 29.97 a second in a film of 30
}

TEST(VideoRenderTree, NothingIsAskedOfAnEmptyMoment) {
    const std::string nodes = NodesOf(300, [](CVideoRenderUser& user) {
        user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(1))));
        EXPECT_EQ(user.BeginComposite(nullptr), nullptr);
        user.PopClipRange();
    });
    EXPECT_EQ(Count(nodes, ".avi"), 0) << nodes;
}

} // namespace
