#include "app/timeline/SourceDragDropSession.h"

#include "app/edits/Paster.h"
#include "app/shell/KestravaView.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/ToolLayout.h"
#include "platform/windows/DC.h"

using namespace OrvanAV;
using namespace TimelineUI;

namespace {

// The row of a track at this point of the screen, or null.
Strip* FindTrackStrip(Control& control, CPoint screen) {
    if (CWnd::WindowFromPoint(screen) != &control) {
        return nullptr;
    }
    control.ScreenToClient(&screen);
    auto* const rows = dynamic_cast<ToolLayout*>(control.GetRoot()->HitTest(screen));
    Strip* const strip = rows ? rows->GetStripAt(rows->AncestorToLocal(screen)) : nullptr;
    return strip && dynamic_cast<TrackController*>(&strip->GetController()) ? strip : nullptr;
}

Timeline::CTrack& GetTrack(const Strip& strip) {
    return static_cast<TrackController&>(strip.GetController()).GetTrack();
}

} // namespace

SourceDragDropSession::SourceDragDropSession(SourceSelection clips)
    : m_clips(std::move(clips)), m_snapper(*GetKestravaView()->GetTimelineControl(), m_clips) {}

SourceDragDropSession::~SourceDragDropSession() {
    Leave();
    m_clips.DeleteObjects();
}

bool SourceDragDropSession::DragOver(CPoint screen) {
    Control& control = *GetKestravaView()->GetTimelineControl();
    Strip* strip = FindTrackStrip(control, screen);
    CTPos position;
    if (strip) {
        VPaster test(m_clips, VPaster::TestOnly);
        GetTrack(*strip).Accept(test);
        strip = test.GetPlaceCode() == VPaster::Nowhere ? nullptr : strip;
    }
    if (strip) {
        control.ScreenToClient(&screen);
        position = control.XToTime(strip->AncestorToLocal(screen).x);
        const CTPos ends[] = {position, position + m_clips.GetRange().Size()};
        CTDur toTarget;
        position = m_snapper.Find(ends, toTarget) ? position + toTarget : ToFrame(position);
        position = std::max(position, CTPos(0));
    }
    if (strip != m_strip || position != m_position) {
        Leave();
        m_strip = strip;
        m_position = position;
        DrawFrame();
    }
    return strip != nullptr;
}

void SourceDragDropSession::DrawFrame() const {
    if (!m_strip) {
        return;
    }
    GetKestravaView()->GetTimelineControl()->UpdateWindow(); // what was shown before goes first
    CRect frame = m_strip->RangeToRect(CTRange(m_position, m_position + m_clips.GetRange().Size()));
    CDC* const dc = m_strip->GetDC();
    for (int width = 0; width < 3; ++width) {
        dc->DrawFocusRect(&frame);
        frame.DeflateRect(1, 1);
    }
    m_strip->ReleaseDC(dc);
}

void SourceDragDropSession::Leave() {
    if (m_strip) {
        std::exchange(m_strip, nullptr)->Invalidate();
    }
}

bool SourceDragDropSession::Drop() {
    if (!m_strip) {
        return false;
    }
    Timeline::CTrack& track = GetTrack(*m_strip);
    Leave();
    VPaster paster(m_clips, VPaster::LinkAgain);
    paster.SetInsertPosition(m_position);
    track.Accept(paster);
    paster.Finish();
    return paster.HasPasted();
}
