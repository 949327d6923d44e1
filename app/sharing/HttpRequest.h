#pragma once

// One exchange with a web server. The thread that sends it waits; another one can stop it, and a window can show how
// far it has got.

#include "platform/base/String.h"

#include <atomic>
#include <string>
#include <vector>

struct HttpProgress {
    enum State { Sending, Succeeded, Failed, Stopped };

    int percent = 0;
    int secondsLeft = 0;
    State state = Sending;
};
inline constexpr UINT WM_HTTP_PROGRESS = 0x8101; // lParam: an HttpProgress from the heap, which the receiver deletes

class HttpRequest {
public:
    virtual ~HttpRequest() = default;

    // True when the server has agreed (a status from 200 to 299). Without answer it gives up after a while.
    virtual bool Send();

    int GetStatus() const { return m_status; } // 0: there was no answer
    const std::string& GetResponse() const { return m_response; }

    const std::atomic<bool>* cancel = nullptr; // becomes true when the user has had enough
    HWND progressWindow = nullptr;

protected:
    // Of a server that names no scheme: HTTPS.
    void SetAddress(const CString& server, const std::string& pathAndQuery);
    void AddHeader(const std::string& line) { m_headers.push_back(line); }
    void AddText(const std::string& text) { m_parts.push_back({text, {}}); }
    void AddFile(const CString& path) { m_parts.push_back({{}, path}); }
    void LimitBody(std::int64_t most) { m_mostBytes = most; } // larger ones are not sent

    static std::string Encode(const CString& text); // for an address

private:
    class Transfer;
    struct Part {
        std::string text;
        CString file; // empty: the text
    };

    std::string m_address;
    std::vector<std::string> m_headers;
    std::vector<Part> m_parts;
    std::int64_t m_mostBytes = INT64_MAX;
    int m_status = 0;
    std::string m_response;
};
