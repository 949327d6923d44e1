#pragma once

// Where pictures are shown. Whoever has a window for them gives it to the engine's CVideoWindowHandler.

#include "engine/foundation/MediaFrame.h"
#include "platform/base/Sync.h"

class CDC;

namespace OrvanAV {

// What a device tells the thread that feeds it.
class CVideoRenderCallback {
public:
    virtual void OnFrameRendered(CVideoFrame* frame) = 0; // it is the one on show
    virtual void OnFramePainted(const CRect& painted) = 0;
    virtual void OnViewChanged(const CRect& client, const O2DLtGeneral& view, bool repaint) = 0;

protected:
    ~CVideoRenderCallback() = default;
};

class CVideoDevice : public Kernel::CRefCount {
public:
    void SetRenderCallback(CVideoRenderCallback* callback) { m_callback = callback; }

    virtual bool Open(const CDIBFormat& format) = 0; // counts
    virtual bool Close() { return true; }
    virtual bool IsOpen() const = 0;
    virtual bool Render(CVideoFrame* frame) = 0;
    virtual bool Flush() = 0;
    virtual Kernel::CPtr<CVideoFrame> GetCurrentFrame() const { return nullptr; }
    virtual void SetDisplayWindow(HWND window) = 0;
    virtual HWND GetDisplayWindow() const = 0;

protected:
    std::atomic<CVideoRenderCallback*> m_callback = nullptr;
};

// The film as it is looked at: a window, and how the picture lies in it. Of the window's thread.
class CVideoWindowHandler {
public:
    virtual ~CVideoWindowHandler() = default;
    virtual void SetDisplayWindow(HWND window) = 0; // null: none
    virtual HWND GetDisplayWindow() const = 0;
    virtual void RepaintFrame(HWND window, CDC* dc) = 0;      // only into the display window
    virtual CRect GetDrawRect() const = 0;                    // of the frame on show
    virtual CRITICAL_SECTION* GetDrawCS() { return nullptr; } // held while a frame is drawn; try to enter, don't wait
    // From the film's picture to the window. Repaint: what has come into view is rendered.
    virtual void SetViewTransform(const O2DLtGeneral& view, bool repaint) = 0;
    virtual O2DLtGeneral GetViewTransform() const = 0;
};

} // namespace OrvanAV
