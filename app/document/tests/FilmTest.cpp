#include "app/document/Film.h"
#include "app/document/DrawObjects.h"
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

} // namespace
