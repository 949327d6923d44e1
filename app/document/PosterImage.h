#pragma once

// One still picture of an object of the film, made in the background:
//
//   poster.Request(...);          whenever the object has changed
//   poster.Draw(dc, ..., window); whenever the window paints. This orders the picture
//   ON_MESSAGE(OrvanAV::PosterReady, ...): if (poster.OnPosterNotify(lParam)) Invalidate();

#include "engine/servers/PosterRequest.h"

namespace Timeline {
class CVideoObject;
}

class PosterImage {
public:
    // The cookie comes back as the message's lParam; without one of the caller's it is the address of this object.
    explicit PosterImage(int serverIndex, LPARAM cookie = 0);
    ~PosterImage() { Release(); }
    PosterImage(const PosterImage&) = delete;
    PosterImage& operator=(const PosterImage&) = delete;

    // At a position in the object's own time. The transform, in project coordinates, comes after all else. Until the
    // new picture is there, the one before is drawn.
    void Request(const Timeline::CVideoObject* object, OrvanAV::CTPos position, bool alpha, bool withEffects,
                 bool withEnvelopes, const O2DLtPlanar* transform = nullptr);
    // False when nothing is there to be drawn. Exact: also larger than the film's frame.
    bool Draw(CDC& dc, const CRect& target, const CWnd& notified, bool exactSize, const CRect* clip = nullptr);
    bool OnPosterNotify(LPARAM cookie); // false: the message is for another poster

    void Revoke();  // the order
    void Clear();   // and forgets the picture
    void Release(); // and the object

private:
    void DropRequest();

    const Kernel::CPtr<OrvanAV::CPosterServer> m_server; // null without an engine
    const LPARAM m_cookie;
    OrvanAV::CVideoRenderUser* m_description = nullptr; // borrowed from the server
    std::unique_ptr<OrvanAV::CPosterRequest> m_request;
    OrvanAV::CDIBFormat m_format;
    bool m_blend = false;

    struct Drawn {
        Kernel::CPtr<OrvanAV::CVideoFrame> frame;
        CRect part, whole; // where it was drawn
    } m_last;
};
