#pragma once

#include "platform/base/Path.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>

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
