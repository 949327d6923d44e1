// A film reaches a small server of the test bit for bit, or nobody says that it has.

#include "app/sharing/SharingRequests.h"
#include "app/sharing/tests/Server.h"
#include "platform/common/AppRegistry.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

class Sharing : public testing::Test {
protected:
    Sharing() {
        OCAppRegistry::Instance().Initialise(u"Orvan", u"Sharing", u"1");
        Set(u"UploadServletFormat", u"/upload/%s");
        Set(u"UploadXMLFormat", u"<film title=\"%s\" tags='%s%s%s'/>");
        std::string bytes(5'000'000, '\0');
        for (std::size_t i = 0; i < bytes.size(); ++i) {
            bytes[i] = static_cast<char>(i * 7919 >> 5);
        }
        std::ofstream("holiday.mp4", std::ios::binary) << bytes;
        film = bytes;
    }
    static void Set(const char16_t* name, const CString& value) {
        OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Set(u"YouTubeUpload", name, value);
    }
    static YouTubeFileUploadRequest Upload(const CString& server) {
        Set(u"UploadServer", server);
        return {{u"holiday.mp4", u"Salt & Pepper", u"", u"", {u"sea", u"sun"}}, u"a b", "ticket"};
    }
    std::string film;
};

TEST_F(Sharing, SendsAFilmAsItIs) {
    Server server("HTTP/1.1 201 Created\r\nContent-Length: 0\r\n\r\n");
    ASSERT_TRUE(Upload(server.GetAddress()).Send());
    const std::string& request = server.GetRequest();
    EXPECT_TRUE(request.starts_with("POST /upload/a%20b HTTP/1.1\r\n"));
    EXPECT_NE(request.find("<film title=\"Salt &amp; Pepper\" tags='sea ,sun'/>"), request.npos);
    EXPECT_TRUE(request.find("binary\r\n\r\n" + film + "\r\n--") != request.npos);
}

TEST_F(Sharing, SaysWhenItWasRefusedOrStopped) {
    {
        Server server("HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n");
        YouTubeFileUploadRequest request = Upload(server.GetAddress());
        EXPECT_FALSE(request.Send());
        EXPECT_EQ(request.GetStatus(), 403);
    }
    CString gone;
    {
        Server server("HTTP/1.1 201 Created\r\nContent-Length: 0\r\n\r\n");
        gone = server.GetAddress();
        YouTubeFileUploadRequest request = Upload(gone);
        const std::atomic<bool> cancel = true;
        request.cancel = &cancel;
        EXPECT_FALSE(request.Send());
        EXPECT_LT(server.received, film.size());
    }
    EXPECT_FALSE(Upload(gone).Send());
}

TEST_F(Sharing, SignsIn) {
    Server server("HTTP/1.1 200 OK\r\nContent-Length: 22\r\n\r\nSID=1\r\nAUTH= Ticket\r\n\r\n");
    Set(u"LoginServer", server.GetAddress());
    Set(u"Servlet", u"/login");
    Set(u"UserNameField", u"name");
    Set(u"PasswordField", u"word");
    Set(u"TicketServletResponse", u"Auth=");
    YouTubeLoginRequest request(u"me", u"a&b");
    ASSERT_TRUE(request.Send());
    EXPECT_EQ(request.GetTicket(), "Ticket");
    EXPECT_NE(server.GetRequest().find("name=me&word=a%26b&"), std::string::npos);
}

} // namespace
