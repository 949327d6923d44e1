#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/SelectionCreators.h"
#include "app/panes/MediaPane.h"
#include "app/shell/Ids.h"
#include "app/shell/tests/RunningProgram.h"
#include "platform/common/FileName.h"
#include "platform/media/tests/TestMedia.h"

namespace {

using namespace OrvanAV;

class MediaTest : public RunningProgram {
protected:
    MediaTest() { StartNewFilm(); }
    ~MediaTest() override { StartNewFilm(); }

    static void StartNewFilm() {
        GetOpenDocument()->SetModifiedFlag(false); // or it asks
        GetMainFrame()->SendMessage(WM_COMMAND, ID_FILE_NEW);
    }

    static CMediaBinGallery& GetBin() { return GetMainFrame()->GetMediaPane()->GetMediaBinGallery(); }
    static AVSourceGetter GetClips() {
        AVSourceGetter clips;
        clips.Traverse(GetOpenDocument()->GetTimeline());
        return clips;
    }
    // Three seconds of picture with four of sound.
    static CString MakeFilm() {
        return MakeMedia("media-bin.mp4", "-f lavfi -i color=red:size=160x120:rate=25:duration=3 "
                                          "-f lavfi -i sine=duration=4 -pix_fmt yuv420p");
    }
};

TEST_F(MediaTest, BecomeLinkedClipsInOneStep) {
    GetBin().AddFiles({MakeFilm()}, GetBin().GetRootFolder());
    ASSERT_EQ(GetBin().GetSelectedCells().size(), 1u);
    GetBin().AddToTimeline();

    const AVSourceGetter clips = GetClips();
    ASSERT_EQ(clips.clips[true].GetCount(), 1);
    ASSERT_EQ(clips.clips[false].GetCount(), 1);
    const Timeline::CSource& picture = *clips.clips[true].GetAt(0);
    EXPECT_EQ(picture.GetTimelineRange(), CTRange(CTPos(0.0), CTPos(3.0)));
    EXPECT_EQ(clips.clips[false].GetAt(0)->GetTimelineRange(), CTRange(CTPos(0.0), CTPos(4.0)));
    EXPECT_NE(picture.GetLinkID(), Timeline::CSource::NotLinked);
    EXPECT_EQ(picture.GetLinkID(), clips.clips[false].GetAt(0)->GetLinkID());

    GetOpenDocument()->Undo();
    EXPECT_TRUE(GetClips().clips[true].IsEmpty() && GetClips().clips[false].IsEmpty());
    EXPECT_FALSE(GetBin().GetRootFolder().IsEmpty());
    GetOpenDocument()->Undo();
    EXPECT_TRUE(GetBin().GetRootFolder().IsEmpty());
}

TEST_F(MediaTest, AreStoredWithTheFilm) {
    const CString folder = OCFileName::GetPath(MakeFilm());
    const CString path = OCFileName::Join(folder, u"media-bin.ksf");
    GetBin().AddFiles({MakeFilm(), OCFileName::Join(folder, u"missing.txt")}, GetBin().GetRootFolder());
    ASSERT_TRUE(GetOpenDocument()->OnSaveDocument(path));
    StartNewFilm();
    EXPECT_TRUE(GetBin().GetRootFolder().IsEmpty());
    ASSERT_TRUE(GetOpenDocument()->OnOpenDocument(path));
    ASSERT_EQ(GetBin().GetRootFolder().GetCells().size(), 1u);
    EXPECT_EQ(GetBin().GetRootFolder().GetCells().front()->GetLabel(), u"media-bin");
}

} // namespace
