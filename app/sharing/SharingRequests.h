#pragma once

// The two requests of a video service: one signs in, one sends a film. Where the service is and how it wants to be
// asked stands in the settings "YouTubeUpload", those of the machine first.

#include "app/sharing/HttpRequest.h"

bool IsSharingServiceKnown(); // else there is nobody to ask
CString GetSharingSetting(const char16_t* name);

class YouTubeLoginRequest : public HttpRequest {
public:
    YouTubeLoginRequest(const CString& userName, const CString& password);
    bool Send() override;                                     // also false when the answer has no ticket
    const std::string& GetTicket() const { return m_ticket; } // for the upload

private:
    std::string m_ticket;
};

struct FilmToShare {
    CString path;
    CString title, description, category;
    std::vector<CString> tags;
};

class YouTubeFileUploadRequest : public HttpRequest {
public:
    YouTubeFileUploadRequest(const FilmToShare& film, const CString& userName, const std::string& ticket);
};
