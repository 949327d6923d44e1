#include "app/sharing/HttpRequest.h"

#include "platform/base/File.h"
#include "platform/base/Messages.h"

#include <curl/curl.h>

#include <chrono>
#include <memory>

namespace {

const bool started = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK; // before there are other threads

constexpr long ConnectSeconds = 20;
constexpr long SilentSeconds = 60; // without a single byte

std::int64_t SizeOf(const CString& path) {
    CFileStatus status;
    return CFile::GetStatus(path, status) ? static_cast<std::int64_t>(status.m_size) : -1;
}

} // namespace

// What the library asks for while it works.
class HttpRequest::Transfer {
public:
    explicit Transfer(HttpRequest& request) : m_request(request) {
        for (const Part& part : request.m_parts) {
            const std::int64_t size = part.file.IsEmpty() ? std::ssize(part.text) : SizeOf(part.file);
            m_isComplete &= size >= 0;
            m_size += std::max<std::int64_t>(size, 0);
        }
    }
    bool CanBegin() const { return started && m_isComplete && m_size <= m_request.m_mostBytes; }

    CURLcode Run() {
        const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
        curl_slist* list = nullptr;
        for (const std::string& header : m_request.m_headers) {
            list = curl_slist_append(list, header.c_str());
        }
        const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(list, curl_slist_free_all);
        const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
        set(CURLOPT_URL, m_request.m_address.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, SilentSeconds);
        set(CURLOPT_HTTPHEADER, headers.get());
        set(CURLOPT_POST, 1L);
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(m_size));
        set(CURLOPT_READDATA, this);
        set(
            CURLOPT_READFUNCTION, +[](char* buffer, std::size_t size, std::size_t count, void* self) {
                return static_cast<Transfer*>(self)->Read(buffer, size * count);
            });
        set(CURLOPT_WRITEDATA, &m_request.m_response);
        set(
            CURLOPT_WRITEFUNCTION, +[](const char* bytes, std::size_t size, std::size_t count, void* response) {
                static_cast<std::string*>(response)->append(bytes, size * count);
                return size * count;
            });
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFODATA, this);
        set(
            CURLOPT_XFERINFOFUNCTION, +[](void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t sent) {
                return static_cast<Transfer*>(self)->OnProgress(sent);
            });
        const CURLcode result = curl_easy_perform(curl.get());
        long status = 0;
        curl_easy_getinfo(curl.get(), CURLINFO_RESPONSE_CODE, &status);
        m_request.m_status = static_cast<int>(status);
        return result;
    }

    void Report(const HttpProgress& progress) const {
        auto record = std::make_unique<HttpProgress>(progress);
        if (PostMessage(m_request.progressWindow, WM_HTTP_PROGRESS, 0, reinterpret_cast<LPARAM>(record.get()))) {
            record.release();
        }
    }
    bool IsStopped() const { return m_request.cancel && *m_request.cancel; }

private:
    using Clock = std::chrono::steady_clock;

    // A film of which a part is missing must not arrive: what cannot be read ends it all.
    std::size_t Read(char* buffer, std::size_t wanted) {
        try {
            while (m_part < m_request.m_parts.size()) {
                const Part& part = m_request.m_parts[m_part];
                std::size_t count = 0;
                if (part.file.IsEmpty()) {
                    count = part.text.copy(buffer, wanted, m_offset);
                } else {
                    if (m_offset == 0 && !m_file.Open(part.file, CFile::modeRead | CFile::shareDenyWrite)) {
                        return CURL_READFUNC_ABORT;
                    }
                    count = m_file.Read(buffer, static_cast<UINT>(wanted));
                }
                m_offset += count;
                if (count > 0) {
                    return count;
                }
                if (!part.file.IsEmpty()) {
                    m_file.Close();
                }
                m_offset = 0;
                ++m_part;
            }
            return 0;
        } catch (CException* exception) {
            exception->Delete();
            return CURL_READFUNC_ABORT;
        }
    }

    int OnProgress(curl_off_t sent) {
        const Clock::time_point now = Clock::now();
        if (sent > 0 && m_size > 0 && now - m_lastReport >= std::chrono::seconds(1)) {
            m_lastReport = now;
            const double part = static_cast<double>(sent) / static_cast<double>(m_size);
            const std::chrono::duration<double> passed = now - m_begin;
            Report({static_cast<int>(part * 100), static_cast<int>(passed.count() * (1 - part) / part + 0.5)});
        }
        return IsStopped(); // not 0: it ends
    }

    HttpRequest& m_request;
    std::int64_t m_size = 0;
    bool m_isComplete = true;
    std::size_t m_part = 0;
    std::size_t m_offset = 0; // in it
    CFile m_file;
    const Clock::time_point m_begin = Clock::now();
    Clock::time_point m_lastReport = m_begin;
};

bool HttpRequest::Send() {
    m_status = 0;
    m_response.clear();
    Transfer transfer(*this);
    const bool succeeded = transfer.CanBegin() && transfer.Run() == CURLE_OK && m_status >= 200 && m_status <= 299;
    transfer.Report({100, 0,
                     succeeded              ? HttpProgress::Succeeded
                     : transfer.IsStopped() ? HttpProgress::Stopped
                                            : HttpProgress::Failed});
    return succeeded;
}

void HttpRequest::SetAddress(const CString& server, const std::string& pathAndQuery) {
    m_address = (server.Find(u"://") < 0 ? "https://" : "") + server.ToUtf8() + pathAndQuery;
}

std::string HttpRequest::Encode(const CString& text) {
    const std::string plain = text.ToUtf8();
    const std::unique_ptr<char, decltype(&curl_free)> encoded(
        curl_easy_escape(nullptr, plain.c_str(), static_cast<int>(plain.size())), curl_free);
    return encoded ? encoded.get() : "";
}
