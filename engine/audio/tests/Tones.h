#pragma once

// Renders the sound of small films whose files are tones.

#include "engine/audio/AudioRenderTree.h"
#include "engine/description/Recorders.h"
#include "engine/foundation/AudioUtils.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"
#include "engine/video/Pipeline.h"

#include <functional>
#include <gtest/gtest.h>
#include <numbers>

namespace OrvanAV::Tones {

inline constexpr int Rate = 48'000;

// Each file is a tone whose height its name tells: "440" has 440 waves a second. The right channel is half as loud.
inline double ToneAt(double frequency, double sample) {
    return 0.5 * std::sin(2 * std::numbers::pi * frequency * sample / Rate);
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
        CAudioStreamInfo info(CPCMFormat(Rate, 16, 2));
        info.SetSampleCount(10 * Rate);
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
inline std::vector<Sample> Render(int first, int count, const std::function<void(CAudioRenderUser&)>& describe) {
    ToneEngine engine;
    LevelsAtEnd levels;
    std::vector<Sample> samples;
    for (int begin = first; begin < first + count; begin += 1'000) {
        CAudioRenderContext context(engine);
        context.SetFormat(CPCMFormat(Rate, 16, 2));
        context.SetFrameToTimeline(CTimeXForm(GetScaleToStandard(Rate), 0));
        context.SetLevelsBefore(&levels, true); // as if the film were edited all the time
        context.Begin(CTRange(CTPos(begin), CTPos(std::min(begin + 1'000, first + count))));
        Rec::AV::Audio::CRecTree film;
        describe(film);
        film.GetRecList()->Replay(context.GetRoot());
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
inline void Place(CAudioRenderUser& user, double start, const char16_t* file, double speed = 1) {
    const CTimeXForm place(1 / speed, CDouble128(CTPos(Seconds(start)).GetSamples()));
    user.PushTimelineTransform(place);
    user.PushClipRange(CTRange(CTPos(0), CTPos(Seconds(5))));
    user.Compose(file, 0, 0, CTPos(Seconds(5)), false, nullptr, 0, false);
    user.PopClipRange();
    user.PopTimelineTransform();
}

} // namespace OrvanAV::Tones
