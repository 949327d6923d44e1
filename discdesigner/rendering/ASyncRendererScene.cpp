#include "discdesigner/rendering/ASyncRendererScene.h"

#include "discdesigner/rendering/BitmapTools.h"
#include "platform/raster/Blend.h"
#include "platform/uikit/Util.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/Wnd.h"

#include <cmath>

namespace {

constexpr int PageId = 0;
constexpr int ShadowWidth = 5;
constexpr int Margin = 2 * ShadowWidth;

CRect ToPixels(const CRect& rect, double scale) {
    const auto edge = [scale](int place) { return static_cast<int>(std::lround(place * scale)); };
    return {edge(rect.left), edge(rect.top), edge(rect.right), edge(rect.bottom)};
}

} // namespace

void ASyncRendererScene::StartScene() {
    m_renderer.SetOwner(GetSceneWindow().GetSafeHwnd());
    m_renderer.SetThreadPriority(THREAD_PRIORITY_NORMAL); // the user waits for the page, but not for galleries
    m_renderer.Start();
}

CRect ASyncRendererScene::GetPageRect() const {
    const CRect page = GetSceneInfo().logicalRect;
    CRect room;
    GetSceneWindow().GetClientRect(&room);
    room.DeflateRect(Margin, Margin);
    return FitRectPreservingAspect(page.Size(), room, true);
}

O2DLtGeneral ASyncRendererScene::GetLogicalToDevice() const {
    return O2DLtGeneral::FromTo(GetSceneInfo().logicalRect, GetPageRect());
}

double ASyncRendererScene::GetPixelScale() const {
    return CClientDC(&GetSceneWindow()).GetScale();
}

CRect ASyncRendererScene::GetPagePixels() const {
    return ToPixels(GetPageRect(), GetPixelScale());
}

O2DLtGeneral ASyncRendererScene::GetLogicalToPixels() const {
    return O2DLtGeneral::FromTo(GetSceneInfo().logicalRect, GetPagePixels());
}

std::unique_ptr<ASyncRendererRequest> ASyncRendererScene::MakeRequest() const {
    RendererInfo info = GetSceneInfo();
    info.size = GetPagePixels().Size();
    return info.size.cx > 0 && info.size.cy > 0
               ? std::make_unique<ASyncRendererRequest>(GetSceneObjects(), info, PageId)
               : nullptr;
}

void ASyncRendererScene::ComposeRender(bool wait) {
    m_renderer.RemoveRequests(PageId);
    std::unique_ptr<ASyncRendererRequest> request = MakeRequest();
    if (!request) {
        m_page = nullptr;
    } else if (!wait) {
        m_renderer.AddRequest(std::move(request));
        return;
    } else if (request->Render()) {
        m_page = request->GetRender();
    }
    GetSceneWindow().InvalidateRect(nullptr, false);
}

void ASyncRendererScene::TakeRender(LPARAM id) {
    if (const ASyncRenderer::Request request = m_renderer.GetCompletedRequest(static_cast<int>(id))) {
        m_page = request->GetRender();
        GetSceneWindow().InvalidateRect(nullptr, false);
    }
}

void ASyncRendererScene::DrawScene(CDC& dc) {
    CRect all, clip;
    GetSceneWindow().GetClientRect(&all);
    dc.GetClipBox(&clip);
    const double scale = dc.GetScale();
    const CSize size(static_cast<int>(std::ceil(all.Width() * scale)),
                     static_cast<int>(std::ceil(all.Height() * scale)));
    if (!m_window || m_window->Size() != size) {
        m_window = new OrvanGDI::CLtBitmap(size.cx, size.cy, 32);
    }
    clip = ToPixels(clip, scale);
    clip.InflateRect(1, 1); // edges may lie between two pixels
    clip &= CRect(CPoint(), size);
    m_window->Clear(OUIUtil::GetColourBlend(GetSysColor(COLOR_BTNFACE), RGB(255, 255, 255), 0.7) | 0xFF000000, clip);
    if (CRect page = GetPagePixels(); !page.IsRectEmpty()) {
        if (m_page) {
            const CRect picture(CPoint(), m_page->Size());
            BlendPicture(*m_window, page, *m_page, picture, O2DLtGeneral::FromTo(page, picture), ResampleOption::Linear,
                         BlendMode::Copy, 255, nullptr, false);
        }
        const int line = std::max(static_cast<int>(scale), 1);
        page.InflateRect(line, line);
        DrawShadow(*m_window, page, static_cast<int>(ShadowWidth * scale), clip);
        BlendFrame(*m_window, page, line, clip, RGB(0, 0, 0), 255);
        RenderTool(*m_window, clip);
    }
    m_window->PaintToDevice(dc, all, CRect(CPoint(), size));
}
