// A film with a clip is exported as a person does it.

#include "app/document/DrawObjects.h"
#include "app/document/ExportCache.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/exporting/ExportFields.h"
#include "app/exporting/ExportWizard.h"
#include "app/exporting/FilmExport.h"
#include "app/exporting/Texts.h"
#include "app/exporting/tests/Exports.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "discdesigner/design/BurnInfo.h"
#include "engine/effects/TextParams.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/devices/Camcorder.h"
#include "platform/discs/WorkFolder.h"
#include "platform/media/MediaFile.h"
#include "platform/media/StreamScan.h"
#include "platform/media/tests/BadReads.h"
#include "platform/uikit/EntryNameDlg.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

namespace {

int FieldId(const CExportOptions& options, const GUID& option) {
    const std::vector<const ExportField*> fields = GetExportFields(options, true);
    return Export_FirstField +
           static_cast<int>(std::ranges::find(fields, option, &ExportField::option) - fields.begin());
}

TEST_F(Exports, WriteTheFilmWithATemplateOfTheUsersAndRememberIt) {
    CKestravaDoc& film = *GetOpenDocument();
    PlayFilm(1);
    {
        ExportWizard wizard(ExportKind::File);
        Person person;
        person.Press(ID_WIZNEXT);
        person.Press(Export_Customize);
        person.Enter(FieldId(*CExportOptions::Create(CExportOptions::Mp4), GUID_OptionSize), u"160x90");
        person.Press(IDOK);
        person.Enter(CEntryNameDlg::NameId, u"Tiny");
        person.Press(IDOK);
        person.Press(ID_WIZFINISH);
        person.Answer(wizard, "tiny");
        person.Then([&] { // the film that was playing comes to its end only now
            ::PostMessage(GetKestravaView()->m_hWnd, WM_END_OF_STREAM);
            return OCFileName::Exists(OCFileName::Join(m_folder, u"tiny.mp4"));
        });
        person.Press(IDCANCEL, u"&Close");
        ASSERT_EQ(wizard.DoModal(), ID_WIZFINISH);
    }
    const std::atomic<bool> goOn = false;
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(OCFileName::Join(m_folder, u"tiny.mp4"), goOn, facts, reason)) << reason.ToUtf8();
    ASSERT_EQ(facts.streams.size(), 2u);
    EXPECT_EQ(facts.streams[0].count, 25);
    EXPECT_EQ(facts.streams[0].size, CSize(160, 90));
    EXPECT_FALSE(film.GetRenderEngine()->IsExportMode());
    EXPECT_TRUE(film.GetRenderEngine()->WaitForState(PlayState::Pause, 30'000)); // and shows the film again
    EXPECT_FALSE(IsFilmPlaying());

    // The next time it is chosen already; deleted, the film still has it.
    for (const bool isDeleted : {false, true}) {
        ExportWizard wizard(ExportKind::File);
        Person person;
        person.Press(ID_WIZNEXT);
        person.Use(Export_Templates, [&](CWnd&) {
            EXPECT_EQ(wizard.GetData().GetTemplate()->GetName(), u"Tiny");
            EXPECT_EQ(wizard.GetData().GetFileType()->GetTempMediaTemplate() != nullptr, isDeleted);
        });
        person.Press(Export_Delete);
        person.Answer(wizard, "");
        person.Press(IDCANCEL);
        EXPECT_EQ(wizard.DoModal(), IDCANCEL);
    }
}

// The end of the first pass is not the end of a film that was played: nobody goes back to where that began.
TEST_F(Exports, OfAPartInTwoPassesHaveOnlyThatPart) {
    CKestravaDoc& film = *GetOpenDocument();
    const auto factory = CreateFileTypeFactory(ExportKind::File, film);
    factory->SelectFileType(factory->FindFileType(u"MP4"));
    CExportTemplate& how = *factory->GetCurrentFileType()->SelectExporter(0);
    how.SetAndGetExportOptions().Set(GUID_OptionTwoPassEncodingVideo, true);
    {
        FilmExport part(film, how, u"twice.mp4", {CTPos(Seconds(0.4)), CTPos(Seconds(1))}, 4);
        std::atomic<HRESULT> result = E_PENDING;
        part.GetFile().Start([&](CExportFile::Notice notice, HRESULT status) {
            result = notice == CExportFile::Notice_Status ? status : result.load();
        });
        ASSERT_TRUE(WaitUntil([&] { return result == ExportResult_NextPass; }));
        result = E_PENDING;
        part.GetFile().Restart();
        ASSERT_TRUE(WaitUntil([&] { return result != E_PENDING; }));
        EXPECT_EQ(result, S_OK) << part.GetFile().GetReason().ToUtf8();
    }
    const std::atomic<bool> goOn = false;
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(u"twice.mp4", goOn, facts, reason)) << reason.ToUtf8();
    EXPECT_EQ(facts.streams[0].count, 15);
}

// A disc is exported part by part, long after the user was asked.
TEST_F(Exports, LackOnlyMediaThatTheUserCanDoWithout) {
    CKestravaDoc& film = *GetOpenDocument();
    const auto factory = CreateFileTypeFactory(ExportKind::File, film);
    factory->SelectFileType(factory->FindFileType(u"MP4"));
    const CExportTemplate& how = *factory->GetCurrentFileType()->SelectExporter(0);
    const CString away = m_clipPath + u".away";
    ASSERT_TRUE(MoveFileW(m_clipPath, away));
    for (const std::set<CString>& accepted : {std::set<CString>{}, std::set{m_clipPath}}) {
        FilmExport part(film, how, u"lacking.mp4", {CTPos(0), CTPos(Seconds(1))}, 4, accepted);
        std::atomic<HRESULT> result = E_PENDING;
        part.GetFile().Start([&](CExportFile::Notice notice, HRESULT status) {
            result = notice == CExportFile::Notice_Status ? status : result.load();
        });
        ASSERT_TRUE(WaitUntil([&] { return result != E_PENDING; }));
        EXPECT_EQ(SUCCEEDED(result.load()), !accepted.empty()) << part.GetFile().GetReason().ToUtf8();
    }
    EXPECT_TRUE(MoveFileW(away, m_clipPath));
}

// A copy that broke off: its clip would stand still.
TEST_F(Exports, AskWhenTheEndOfAFileHasGone) {
    CKestravaDoc& film = *GetOpenDocument();
    const CString path = m_clipPath + u".cut.ts";
    const std::string whole = ToNative(MakeMedia("three.ts", "-f lavfi -i testsrc2=s=320x180:r=25:d=3"));
    std::filesystem::copy_file(whole, ToNative(path), std::filesystem::copy_options::overwrite_existing);
    Timeline::CFileSource& clip = *film.GetTimeline()->GetFileSources().front();
    clip.SetFileName(path);
    clip.RefreshFromFile(film.GetRenderEngine());
    clip.SetMediaRange({CTPos(0), CTPos(clip.GetMediaDuration())}, true);
    dynamic_cast<Timeline::CSource&>(clip).SetRange(clip.GetMediaRange(false));
    const CTRange all(CTPos(0), CTPos(Seconds(3)));
    std::set<CString> accepted;
    EXPECT_TRUE(IsMediaComplete(film, all, accepted)) << "without a question";
    std::filesystem::resize_file(ToNative(path), std::filesystem::file_size(whole) / 3);
    {
        Person person;
        person.Answer(*GetMainFrame(), "");
        EXPECT_FALSE(IsMediaComplete(film, all, accepted));
    }
    EXPECT_TRUE(IsMediaComplete(film, {CTPos(0), CTPos(Seconds(0.1))}, accepted)) << "this part is there";
}

// It could go onto a disc as it is, but that is only known when all of it was read: minutes, from a slow drive.
class ExportsOfARecording : public Exports {
protected:
    ExportsOfARecording() {
        Timeline::CFileSource& clip = *m_film.GetTimeline()->GetFileSources().front();
        clip.SetFileName(m_path);
        clip.RefreshFromFile(m_film.GetRenderEngine());
        clip.SetMediaRange({CTPos(0), CTPos(clip.GetMediaDuration())}, true);
        dynamic_cast<Timeline::CSource&>(clip).SetRange(clip.GetMediaRange(false));
    }
    std::unique_ptr<FilmExport> BeginDisc(const CTRange& range) {
        CExportFileType& mpeg = *m_factory->SelectFileType(0);
        const CExportTemplate& how = *mpeg.SelectExporter(mpeg.GetTemplateIndex(u"DVD PAL"));
        auto disc = std::make_unique<FilmExport>(m_film, how, u"disc.mpg", range, 4);
        StreamScan::Release(m_path);
        m_slow.emplace(m_path, m_size - 200'000, m_size, BadReads::HoldUpOthers);
        return disc;
    }

    CKestravaDoc& m_film = *GetOpenDocument();
    const CString m_path =
        MakeMedia("recording.vob", "-f lavfi -i testsrc2=s=720x576:r=25:d=7,noise=alls=60:allf=t -g 12 "
                                   "-aspect 4:3 -c:v mpeg2video -b:v 8M -minrate 8M -maxrate 8M "
                                   "-bufsize 1835008 -f vob");
    const std::uintmax_t m_size = std::filesystem::file_size(ToNative(m_path));
    const std::unique_ptr<CKVExportFileTypeFactory> m_factory = CreateFileTypeFactory(ExportKind::DVD, m_film);
    std::optional<BadReads> m_slow;
};

TEST_F(ExportsOfARecording, CanBeGivenUpWhileItIsStillBeingRead) {
    const auto disc = BeginDisc({CTPos(0), CTPos(Seconds(7))});
    {
        Person person;
        person.Press(IDCANCEL, u"Cancel");
        EXPECT_FALSE(disc->DecideWhatIsCopied());
    }
    m_slow.reset();
    EXPECT_TRUE(disc->DecideWhatIsCopied());
}

// The preview itself draws the selected title as soon as it stands still.
TEST_F(ExportsOfARecording, HaveTheSelectedTitleThoughTheFilmStopsPlayingMeanwhile) {
    auto* const track = new Timeline::CVideoTrack;
    m_film.GetTimeline()->GetVideoMaster()->GetChild()->InsertLsibling(track);
    auto* const title = new Timeline::CDrawSource;
    track->AddChild(title);
    title->SetRange({CTPos(0), CTPos(Seconds(1))});
    Sources::CTextParams letters;
    auto* const text = new Timeline::CTextObject(Timeline::CKeyframeEnvelope(nullptr, &letters, u"TextSource"));
    text->GetAnimation(false)->SetDuration(CTDur(Seconds(1)));
    title->AddChild(text);
    SelectAndNotify(std::make_unique<SourceSelection>(*title));
    PlayFilm(1);

    const auto disc = BeginDisc({CTPos(Seconds(2)), CTPos(Seconds(7))});
    const TitlePreview& preview = GetPreviewPane()->GetTitlePreview();
    Person person;
    person.Then([&] {
        GetKestravaView()->SendMessage(WM_END_OF_STREAM);
        EXPECT_EQ(preview.GetShownAlone(), title);
        m_slow.reset();
        return true;
    });
    EXPECT_TRUE(disc->DecideWhatIsCopied());
    EXPECT_EQ(preview.GetShownAlone(), nullptr);
}

TEST_F(Exports, ForATapeHaveTheirSoundInTheFrames) {
    struct MadeUpCamcorder : Camcorder {
        void Do(Command) override {}
        TapeState GetState() override { return TapeState::Stopped; }
        CString GetTimeCode() override { return {}; }
        bool Receive(TapeReceiver) override { return true; }
        bool Send(bool, TapeFeed) override { return false; }
        void Close() override {}
    };
    SetCamcorderFinder([](TapeKind) -> std::unique_ptr<Camcorder> { return std::make_unique<MadeUpCamcorder>(); });
    ExportWizard wizard(ExportKind::DV);
    const ExportWizardData& data = wizard.GetData();
    Person person;
    person.Use(ID_WIZFINISH, [&](CWnd&) { // the same film has gone into a file for other programs
        ExportCache::Instance().Add(m_clipPath, *GetOpenDocument()->GetTimeline(), *data.GetTemplate(),
                                    data.GetExportRange(), data.record.quality);
    });
    person.Press(ID_WIZFINISH);
    person.Press(IDCANCEL, u"&Continue");
    person.Press(IDCANCEL, u"Close"); // the camcorder's
    person.Press(IDCANCEL, u"Cancel");
    EXPECT_EQ(wizard.DoModal(), IDCANCEL);
    EXPECT_TRUE(IsFileDVType1(data.fileTypeFactory->GetPathName()));
    SetCamcorderFinder(nullptr);
}

TEST_F(Exports, NeverOverwriteAFileOfTheFilm) {
    const CString link = OCFileName::Join(GetFolderSetting(u"Export Path"), u"other name.mp4");
    std::filesystem::create_hard_link(m_clipPath.ToUtf8(), link.ToUtf8());
    const auto factory = CreateFileTypeFactory(ExportKind::File, *GetOpenDocument());
    factory->SetPathName(link);
    Person person;
    person.Answer(*GetMainFrame(), "");
    EXPECT_FALSE(factory->ValidatePathName());
}

TEST_F(Exports, OfEveryKindFindTemplatesThatCanBeWritten) {
    for (int kind = 0; kind <= static_cast<int>(ExportKind::Sharing); ++kind) {
        const auto factory = CreateFileTypeFactory(static_cast<ExportKind>(kind), *GetOpenDocument());
        int suitable = 0;
        for (int i = 0; CExportFileType* const type = factory->SelectFileType(i); ++i) {
            for (int index = 0; const CExportTemplate* const chosen = type->SelectExporter(index); ++index) {
                suitable += SuitsKind(chosen->GetMediaTemplate(), static_cast<ExportKind>(kind));
                EXPECT_EQ(chosen->GetSummary().refusal, u"") << chosen->GetName().ToUtf8();
            }
        }
        EXPECT_GT(suitable, 1) << kind;
    }
}

TEST_F(Exports, OntoDiscsBeginWithTheFormatOfTheMenu) {
    CKestravaDoc& film = *GetOpenDocument();
    ExportRecord settings = film.GetExportSettings();
    settings.disc.discMenu = false; // or the designer is offered first
    film.SetExportSettings(settings);
    GetAppAttributesMgr().Set(u"Advanced Disc Export", true);
    for (const DocSize::Type format : {DocSize::PAL_DVD_WIDESCREEN, DocSize::NTSC_DVD}) {
        BurnInfo chosen;
        chosen.chosenDocSize = DocSize(format);
        chosen.SaveXmlStream();
        film.GetFilm().disc.burnSettings = chosen.xmlBurnInfoStream;
        ExportWizard wizard(ExportKind::DVD);
        Person person;
        person.Use(Export_Templates,
                   [&](CWnd&) { EXPECT_EQ(DocSize(wizard.GetData().GetTemplate()).GetType(), format); });
        person.Press(IDCANCEL, u"Cancel");
        EXPECT_EQ(wizard.DoModal(), IDCANCEL);
    }
}

TEST_F(Exports, ForTelevisionSuitThatOfTheCountry) {
    for (const char16_t* const country : {u"PAL", u"NTSC"}) {
        GetAppAttributesMgr().Set(u"Default Video Format", CString(country));
        EXPECT_EQ(GetTelevisionRate(25), 25);
        EXPECT_NEAR(GetTelevisionRate(29.97), 29.97, 0.001);
        EXPECT_EQ(GetTelevisionRate(60) == 25, CString(country) == u"PAL");
    }
}

// The films that a disc was made of are deleted with it.
TEST_F(Exports, AreMadeAnewWhenTheSameFileGoesWithTheProgram) {
    const CString stage = OCFileName::Join(GetWorkFolder(GetTempPathW()), u"Stage[0].mp4");
    std::ofstream(stage.ToUtf8()) << "a film";
    ExportWizard wizard(ExportKind::File);
    const ExportWizardData& data = wizard.GetData();
    Person person;
    person.Press(ID_WIZNEXT);
    person.Use(Export_Templates, [&](CWnd&) {
        ExportCache::Instance().Add(stage, *GetOpenDocument()->GetTimeline(), *data.GetTemplate(),
                                    data.GetExportRange(), data.record.quality);
    });
    person.Press(ID_WIZFINISH);
    person.Answer(wizard, "again");
    person.Press(IDCANCEL, u"&Close");
    ASSERT_EQ(wizard.DoModal(), ID_WIZFINISH);
    EXPECT_TRUE(OCFileName::Exists(OCFileName::Join(m_folder, u"again.mp4")));
}

TEST_F(Exports, AreFoundAgainWhileNothingHasChanged) {
    CKestravaDoc& film = *GetOpenDocument();
    const auto factory = CreateFileTypeFactory(ExportKind::DVD, film);
    CExportFileType& type = *factory->GetCurrentFileType();
    CExportTemplate& dvd = *type.SelectExporter(type.GetTemplateIndex(u"DVD PAL"));
    const auto withRate = [&](double rate) -> CExportTemplate& {
        dvd.SetAndGetExportOptions().Set(GUID_OptionVideoBitrate, rate);
        dvd.TakeOverOptions();
        return dvd;
    };
    const CString cacheFile = OCFileName::Join(GetFolderSetting(u"Export Path"), u"cache");
    const CTRange range = film.GetExtent();
    for (const char16_t* const name : {u"4", u"5", u"7"}) {
        const CString path = OCFileName::Join(m_folder, name);
        std::ofstream(path.ToUtf8()) << "a film";
        EXPECT_TRUE(ExportCache(cacheFile).Add(path, *film.GetTimeline(), withRate(_wtof(name) * 1e6), range, 4));
    }
    const auto find = [&](double rate, bool orLess, int quality = 4) {
        CString path;
        double found = 0;
        if (orLess) {
            ExportCache(cacheFile).FindBest(*film.GetTimeline(), withRate(rate), range, quality, {}, path, found);
        } else {
            ExportCache(cacheFile).Find(*film.GetTimeline(), withRate(rate), range, quality, path);
        }
        return OCFileName::GetFile(path);
    };
    EXPECT_EQ(find(6e6, true), u"5");
    EXPECT_EQ(find(6e6, false), u"");
    EXPECT_EQ(find(7e6, false), u"7");
    EXPECT_EQ(find(7e6, false, 2), u"");
    std::filesystem::last_write_time("exported/5", {});
    EXPECT_EQ(find(6e6, true), u"4");
    std::filesystem::copy_file("exported/7", "exported/kept");
    ExportCache(cacheFile).AddCopy(OCFileName::Join(m_folder, u"7"), OCFileName::Join(m_folder, u"kept"));
    std::filesystem::remove("exported/7");
    EXPECT_EQ(find(7e6, false), u"kept");
    film.GetTimeline()->GetVideoMaster()->GetChild()->DeleteChildren();
    EXPECT_EQ(find(7e6, false), u"");
}

TEST(ExportFields, FollowTheTypeOfDisc) {
    const Kernel::CPtr<CExportOptions> options = CExportOptions::Create(CExportOptions::Mpeg);
    options->Set(GUID_OptionMpgType, Mpeg_DVD);
    options->Set(GUID_OptionVideoStandard, VideoStandard_NTSC);
    options->Set(GUID_OptionPixelAspectRatio, 1.3);
    options->Set(GUID_OptionVideoBitrate, 20e6);
    MakeConsistent(*options);
    EXPECT_EQ(options->GetOr(GUID_OptionSize, CSize()), CSize(720, 480));
    EXPECT_EQ(options->GetOr(GUID_OptionFramerate, 0.0), 29.97);
    EXPECT_EQ(options->GetOr(GUID_OptionPixelAspectRatio, 0.0), 40.0 / 33);
    EXPECT_EQ(options->GetOr(GUID_OptionVideoBitrate, 0.0), 8e6);
    EXPECT_EQ(options->GetOr(GUID_OptionMpgAudioType, 0), MpegAudio_AC3);
    EXPECT_EQ(options->GetOr(GUID_OptionSamplingRate, 0), 48'000);
}

} // namespace
