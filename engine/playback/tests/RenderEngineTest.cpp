// The engine as its owner sees it: requests, and what they end in.

#include "engine/playback/RenderEngine.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

constexpr DWORD Soon = 20'000;

class RenderEngineTest : public testing::Test {
protected:
    RenderEngineTest() {
        CVideoStreamInfo video;
        video.SetFrameRate(25);
        video.GetDIBFormat().SetFrameSize({64, 48});
        const CAudioStreamInfo audio;
        m_engine->SetFormats(&audio, &video);
        m_engine->Init(true);
    }
    ~RenderEngineTest() override { m_engine->Exit(Soon); }

    const Kernel::CPtr<CRenderEngine> m_engine{new CRenderEngine};
};

} // namespace

TEST_F(RenderEngineTest, EndsInTheStateAskedForLast) {
    m_engine->Play();
    EXPECT_TRUE(m_engine->WaitForState(PlayState::Play, Soon));
    m_engine->Stop();
    m_engine->Play();
    m_engine->Pause();
    EXPECT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
    m_engine->Stop();
    EXPECT_TRUE(m_engine->WaitForState(PlayState::Stop, Soon));
}

TEST_F(RenderEngineTest, SeeksAndSteps) {
    m_engine->Pause();
    ASSERT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
    m_engine->Seek(CTPos(Seconds(2.01)));
    m_engine->SeekFrames(2);
    m_engine->SeekFrames(-1);
    m_engine->Pause();
    ASSERT_TRUE(m_engine->WaitForState(PlayState::Pause, Soon));
    EXPECT_EQ(m_engine->GetTimelineTime(), CTPos(Seconds(2.04)));
    EXPECT_EQ(m_engine->GetSeekFramePos(0, -3), CTPos());
}
