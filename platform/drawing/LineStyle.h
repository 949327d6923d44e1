#pragma once

#include "platform/base/Object.h"
#include "platform/common/PropHandler.h"
#include "platform/geometry/PolyCurve.h"

namespace OrvanGDI {

// How the outline of a shape is drawn. This one draws nothing.
class CLineStyle : public CObject, public IPropHandler {
    DECLARE_SERIAL(CLineStyle)
public:
    virtual CLineStyle* Clone() const { return new CLineStyle(*this); }
    virtual bool IsNone() const { return true; }
    virtual bool operator==(const CLineStyle& other) const; // false for one of another class

    double GetWidth() const { return m_width; } // in the units of what is drawn
    void SetWidth(double width) { m_width = width; }
    bool IsBehindFill() const { return m_behindFill; } // only the outer half of the line shows
    void SetBehindFill(bool behind) { m_behindFill = behind; }
    O2DDblRect GetBBox(const O2DPolyCurve& outline) const; // of the outline with its line

    void Serialize(CArchive& archive) override;

private:
    double m_width = 0;
    bool m_behindFill = false;
};

class CLineStyleSolid : public CLineStyle {
    DECLARE_SERIAL(CLineStyleSolid)
public:
    explicit CLineStyleSolid(double width = 1) { SetWidth(width); }
    CLineStyleSolid* Clone() const override { return new CLineStyleSolid(*this); }
    bool IsNone() const override { return false; }
};

} // namespace OrvanGDI
