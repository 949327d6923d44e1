#pragma once

// Makes small pictures of files and films in the background. What is asked for again is answered at once from what it
// keeps; anything else is queued, and the window is told when it is there (ServerMessages.h): first a rough picture,
// then the final one. Those asked for last come first. Windows use the handles of PosterRequest.h.
//
// Any thread may ask.

#include "engine/foundation/RefEvent.h"
#include "engine/servers/PosterCache.h"
#include "engine/servers/PosterFormat.h"
#include "engine/servers/ServerMessages.h"
#include "platform/common/WorkerThread.h"

#include <list>

namespace OrvanAV {

class CPosterOrder;
class CVideoRenderUser;
class RenderServices;

class CPosterServer : public OCWorkerThread, public Kernel::CRefCount {
public:
    enum Result {
        Result_None = 0,
        Result_Near = 1,      // a poster of another time
        Result_Exact = 2,     // without a frame: there is no such picture
        Result_Incomplete = 3 // only of OrderNow: a file did not answer, or cannot be read
    };

    CPosterServer(RenderServices& engine, DWORD cacheBytes);
    ~CPosterServer() override;

    // Queues what is missing if asked to; then `id` becomes that of the order, else -1.
    Result Order(Kernel::CPtr<CVideoFrame>& frame, const CString& path, const CVideoStreamInfo* stream,
                 const PosterFormat& format, bool request, const ServerClient& client, std::int32_t& id);
    Result Order(Kernel::CPtr<CVideoFrame>& frame, const CVideoRenderUser& film, const CVideoStreamInfo& stream,
                 const PosterFormat& format, bool request, const ServerClient& client, std::int32_t& id);
    // Makes the final poster on the calling thread, which waits for it.
    Result OrderNow(Kernel::CPtr<CVideoFrame>& frame, const CString& path, const CVideoStreamInfo* stream,
                    const PosterFormat& format, bool useCache = true);
    Result OrderNow(Kernel::CPtr<CVideoFrame>& frame, const CVideoRenderUser& film, const CVideoStreamInfo& stream,
                    const PosterFormat& format, bool useCache = true);
    bool Cancel(std::int32_t id); // false: it is done, or was never given
    int GetOrderCount() const;
    void FlushCache() { m_cache.Flush(); }
    void FlushIncomplete(); // what was made while a file did not answer

    // For posters of a film: describe the film on this, order the posters, and release it.
    CVideoRenderUser* GetVideoRenderUser() const;
    void ReleaseVideoRenderUser(CVideoRenderUser* film) const; // null is ignored

    void Exit(); // returns at once; nothing is made any more
    void Go() override;

private:
    using OrderPtr = Kernel::CPtr<CPosterOrder>;

    OrderPtr MakeOrder(const CVideoRenderUser& film, const CVideoStreamInfo& stream, PosterFormat format) const;
    Result Order(Kernel::CPtr<CVideoFrame>& frame, const OrderPtr& order, bool request, const ServerClient& client,
                 std::int32_t& id);
    Result OrderNow(Kernel::CPtr<CVideoFrame>& frame, const OrderPtr& order, bool useCache);

    std::list<OrderPtr>::iterator Find(const CPosterKey& key);
    void Insert(const OrderPtr& order);
    OrderPtr TakeNext();
    void Minimize(const OrderPtr& chosen);
    void Work(const OrderPtr& order);

    RenderServices& m_engine;
    CPosterCache m_cache;
    const Kernel::CPtr<CRefEvent> m_hasWork{new CRefEvent};

    mutable CCriticalSection m_lock; // guards what follows, and who waits for an order
    std::list<OrderPtr> m_orders;    // in the order of their priority
    std::int32_t m_nextID = 0;
};

} // namespace OrvanAV
