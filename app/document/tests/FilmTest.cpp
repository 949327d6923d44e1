#include "app/document/Film.h"
#include "app/document/DrawObjects.h"
#include "engine/description/Recorders.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

std::vector<BYTE> Stored(const CObject& object) {
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    archive.WriteObject(&object);
    archive.Close();
    std::vector<BYTE> bytes(file.GetLength());
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

std::unique_ptr<CKestravaTimeline> Loaded(const std::vector<BYTE>& bytes) {
    CSharedFile file;
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    return archive.ReadOwned<CKestravaTimeline>();
}

TEST(Timeline, IsReadBackAsItWasStored) {
    CKestravaTimeline timeline;
    timeline.CreateMasters();
    CreateDefaultTracks(timeline);
    timeline.GetVideoMaster()->GetChild()->AddChild(new CVideoFileSource);
    timeline.GetAudioMaster()->GetChild()->AddChild(new CAudioFileSource);
    const std::vector<BYTE> bytes = Stored(timeline);
    EXPECT_EQ(Stored(*Loaded(bytes)), bytes);
}

// What the engine is told of the film's pictures.
DWORD Described(const CKestravaTimeline& timeline) {
    Rec::AV::Video::CRecTree recorder;
    timeline.GetVideoMaster()->RenderVideo(&recorder);
    return recorder.GetRecList()->GetHash();
}

TEST(Timeline, WhatIsMutedOrBesideASoloedClipIsNotSeen) {
    CKestravaTimeline timeline;
    timeline.CreateMasters();
    CreateDefaultTracks(timeline);
    auto* const first = new CDrawSource;
    auto* const second = new CDrawSource;
    first->SetRange(CTRange(CTPos(0), CTPos(1.0)));
    second->SetRange(CTRange(CTPos(0), CTPos(2.0)));
    timeline.GetVideoMaster()->GetChild()->AddChild(first);
    timeline.GetVideoMaster()->GetChild()->AddChild(second);
    const DWORD both = Described(timeline);

    first->SetMuted(true);
    const DWORD onlySecond = Described(timeline);
    EXPECT_NE(onlySecond, both);
    first->SetMuted(false);
    second->SetSoloed(true);
    EXPECT_EQ(Described(timeline), onlySecond);
}

} // namespace
