#pragma once

#include "discdesigner/rendering/ASyncRenderer.h"

class CDC;
class CWnd;

// Shows a page in a window: as large as fits, with a shadow, on a pale ground. While a new picture is drawn in the
// background, the last one stays. The window derives from this class and passes on its messages.
class ASyncRendererScene {
public:
    void StartScene();                     // the window is there now
    void ComposeRender(bool wait = false); // the page or the window's size has changed; wait for the picture?
    void TakeRender(LPARAM id);            // ASyncRenderer::Rendered has come
    void DrawScene(CDC& dc);               // the window shall be painted

    O2DLtGeneral GetLogicalToDevice() const; // from the units of the page to the window
    CRect GetPageRect() const;               // in the window; empty when there is no page
    // The same in pixels of the screen. A fine one has several for each of the window's own.
    double GetPixelScale() const;
    O2DLtGeneral GetLogicalToPixels() const;
    CRect GetPagePixels() const;

protected:
    ASyncRendererScene() = default;
    virtual ~ASyncRendererScene() = default;

    virtual CWnd& GetSceneWindow() const = 0;
    virtual RendererInfo GetSceneInfo() const = 0; // of the page, but for its size; with an empty rectangle: none
    virtual std::vector<Kernel::CPtr<DrawObject>> GetSceneObjects() const = 0;
    virtual void RenderTool(OrvanGDI::CLtBitmap& /*pixels*/, const CRect& /*clip*/) {} // over the page

private:
    std::unique_ptr<ASyncRendererRequest> MakeRequest() const;

    ASyncRenderer m_renderer;
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_page, m_window; // the last picture; all that is seen
};
