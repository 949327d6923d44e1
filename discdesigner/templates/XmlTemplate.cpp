#include "discdesigner/templates/XmlTemplate.h"

#include "platform/base/Archive.h"

IMPLEMENT_SERIAL(XmlTemplate, XmlObject, 0 | CRuntimeClass::Versionable)

std::vector<XmlField> XmlTemplate::GetFields() {
    std::vector<XmlField> fields = Joined(XmlObject::GetFields(), {{u"TitleEffectTheme", titleEffectTheme},
                                                                   {u"LabelEffectTheme", labelEffectTheme},
                                                                   {u"ItemEffectTheme", itemEffectTheme},
                                                                   {u"ButtonEffectTheme", buttonEffectTheme},
                                                                   {u"ItemFlyoverColour", itemFlyoverColour},
                                                                   {u"ItemFlyoverOpacity", itemFlyoverOpacity},
                                                                   {u"TitleEffectPtSize", titleEffectPtSize},
                                                                   {u"LabelEffectPtSize", labelEffectPtSize}});
    const std::vector<XmlField> ofLook = look.GetFields();
    fields.insert(fields.end(), ofLook.begin(), ofLook.end());
    return fields;
}
