// Films are exported for a player and for the video service, page by page.

#include "app/exporting/ExportWizard.h"
#include "app/exporting/Texts.h"
#include "app/exporting/tests/Exports.h"
#include "app/sharing/PlayerFolder.h"
#include "app/sharing/tests/Server.h"
#include "platform/common/AppRegistry.h"
#include "platform/media/MediaFile.h"

#include <fstream>

namespace {

using SharedExports = Exports;

std::string ReadWhole(const CString& path) {
    std::ifstream file(path.ToUtf8(), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST_F(SharedExports, ReachTheVideoServiceWithTheirTitle) {
    Server login("HTTP/1.1 200 OK\r\nContent-Length: 14\r\n\r\nAuth=Ticket\r\n\r\n");
    Server upload("HTTP/1.1 201 Created\r\nContent-Length: 0\r\n\r\n");
    const OCRegistry& settings = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    const std::pair<const char16_t*, CString> service[] = {{u"LoginServer", login.GetAddress()},
                                                           {u"UploadServer", upload.GetAddress()},
                                                           {u"Servlet", u"/login"},
                                                           {u"TicketServletResponse", u"Auth="},
                                                           {u"UploadServletFormat", u"/upload/%s"},
                                                           {u"UploadXMLFormat", u"<film title='%s'/>"}};
    for (const auto& [name, value] : service) {
        settings.Set(u"YouTubeUpload", name, value);
    }
    ASSERT_TRUE(IsExportPossible(ExportKind::Sharing));

    constexpr int Title = 1125, User = 1126, Password = 1127, LowQuality = 5004, HighQuality = 5005;
    ExportWizard wizard(ExportKind::Sharing);
    Person person;
    person.Use(HighQuality, [](CWnd& button) { static_cast<CButton&>(button).SetCheck(false); });
    person.Use(LowQuality, [](CWnd& button) { static_cast<CButton&>(button).SetCheck(true); });
    person.Press(ID_WIZNEXT);
    person.Answer(wizard, "shared");
    person.Press(IDCANCEL, u"&Continue");
    person.Enter(User, u"me");
    person.Enter(Password, u"secret");
    person.Enter(Title, u"At the sea");
    person.Press(ID_WIZFINISH); // uploads
    person.Press(ID_WIZFINISH); // closes
    ASSERT_EQ(wizard.DoModal(), ID_WIZFINISH);
    EXPECT_TRUE(upload.GetRequest().starts_with("POST /upload/me HTTP/1.1\r\n"));
    EXPECT_NE(upload.GetRequest().find("<film title='At the sea'/>"), std::string::npos);
    const std::string film = ReadWhole(OCFileName::Join(m_folder, u"shared.wmv"));
    EXPECT_GT(film.size(), 1000u);
    EXPECT_NE(upload.GetRequest().find(film), std::string::npos);

    ExportWizard next(ExportKind::Sharing);
    person.Use(LowQuality, [](CWnd& button) { EXPECT_TRUE(static_cast<CButton&>(button).GetCheck()); });
    person.Press(IDCANCEL);
    next.DoModal();
}

TEST_F(SharedExports, SuitThePlayer) {
    ExportWizard wizard(ExportKind::Player);
    Person person;
    person.Press(ID_WIZFINISH);
    person.Answer(wizard, "small");
    person.Press(IDCANCEL, u"&Continue");
    ASSERT_EQ(wizard.DoModal(), ID_WIZFINISH);
    const std::atomic<bool> goOn = false;
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(OCFileName::Join(m_folder, u"small.mp4"), goOn, facts, reason)) << reason.ToUtf8();
    EXPECT_EQ(facts.streams[0].size, CSize(640, 480));
}

TEST_F(SharedExports, LeadOnToThePlayerFromItsTemplates) {
    GetAppAttributesMgr().Set(u"Advanced MP4 Export", true);
    ExportWizard wizard(ExportKind::Player);
    Person person;
    const auto choose = [&](const char16_t* player) {
        person.Use(Export_Templates, [=](CWnd& control) {
            auto& tree = static_cast<CTreeCtrl&>(control);
            HTREEITEM item = tree.GetRootItem();
            while (item && tree.GetItemText(item).Find(player) < 0) {
                item = tree.GetNextSiblingItem(item);
            }
            EXPECT_TRUE(tree.SelectItem(item));
        });
    };
    choose(u"PSP");
    person.Use(ID_WIZNEXT, [](CWnd&) {});
    choose(u"iPod");
    person.Use(ID_WIZFINISH, [](CWnd&) {}); // its films are not copied
    choose(u"PSP");
    person.Press(ID_WIZNEXT);
    person.Press(ID_WIZFINISH);
    person.Answer(wizard, ""); // none is connected: only on this computer, then
    person.Answer(wizard, "pocket");
    person.Press(IDCANCEL, u"&Continue");
    EXPECT_EQ(wizard.DoModal(), ID_WIZFINISH);
    EXPECT_TRUE(OCFileName::Exists(OCFileName::Join(m_folder, u"pocket.mp4")));
    GetAppAttributesMgr().Set(u"Advanced MP4 Export", false);
}

TEST_F(SharedExports, FillTheGapsInAPlayersFolder) {
    const auto lie = [&](const char16_t* name) { std::ofstream(OCFileName::Join(m_folder, name).ToUtf8()) << "film"; };
    OCFileName::CreateFolder(m_folder);
    EXPECT_EQ(OCFileName::GetFile(FindFreeFilmPath(m_folder)), u"MAQ00001.mp4");
    lie(u"MAQ00001.mp4");
    lie(u"MAQ00003.MP4"); // as the player itself writes them
    const CString next = FindFreeFilmPath(m_folder);
    EXPECT_EQ(OCFileName::GetFile(next), u"MAQ00002.mp4");

    CCopyFilmThread copying(m_clipPath, next);
    copying.Start();
    ASSERT_TRUE(WaitUntil([&] { return copying.HasSucceeded(); }));
    EXPECT_EQ(ReadWhole(next), ReadWhole(m_clipPath));
    EXPECT_TRUE(SaveFilmPicture(OrvanGDI::CLtBitmap(1280, 720, 24), next));
    EXPECT_TRUE(OCFileName::Exists(OCFileName::Join(m_folder, u"MAQ00002.THM")));
}

} // namespace
