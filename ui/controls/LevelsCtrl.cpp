#include "ui/controls/LevelsCtrl.h"

#include "platform/base/Wait.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"
#include "ui/controls/PaneColours.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::UI {

BEGIN_MESSAGE_MAP(CLevelsCtrl, CWnd)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

namespace {

constexpr double Least = -48; // dB at the lower end; 0 at the upper one
constexpr int Marks[] = {0, -6, -12, -24, -36, -48};
constexpr int MarksWidth = 22;
constexpr int MarkHeight = 12;

constexpr UINT_PTR FallTimer = 1;
constexpr UINT FallPeriod = 40;
constexpr double Fall = 1.2; // dB in that time
constexpr DWORD PeakTime = 1500;
constexpr DWORD LongestPause = 500; // between two refreshes

// From quiet to loud, each mixed with the next.
constexpr std::pair<double, COLORREF> Colours[] = {
    {Least, RGB(64, 150, 72)}, {-12, RGB(122, 190, 76)}, {-5, RGB(240, 200, 60)}, {0, RGB(220, 60, 48)}};

} // namespace

bool CLevelsCtrl::Create(CWnd* parent, UINT id) {
    ResetPeaks();
    return CWnd::Create(AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS), u"", WS_CHILD | WS_VISIBLE, CRect(),
                        parent, id);
}

void CLevelsCtrl::ResetPeaks() {
    const int count = std::max(m_sampler.GetChannelCount(m_key), 1);
    m_channels.assign(static_cast<std::size_t>(count), {Least, Least, Least});
    Invalidate(false);
}

void CLevelsCtrl::Refresh() {
    if (m_refreshes == 0) {
        return;
    }
    m_refreshes -= m_refreshes != Always;
    m_refreshTime = GetTickCount();
    for (std::size_t i = 0; i < m_channels.size(); ++i) {
        Channel& channel = m_channels[i];
        channel.sound = std::clamp(m_sampler.GetLevel(m_key, static_cast<int>(i)), Least, 0.0);
        channel.level = std::max(channel.level, channel.sound);
        if (channel.level >= channel.peak) {
            channel.peak = channel.level;
            channel.peakTime = GetTickCount();
        }
    }
    if (!m_falling) {
        m_falling = SetTimer(FallTimer, FallPeriod) != 0;
    }
    Invalidate(false);
}

void CLevelsCtrl::OnTimer(UINT_PTR) {
    const bool goesOn = GetTickCount() - m_refreshTime < LongestPause; // as loud, as far as one knows
    bool shown = false;
    for (Channel& channel : m_channels) {
        channel.level = std::max(channel.level - Fall, goesOn ? channel.sound : Least);
        if (GetTickCount() - channel.peakTime > PeakTime) {
            channel.peak = std::max(channel.peak - Fall, channel.level);
        }
        shown |= channel.peak > Least;
    }
    if (!shown) {
        KillTimer(FallTimer);
        m_falling = false;
    }
    Invalidate(false);
}

void CLevelsCtrl::OnPaint() {
    CPaintDC paint(this);
    CRect client;
    GetClientRect(&client);
    OUIMemoryDC dc(paint, client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_3DFACE));
    CRect bars = client;
    bars.DeflateRect(0, MarkHeight / 2);
    const auto yOf = [&](double level) { return bars.top + std::lround(bars.Height() * level / Least); };

    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetPaneHintColour());
    int free = client.top; // no mark is written over another
    for (const int mark : Marks) {
        const int middle = static_cast<int>(yOf(mark));
        CRect place(client.left, middle - MarkHeight / 2, client.left + MarksWidth - 4, middle + MarkHeight / 2);
        if (place.top >= free) {
            CString text;
            text.Format(u"%d", -mark);
            dc.DrawText(text, &place, DT_SINGLELINE | DT_RIGHT | DT_VCENTER);
            free = place.bottom;
        }
    }

    bars.left += MarksWidth;
    const int count = static_cast<int>(m_channels.size());
    for (int i = 0; i < count; ++i) {
        const Channel& channel = m_channels[static_cast<std::size_t>(i)];
        const CRect bar(bars.left + bars.Width() * i / count, bars.top, bars.left + bars.Width() * (i + 1) / count - 2,
                        bars.bottom);
        for (std::size_t part = 1; part < std::size(Colours); ++part) {
            const auto& [low, from] = Colours[part - 1];
            const auto& [high, to] = Colours[part];
            OUIUtil::DrawGradient(dc, {bar.left, static_cast<int>(yOf(high)), bar.right, static_cast<int>(yOf(low))},
                                  to, from);
        }
        const int top = static_cast<int>(yOf(channel.level));
        dc.FillSolidRect(bar.left, bar.top, bar.Width(), top - bar.top, GetSysColor(COLOR_WINDOW));
        if (channel.peak > Least) {
            dc.FillSolidRect(bar.left, static_cast<int>(yOf(channel.peak)), bar.Width(), 2, GetSysColor(COLOR_BTNTEXT));
        }
        dc.Draw3dRect(&bar, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
    }
}

} // namespace OrvanAV::UI
