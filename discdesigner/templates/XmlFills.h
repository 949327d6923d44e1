#pragma once

#include "discdesigner/templates/XmlObject.h"
#include "platform/drawing/Fill.h"

// A gradient for backgrounds, in pixels of the page. It has no colours of its own: who draws it names them.
class XmlFill : public XmlObject {
    DECLARE_SERIAL(XmlFill)
public:
    XmlFill* Clone() const override { return new XmlFill(*this); }
    virtual std::unique_ptr<OrvanGDI::CFill> CreateGDIFill(const std::vector<CString>& colours) const; // may be null
};

class XmlFillGradient : public XmlFill {
    DECLARE_SERIAL(XmlFillGradient)
public:
    XmlFillGradient* Clone() const override { return new XmlFillGradient(*this); }
    std::unique_ptr<OrvanGDI::CFill> CreateGDIFill(const std::vector<CString>& colours) const override;

protected:
    virtual std::unique_ptr<OrvanGDI::CFillGradient> CreateShape() const { return nullptr; } // without colours
    std::vector<XmlField> GetFields() override;

private:
    bool m_repeat = false;
};

class XmlFillLinear : public XmlFillGradient {
    DECLARE_SERIAL(XmlFillLinear)
public:
    XmlFillLinear* Clone() const override { return new XmlFillLinear(*this); }

protected:
    std::unique_ptr<OrvanGDI::CFillGradient> CreateShape() const override;
    std::vector<XmlField> GetFields() override;

private:
    O2DDblPoint m_start, m_end;
};

class XmlFillEllipse : public XmlFillGradient {
    DECLARE_SERIAL(XmlFillEllipse)
public:
    XmlFillEllipse* Clone() const override { return new XmlFillEllipse(*this); }

protected:
    std::unique_ptr<OrvanGDI::CFillGradient> CreateShape() const override;
    std::vector<XmlField> GetFields() override;
    O2DArrayDblPoint GetControls() const { return {m_centre, m_radius1, m_radius2}; }

private:
    O2DDblPoint m_centre, m_radius1, m_radius2; // the middle, and a point on each axis
};

class XmlFillRadial : public XmlFillEllipse { // a circle through the first of these points
    DECLARE_SERIAL(XmlFillRadial)
public:
    XmlFillRadial* Clone() const override { return new XmlFillRadial(*this); }

protected:
    std::unique_ptr<OrvanGDI::CFillGradient> CreateShape() const override;
};
