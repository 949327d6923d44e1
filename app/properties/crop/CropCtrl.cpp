#include "app/properties/crop/CropCtrl.h"

#include "app/document/CropAspect.h"
#include "app/document/VideoObjects.h"
#include "app/properties/PictureTexts.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/controls/NotifyControls.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

constexpr int Margin = 5;    // around the picture, for the handles
constexpr int GrabReach = 4; // pixels, as the next two
constexpr int SnapReach = 5;
constexpr int HandleReach = 3;
constexpr UINT OpenHandCursor = 355;
constexpr int PosterServer = 1;

// Darkens what is cut off.
void DrawShade(CDC& dc, const CRect& picture, const CRect& kept) {
    static constexpr BYTE Black[4] = {0, 0, 0, 255};
    for (const CRect& part : {CRect(picture.left, picture.top, picture.right, kept.top),
                              CRect(picture.left, kept.top, kept.left, kept.bottom),
                              CRect(kept.right, kept.top, picture.right, kept.bottom),
                              CRect(picture.left, kept.bottom, picture.right, picture.bottom)}) {
        if (!part.IsRectEmpty()) {
            dc.DrawPixels({.bits = Black, .width = 1, .height = 1, .stride = 4}, part, 130, false);
        }
    }
}

// In the colours of the handles on the preview.
void DrawFrame(CDC& dc, const CRect& rect) {
    const CBrush* const edge = GetSysColorBrush(COLOR_HIGHLIGHT);
    dc.FrameRect(&rect, GetSysColorBrush(COLOR_WINDOW));
    const CPoint middle = rect.CenterPoint();
    for (const int x : {rect.left, middle.x, rect.right - 1}) {
        for (const int y : {rect.top, middle.y, rect.bottom - 1}) {
            if (CPoint(x, y) != middle) {
                const CRect handle(x - HandleReach, y - HandleReach, x + HandleReach + 1, y + HandleReach + 1);
                dc.FillSolidRect(&handle, GetSysColor(COLOR_WINDOW));
                dc.FrameRect(&handle, edge);
            }
        }
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CCropCtrl, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_ENABLE, OnEnable)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(PosterReady, OnPosterReady)
END_MESSAGE_MAP()

bool CCropCtrl::Create(CWnd* parent, UINT id) {
    return CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW), u"CropCtrl", WS_CHILD | WS_VISIBLE,
                        {}, parent, id);
}

void CCropCtrl::SetObject(const Timeline::CVideoFileSource* clip, CTPos position) {
    if (std::exchange(m_clip, clip) != clip) {
        m_poster.reset();
    }
    if (clip) {
        const CropAspect shapes(*clip);
        m_pictureShape = shapes.source;
        m_frameShape = shapes.project;
        m_position = std::max(clip->GetRange().GetLeft(), std::min(position, clip->GetRange().GetRight() - CTDur(1)));
    }
    m_posterIsStale = true;
    Invalidate(false);
}

void CCropCtrl::SetCrop(const O2DDblRect& rect) {
    m_crop = rect;
    Invalidate(false);
}

CRect CCropCtrl::GetPictureRect() const {
    CRect area, picture;
    GetClientRect(&area);
    area.DeflateRect(Margin, Margin);
    return GetMovieRect(m_pictureShape, area, picture) ? picture : area;
}

// --- Painting --------------------------------------------------------------------------------------------------------
void CCropCtrl::OnPaint() {
    CPaintDC paint(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(paint, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_3DLIGHT));
    dc.FrameRect(&client, GetSysColorBrush(COLOR_3DSHADOW));
    const CRect picture = GetPictureRect();
    if (!IsWindowEnabled() || !m_clip || picture.IsRectEmpty()) {
        return;
    }
    if (!m_poster) {
        m_poster.emplace(PosterServer);
    }
    if (std::exchange(m_posterIsStale, false)) {
        m_poster->Request(m_clip, m_position, false, false, false);
    }
    dc.FillSolidRect(&picture, RGB(0, 0, 0));
    m_poster->Draw(dc, picture, *this, false);

    O2DDblRect crop = m_crop;
    crop.NormalizeRect();
    const CRect frame = crop.GetMappedRect(picture);
    DrawShade(dc, picture, frame);
    DrawFrame(dc, frame);
}

LRESULT CCropCtrl::OnPosterReady(WPARAM, LPARAM cookie) {
    if (m_poster && m_poster->OnPosterNotify(cookie)) {
        Invalidate(false);
    }
    return 0;
}

// --- The mouse -------------------------------------------------------------------------------------------------------
unsigned CCropCtrl::HitTest(CPoint point) const {
    const CRect frame = m_crop.GetMappedRect(GetPictureRect());
    CRect reach = frame;
    reach.InflateRect(GrabReach + 1, GrabReach + 1);
    if (!reach.PtInRect(point)) {
        return 0;
    }
    const auto pick = [](int at, int first, CropPart firstPart, int second, CropPart secondPart) {
        return std::abs(at - first) <= GrabReach ? firstPart : std::abs(at - second) <= GrabReach ? secondPart : 0u;
    };
    const unsigned edges = pick(point.x, frame.left, Crop_Left, frame.right, Crop_Right) |
                           pick(point.y, frame.top, Crop_Top, frame.bottom, Crop_Bottom);
    return edges ? edges : frame.PtInRect(point) ? Crop_Whole : 0u;
}

void CCropCtrl::ShowCursor(unsigned part) const {
    const bool sideways = part & (Crop_Left | Crop_Right), upright = part & (Crop_Top | Crop_Bottom);
    const bool mirrored = m_crop.Width() * m_crop.Height() < 0;
    const bool falling = (part == (Crop_Left | Crop_Top) || part == (Crop_Right | Crop_Bottom)) != mirrored;
    SetCursor(LoadCursorW(part == Crop_Whole    ? OpenHandCursor
                          : sideways && upright ? (falling ? IDC_SIZENWSE : IDC_SIZENESW)
                          : sideways            ? IDC_SIZEWE
                          : upright             ? IDC_SIZENS
                                                : IDC_ARROW));
}

void CCropCtrl::OnLButtonDown(UINT, CPoint point) {
    SetFocus(); // what is being typed beside it counts first
    const CRect picture = GetPictureRect();
    if (const unsigned part = HitTest(point); part && !picture.IsRectEmpty()) {
        SetCapture();
        const O2DDblPoint reach(1.0 * SnapReach / picture.Width(), 1.0 * SnapReach / picture.Height());
        m_drag = {m_crop, part, m_frameShape / m_pictureShape, reach};
        m_down = point;
        ShowCursor(part);
    }
}

void CCropCtrl::OnMouseMove(UINT, CPoint point) {
    TrackMouseLeave();
    if (m_drag) {
        DragTo(point);
    } else {
        ShowPrompt(*this, LoadResourceString(PictureText::CropPrompt));
    }
    ShowCursor(m_drag ? m_drag->part : HitTest(point));
}

void CCropCtrl::OnMouseLeave() {
    ShowPrompt(*this, {});
}

void CCropCtrl::DragTo(CPoint point) {
    const CRect picture = GetPictureRect();
    const CSize way = point - m_down;
    SetCrop(m_drag->MoveBy({1.0 * way.cx / picture.Width(), 1.0 * way.cy / picture.Height()}, IsKeyDown(VK_MENU)));
    ShowPrompt(*this, LoadAndFormat(PictureText::CropStatus, m_crop.left * 100, m_crop.top * 100, m_crop.right * 100,
                                    m_crop.bottom * 100));
}

bool CCropCtrl::PreTranslateMessage(MSG* message) {
    const bool key = message->message == WM_KEYDOWN || message->message == WM_KEYUP ||
                     message->message == WM_SYSKEYDOWN || message->message == WM_SYSKEYUP;
    if (!m_drag || !key) {
        return false;
    }
    if (message->wParam == VK_ESCAPE) {
        ReleaseCapture();
    } else if (message->wParam == VK_MENU) {
        CPoint point = GetCursorPos();
        ScreenToClient(&point);
        DragTo(point);
    }
    return true;
}

void CCropCtrl::OnLButtonUp(UINT, CPoint) {
    if (const std::optional<CropDrag> drag = std::exchange(m_drag, {})) {
        ReleaseCapture();
        if (m_crop != drag->start) {
            Commit();
        }
    }
}

void CCropCtrl::OnCaptureChanged(CWnd*) {
    if (const std::optional<CropDrag> drag = std::exchange(m_drag, {})) {
        SetCrop(drag->start);
    }
}

void CCropCtrl::OnLButtonDblClk(UINT, CPoint) {
    SetCrop({0, 0, 1, 1});
    Commit();
}

void CCropCtrl::Commit() {
    m_crop.NormalizeRect();
    ShowPrompt(*this, {});
    NotifyParentOfChange(*this, ControlNotification{BN_CLICKED});
}
