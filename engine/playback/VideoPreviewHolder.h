#pragma once

// Gives the engine a place for its pictures: a window of its own (VideoPreviewWindow.h) or a part of its parent
// (VideoPreviewRect.h). All of it belongs to the thread of the window.

#include "engine/foundation/RenderOptions.h"
#include "platform/base/Rect.h"
#include "platform/base/Types.h"
#include "platform/geometry/Transforms.h"
#include "platform/kernel/RefCount.h"

class CDC;
class CWnd;

namespace OrvanAV {

class CRenderEngine;
class CVideoWindowHandler;

class CVideoPreviewHolder {
public:
    CVideoPreviewHolder();
    virtual ~CVideoPreviewHolder();

    // Null: no engine. The options take effect once the window is there.
    virtual void Init(CRenderEngine* engine, const CPreviewOptions& options);
    virtual void SetViewTransform(const O2DLtGeneral& view, bool repaint); // from the film's picture to this place

    // In the parent's client area.
    virtual void MoveRect(const CRect& rect, bool repaint) = 0;
    virtual CRect GetRect() const = 0;
    virtual void Invalidate() = 0;

    // The parent passes on what happens to it.
    virtual void OnParentCreate(CWnd* /*parent*/, UINT /*id*/) {}
    virtual void OnParentShow(bool shown, UINT status);
    virtual void OnParentPaint(CDC* /*dc*/, const CRect& /*rect*/) {}
    virtual void OnParentDestroy();

protected:
    virtual HWND GetHWND() const = 0;                   // in which the frames are drawn
    CVideoWindowHandler* GetVideoWindowHandler() const; // null without an engine that shows anything
    void SetDisplayWindow(HWND window);

private:
    Kernel::CPtr<CRenderEngine> m_engine;
};

} // namespace OrvanAV
