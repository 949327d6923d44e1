#pragma once

#include "discdesigner/templates/PageLook.h"
#include "discdesigner/templates/XmlObject.h"

// A look for a whole page, to choose from. It only holds its values.
class XmlTemplate : public XmlObject {
    DECLARE_SERIAL(XmlTemplate)
public:
    XmlTemplate* Clone() const override { return new XmlTemplate(*this); }

    PageLook look;
    CString titleEffectTheme, labelEffectTheme, itemEffectTheme, buttonEffectTheme; // names
    // The sizes of text that its effects are made for; else those of the layout.
    std::optional<std::int32_t> titleEffectPtSize, labelEffectPtSize;
    // What lies over the chapter or button that is chosen on a disc.
    COLORREF itemFlyoverColour = RGB(0, 0, 255);
    std::int32_t itemFlyoverOpacity = 127;

protected:
    std::vector<XmlField> GetFields() override;
};
