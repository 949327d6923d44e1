#include "app/timeline/EnvelopeStrip.h"

#include "app/edits/Selected.h"
#include "app/timeline/Colours.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/SubController.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Texts.h"
#include "platform/kernel/Colours.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "ui/program/Program.h"

namespace TimelineUI {

Timeline::CEnvelope* EnvelopeStrip::GetEnvelope() const {
    return GetSubController().GetEnvelope();
}

bool EnvelopeStrip::InitGeometry(EnvelopeGeometry& geometry) const {
    if (GetRowRect().IsRectEmpty() || !GetEnvelope()) {
        return false;
    }
    geometry = EnvelopeGeometry(GetOwner().GetTimeObject(), GetRowRect().Size(), GetAxis().GetXForm());
    return true;
}

bool EnvelopeStrip::IsSelected() const {
    const Selection* const selection = GetSelected();
    return selection && GetController().IsSelectedBy(*selection);
}

void EnvelopeStrip::OnDraw(CDC& dc) {
    SubStrip::OnDraw(dc);
    if (EnvelopeGeometry geometry; InitGeometry(geometry)) {
        dc.IntersectClipRect(GetRowRect());
        DrawEnvelope(dc, geometry);
    }
}

void EnvelopeStrip::DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const {
    GetEnvelope()->DrawKeys(dc, geometry);
}

void EnvelopeStrip::DrawCurve(CDC& dc, const EnvelopeGeometry& geometry, COLORREF colour) const {
    const CPen pen(PS_SOLID, 1, colour);
    CPen* const old = dc.SelectObject(&pen);
    GetEnvelope()->DrawCurve(dc, geometry);
    dc.SelectObject(old);
}

UINT EnvelopeStrip::GetIdleHint() const {
    return Text_SelectEnvelope;
}

HCURSOR EnvelopeStrip::GetCursorAndHint(CPoint point, CString& hint) {
    EnvelopeGeometry geometry;
    if (!InitGeometry(geometry)) {
        return nullptr;
    }
    if (GetEnvelope()->HitTestKey(point.x, point.y, geometry) != Timeline::CEnvelope::NoKey) {
        hint = LoadResourceString(ResetsOnDoubleClick() ? Text_MoveNode : Text_MoveKey);
        return LoadCursorW(Cursor_Move);
    }
    hint = LoadResourceString(GetIdleHint());
    return GetIdleHint() ? LoadCursorW(Cursor_Select) : nullptr;
}

// --- The kinds -------------------------------------------------------------------------------------------------------
// The keys of a selected envelope are drawn by its handler, which knows which of them are selected.
void NodeEnvelopeStrip::DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const {
    if (IsSelected()) {
        return DrawCurve(dc, geometry, SelectedColour);
    }
    double hue = 0, saturation = 0, lightness = 0;
    Kernel::RGBToHSL(SelectedColour, hue, saturation, lightness);
    DrawCurve(dc, geometry, Kernel::HSLToRGB(hue, saturation / 2, lightness));
    EnvelopeStrip::DrawEnvelope(dc, geometry);
}

void EffectGroupStrip::DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const {
    DrawCurve(dc, geometry, IsSelected() ? RGB(255, 0, 0) : RGB(0, 0, 255));
    EnvelopeStrip::DrawEnvelope(dc, geometry);
}

UINT ProcSourceStrip::GetIdleHint() const {
    return IsSelected() ? UINT{} : Text_SelectClip;
}

bool TransitionKeyframeStrip::GetObjectRange(OrvanAV::CTRange& range) const {
    range = static_cast<TransitionKeyframeController&>(GetController()).GetTransition().GetTimelineRange();
    return true;
}

} // namespace TimelineUI
