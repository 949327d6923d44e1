// Parts of the film that are rendered beforehand.

#include "app/shell/tests/OpenFilm.h"
#include "engine/playback/PreviewFileManager.h"
#include "platform/media/tests/TestMedia.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

namespace {

class PreRendered : public OpenFilm {
protected:
    static CString MakeClip(const char* name, const std::string& colour) {
        return MakeMedia(name, "-f lavfi -i color=" + colour + ":s=160x90:r=25:d=1 -pix_fmt yuv420p");
    }
    // Two pictures at a time, of which one shows through.
    static Timeline::CVideoFileSource& AddMixedClips(const CString& upper, const CString& lower) {
        Timeline::CVideoFileSource& clip = AddClip(upper);
        AddClip(lower);
        clip.SetOpacity(0.5);
        Document().UpdateRender();
        return clip;
    }
    static std::size_t CountParts() { return Document().GetPrerenderedRanges().size(); }
};

TEST_F(PreRendered, PartsEndWithWhatTheyShow) {
    const CString path = MakeClip("changing.mp4", "red"), other = MakeClip("blue.mp4", "blue");
    Timeline::CVideoFileSource& clip = AddMixedClips(path, other);
    Select<SourceSelection>(static_cast<Timeline::CSource&>(clip));
    Press(ID_CLIP_PRERENDER);
    ASSERT_EQ(CountParts(), 1u);

    Press(ID_PRERENDER_USE);
    EXPECT_EQ(CountParts(), 0u);
    Press(ID_PRERENDER_USE);
    EXPECT_EQ(CountParts(), 1u);

    // Another program writes to the file.
    std::filesystem::copy_file(other.ToUtf8(), path.ToUtf8(), std::filesystem::copy_options::overwrite_existing);
    Document().RefreshChangedMedia();
    EXPECT_EQ(CountParts(), 0u);

    Press(ID_PRERENDER_CLEAR);
    EXPECT_FALSE(Document().GetPreviewFiles().HasFiles());
}

TEST_F(PreRendered, PartsOutlastASaveWhileTheirRecordingIsAway) {
    const CString path = MakeClip("away.mp4", "red");
    const std::string away = path.ToUtf8() + ".away", film = (std::filesystem::current_path() / "parts.ksf").string();
    Timeline::CVideoFileSource& clip = AddMixedClips(path, MakeClip("blue.mp4", "blue"));
    Select<SourceSelection>(static_cast<Timeline::CSource&>(clip));
    Press(ID_CLIP_PRERENDER);
    ASSERT_EQ(CountParts(), 1u);

    std::filesystem::rename(path.ToUtf8(), away);
    Document().MediaFilesChanged({path});
    Document().UpdateRender();
    EXPECT_EQ(CountParts(), 0u);
    EXPECT_TRUE(Document().OnSaveDocument(CString::FromUtf8(film)));
    std::filesystem::rename(away, path.ToUtf8());
    Document().MediaFilesChanged({path});
    Document().UpdateRender();
    EXPECT_EQ(CountParts(), 1u);
    Press(ID_PRERENDER_CLEAR);
}

TEST_F(PreRendered, PartsAreMadeAfterAnEditWhereTheUserWantsThat) {
    Press(ID_PRERENDER_AUTOMATIC);
    AddMixedClips(MakeClip("red.mp4", "red"), MakeClip("blue.mp4", "blue"));
    app->OnIdle(0);
    EXPECT_EQ(CountParts(), 1u);
    Press(ID_PRERENDER_AUTOMATIC);
    Press(ID_PRERENDER_CLEAR);
}

} // namespace
