// A film with a clip is exported as a person does it.

#include "app/document/FileSource.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/exporting/ExportProgress.h"
#include "app/exporting/ExportWizard.h"
#include "app/shell/Ids.h"
#include "app/shell/tests/RunningProgram.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Path.h"
#include "platform/media/MediaFile.h"
#include "platform/media/tests/TestMedia.h"

using namespace OrvanAV;

namespace {

class Exports : public RunningProgram {
protected:
    Exports() {
        CKestravaDoc& film = *GetOpenDocument();
        const CString path = MakeMedia("clip.mp4", "-f lavfi -i testsrc2=s=320x180:r=25:d=3 -pix_fmt yuv420p");
        auto* const clip = new Timeline::CVideoFileSource;
        film.GetTimeline()->GetVideoMaster()->GetChild()->AddChild(clip);
        clip->SetFileName(path);
        clip->RefreshFromFile(path, film.GetRenderEngine(), false, true, nullptr, nullptr);
        clip->SetMediaRange({CTPos(0), CTPos(clip->GetMediaDuration())}, true);
        clip->SetRange(clip->GetMediaRange(false));
    }
    ~Exports() override { GetOpenDocument()->SetModifiedFlag(false); }
};

MediaFileFacts FactsOf(const CString& path) {
    const std::atomic<bool> goOn = false;
    MediaFileFacts facts;
    CString reason;
    EXPECT_TRUE(ReadMediaFile(path, goOn, facts, reason)) << reason.ToUtf8();
    return facts;
}

TEST_F(Exports, WriteTheFilm) {
    CKestravaDoc& film = *GetOpenDocument();
    ExportWizardData data(film);
    EXPECT_EQ(data.GetExportRange().GetRight(), CTPos(3.0));
    const Kernel::CPtr<CExportConfig> config(new CExportConfig);
    config->CreateExportOptions(data.fileType->options);
    ReadTemplate(data.chosen, *config->GetExportOptions());
    const CString path = GetTempPathW() + u"exported.mp4";
    EXPECT_TRUE(ExportFilm(film, *config, path, data.GetExportRange(), 4));
    const MediaFileFacts facts = FactsOf(path);
    ASSERT_EQ(facts.streams.size(), 2u);
    EXPECT_EQ(facts.streams[0].count, 75);
    EXPECT_EQ(facts.streams[0].size,
              film.GetTimeline()->GetVideoMaster()->GetStreamInfo()->GetDIBFormat().GetFrameSize());
    EXPECT_FALSE(film.GetRenderEngine()->IsExportMode());
    EXPECT_TRUE(film.GetRenderEngine()->WaitForState(PlayState::Pause, 10'000)); // and shows the film again
}

} // namespace
