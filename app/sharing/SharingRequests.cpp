#include "app/sharing/SharingRequests.h"

#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/windows/WinApp.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr std::int64_t LargestFilm = std::int64_t{1} << 30;

// Each "%s" becomes the next value; all other characters stay.
std::string Fill(const CString& pattern, const std::vector<std::string>& values) {
    std::string text = pattern.ToUtf8();
    std::size_t at = 0;
    for (const std::string& value : values) {
        at = text.find("%s", at);
        if (at == text.npos) {
            break;
        }
        text.replace(at, 2, value);
        at += value.size();
    }
    return text;
}

// Without line breaks: one would begin another header.
std::string ToHeader(const CString& text) {
    std::string line = text.ToUtf8();
    std::erase_if(line, [](unsigned char character) { return character < ' ' || character == 0x7F; });
    return line;
}

std::string ToXml(const CString& text) {
    std::string escaped;
    for (const char character : text.ToUtf8()) {
        switch (character) {
        case '&':
            escaped += "&amp;";
            break;
        case '<':
            escaped += "&lt;";
            break;
        case '>':
            escaped += "&gt;";
            break;
        case '"':
            escaped += "&quot;";
            break;
        default:
            if (static_cast<unsigned char>(character) >= ' ' || character == '\n' || character == '\t') {
                escaped += character;
            }
        }
    }
    return escaped;
}

std::string GetMimeType(const CString& path) {
    constexpr struct {
        const char16_t* extension;
        const char* type;
    } Types[] = {{u"mp4", "video/mp4"},    {u"mpe", "video/mpeg"},     {u"mpeg", "video/mpeg"},
                 {u"mpg", "video/mpeg"},   {u"wmv", "video/x-ms-wmv"}, {u"wvx", "video/x-ms-wvx"},
                 {u"wm", "video/x-ms-wm"}, {u"wmx", "video/x-ms-wmx"}, {u"avi", "video/x-msvideo"}};
    const CString extension = OCFileName::GetExt(path);
    const auto* const found =
        std::ranges::find_if(Types, [&](const auto& type) { return extension.CompareNoCase(type.extension) == 0; });
    return found == std::end(Types) ? "application/octet-stream" : found->type;
}

std::string MakeBoundary() {
    constexpr std::string_view Digits = "0123456789abcdef";
    const GUID id = CoCreateGuid();
    const auto* const bytes = reinterpret_cast<const BYTE*>(&id);
    std::string boundary = "******************";
    for (std::size_t i = 0; i < sizeof id; ++i) {
        boundary += {Digits[bytes[i] >> 4], Digits[bytes[i] & 0xF]};
    }
    return boundary + "******************";
}

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; });
    return text;
}

} // namespace

CString GetSharingSetting(const char16_t* name) {
    CString value;
    for (const int area : {OCAppRegistry::Machine, OCAppRegistry::User}) {
        const OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(area);
        if (value.IsEmpty() && settings) {
            settings->Get(u"YouTubeUpload", name, value);
        }
    }
    return value;
}

bool IsSharingServiceKnown() {
    return !GetSharingSetting(u"LoginServer").IsEmpty() && !GetSharingSetting(u"UploadServer").IsEmpty();
}

// --- Signing in ------------------------------------------------------------------------------------------------------
// The service reads all of it from the address, which is encrypted on the way; never log it.
YouTubeLoginRequest::YouTubeLoginRequest(const CString& userName, const CString& password) {
    AddHeader("Content-type: application/x-www-form-urlencoded");
    const auto field = [](const char16_t* name, const CString& value) {
        return Encode(GetSharingSetting(name)) + '=' + Encode(value);
    };
    SetAddress(GetSharingSetting(u"LoginServer"),
               GetSharingSetting(u"Servlet").ToUtf8() + '?' + field(u"UserNameField", userName) + '&' +
                   field(u"PasswordField", password) + '&' + field(u"ServiceField", GetSharingSetting(u"Service")) +
                   '&' + field(u"SourceField", AfxGetApp() ? AfxGetApp()->m_strAppName : CString()));
}

bool YouTubeLoginRequest::Send() {
    m_ticket.clear();
    if (!HttpRequest::Send()) {
        return false;
    }
    const std::string key = ToLower(GetSharingSetting(u"TicketServletResponse").ToUtf8());
    const std::size_t start = ToLower(GetResponse()).find(key), end = GetResponse().find('\n', start);
    if (key.empty() || start == std::string::npos || end == std::string::npos) {
        return false;
    }
    const std::string line = GetResponse().substr(start + key.size(), end - start - key.size());
    const std::size_t first = line.find_first_not_of(" \t\r"), last = line.find_last_not_of(" \t\r");
    if (first != line.npos) {
        m_ticket = line.substr(first, last - first + 1);
    }
    return !m_ticket.empty();
}

// --- Sending a film --------------------------------------------------------------------------------------------------
YouTubeFileUploadRequest::YouTubeFileUploadRequest(const FilmToShare& film, const CString& userName,
                                                   const std::string& ticket) {
    const std::string boundary = MakeBoundary();
    SetAddress(GetSharingSetting(u"UploadServer"), Fill(GetSharingSetting(u"UploadServletFormat"), {Encode(userName)}));
    AddHeader("Authorization: GoogleLogin auth=" + ticket);
    AddHeader("X-GData-Client: " + ToHeader(GetSharingSetting(u"ClientID")));
    AddHeader("X-GData-Key: key=" + ToHeader(GetSharingSetting(u"DeveloperKey")));
    AddHeader("Slug: " + ToHeader(OCFileName::GetFile(film.path)));
    AddHeader("Content-Type: multipart/related; boundary=\"" + boundary + '"');
    LimitBody(LargestFilm);

    std::string tags;
    for (const CString& tag : film.tags) {
        tags += (tags.empty() ? "" : " ,") + ToXml(tag);
    }
    AddText("\r\n--" + boundary + "\r\nContent-Type: application/atom+xml; charset=UTF-8\r\n\r\n" +
            Fill(GetSharingSetting(u"UploadXMLFormat"),
                 {ToXml(film.title), ToXml(film.description), ToXml(film.category), tags}) +
            "\r\n--" + boundary + "\r\nContent-Type: " + GetMimeType(film.path) +
            "\r\nContent-Transfer-Encoding: binary\r\n\r\n");
    AddFile(film.path);
    AddText("\r\n--" + boundary + "--\r\n");
}
