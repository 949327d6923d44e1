#include "engine/servers/PosterServer.h"

#include "engine/description/Recorders.h"
#include "engine/servers/PosterOrder.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

constexpr int MostPipelines = 10;     // each holds frames
constexpr DWORD BetweenLooks = 1'000; // ms, at orders that wait
constexpr DWORD Patience = 10'000;    // ms for which the final pictures wait for a rough one

CPosterServer::CPosterServer(RenderServices& engine, DWORD cacheBytes) : m_engine(engine), m_cache(cacheBytes) {
    SetThreadPriority(THREAD_PRIORITY_BELOW_NORMAL);
}

CPosterServer::~CPosterServer() {
    Exit();
    WaitUntilFinished();
}

void CPosterServer::Exit() {
    Abort();
    std::list<OrderPtr> orders; // they end after the lock, since they call off what they have asked for
    const CSingleLock lock(&m_lock, true);
    orders.swap(m_orders);
}

void CPosterServer::FlushIncomplete() {
    m_cache.FlushIf([](const CPosterItem& poster) { return !poster.frame || poster.lacksFile; });
}

CVideoRenderUser* CPosterServer::GetVideoRenderUser() const {
    return new Rec::AV::Video::CRecTree;
}

void CPosterServer::ReleaseVideoRenderUser(CVideoRenderUser* film) const {
    delete film;
}

int CPosterServer::GetOrderCount() const {
    const CSingleLock lock(&m_lock, true);
    return static_cast<int>(m_orders.size());
}

// --- Orders ----------------------------------------------------------------------------------------------------------
CPosterServer::OrderPtr CPosterServer::MakeOrder(const CVideoRenderUser& film, const CVideoStreamInfo& stream,
                                                 PosterFormat format) const {
    const auto* const recorder = dynamic_cast<const Rec::AV::Video::CRecTree*>(&film);
    if (!recorder) {
        return nullptr;
    }
    if (!format.isExactSize) {
        const CDIBFormat& picture = stream.GetDIBFormat();
        const double width = format.usesPixelAspect ? std::ceil(picture.GetSquareWidth()) : picture.GetWidth();
        format.box.cx = std::min(format.box.cx, static_cast<int>(width));
        format.box.cy = std::min(format.box.cy, picture.GetHeight());
    }
    return new CPosterOrder(m_engine, recorder->GetRecList(), stream, format);
}

CPosterServer::Result CPosterServer::Order(Kernel::CPtr<CVideoFrame>& frame, const CString& path,
                                           const CVideoStreamInfo* stream, const PosterFormat& format, bool request,
                                           const ServerClient& client, std::int32_t& id) {
    return Order(frame, new CFilePosterOrder(m_engine, path, stream, format), request, client, id);
}

CPosterServer::Result CPosterServer::Order(Kernel::CPtr<CVideoFrame>& frame, const CVideoRenderUser& film,
                                           const CVideoStreamInfo& stream, const PosterFormat& format, bool request,
                                           const ServerClient& client, std::int32_t& id) {
    return Order(frame, MakeOrder(film, stream, format), request, client, id);
}

static CPosterServer::Result ToResult(CPosterCache::Match match) {
    return match == CPosterCache::Exact  ? CPosterServer::Result_Exact
           : match == CPosterCache::Near ? CPosterServer::Result_Near
                                         : CPosterServer::Result_None;
}

CPosterServer::Result CPosterServer::Order(Kernel::CPtr<CVideoFrame>& frame, const OrderPtr& order, bool request,
                                           const ServerClient& client, std::int32_t& id) {
    id = -1;
    frame = nullptr;
    const CSingleLock lock(&m_lock, true); // also for the cache: a poster is there before its order has gone
    if (!order || IsAborted()) {
        return Result_None;
    }
    CPosterItem cached;
    const CPosterCache::Match match = m_cache.Lookup(order->GetKey(), cached);
    frame = cached.frame.Get();

    const auto queued = Find(order->GetKey());
    OrderPtr wanted = queued == m_orders.end() ? nullptr : *queued;
    if (request && (match != CPosterCache::Exact || (cached.frame && cached.pass == 0))) {
        if (!wanted) {
            wanted = order;
            wanted->SetTrials(3);
            if (match == CPosterCache::Exact) {
                order->SkipRoughPass();
            }
        }
        id = m_nextID++;
        wanted->m_waiters.push_back({client, id});
    }
    if (wanted) {
        std::erase(m_orders, wanted); // what is asked for again comes first
        Insert(wanted);
        m_hasWork->SetEvent();
    }
    return ToResult(match);
}

bool CPosterServer::Cancel(std::int32_t id) {
    OrderPtr cancelled; // ends after the lock
    const CSingleLock lock(&m_lock, true);
    for (auto order = m_orders.begin(); order != m_orders.end(); ++order) {
        auto& waiters = (*order)->m_waiters;
        if (std::erase_if(waiters, [id](const CPosterOrder::Waiter& waiter) { return waiter.id == id; }) != 0) {
            if (waiters.empty()) {
                cancelled = *order;
                m_orders.erase(order);
            }
            return true;
        }
    }
    return false;
}

// --- The queue -------------------------------------------------------------------------------------------------------
std::list<CPosterServer::OrderPtr>::iterator CPosterServer::Find(const CPosterKey& key) {
    return std::find_if(m_orders.begin(), m_orders.end(),
                        [&](const OrderPtr& order) { return !(order->GetKey() < key) && !(key < order->GetKey()); });
}

// Rough pictures come first, then orders that are begun. Among equals, the newest comes first.
void CPosterServer::Insert(const OrderPtr& order) {
    const auto rank = [](const OrderPtr& of) { return std::pair(of->GetPass(), !of->HasPipeline()); };
    m_orders.insert(std::find_if(m_orders.begin(), m_orders.end(),
                                 [&](const OrderPtr& other) { return rank(other) >= rank(order); }),
                    order);
}

CPosterServer::OrderPtr CPosterServer::TakeNext() {
    const CSingleLock lock(&m_lock, true);
    const DWORD now = GetTickCount();
    bool hasRoughOne = false;
    int pipelines = 0;
    for (const OrderPtr& order : m_orders) {
        const bool isReady = order->IsReady();
        hasRoughOne |=
            order->GetPass() == 0 && !order->IsResting() && (isReady || now - order->GetLastActivity() <= Patience);
        if (isReady && (order->GetPass() == 0 || !hasRoughOne)) {
            return order;
        }
        if (order->HasPipeline() && ++pipelines == MostPipelines) {
            break;
        }
    }
    return nullptr;
}

// Rough pictures go ahead of final ones that are under way: the last of those begin again later.
void CPosterServer::Minimize(const OrderPtr& chosen) {
    std::vector<OrderPtr> surplus;
    {
        const CSingleLock lock(&m_lock, true);
        int pipelines = 1;
        std::ranges::copy_if(m_orders, std::back_inserter(surplus), [&](const OrderPtr& order) {
            return order != chosen && order->HasPipeline() && ++pipelines > MostPipelines;
        });
    }
    for (const OrderPtr& order : surplus) {
        order->ReleasePipeline();
    }
}

// --- Making them -----------------------------------------------------------------------------------------------------
void CPosterServer::Go() {
    const HANDLE events[] = {GetExitEvent(), *m_hasWork};
    for (;;) {
        // A file that nobody can read in time must not hold up the others.
        const DWORD signalled = WaitForMultipleObjects(2, events, GetOrderCount() == 0 ? INFINITE : BetweenLooks);
        if (signalled == WAIT_OBJECT_0) {
            return;
        }
        while (const OrderPtr order = IsAborted() ? nullptr : TakeNext()) {
            Minimize(order);
            Work(order);
        }
    }
}

static CmdResult Render(CPosterOrder& order, Kernel::CPtr<CVideoFrame>& frame) {
    try {
        return order.Render(frame);
    } catch (const std::exception&) { // no memory, mostly: one poster less
        order.ReleasePipeline();
        return CmdFailed;
    }
}

void CPosterServer::Work(const OrderPtr& order) {
    order->SetWakeEvent(m_hasWork);
    const int pass = order->GetPass();
    Kernel::CPtr<CVideoFrame> frame;
    const CmdResult result = Render(*order, frame);

    std::vector<CPosterOrder::Waiter> waiters;
    {
        const CSingleLock lock(&m_lock, true);
        const bool isWanted = std::erase(m_orders, order) != 0;
        if (result != CmdNotReady || frame) {
            m_cache.Add(order->GetCacheKey(frame), frame, pass, order->LacksFile());
            waiters = order->m_waiters;
        }
        if (isWanted && result == CmdNotReady) {
            Insert(order);
        }
    }
    order->Notify(waiters, frame != nullptr); // without the lock: who is told may order again
}

CPosterServer::Result CPosterServer::OrderNow(Kernel::CPtr<CVideoFrame>& frame, const CString& path,
                                              const CVideoStreamInfo* stream, const PosterFormat& format,
                                              bool useCache) {
    return OrderNow(frame, new CFilePosterOrder(m_engine, path, stream, format), useCache);
}

CPosterServer::Result CPosterServer::OrderNow(Kernel::CPtr<CVideoFrame>& frame, const CVideoRenderUser& film,
                                              const CVideoStreamInfo& stream, const PosterFormat& format,
                                              bool useCache) {
    return OrderNow(frame, MakeOrder(film, stream, format), useCache);
}

CPosterServer::Result CPosterServer::OrderNow(Kernel::CPtr<CVideoFrame>& frame, const OrderPtr& order, bool useCache) {
    frame = nullptr;
    if (!order || IsAborted()) {
        return Result_None;
    }
    CPosterItem cached;
    if (useCache && m_cache.Lookup(order->GetKey(), cached) == CPosterCache::Exact &&
        (cached.pass == 1 || !cached.frame)) {
        frame = cached.frame.Get();
        return Result_Exact;
    }
    const Kernel::CPtr<CRefEvent> progress(new CRefEvent);
    order->SetWakeEvent(progress);
    order->SkipRoughPass();
    CmdResult result = Render(*order, frame);
    while (result == CmdNotReady) {
        if (WaitForSingleObject(*progress, 40'000) != WAIT_OBJECT_0) {
            return Result_None;
        }
        result = Render(*order, frame);
    }
    if (useCache) {
        m_cache.Add(order->GetCacheKey(frame), frame, 1, order->LacksFile());
    }
    return order->LacksFile() ? Result_Incomplete : Result_Exact;
}

} // namespace OrvanAV
