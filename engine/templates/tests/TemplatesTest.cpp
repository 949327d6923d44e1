#include "engine/templates/OptionIds.h"
#include "engine/templates/PersistentTemplates.h"
#include "engine/templates/TemplateChoice.h"
#include "engine/templates/TemplateInterpreters.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

namespace OrvanAV {
namespace {

using ByName = CMediaTemplateVisitorGetTemplateFromName;
using Count = CMediaTemplateVisitorGetTemplateCount;

std::string InFile(const std::string& content) {
    return R"(<OrvanXML version="1.0"><media_templates Name="All">)" + content + "</media_templates></OrvanXML>";
}

std::unique_ptr<CMediaTemplates> LoadText(const std::string& text) {
    std::ofstream("set.xml") << text;
    return CMediaTemplates::Load(u"set.xml");
}

std::unique_ptr<CMediaTemplate> TemplateWith(const std::string& content) {
    const std::unique_ptr<CMediaTemplates> set = LoadText(InFile("<media_template>" + content + "</media_template>"));
    return ByName::StaticGetTemplate(set.get(), u"")->Clone();
}

CString XmlOf(const CMediaTemplate& saved) {
    CString xml;
    EXPECT_TRUE(saved.SaveAsXmlString(xml));
    return xml;
}

// As films and files of the first version have it.
constexpr const char16_t* Stored =
    uR"(<OrvanXML version="1.0"><media_template Name="Größe &amp; Co" Type="MPG" Category="MPEG2;DVD" )"
    uR"(CustomTemplate="1" Generic="DVD PAL"><video_stream Name=""><attribute Name="Size" ReadOnly="1" )"
    uR"xml(Value="(720, 576)"/><attribute Name="Framerate" ReadOnly="0" Value="25.000000"/><attribute Name="MPGType" )xml"
    uR"(ReadOnly="0" Value="dvd"/><video_compression Name=""><attribute Name="Bitrate" ReadOnly="0" )"
    uR"(Value="6000000.000000"/></video_compression></video_stream><audio_stream Name=""><attribute Name="Export" )"
    uR"(ReadOnly="0" Value="true"/><attribute Name="AudioType" ReadOnly="0" Value="unheard of"/></audio_stream>)"
    uR"(</media_template></OrvanXML>)";

TEST(MediaTemplate, GoesToOptionsAndBack) {
    CMediaTemplate read;
    ASSERT_TRUE(read.LoadFromXmlString(Stored));
    EXPECT_EQ(XmlOf(*read.Clone()), Stored);

    const Kernel::CPtr<CExportOptions> options = ReadTemplate(read, CExportOptions::Mpeg);
    EXPECT_EQ(options->GetOr(GUID_OptionSize, CSize()), CSize(720, 576));
    EXPECT_EQ(options->GetOr(GUID_OptionMpgType, 0), Mpeg_DVD);
    EXPECT_EQ(options->GetOr(GUID_OptionVideoBitrate, 0.0), 6e6);
    EXPECT_EQ(options->GetOr(GUID_OptionMpgAudioType, 0), MpegAudio_Layer2);
    EXPECT_FALSE(options->GetOr(GUID_OptionAudioExport, true));
    bool isReadOnly = false;
    options->IsReadOnly(GUID_OptionSize, isReadOnly);
    EXPECT_TRUE(isReadOnly);

    options->Set(GUID_OptionFramerate, 29.97);
    options->Set(GUID_OptionMpgType, Mpeg_HDV2);
    CMediaTemplateVisitorMpg(*options).Write(read);
    EXPECT_THAT(XmlOf(read).ToUtf8(),
                testing::AllOf(testing::HasSubstr(R"("29.970000")"), testing::HasSubstr(R"("HDV2")"),
                               testing::HasSubstr(R"("MPEG2;HDV")"), testing::HasSubstr(R"(FileExtension="m2t")"),
                               testing::Not(testing::HasSubstr("SamplingRate"))));
}

TEST(MediaTemplate, ReadsItsChildrenUpToTheFirstThatDoesNotFit) {
    const std::string profile = "<embedded_xml><profile/></embedded_xml>";
    const std::pair<std::string, int> cases[] = {
        {"<attribute/><video_stream/><audio_stream/><mux/>" + profile, 4},
        {"<attribute/><video_stream/>" + profile, 3},
        {"<attribute/><!-- why --><video_stream/>", 1},
        {"<video_stream><attribute/><other/></video_stream><audio_stream/>", 0},
        {"<audio_stream><attribute/><other/></audio_stream><mux/>", 2},
        {"<embedded_xml/>", 0}};
    for (const auto& [content, count] : cases) {
        EXPECT_EQ(TemplateWith(content)->GetChildCount(), count) << content;
    }
}

TEST(MediaTemplates, ThatAreDamagedAreRefused) {
    std::string deep;
    for (const char* const tag : {"<folder>", "</folder>"}) {
        for (int i = 0; i < 100'000; ++i) {
            deep += tag;
        }
    }
    const std::string good = InFile("<folder><media_template/></folder>");
    ASSERT_TRUE(LoadText(good));
    for (const std::string& text : {std::string(), good.substr(0, 70), R"(<?xml version="1.0"?>)" + good,
                                    InFile("<!-- why -->"), InFile("<folder>text</folder>"), InFile(deep),
                                    std::string(R"(<OrvanXML version="2.0"><media_templates/></OrvanXML>)")}) {
        EXPECT_FALSE(LoadText(text)) << text.substr(0, 100);
    }
}

constexpr const char* ThreeTemplates =
    R"(<media_template Name="A" Category="MPEG2;DVD"/><folder Name="Mine">)"
    R"(<media_template Name="B" Category="MPEG2"/><media_template Name="C"/></folder>)";

TEST(MediaTemplates, AreFoundByCategoryNameAndPlace) {
    const std::unique_ptr<CMediaTemplates> set = LoadText(InFile(ThreeTemplates));
    for (const auto& [category, count] :
         {std::pair{u"", 3}, {u"mpeg2", 2}, {u"DVD", 1}, {u"MPEG", 0}, {u"MPEG2;DVD", 0}}) {
        EXPECT_EQ(Count::StaticGetCount(set.get(), category), count);
    }
    EXPECT_THAT(CMediaTemplateVisitorTemplateNames::GetTemplateList(set.get()), testing::ElementsAre(CString(u"A")));
    const CMediaTemplate* const replaced = set->ReplaceTemplate(std::make_unique<CMediaTemplate>(u"b"));
    EXPECT_EQ(CMediaTemplateVisitorGetIndexFromTemplate::StaticGetTemplate(set.get(), replaced), 1);
    EXPECT_EQ(Count::StaticGetCount(set.get()), 3);
}

TEST(MediaTemplates, GiveACopyTheReadOnlyFlagsOfTheirOwn) {
    CMediaTemplates set;
    CMediaTemplate* const own = set.AddNewTemplate(std::make_unique<CMediaTemplate>());
    own->LoadFromXmlString(Stored);
    const std::unique_ptr<CMediaTemplate> open = own->Clone();
    CClearMediaTemplateReadOnlyFlags().Traverse(open.get());
    EXPECT_NE(XmlOf(*set.CloneTemplate(*open, false)), Stored);
    EXPECT_EQ(XmlOf(*set.CloneTemplate(*open, true)), Stored);
}

TEST(PersistentTemplates, SaveWhatWasCommittedAlsoAfterAFailure) {
    LoadText(InFile(ThreeTemplates));
    CPersistentMediaTemplates file;
    ASSERT_TRUE(file.LoadTemplates(u"set.xml"));
    CMediaTemplates* const set = file.GetMediaTemplates();
    ByName::StaticGetTemplate(set, u"A")->SetType(u"never committed");
    ByName::StaticGetTemplate(set, u"B")->SetType(u"taken back");
    EXPECT_TRUE(file.RevertChanges(ByName::StaticGetTemplate(set, u"B")));
    EXPECT_EQ(ByName::StaticGetTemplate(set, u"B")->GetType(), u"");
    EXPECT_TRUE(file.DeleteTemplate(ByName::StaticGetTemplate(set, u"C")));
    CMediaTemplate* const added =
        set->AddNewTemplate(std::make_unique<CMediaTemplate>(u"D"), FindOrAddFolder(*set, u"New"));
    EXPECT_FALSE(file.RevertChanges(added));
    EXPECT_TRUE(file.CommitChanges(added));

    EXPECT_FALSE(file.SaveTemplates(u"no/such/folder.xml"));
    EXPECT_TRUE(file.SaveTemplates(u"set.xml"));
    const std::unique_ptr<CMediaTemplates> saved = CMediaTemplates::Load(u"set.xml");
    EXPECT_EQ(ByName::StaticGetTemplate(saved.get(), u"A")->GetType(), u"");
    EXPECT_FALSE(ByName::StaticGetTemplate(saved.get(), u"C"));
    EXPECT_EQ(ByName::StaticGetTemplate(saved.get(), u"D")->GetParent()->GetName(), u"New");
}

TEST(PersistentTemplates, HaveWhatComesWithTheProgramAndWhatIsTheUsersOwn) {
    const auto withShipped = [](CPersistentMediaTemplates& file) {
        auto shipped = std::make_unique<CMediaTemplates>();
        for (const char16_t* name : {u"A", u"New"}) {
            shipped->AddNewTemplate(std::make_unique<CMediaTemplate>(name))->SetCustomTemplate(false);
        }
        return file.LoadTemplates(u"own.xml", std::move(shipped));
    };
    const auto names = [](CPersistentMediaTemplates& file) {
        std::string all;
        for (const CMediaTemplate* each : CMediaTemplateVisitorTemplateByCategory().List(file.GetMediaTemplates())) {
            all += each->GetName().ToUtf8() + each->GetType().ToUtf8() + ' ';
        }
        return all;
    };
    CMediaTemplates older;
    older.AddNewTemplate(std::make_unique<CMediaTemplate>(u"A"))->SetCustomTemplate(false);
    older.AddNewTemplate(std::make_unique<CMediaTemplate>(u"Gone"))->SetCustomTemplate(false);
    older.AddNewTemplate(std::make_unique<CMediaTemplate>(u"Mine"), FindOrAddFolder(older, u"F"));
    ASSERT_TRUE(older.Save(u"own.xml"));
    CPersistentMediaTemplates file;
    EXPECT_TRUE(withShipped(file));
    EXPECT_EQ(names(file), "A New Mine ");

    std::ofstream("own.xml") << "damaged";
    EXPECT_FALSE(withShipped(file));
    EXPECT_EQ(names(file), "A New ");
    file.CommitChanges(file.GetMediaTemplates()->AddNewTemplate(std::make_unique<CMediaTemplate>(u"Later")));
    EXPECT_TRUE(file.SaveTemplates(u"own.xml"));
    EXPECT_TRUE(withShipped(file));
    EXPECT_EQ(names(file), "A New Later ");
}

CVideoStreamInfo Pictures(const CSize& size, double rate, double pixelAspect = 1) {
    CVideoStreamInfo video;
    video.GetDIBFormat().SetFrameSize(size);
    video.GetDIBFormat().SetPixelAspectRatio(pixelAspect);
    video.SetFrameRate(rate);
    return video;
}

TEST(TemplateChoice, FindsTheExactOnesInTurnOrElseTheNearest) {
    const CAudioStreamInfo sound;
    CMediaTemplates set;
    const auto add = [&](const CVideoStreamInfo& video) {
        return set.AddNewTemplate(CMTStreamInfo::CreateTemplate({}, video, sound));
    };
    add(Pictures({1920, 1080}, 25));
    const CMediaTemplate *const first = add(Pictures({1280, 720}, 29.97)), *const small = add(Pictures({640, 360}, 25)),
                                *const second = add(Pictures({1280, 720}, 29.97));
    const CMTStreamInfoMatch match;
    const CVideoStreamInfo film = Pictures({1280, 720}, 30'000 / 1'001.0), odd = Pictures({960, 540}, 25);
    EXPECT_EQ(match.MatchTemplate(&set, film, sound, nullptr, true), first);
    EXPECT_EQ(match.MatchTemplate(&set, film, sound, first, true), second);
    EXPECT_EQ(match.MatchTemplate(&set, film, sound, second, true), nullptr);
    EXPECT_EQ(match.MatchTemplate(&set, odd, sound, nullptr, true), nullptr);
    EXPECT_EQ(match.MatchTemplate(&set, odd, sound, nullptr, false), small); // rather than one that enlarges
}

} // namespace
} // namespace OrvanAV
