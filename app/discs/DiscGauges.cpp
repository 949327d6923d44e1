#include "app/discs/DiscGauges.h"

#include "app/discs/Texts.h"
#include "engine/templates/MpegEstimates.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Look.h"
#include "platform/windows/WindowPixels.h"
#include "ui/controls/UiHelpers.h"

#include <cmath>

// --- DiscGauge -------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(DiscGauge, CStatic)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
END_MESSAGE_MAP()

void DiscGauge::Fill(CDC& dc, const CRect& client, int from, int to, COLORREF colour) {
    if (to > from) {
        dc.FillSolidRect(from, client.top, to - from, client.Height(), colour);
    }
}

void DiscGauge::OnPaint() {
    CPaintDC paint(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(paint, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_BTNFACE));
    Draw(dc, client);
}

void DiscGauge::OnMouseMove(UINT, CPoint) {
    ShowTipSoon(GetTip());
    TrackMouseLeave();
}

void DiscGauge::OnMouseLeave() {
    HideTip();
}

// --- CSpaceGauge -----------------------------------------------------------------------------------------------------
void CSpaceGauge::SetSizes(ULONGLONG used, ULONGLONG capacity) {
    m_used = capacity ? static_cast<double>(used) / static_cast<double>(capacity) : 0;
    Invalidate(false);
}

void CSpaceGauge::Draw(CDC& dc, const CRect& client) const {
    const int full = static_cast<int>(std::lround(client.Width() * 0.8));
    const int safe = static_cast<int>(std::lround(client.Width() * 0.8 * 0.9));
    const int used = static_cast<int>(std::lround(std::min<double>(m_used * full, client.Width())));
    Fill(dc, client, 0, std::min(safe, used), RGB(64, 255, 64));
    Fill(dc, client, safe, std::min(full, used), RGB(255, 255, 64));
    Fill(dc, client, full, used, RGB(255, 64, 64));
    Fill(dc, client, full, full + 1, RGB(0, 0, 0));
    CRect text(full + 3, client.top, client.right, client.bottom);
    dc.SelectObject(&GetSmallFont());
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(u"100%", &text, DT_SINGLELINE | DT_BOTTOM);
}

CString CSpaceGauge::GetTip() const {
    return LoadAndFormat(Text_SpaceUsed, static_cast<int>(m_used * 100));
}

// --- CQualityGauge ---------------------------------------------------------------------------------------------------
void CQualityGauge::SetBitRate(double rate) {
    m_bitRate = rate;
    Invalidate(false);
}

void CQualityGauge::Draw(CDC& dc, const CRect& client) const {
    constexpr int Least = 20; // pixels, for the worst that there is
    double min = 0, max = 0;
    OrvanAV::GetDVDBitRateLimits(min, max);
    if (m_bitRate > 0) {
        const double quality = std::clamp((m_bitRate - min) / (max - min), 0.0, 1.0);
        Fill(dc, client, 0, Least + static_cast<int>(std::lround(quality * (client.Width() - Least))),
             RGB(64, 64, 255));
    }
}

CString CQualityGauge::GetTip() const {
    return LoadAndFormat(Text_VideoBitrate, static_cast<int>(m_bitRate / 1'000));
}

// --- CMenuPreview ----------------------------------------------------------------------------------------------------
void CMenuPreview::SetPicture(const Kernel::CPtr<OrvanGDI::CBitmap>& picture, bool isWide) {
    m_picture = picture;
    m_isWide = isWide;
    Invalidate(false);
}

void CMenuPreview::Draw(CDC& dc, const CRect& client) const {
    const double shape = m_isWide ? 16.0 / 9 : 4.0 / 3;
    const int width = std::min(client.Width(), static_cast<int>(std::lround(client.Height() * shape)));
    if (m_picture) {
        const CSize size(width, static_cast<int>(std::lround(width / shape)));
        const double scale = GetWindowScale(GetSafeHwnd());
        OrvanGDI::CLtBitmap smooth(*m_picture); // it was made smaller
        smooth.Resize(static_cast<int>(std::lround(size.cx * scale)), static_cast<int>(std::lround(size.cy * scale)));
        dc.DrawPixels(smooth.GetPixels(), CRect(client.TopLeft(), size));
    }
}
