#include "discdesigner/templates/XmlFills.h"

#include "discdesigner/templates/MenuResources.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/base/Archive.h"

IMPLEMENT_SERIAL(XmlFill, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlFillGradient, XmlFill, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlFillLinear, XmlFillGradient, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlFillEllipse, XmlFillGradient, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlFillRadial, XmlFillEllipse, 0 | CRuntimeClass::Versionable)

std::unique_ptr<OrvanGDI::CFill> XmlFill::CreateGDIFill(const std::vector<CString>&) const {
    return nullptr;
}

std::unique_ptr<OrvanGDI::CFill> XmlFillGradient::CreateGDIFill(const std::vector<CString>& colours) const {
    std::unique_ptr<OrvanGDI::CFillGradient> fill = CreateShape();
    if (!fill) {
        return nullptr;
    }
    fill->SetRepeat(m_repeat);
    const auto last = std::ssize(colours) - 1;
    for (std::ptrdiff_t i = 0; i <= last; ++i) {
        const CString& name = colours[static_cast<std::size_t>(i)];
        if (const auto* const colour = MenuResources::Find<XmlColour>(MenuPlaces::Colours, name)) {
            fill->Add({OrvanGDI::CRGBColour(colour->GetColour()), last ? static_cast<int>(i * 10'000 / last) : 10'000});
        }
    }
    return fill;
}

std::vector<XmlField> XmlFillGradient::GetFields() {
    return Joined(XmlFill::GetFields(), {{u"Repeat", m_repeat}});
}

std::unique_ptr<OrvanGDI::CFillGradient> XmlFillLinear::CreateShape() const {
    auto fill = std::make_unique<OrvanGDI::CFillLinear>();
    fill->SetControls({m_start, m_end});
    return fill;
}
std::vector<XmlField> XmlFillLinear::GetFields() {
    return Joined(XmlFillGradient::GetFields(), {{u"Start", m_start}, {u"End", m_end}});
}

std::unique_ptr<OrvanGDI::CFillGradient> XmlFillEllipse::CreateShape() const {
    auto fill = std::make_unique<OrvanGDI::CFillEllipse>();
    fill->SetControls(GetControls());
    return fill;
}
std::unique_ptr<OrvanGDI::CFillGradient> XmlFillRadial::CreateShape() const {
    auto fill = std::make_unique<OrvanGDI::CFillRadial>();
    fill->SetControls(GetControls());
    return fill;
}
std::vector<XmlField> XmlFillEllipse::GetFields() {
    return Joined(XmlFillGradient::GetFields(),
                  {{u"Centre", m_centre}, {u"Radius1", m_radius1}, {u"Radius2", m_radius2}});
}
