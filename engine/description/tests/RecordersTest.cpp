#include "engine/description/Recorders.h"

#include "engine/description/ConstEnvelope.h"
#include "engine/foundation/Gain.h"
#include "engine/foundation/StreamInfo.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

// Describes one small film with composites in each other, effects and a transition.
void DescribePictures(CVideoRenderUser& user) {
    const CTRange clip(CTPos(0), CTPos(Seconds(10)));
    const CConstEnvelope<double> half(0.5);
    const CRect bounds(0, 0, 720, 576);
    CVideoStreamInfo stream;
    stream.SetFrameRate(25);
    user.PushTimelineTransform(CTimeXForm(2, CDouble128(100)));
    user.PushClipRange(clip);
    CVideoRenderUser* const layers = user.BeginComposite(&bounds);
    layers->PushOpacityEnvelope(&half);
    CVideoEffectUser* const effects = layers->CreateEffectsComposite();
    effects->PushScale(0.5);
    effects->AddEffect(nullptr, 7, nullptr);
    effects->PopScale();
    layers->PushEffects(effects);
    layers->ReleaseEffectsComposite(effects);
    layers->Compose(u"a.mp4", 0, 0, 250, false, &stream, 3, true);
    layers->PopEffects();
    layers->PopOpacityEnvelope();
    layers->EndComposite();
    CVideoRenderUser* const second = user.BeginCompositeSource(nullptr);
    second->PushCompositor(nullptr, &clip, KeyInterpolation_Linear, true, nullptr);
    second->PopCompositor();
    second->EndCompositeSource();
    user.PopClipRange();
    user.PopTimelineTransform();
}

template<class Recorder>
Kernel::CPtr<Rec::CRecList> Replayed(const Rec::CRecList& list) {
    Recorder again;
    list.Replay(&again);
    return again.GetRecList();
}

TEST(Recorders, AReplayedOrStoredDescriptionIsTheSame) {
    Rec::AV::Video::CRecTree recorder;
    DescribePictures(recorder);
    const Kernel::CPtr<Rec::CRecList> list = recorder.GetRecList();
    EXPECT_EQ(list->GetRecords().size(), 20u);
    EXPECT_EQ(Replayed<Rec::AV::Video::CRecTree>(*list)->GetHash(), list->GetHash());
    EXPECT_EQ(Kernel::CPtr<Rec::CRecList>(list->Clone())->ComputeHash(), list->GetHash());

    CSharedFile file;
    CArchive storing(&file, CArchive::store);
    storing << *list;
    storing.Close();
    file.SeekToBegin();
    CArchive loading(&file, CArchive::load);
    const Kernel::CPtr<Rec::CRecList> read(new Rec::CRecList);
    loading >> *read;
    EXPECT_EQ(read->ComputeHash(), list->GetHash());
    EXPECT_EQ(Replayed<Rec::AV::Video::CRecTree>(*read)->GetHash(), list->GetHash());
}

// Needs what shows in the first second.
class FirstSecond : public Rec::AV::Video::CRecTree, public CReplayFilter {
public:
    const CReplayFilter* GetReplayFilter() const override { return this; }
    bool Needs(const CTimeXForm& toComposite, const CTRange& clip) const override {
        return toComposite.ApplyTo(clip.GetLeft(), Round_Nearest) < CTPos(Seconds(1));
    }
};

TEST(Recorders, ClipsThatNobodyNeedsAreLeftOut) {
    Rec::AV::Video::CRecTree recorder;
    for (const double start : {0.0, 5.0, 0.5}) {
        recorder.PushTimelineTransform(CTimeXForm(1, CTPos(Seconds(start)).GetSamples()));
        recorder.PushClipRange(CTRange(Seconds(0), Seconds(2)));
        recorder.PushClipRange(CTRange(Seconds(0), Seconds(1)));
        recorder.BeginComposite(nullptr)->EndComposite();
        recorder.PopClipRange();
        recorder.PopClipRange();
        recorder.PopTimelineTransform();
    }
    EXPECT_EQ(recorder.GetRecList()->GetRecords().size(), 3 * 8u);
    EXPECT_EQ(Replayed<FirstSecond>(*recorder.GetRecList())->GetRecords().size(), 2 * 8u);
}

TEST(Recorders, NumbersOfOpenObjectsDiffer) {
    Rec::AV::Video::CRecTree recorder;
    CVideoRenderUser* const outer = recorder.BeginComposite(nullptr);
    outer->BeginComposite(nullptr)->EndComposite();
    outer->EndComposite();
    recorder.BeginComposite(nullptr)->EndComposite();
    std::vector<std::pair<std::int32_t, std::int32_t>> ids;
    for (const auto& record : recorder.GetRecList()->GetRecords()) {
        ids.emplace_back(record->GetTargetID(), record->GetCreatedID());
    }
    EXPECT_EQ(ids,
              (std::vector<std::pair<std::int32_t, std::int32_t>>{{0, 1}, {1, 2}, {2, 0}, {1, 0}, {0, 2}, {2, 0}}));
}

TEST(Recorders, WhatATargetDoesNotWantIsLeftOut) {
    // Sound replayed on pictures: only what both share arrives.
    Rec::AV::Audio::CRecTree sound;
    sound.PushClipRange(CTRange(CTPos(0), CTPos(1)));
    CAudioRenderUser* const track = sound.BeginComposite(nullptr);
    track->PushGain(CGain(-6));
    CAudioEffectUser* const effects = track->CreateEffectsComposite();
    effects->AddEffect(nullptr, 1);
    track->PushEffects(effects);
    track->ReleaseEffectsComposite(effects);
    track->Compose(u"a.mp3", 0, 0, 44'100, true, nullptr, 0, true);
    track->EndComposite(5);
    sound.PopClipRange();
    const Kernel::CPtr<Rec::CRecList> list = sound.GetRecList();
    EXPECT_EQ(Replayed<Rec::AV::Video::CRecTree>(*list)->GetRecords().size(), 2u);
    EXPECT_EQ(Replayed<Rec::AV::Audio::CRecTree>(*list)->GetHash(), list->GetHash());
}

TEST(Recorders, StoredFormOfARecord) {
    Rec::AV::Audio::CRecTree sound;
    sound.PushPanMode(2);
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    archive << *sound.GetRecList()->GetRecords().at(0);
    archive.Close();
    file.SeekToBegin();
    std::int32_t values[5];
    ASSERT_EQ(file.Read(values, 100), sizeof values);
    EXPECT_EQ(std::vector(values, values + 5), (std::vector<std::int32_t>{10, 10, 0, 0, 2}));
}

} // namespace
