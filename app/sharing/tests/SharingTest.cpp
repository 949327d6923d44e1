// A film reaches a small server of the test bit for bit, or nobody says that it has.

#include "app/sharing/SharingRequests.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <fstream>
#include <thread>

namespace {

// Takes one request, and answers it once all of it has come.
class Server {
public:
    explicit Server(const std::string& answer) : m_answer(answer) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(m_listener, 1);
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_thread = std::thread([this] { Serve(); });
    }
    ~Server() {
        shutdown(m_listener, SHUT_RDWR);
        m_thread.join();
        close(m_listener);
    }
    CString GetAddress() const { return FromNative("http://127.0.0.1:" + std::to_string(m_port)); }
    const std::string& GetRequest() const { return m_request; } // once it has been answered
    std::atomic<std::size_t> received = 0;

private:
    void Serve() {
        const int client = accept(m_listener, nullptr, nullptr);
        std::size_t wanted = SIZE_MAX;
        char buffer[65536];
        while (m_request.size() < wanted) {
            const ssize_t count = read(client, buffer, sizeof buffer);
            if (count <= 0) {
                break;
            }
            m_request.append(buffer, static_cast<std::size_t>(count));
            received = m_request.size();
            const std::size_t body = m_request.find("\r\n\r\n"), length = m_request.find("Content-Length: ");
            if (wanted == SIZE_MAX && body != m_request.npos) {
                wanted = body + 4 + (length < body ? std::stoul(m_request.substr(length + 16)) : 0);
                if (m_request.find("100-continue") < body && m_answer.starts_with("HTTP/1.1 2")) {
                    Write(client, "HTTP/1.1 100 Continue\r\n\r\n");
                }
            }
            if (m_answer.starts_with("HTTP/1.1 4")) { // no need to wait for the film
                break;
            }
        }
        Write(client, m_answer);
        shutdown(client, SHUT_WR);
        while (read(client, buffer, sizeof buffer) > 0) {
        }
        close(client);
    }
    static void Write(int client, const std::string& text) {
        send(client, text.data(), text.size(), MSG_NOSIGNAL); // unless it has gone
    }

    const std::string m_answer;
    const int m_listener = socket(AF_INET, SOCK_STREAM, 0);
    int m_port = 0;
    std::string m_request;
    std::thread m_thread;
};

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
