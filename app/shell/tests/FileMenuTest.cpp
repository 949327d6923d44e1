// The project's settings, and what leaves the program: lists of media, single frames.

#include "app/document/FilmPicture.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/shell/MediaDlg.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/tests/SilentDrive.h"
#include "platform/drawing/FilterManager.h"
#include "platform/media/tests/TestMedia.h"
#include "platform/uikit/EntryNameDlg.h"
#include "platform/windows/Clipboard.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <filesystem>

using namespace OrvanAV;

namespace {

class FileMenu : public OpenFilm {
protected:
    const CString clip = MakeMedia("red.mp4", "-f lavfi -i color=red:s=160x90:r=25:d=0.4 -pix_fmt yuv420p");
};

TEST_F(FileMenu, ListsEachFileOnce) {
    AddClip(clip);
    AddClip(clip);
    EXPECT_EQ(CMediaDlg(*Document().GetTimeline()).GetText(), clip + u"\n");
}

class SharpClips : public FileMenu {
protected:
    SharpClips() {
        OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Set(u"Prompts", u"Film Like Clips", 0); // always
    }
    static CSize GetSize() { return GetProjectVideoFormat()->GetFrameSize(); }
};

TEST_F(SharpClips, MakeTheFilmAsSharp) {
    Select<SourceSelection>(AddClip(MakeMedia("sharp.mp4", "-f lavfi -i color=red:s=3840x2160:r=30:d=0.1")));
    Press(ID_EDIT_COPY);
    Press(ID_EDIT_PASTE);
    EXPECT_TRUE(WaitUntil([&] { return GetSize() == CSize(1920, 1080); }));
    Document().Undo();
    EXPECT_EQ(GetSize(), CSize(720, 576));
    TestInput::HandleMessages(400); // nobody is asked twice
    EXPECT_EQ(GetSize(), CSize(720, 576));
}

TEST_F(SharpClips, AreNoticedAgainAfterUndoAndRedo) {
    CVideoStreamInfo chosen = *Document().GetTimeline()->GetVideoMaster()->GetStreamInfo();
    chosen.GetDIBFormat().SetFrameSize({640, 480});
    const CString path = MakeMedia("hd.mp4", "-f lavfi -i color=red:s=1280x720:r=25:d=0.1");
    const auto insert = [&] {
        Timeline::CVideoFileSource sharp;
        sharp.SetFileName(path);
        sharp.RefreshFromFile(Document().GetRenderEngine());
        sharp.SetRange({CTPos(0), CTPos(Seconds(0.1))});
        ExecuteCmd(new InsertTimeObjectCmd(SourceSelection(sharp), false, &VideoTrack()), &Document());
    };
    ExecuteCmd(new CDocSettingsCmd(Document(), nullptr, &chosen), &Document());
    insert();
    TestInput::HandleMessages(400);
    EXPECT_EQ(GetSize(), CSize(640, 480)) << "somebody has chosen it";
    for (int time = 0; time < 2; ++time) {
        Document().Undo(2);
        insert();
        EXPECT_TRUE(WaitUntil([] { return GetSize() == CSize(1280, 720); }));
        Document().Undo(2);
        Document().Redo();
        Document().Redo();
    }
}

TEST_F(FileMenu, NewFilmsAreLikeThePresetChosenLast) {
    constexpr int List = 104, Save = 105, Remove = 106, Width = 109, Modify = 112;
    DeleteFileW(OCAppUserFile::Instance().GetUserRegFolder(u"Settings") + u"/DocSettings"); // of an earlier run
    NewFilm();
    const auto frameWidth = [] { return GetProjectVideoFormat()->GetWidth(); };
    const auto inSettings = [](const auto& use) { InDialog([] { Press(ID_PROJECT_SETTINGS); }, use); };
    inSettings([&](CDialog& dialog) {
        const auto& presets = dynamic_cast<CListBox&>(*dialog.GetDlgItem(List));
        EXPECT_EQ(presets.GetText(presets.GetCurSel()), u"PAL DVD");
        EXPECT_FALSE(dialog.GetDlgItem(Width)->IsWindowEnabled());
        dialog.SendMessage(WM_COMMAND, Modify);
        dialog.SetDlgItemText(Width, u"99999");
        InDialog([&] { dialog.SendMessage(WM_COMMAND, Save); },
                 [](CDialog& naming) {
                     naming.SetDlgItemText(CEntryNameDlg::NameId, u" Wide ");
                     naming.PostMessage(WM_COMMAND, IDOK);
                 });
        dialog.PostMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(frameWidth(), 4096);
    Press(ID_EDIT_UNDO);
    EXPECT_EQ(frameWidth(), 720);
    NewFilm();
    EXPECT_EQ(frameWidth(), 4096);

    inSettings([&](CDialog& dialog) {
        dialog.SendMessage(WM_COMMAND, Remove);
        dialog.PostMessage(WM_COMMAND, IDCANCEL);
    });
    NewFilm();
    EXPECT_EQ(frameWidth(), 720);
    GetAppAttributesMgr().Set(u"Default Document Template", CString(u"PAL DVD"));
}

TEST_F(FileMenu, TheWizardMakesFilmsOfTheUsualShapes) {
    constexpr int Create = 101, Widescreen = 105, Reuse = 1023;
    const auto createAfterClicking = [&](std::initializer_list<int> boxes) {
        InDialog([] { Press(ID_FILE_NEW); },
                 [&](CDialog& wizard) {
                     for (const int box : boxes) {
                         wizard.SendDlgItemMessage(box, BM_CLICK);
                     }
                     wizard.PostMessage(WM_COMMAND, Create);
                 });
        return RoundToInt(GetProjectVideoFormat()->GetSquareWidth());
    };
    EXPECT_EQ(createAfterClicking({Widescreen}), 1049);
    EXPECT_EQ(createAfterClicking({}), 1049);
    GetAppAttributesMgr().Set(u"Default Document Template", CString(u"Upright HD, 25 frames"));
    EXPECT_EQ(createAfterClicking({}), 787);
    EXPECT_EQ(createAfterClicking({Widescreen}), 1049);
    EXPECT_EQ(createAfterClicking({Widescreen, Reuse}), 787);
    EXPECT_FALSE(GetAppAttributesMgr().GetBool(u"Use Startup Wizard"));
    GetAppAttributesMgr().Set(u"Use Startup Wizard", true);
}

TEST_F(FileMenu, SavesTheFrameInTheFormatOfItsName) {
    constexpr int PathField = 1005, FormatList = 1068, TransparentBox = 1070;
    AddClip(clip);
    const CString path = GetTempPathW() + u"frame.JPG";
    DeleteFileW(path);
    InDialog([] { Press(ID_SAVE_FRAME); },
             [&](CDialog& dialog) {
                 EXPECT_EQ(dialog.GetDlgItemText(PathField).Right(15), u"/Untitled-0.png");
                 dialog.SetDlgItemText(PathField, path);
                 EXPECT_EQ(dialog.SendDlgItemMessage(FormatList, CB_GETCURSEL), 1);
                 EXPECT_FALSE(dialog.GetDlgItem(TransparentBox)->IsWindowEnabled());
                 dialog.PostMessage(WM_COMMAND, IDOK);
             });
    const auto picture = OrvanGDI::FilterManager::GetInstance()->Load(path);
    ASSERT_TRUE(picture);
    EXPECT_EQ(CSize(picture->Width(), picture->Height()), GetProjectVideoFormat()->GetSquarePixelSize());
    EXPECT_GT(picture->GetPixels().At(picture->Width() / 2, picture->Height() / 2)[2], 200);
}

TEST_F(FileMenu, SavesNoFrameThatLacksAClipWhoseDriveSleeps) {
    std::filesystem::create_directories("asleep");
    std::filesystem::copy_file(ToNative(clip), "asleep/red.mp4", std::filesystem::copy_options::overwrite_existing);
    AddClip(FullPath(u"asleep/red.mp4"));
    ASSERT_TRUE(GrabTimelineFrame(CTPos(0), false, false));
    const SilentDrive drive("asleep");
    if (!drive.IsThere()) {
        GTEST_SKIP() << "needs the right to mount";
    }
    EXPECT_FALSE(GrabTimelineFrame(CTPos(Seconds(0.2)), false, false));
}

TEST_F(FileMenu, CopiesTheFrame) {
    Press(ID_COPY_FRAME);
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_DIB));
    const HGLOBAL transparent = GetClipboardData(RegisterClipboardFormatW(u"Orvan Transparent DIB"));
    ASSERT_TRUE(transparent);
    const auto* const header = static_cast<const BITMAPINFOHEADER*>(GlobalLock(transparent));
    EXPECT_EQ(header->biBitCount, 32);
    EXPECT_EQ(reinterpret_cast<const BYTE*>(header + 1)[3], 0); // nothing is in the film
    GlobalFree(transparent);
}

} // namespace
