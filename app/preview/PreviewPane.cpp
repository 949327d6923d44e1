#include "app/preview/PreviewPane.h"

#include "app/shell/Ids.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

BEGIN_MESSAGE_MAP(PreviewPane, TopLevelPane)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

PreviewPane::PreviewPane(CMainFrame* frame) : TopLevelPane(frame, Pane_Preview, IDS_PREVIEW_TITLE) {}

void PreviewPane::SetPlaying(bool playing) {
    m_playing = playing;
}

void PreviewPane::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}
