#pragma once

// What a window keeps for each poster that it shows. It asks for the frame whenever it paints, and tells the request
// when the server's message has come:
//
//   if (const auto frame = request.Order(size, LPARAM(id), *this)) frame->PaintFitted(dc, rect, true, true);
//   ON_MESSAGE(FilePosterReady, OnPoster): copy the record, ReplyMessage(0), request.OnReceived(), invalidate
//
// Used by the window's thread only.

#include "engine/foundation/MediaFrame.h"
#include "engine/servers/PosterServer.h"

class CWnd;

namespace OrvanAV {

class CPosterRequest {
public:
    virtual ~CPosterRequest();
    CPosterRequest(const CPosterRequest&) = delete;
    CPosterRequest& operator=(const CPosterRequest&) = delete;

    // Null while there is none. Without a window nobody is told.
    Kernel::CPtr<CVideoFrame> Order(const CSize& size, LPARAM parameter, const CWnd* window,
                                    bool usesPixelAspect = true, bool isExactSize = false, const CRect* clip = nullptr);
    void OnReceived();

    bool IsWaiting() const { return m_id != -1; }
    bool Awaits(std::int32_t id) const { return IsWaiting() && m_id == id; } // as a message of the server names it
    bool IsBroken() const { return m_isBroken; }                             // there is no such picture
    CTPos GetFrameTime() const { return m_time; }
    void SetWantNearFrames(bool want) { m_wantsNearFrames = want; } // until the right frame is there
    void Revoke();
    void Clear(); // and lets go of the frame

protected:
    CPosterRequest(CPosterServer* server, CTPos time) : m_server(server), m_time(time) {}

    const Kernel::CPtr<CPosterServer> m_server;

private:
    virtual CPosterServer::Result OrderFrame(Kernel::CPtr<CVideoFrame>& frame, const PosterFormat& format, bool request,
                                             const ServerClient& client, std::int32_t& id) = 0;

    const CTPos m_time;
    std::int32_t m_id = -1; // of the order that is not done yet
    int m_answers = 0;      // that have come for it: the rough poster, the final one
    int m_doneOrders = 0;   // since it was last found in the cache
    CContextPtr<CVideoFrame> m_frame;
    bool m_isBroken = false;
    bool m_wantsNearFrames = true;
};

// A frame of a file, by its number (at a variable rate: its time). What is known of the stream may be null.
class CFilePosterRequest : public CPosterRequest {
public:
    CFilePosterRequest(CPosterServer* server, const CString& path, CTPos time, const CVideoStreamInfo* stream = nullptr)
        : CPosterRequest(server, time), m_path(path), m_stream(stream ? stream->Clone() : nullptr) {}

private:
    CPosterServer::Result OrderFrame(Kernel::CPtr<CVideoFrame>& frame, const PosterFormat& format, bool request,
                                     const ServerClient& client, std::int32_t& id) override;

    const CString m_path;
    const std::unique_ptr<CVideoStreamInfo> m_stream;
};

// A frame of a film that was described on the server's CVideoRenderUser, which lives longer than this.
class CVRUPosterRequest : public CPosterRequest {
public:
    CVRUPosterRequest(CPosterServer* server, const CVideoRenderUser* film, const CVideoStreamInfo& stream, CTPos time)
        : CPosterRequest(server, time), m_film(film), m_stream(stream) {}

private:
    CPosterServer::Result OrderFrame(Kernel::CPtr<CVideoFrame>& frame, const PosterFormat& format, bool request,
                                     const ServerClient& client, std::int32_t& id) override;

    const CVideoRenderUser* const m_film;
    const CVideoStreamInfo m_stream;
};

} // namespace OrvanAV
