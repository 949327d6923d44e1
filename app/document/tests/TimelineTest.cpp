#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

std::string Text(const IntervalSet& set) {
    std::string text;
    for (const IntervalSet::Interval& interval : set.GetIntervals()) {
        text += std::to_string(interval.GetLeft()) + "-" + std::to_string(interval.GetRight()) + " ";
    }
    return text;
}

IntervalSet Set(std::initializer_list<IntervalSet::Interval> intervals) {
    IntervalSet set;
    for (const IntervalSet::Interval& interval : intervals) {
        set.Insert(interval);
    }
    return set;
}

TEST(Numbers, AreHandedOutOnce) {
    EXPECT_EQ(Text(Set({{0, 3}, {4, 6}, {3, 4}})), "0-6 ");
    EXPECT_EQ(Text(Set({{5, 6}, {0, 1}, {8, 9}, {0, 7}, {3, 3}})), "0-7 8-9 ");
    IntervalSet set = Set({{0, 3}, {5, 6}});
    EXPECT_TRUE(set.Contains({1, 3}) && !set.Contains({2, 4}) && set.Contains(5) && !set.Contains(6));
    EXPECT_EQ(set.Allocate(), 3);
    EXPECT_EQ(set.Allocate(), 4);
    EXPECT_EQ(Text(set), "0-6 ");
    set.MarkUsed(-1);
    set.Remove(2);
    set.Remove(9);
    EXPECT_EQ(Text(set), "0-2 3-6 ");
    EXPECT_EQ(set.FirstFreeFrom(1), 2);
    EXPECT_EQ(Set({{1, 2}}).FirstFreeFrom(0), 0);
}

class Timelines : public testing::Test {
protected:
    CVideoFileSource& AddClip(std::int32_t linkID = CSource::NotLinked) {
        auto* const clip = new CVideoFileSource;
        clip->SetLinkID(linkID);
        timeline.GetVideoMaster()->GetChild()->AddChild(clip);
        return *clip;
    }

    const std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope{film.get()};
    CKestravaTimeline& timeline = *film->timeline;
};

TEST_F(Timelines, LinkNoClipAlone) {
    for (const int id : {7, 7, 7}) {
        AddClip(id);
    }
    const CVideoFileSource& alone = AddClip(9);
    LinkIDBackup backup;
    timeline.TidyLinks(&backup);
    EXPECT_EQ(alone.GetLinkID(), CSource::NotLinked);
    EXPECT_EQ(Text(timeline.GetLinkIDs()), "7-8 ");
    backup.Revert();
    EXPECT_EQ(alone.GetLinkID(), 9);
    backup.Apply();
    EXPECT_EQ(alone.GetLinkID(), CSource::NotLinked);

    // Two linked clips that are pasted stay linked, and join no others.
    LinkIdRemap remap;
    CVideoFileSource &first = AddClip(7), &second = AddClip(7);
    remap.Remap(timeline.GetLinkIDs(), first);
    remap.Remap(timeline.GetLinkIDs(), second);
    EXPECT_EQ(first.GetLinkID(), 0);
    EXPECT_EQ(second.GetLinkID(), 0);
}

TEST_F(Timelines, NameNewObjectsByTheLowestFreeNumber) {
    const std::pair<std::vector<const char16_t*>, const char16_t*> cases[] = {
        {{}, u"Track 1"},
        {{u"Track 1", u"Track 2"}, u"Track 3"},
        {{u"Track 2"}, u"Track 1"},
        {{u"Track", u"Track x", u"Track 0", u"Track -1", u"Old Track 1"}, u"Track 1"},
        {{u"Track 1", u"Track 2 (copy)"}, u"Track 3"},
    };
    for (const auto& [names, expected] : cases) {
        CVideoGroup group;
        for (const char16_t* name : names) {
            group.AddChild(new CVideoTrack);
            group.GetChild()->Rightmost()->SetName(name);
        }
        EXPECT_EQ(CreateTimeObjectName(group, u"Track"), expected);
    }
    timeline.GetVideoMaster()->SetName(u"100%n %d");
    EXPECT_EQ(CreateTimeObjectName(timeline, u"100%n"), u"100%n 1");
    EXPECT_EQ(timeline.GetAudioMaster()->GetChild()->GetName(), u"Audio Track 1");
}

// A film and its media are moved together, or the film alone.
TEST_F(Timelines, FindTheirMediaInAnotherFolder) {
    const CString root = GetTempPathW() + u"moved", before = root + u"/before", after = root + u"/after";
    OCFileName::DeleteDirectory(root);
    for (const CString& folder : {before, after}) {
        OCFileName::CreateFolder(folder + u"/media");
    }
    CFile(before + u"/media/sea.mp4", CFile::modeCreate | CFile::modeWrite).Close();
    AddClip().SetFileName(before + u"/media/sea.mp4");
    film->basket = std::make_unique<CMediaBasket>();
    film->basket->items.push_back(std::make_unique<CMediaItem>(before + u"/media/sea.mp4"));
    Report report;
    ASSERT_TRUE(WriteFilm(*film, before + u"/film.ksf", report));
    CopyFileEx(before + u"/film.ksf", after + u"/film.ksf");

    for (const CString& mediaFolder : {before, after}) {
        const std::unique_ptr<Film> moved = ReadFilm(after + u"/film.ksf", report);
        ASSERT_TRUE(moved);
        const auto& clip = dynamic_cast<CVideoFileSource&>(*moved->timeline->GetVideoMaster()->GetChild()->GetChild());
        EXPECT_EQ(clip.GetFileName(), mediaFolder + u"/media/sea.mp4");
        EXPECT_EQ(dynamic_cast<CMediaItem&>(*moved->basket->items.at(0)).GetPath(), clip.GetFileName());
        CFile(after + u"/media/sea.mp4", CFile::modeCreate | CFile::modeWrite).Close();
    }
    OCFileName::DeleteDirectory(root);
}

} // namespace
