#pragma once

// Rows that show the keys of an envelope. The envelope draws itself; the strip says where (EnvelopeGeometry) and with
// which pen.

#include "app/document/EnvelopeGeometry.h"
#include "app/timeline/Strip.h"

namespace TimelineUI {

// Sets of parameters: marks along the middle of the row.
class EnvelopeStrip : public SubStrip {
public:
    using SubStrip::SubStrip;

    Timeline::CEnvelope* GetEnvelope() const;                  // null for a transition that has lost its settings
    bool InitGeometry(EnvelopeGeometry& geometry) const;       // false while the row is not shown, or has no envelope
    virtual bool ResetsOnDoubleClick() const { return false; } // the value of a key

    void OnDraw(CDC& dc) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    virtual void DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const;
    virtual UINT GetIdleHint() const; // beside the keys; 0: none
    void DrawCurve(CDC& dc, const EnvelopeGeometry& geometry, COLORREF colour) const;
    bool IsSelected() const;
};

// Numbers: a curve through the keys.
class NodeEnvelopeStrip : public EnvelopeStrip {
public:
    using EnvelopeStrip::EnvelopeStrip;
    bool ResetsOnDoubleClick() const override { return true; }

protected:
    void DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const override;
};

// How much of a group of effects is applied.
class EffectGroupStrip : public EnvelopeStrip {
public:
    using EnvelopeStrip::EnvelopeStrip;

protected:
    void DrawEnvelope(CDC& dc, const EnvelopeGeometry& geometry) const override;
};

class ProcSourceStrip : public EnvelopeStrip {
public:
    using EnvelopeStrip::EnvelopeStrip;

protected:
    UINT GetIdleHint() const override;
};

class TransitionKeyframeStrip : public EnvelopeStrip {
public:
    using EnvelopeStrip::EnvelopeStrip;
    bool GetObjectRange(OrvanAV::CTRange& range) const override;
};

} // namespace TimelineUI
