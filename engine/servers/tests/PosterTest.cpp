#include "engine/playback/tests/NumberedFilm.h"
#include "engine/servers/PosterOrder.h"
#include "engine/servers/PosterRequest.h"

using namespace OrvanAV;

namespace {

class PosterTest : public testing::Test {
protected:
    ~PosterTest() override { m_engine->Exit(Soon); }

    // Orders until the final poster is there, as a window does that paints again.
    Kernel::CPtr<CVideoFrame> Wait(CPosterRequest& request, const CSize& size = {128, 128}) {
        Kernel::CPtr<CVideoFrame> frame = request.Order(size, 0, nullptr);
        for (int i = 0; i < 400 && (m_server->GetOrderCount() != 0 || !frame) && !request.IsBroken(); ++i) {
            Sleep(10);
            request.OnReceived();
            frame = request.Order(size, 0, nullptr);
        }
        return frame;
    }

    const Kernel::CPtr<CRenderEngine> m_engine = [] {
        const Kernel::CPtr<CRenderEngine> engine(new CRenderEngine);
        engine->Init(false);
        return engine;
    }();
    const Kernel::CPtr<CPosterServer> m_server = m_engine->GetPosterServer(0);
};

} // namespace

TEST_F(PosterTest, ShowsTheFrameOfAFileInItsShape) {
    const CString clip = MakeClip();
    for (const int number : {0, 77, 199}) {
        CFilePosterRequest request(m_server, clip, number);
        request.SetWantNearFrames(false);
        const auto frame = Wait(request);
        ASSERT_TRUE(frame);
        EXPECT_EQ(NumberIn(*frame->GetBitmap()), number);
        EXPECT_EQ(frame->GetLogicalRect().Size(), CSize(128, 32));
    }
}

TEST_F(PosterTest, ShowsAFilm) {
    CVideoStreamInfo format;
    format.SetFrameRate(25);
    format.GetDIBFormat().SetFrameSize({256, 64});
    CVideoRenderUser* const film = m_server->GetVideoRenderUser();
    Place(*film, 0, MakeClip(), 0, 4, 3);
    {
        CVRUPosterRequest request(m_server, film, format, 30);
        const auto frame = Wait(request);
        ASSERT_TRUE(frame);
        EXPECT_EQ(NumberIn(*frame->GetBitmap()), 130);
        Kernel::CPtr<CVideoFrame> now;
        EXPECT_EQ(m_server->OrderNow(now, *film, format, {31, {128, 128}}), CPosterServer::Result_Exact);
        EXPECT_EQ(NumberIn(*now->GetBitmap()), 131);
    }
    m_server->ReleaseVideoRenderUser(film);
}

TEST_F(PosterTest, WhatCannotBeShownOrIsCalledOffKeepsNobodyWaiting) {
    {
        CFilePosterRequest missing(m_server, u"missing.mp4", 0);
        EXPECT_FALSE(Wait(missing));
        EXPECT_TRUE(missing.IsBroken());
    }
    const CString clip = MakeClip();
    {
        std::vector<std::unique_ptr<CFilePosterRequest>> scrolledAway;
        for (int number = 0; number < 40; ++number) {
            scrolledAway.push_back(std::make_unique<CFilePosterRequest>(m_server, clip, number));
            scrolledAway.back()->Order({64, 64}, 0, nullptr);
        }
    }
    EXPECT_EQ(m_server->GetOrderCount(), 0);
}

TEST_F(PosterTest, OnlyThoseThatLackTheirFileAreForgottenWhenADriveWakes) {
    const CString clip = MakeClip(), gone = u"gone.mp4";
    Kernel::CPtr<CVideoFrame> frame;
    for (const CString& path : {clip, gone}) {
        m_server->OrderNow(frame, path, nullptr, {30, {128, 128}});
    }
    const auto isKept = [&](const CString& path) {
        std::int32_t id = 0;
        return m_server->Order(frame, path, nullptr, {30, {128, 128}}, false, {}, id) == CPosterServer::Result_Exact;
    };
    EXPECT_TRUE(isKept(clip) && isKept(gone));
    m_server->FlushIncomplete();
    EXPECT_TRUE(isKept(clip));
    EXPECT_FALSE(isKept(gone));
}

// It would be black for as long as the film is open.
TEST_F(PosterTest, OfAFileThatDidNotAnswerIsMadeAgain) {
    const CString clip = MakeClip();
    CVideoStreamInfo format;
    format.SetFrameRate(25);
    format.GetDIBFormat().SetFrameSize({256, 64});
    Rec::AV::Video::CRecTree film;
    Place(film, 0, clip, 0, 4, 3);
    const Kernel::CPtr<CPosterOrder> order(
        new CPosterOrder(*m_engine, film.GetRecList(), format, PosterFormat{30, {128, 128}}));
    order->SetWakeEvent(new CRefEvent);
    order->SkipRoughPass();
    order->SetTrials(1);
    Kernel::CPtr<CVideoFrame> frame;
    const auto render = [&] {
        CmdResult result;
        while ((result = order->Render(frame)) == CmdNotReady && !order->IsResting()) {
            Sleep(1);
        }
        return result;
    };
    m_engine->StopMiningFile(clip);
    EXPECT_EQ(render(), CmdNotReady);
    EXPECT_FALSE(order->IsReady());
    EXPECT_EQ(m_server->OrderNow(frame, film, format, {30, {128, 128}}, false), CPosterServer::Result_Incomplete);
    m_engine->StartMiningFile(clip);
    ASSERT_EQ(render(), CmdDone);
    EXPECT_EQ(NumberIn(*frame->GetBitmap()), 130);
}
