#pragma once

// Shows the film's frames in a window. The view is a transform from the film's picture to the window; what lies beside
// the picture is for the window to fill.

#include "engine/foundation/MediaFrame.h"
#include "platform/base/Sync.h"
#include "platform/geometry/DblRect.h"

#include <mutex>

class CDC;

namespace OrvanAV {

// What the device tells the thread that feeds it.
class CVideoRenderCallback {
public:
    virtual void OnFrameRendered(CVideoFrame* frame) = 0;  // it is the one on show
    virtual void OnFramePainted(const CRect& painted) = 0; // empty: it is not seen
    virtual void OnViewChanged(const CRect& client, const O2DLtGeneral& view, bool repaint) = 0;

protected:
    ~CVideoRenderCallback() = default;
};

// The side of the window, and of its thread.
class CVideoWindowHandler {
public:
    virtual void SetDisplayWindow(HWND window) = 0; // null: none
    virtual HWND GetDisplayWindow() const = 0;
    // Nothing is drawn into this window: it gets NewFrame, and repaints. Null: no such window.
    static constexpr UINT NewFrame = 0x8328;
    virtual void LeavePaintingTo(HWND window) = 0;
    virtual void RepaintFrame(HWND window, CDC* dc) = 0; // nothing for another window
    virtual CRect GetDrawRect() const = 0;               // of the frame on show, in the window
    virtual CRITICAL_SECTION* GetDrawCS() = 0;           // held while a frame is drawn: only try to enter it
    virtual void SetViewTransform(const O2DLtGeneral& view, bool repaint) = 0; // repaint: what comes into view is made
    virtual O2DLtGeneral GetViewTransform() const = 0;

protected:
    ~CVideoWindowHandler() = default;
};

class CVideoWindowDevice : public Kernel::CRefCount, public CVideoWindowHandler {
public:
    void SetRenderCallback(CVideoRenderCallback* callback) { m_callback = callback; } // while nothing is rendered

    // --- Any thread ---
    void Render(CVideoFrame* frame);
    void Flush(); // nothing is on show
    Kernel::CPtr<CVideoFrame> GetCurrentFrame() const;
    int GetRenderedFrames() const; // painted since the last flush
    // A colour with alpha over the edges of the film: all outside a rectangle in parts of the frame. Empty: none.
    void SetBorders(const O2DDblRect& rect, DWORD colour);
    void GetBorders(O2DDblRect& rect, DWORD& colour) const;
    void SetFrameSize(const CSize& size); // of the film

    void SetDisplayWindow(HWND window) override;
    HWND GetDisplayWindow() const override;
    void LeavePaintingTo(HWND window) override { m_paintsItself = window; }
    void RepaintFrame(HWND window, CDC* dc) override;
    CRect GetDrawRect() const override;
    CRITICAL_SECTION* GetDrawCS() override { return m_drawLock; }
    void SetViewTransform(const O2DLtGeneral& view, bool repaint) override;
    O2DLtGeneral GetViewTransform() const override;

private:
    struct Borders {
        O2DDblRect rect;
        DWORD colour = 0x80FF0000;
        void Paint(CDC& dc, const CRect& film) const;
    };

    CRect Paint(CDC& dc) const; // the frame on show

    std::atomic<CVideoRenderCallback*> m_callback = nullptr;
    std::atomic<HWND> m_paintsItself = nullptr;
    CCriticalSection m_drawLock; // around all drawing into the window; taken before the other one

    mutable std::mutex m_lock; // guards what follows
    CContextPtr<CVideoFrame> m_frame;
    int m_renderedFrames = 0;
    HWND m_window = nullptr;
    O2DLtGeneral m_view;
    Borders m_borders;
    CSize m_frameSize;
};

} // namespace OrvanAV
