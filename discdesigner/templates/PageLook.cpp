#include "discdesigner/templates/PageLook.h"

std::vector<XmlField> PageLook::GetFields() {
    std::vector<XmlField> fields = {{u"Background", background},
                                    {u"Layout", layout},
                                    {u"Item", item},
                                    {u"ButtonTheme", buttonTheme},
                                    {u"QSBorderColour", borderColour},
                                    {u"QSBorderOpacity", borderOpacity},
                                    {u"TitleText", titleText}};
    for (const auto& [name, text] : {std::pair<CString, Text*>(u"Title", &title), {u"Label", &label}}) {
        fields.emplace_back(name + u"Font", text->font);
        fields.emplace_back(name + u"Colour", text->colour);
        fields.emplace_back(name + u"Opacity", text->opacity);
        fields.emplace_back(name + u"Bold", text->bold);
        fields.emplace_back(name + u"Italic", text->italic);
        fields.emplace_back(name + u"Underline", text->underline);
    }
    return fields;
}
