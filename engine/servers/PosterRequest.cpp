#include "engine/servers/PosterRequest.h"

#include "platform/geometry/Transforms.h"
#include "platform/windows/WindowPixels.h"
#include "platform/windows/Wnd.h"

namespace OrvanAV {

CPosterRequest::~CPosterRequest() {
    Revoke();
}

Kernel::CPtr<CVideoFrame> CPosterRequest::Order(const CSize& size, LPARAM parameter, const CWnd* window,
                                                bool usesPixelAspect, bool isExactSize, const CRect* clip) {
    if (m_frame || m_isBroken) {
        return m_frame.Get();
    }
    const double scale = GetWindowScale(window ? window->GetSafeHwnd() : nullptr);
    const O2DLtScale toPixels(scale, scale);
    const PosterFormat format{m_time,      toPixels.ApplyTo(CRect(CPoint(), size)).Size(), usesPixelAspect, true,
                              isExactSize, clip ? toPixels.ApplyTo(*clip) : CRect()};
    const ServerClient client{window ? window->GetSafeHwnd() : nullptr, parameter};
    constexpr int MostOrders = 3; // each can have left the cache before it was painted; more never fit
    Kernel::CPtr<CVideoFrame> frame;
    std::int32_t id = -1;
    const bool orders = !IsWaiting() && m_doneOrders < MostOrders;
    CPosterServer::Result result = OrderFrame(frame, format, orders, client, id);
    if (result != CPosterServer::Result_Exact && IsWaiting() && m_answers > 0) {
        Revoke(); // it was made, and has left the cache since
        result = OrderFrame(frame, format, true, client, id);
    }
    if (id != -1) {
        m_id = id;
        m_answers = 0;
    }
    if (result == CPosterServer::Result_Exact) {
        m_frame = frame.Get();
        m_isBroken = !frame;
        m_doneOrders = 0;
    } else {
        m_isBroken = !IsWaiting() && m_doneOrders >= MostOrders;
    }
    return result == CPosterServer::Result_Near && !m_wantsNearFrames ? nullptr : frame;
}

void CPosterRequest::OnReceived() {
    if (IsWaiting()) {
        if (++m_answers == 2) {
            m_id = -1;
            ++m_doneOrders;
        }
        m_frame = nullptr;
    }
}

void CPosterRequest::Revoke() {
    if (IsWaiting()) {
        m_server->Cancel(m_id);
        m_id = -1;
    }
}

void CPosterRequest::Clear() {
    Revoke();
    m_frame = nullptr;
}

CPosterServer::Result CFilePosterRequest::OrderFrame(Kernel::CPtr<CVideoFrame>& frame, const PosterFormat& format,
                                                     bool request, const ServerClient& client, std::int32_t& id) {
    return m_server->Order(frame, m_path, m_stream.get(), format, request, client, id);
}

CPosterServer::Result CVRUPosterRequest::OrderFrame(Kernel::CPtr<CVideoFrame>& frame, const PosterFormat& format,
                                                    bool request, const ServerClient& client, std::int32_t& id) {
    return m_server->Order(frame, *m_film, m_stream, format, request, client, id);
}

} // namespace OrvanAV
