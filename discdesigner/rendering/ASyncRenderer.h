#pragma once

// Draws pages, and cells of galleries, in the background, one after the other. All is called by the thread of the
// owner's window, except for Render.

#include "discdesigner/rendering/Renderer.h"
#include "platform/common/WorkerThread.h"

class ASyncRendererRequest {
public:
    // The ID tells the owner what it is: a page, or one of many cells.
    ASyncRendererRequest(std::vector<Kernel::CPtr<DrawObject>> objects, const RendererInfo& info, int id)
        : m_objects(std::move(objects)), m_info(info), m_id(id) {}
    virtual ~ASyncRendererRequest() = default;

    // Any thread. False when there is no picture.
    virtual bool Render(HANDLE stop = nullptr);

    int GetID() const { return m_id; }
    const Kernel::CPtr<OrvanGDI::CLtBitmap>& GetRender() const { return m_picture; } // null before

protected:
    std::vector<Kernel::CPtr<DrawObject>> m_objects;
    RendererInfo m_info;
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_picture;

private:
    const int m_id;
};

class ASyncRenderer : public OCWorkerThread {
public:
    static constexpr UINT Rendered = 0x900; // to the owner: whether there is a picture, and the ID

    using Request = std::unique_ptr<ASyncRendererRequest>;

    ASyncRenderer();
    ~ASyncRenderer() override;

    void SetOwner(HWND window) { m_owner = window; } // before Start

    void AddRequest(Request request);                     // replaces a waiting request with the same ID
    Request GetCompletedRequest(int id);                  // the newest; null when there is none
    void RemoveRequests(int id);                          // also the one that is being drawn
    void PrioritiseRequests(const std::vector<int>& ids); // they come before all others

protected:
    void Go() override;
    void OnAbort() override { m_hasWork.SetEvent(); }

private:
    static void Remove(std::vector<Request>& requests, int id);
    Request TakeNext();

    HWND m_owner = nullptr;
    CEvent m_hasWork{false, false};
    std::mutex m_lock; // guards what follows
    std::vector<Request> m_pending, m_completed;
    std::optional<int> m_current; // the ID of what is being drawn, while it is wanted
};
