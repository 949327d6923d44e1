#include "engine/audio/AudioRenderTree.h"

#include "engine/audio/AudioUtils.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/mining/Mine.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/playback/Pipeline.h"
#include "engine/video/RenderServices.h"
#include "platform/raster/FilterKernel.h"

#include <functional>
#include <gtest/gtest.h>
#include <numbers>

using namespace OrvanAV;

namespace {

constexpr int rate = 48'000;

// Each file is a tone whose height its name tells: "440" has 440 waves a second. The right channel is half as loud.
double ToneAt(double frequency, double sample) {
    return 0.5 * std::sin(2 * std::numbers::pi * frequency * sample / rate);
}

class ToneMine : public CMine {
public:
    void RequestAudioSamples(const CAudioRequest& request, int& id) override {
        id = ++m_lastID;
        const CTRange& range = request.target.GetRange();
        const Kernel::CPtr<CAudioFrame> frame = CreateAudioFrame(range, 2);
        const double frequency = _wtof(request.target.GetFileName());
        for (std::uint32_t i = 0; i < frame->GetBuffer()->GetSampleCount(); ++i) {
            const double value = ToneAt(frequency, static_cast<double>(range.GetLeft().GetSamples() + i));
            *frame->GetBuffer()->GetDataFloat(0, i) = static_cast<float>(value);
            *frame->GetBuffer()->GetDataFloat(1, i) = static_cast<float>(value / 2);
        }
        frame->SetLogicalRange(range);
        m_ready[id] = frame;
        CMineFeedback feedback;
        request.callback(id, request.target, S_OK, request.context, &feedback);
    }
    bool FetchAudioSamples(int id, std::vector<CContextPtr<CAudioFrame>>& blocks) override {
        blocks.emplace_back(m_ready[id]);
        m_ready.erase(id);
        return true;
    }
    void RevokeAudioRequest(int) override {}

private:
    int m_lastID = 0;
    std::map<int, Kernel::CPtr<CAudioFrame>> m_ready;
};

class ToneEngine : public RenderServices {
public:
    CMine* GetMine() override { return m_mine; }
    CBitmapAllocator* GetBitmapAllocator() override { return nullptr; }
    CEffectCache* GetVideoEffectCache() override { return nullptr; }
    CAudioEffectCache* GetAudioEffectCache() override { return m_effects; }
    CAudioLevelsCache* GetAudioLevelsCache() override { return nullptr; }
    CTPos GetPlaybackTime() override { return 0; }
    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString&, int) override {
        CAudioStreamInfo info(CPCMFormat(rate, 16, 2));
        info.SetSampleCount(10 * rate);
        CAudioStreamInfoArray formats;
        formats.AddFormat(info);
        streams = new CMediaFileStreamsInfo;
        streams->SetStream(0, formats);
        return true;
    }

private:
    const Kernel::CPtr<ToneMine> m_mine{new ToneMine};
    const Kernel::CPtr<CAudioEffectCache> m_effects{new CAudioEffectCache};
};

// A pipeline around a graph that is there already.
class GraphPipeline : public CPipeline {
public:
    GraphPipeline(RenderServices& engine, const CRenderContext& context) : CPipeline(engine, nullptr) {
        m_graph = context.GetGraph();
        m_graph->AddOutput(context.GetOutputPin());
    }
};

struct Sample {
    double left, right;
};

// The samples of a range, as the description makes them; rendered in buffers, as playing does.
std::vector<Sample> Render(int first, int count, const std::function<void(CAudioRenderUser&)>& describe) {
    ToneEngine engine;
    std::vector<Sample> samples;
    for (int begin = first; begin < first + count; begin += 1'000) {
        CAudioRenderContext context(engine);
        context.SetFormat(CPCMFormat(rate, 16, 2));
        context.SetResampling(CFilterKernel::Sinc, 4);
        context.SetFrameToTimeline(CTimeXForm(GetScaleToStandard(rate), 0));
        context.Begin(CTRange(CTPos(begin), CTPos(std::min(begin + 1'000, first + count))));
        describe(*context.GetRoot());
        context.End();
        const Kernel::CPtr<GraphPipeline> pipeline(new GraphPipeline(engine, context));
        pipeline->Build(false, false);
        pipeline->Start(nullptr, false, 2, 0);
        EXPECT_EQ(pipeline->Pull(), CmdDone);
        const auto* const data =
            dynamic_cast<const Cmd::Audio::CAudioData*>(pipeline->GetGraph()->GetOutputPin(0)->GetData());
        const CAudioBuffer& buffer = *data->GetFrame()->GetBuffer();
        for (std::uint32_t i = 0; i < buffer.GetSampleCount(); ++i) {
            samples.push_back({*buffer.GetDataFloat(0, i), *buffer.GetDataFloat(1, i)});
        }
        pipeline->Stop();
    }
    return samples;
}

// A clip that begins at a second of the film and plays its file from the start.
void Place(CAudioRenderUser& user, double start, const char16_t* file, double speed = 1) {
    const CTimeXForm place(1 / speed, CDouble128(CTPos(start).GetSamples()));
    user.PushTimelineTransform(place);
    user.PushClipRange(CTRange(CTPos(0), CTPos(5.0)));
    user.Compose(file, 0, 0, CTPos(5.0), false, nullptr, 0, false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

TEST(AudioRender, ClipsAddUpFromTheirStarts) {
    const auto samples = Render(rate - 100, 3'000, [](CAudioRenderUser& user) {
        Place(user, 0, u"440");
        Place(user, 1, u"1000");
    });
    for (int i = 0; i < 3'000; ++i) {
        const double expected = ToneAt(440, rate - 100 + i) + (i >= 100 ? ToneAt(1000, i - 100) : 0);
        ASSERT_NEAR(samples[i].left, expected, 1e-5) << i;
        ASSERT_NEAR(samples[i].right, expected / 2, 1e-5) << i;
    }
}

TEST(AudioRender, OtherSpeedsRunWithoutAStepBetweenBuffers) {
    for (const double speed : {0.5, 1.5, 0.9187}) {
        const auto samples = Render(20'000, 4'000, [&](CAudioRenderUser& user) { Place(user, 0, u"440", speed); });
        for (int i = 0; i < 4'000; ++i) {
            ASSERT_NEAR(samples[i].left, ToneAt(440 * speed, 20'000 + i), 0.004) << speed << ' ' << i;
        }
    }
}

TEST(AudioRender, LevelsOfClipTrackAndFilm) {
    CVolumeEnvelope<double> fade(1, false);
    fade.AddKey(0, 0.0);
    fade.AddKey(CTPos(1.0), 1.0);
    const auto samples = Render(rate / 2, 200, [&](CAudioRenderUser& user) {
        user.PushGain(CGain(-20));
        CAudioRenderUser* const track = user.BeginComposite(nullptr);
        track->PushInvert(true);
        track->PushVolumeEnvelope(&fade);
        track->PushPanMode(0);
        track->PushStereoPan(1);
        Place(*track, 0, u"440");
        track->PopStereoPan();
        track->PopPanMode();
        track->PopVolumeEnvelope();
        track->PopInvert();
        track->EndComposite(0);
        user.PopGain();
    });
    for (int i = 0; i < 200; ++i) {
        const double level = -0.1 * (rate / 2.0 + i) / rate; // all of it on the right, half way through the fade
        ASSERT_NEAR(samples[i].left, 0, 1e-6);
        ASSERT_NEAR(samples[i].right, level * ToneAt(440, rate / 2.0 + i) * 1.5, 1e-4) << i;
    }
}

TEST(AudioRender, ASourceRepeats) { // samples 100 to 1,100 of the file, again and again
    const auto samples = Render(900, 1'500, [](CAudioRenderUser& user) {
        user.PushTimelineTransform(CTimeXForm(GetScaleToStandard(rate), 0)); // times are samples
        user.Compose(u"440", 0, 100, 1'100, true, nullptr, 0, true);
        user.PopTimelineTransform();
    });
    for (int i = 0; i < 1'500; ++i) {
        ASSERT_NEAR(samples[i].left, ToneAt(440, 100 + (900 + i) % 1'000), 1e-5) << i;
    }
}

TEST(ChannelMatrix, PanModes) {
    struct Row {
        double position;
        int mode;
        ChannelMatrix expected;
    };
    const double minus3 = std::pow(10, -3 / 20.0);
    const Row rows[] = {{0, 0, {1, 0, 0, 1}},  {0, 2, {minus3, 0, 0, minus3}}, {1, 0, {0, 0, 1, 1}},
                        {1, 4, {0, 1, 0, 1}},  {-1, 1, {1, 0, 0, 0}},          {0.3, 7, {0, 1, 1, 0}},
                        {0.3, 5, {0, 1, 0, 1}}};
    for (const Row& row : rows) {
        const ChannelMatrix m = PanMatrix(row.position, row.mode);
        EXPECT_NEAR(m.leftFromLeft, row.expected.leftFromLeft, 1e-9) << row.mode;
        EXPECT_NEAR(m.leftFromRight, row.expected.leftFromRight, 1e-9) << row.mode;
        EXPECT_NEAR(m.rightFromLeft, row.expected.rightFromLeft, 1e-9) << row.mode;
        EXPECT_NEAR(m.rightFromRight, row.expected.rightFromRight, 1e-9) << row.mode;
    }
    EXPECT_NEAR(FaderGain(0.5), 8, 1e-9);
    EXPECT_LT(FaderGain(1), 1'001);
}

} // namespace
