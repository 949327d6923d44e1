#include "app/preview/PlaySpeedSlider.h"

#include "app/program/MainWindow.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Tip.h"
#include "platform/windows/Picture.h"
#include "ui/controls/TransportButton.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <cmath>

BEGIN_MESSAGE_MAP(PlaySpeedSlider, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
END_MESSAGE_MAP()

namespace {

constexpr double Standstill = 1e-6;
constexpr UINT DragHint = 24;
constexpr UINT SpeedHint = 51;
constexpr Resources::Text Texts[] = {
    {DragHint, u"Drag the slider to set the playback speed"},
    {SpeedHint, u"Play speed: %.2f"},
};
const Resources::Add addTexts(Texts);

std::shared_ptr<const Picture> Track() {
    return LoadPicture(Resources::Picture::Png, 157);
}
std::shared_ptr<const Picture> Thumb() {
    return LoadPicture(Resources::Picture::Png, 156);
}

// Normal speed lies a third of the way out, and much finer speeds before it than behind it.
constexpr std::pair<double, double> Scale[] = {{0, 0}, {0.33, 1}, {0.66, 5}, {1, 30}}; // part of the way, speed

// Along the scale, with the sign of the value: from the part to the speed, or back.
template<double std::pair<double, double>::*from, double std::pair<double, double>::*to>
double Along(double value) {
    const double size = std::min(std::abs(value), Scale[3].*from);
    int row = 1;
    while (size > Scale[row].*from) {
        ++row;
    }
    const auto& before = Scale[row - 1];
    const auto& after = Scale[row];
    const double part = (size - before.*from) / (after.*from - before.*from);
    return std::copysign(before.*to + part * (after.*to - before.*to), value);
}
constexpr auto SpeedOf = &Along<&std::pair<double, double>::first, &std::pair<double, double>::second>;
constexpr auto PartOf = &Along<&std::pair<double, double>::second, &std::pair<double, double>::first>;

} // namespace

bool PlaySpeedSlider::Create(CWnd* parent, UINT id) {
    return CWnd::Create(nullptr, u"", WS_CHILD | WS_VISIBLE, CRect(), parent, id);
}

CSize PlaySpeedSlider::GetPreferredSize() const {
    return {Track()->Width(), Track()->Height()};
}

void PlaySpeedSlider::SetSpeed(double speed) {
    m_speed = speed;
    if (GetCapture() != this) {
        m_shown = speed;
        Invalidate(false);
    }
}

double PlaySpeedSlider::SpeedAt(int x) const {
    const int margin = Thumb()->Width() / 2 + 2;
    const double way = Track()->Width() - 2 * margin;
    return SpeedOf(std::clamp((x - margin) / way * 2 - 1, -1.0, 1.0));
}

int PlaySpeedSlider::XOf(double speed) const {
    const int margin = Thumb()->Width() / 2 + 2;
    return margin + static_cast<int>((Track()->Width() - 2 * margin) * (PartOf(speed) + 1) / 2);
}

void PlaySpeedSlider::OnLButtonDown(UINT keys, CPoint point) {
    SetCapture();
    OnMouseMove(keys, point);
}

void PlaySpeedSlider::OnMouseMove(UINT, CPoint point) {
    TrackMouseLeave();
    CString hint = LoadResourceString(DragHint);
    if (GetCapture() == this) {
        m_shown = SpeedAt(point.x);
        PlayFilm(m_shown);
        Invalidate(false);
        hint = LoadAndFormat(SpeedHint, m_shown);
    }
    ShowPrompt(*this, hint);
}

void PlaySpeedSlider::OnMouseLeave() {
    ShowPrompt(*this, {});
}

void PlaySpeedSlider::OnLButtonUp(UINT, CPoint) {
    if (GetCapture() != this) {
        return;
    }
    ReleaseCapture();
    m_shown = m_speed;
    if (std::abs(m_speed) <= Standstill) {
        SendCommand(ID_PAUSE);
    } else {
        PlayFilm(m_speed);
    }
    Invalidate(false);
}

void PlaySpeedSlider::OnPaint() {
    CPaintDC paint(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(paint, client);
    DrawTransportStrip(dc, client);
    dc.DrawPixels(Track()->GetPixels(), client);
    const CSize thumb(Thumb()->Width(), Thumb()->Height());
    const CPoint corner(XOf(m_shown) - thumb.cx / 2, client.CenterPoint().y - thumb.cy / 2);
    dc.DrawPixels(Thumb()->GetPixels(), CRect(corner, thumb));
}
