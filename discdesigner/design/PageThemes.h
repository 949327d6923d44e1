#pragma once

// Templates and themes: what their names mean for a page.

#include "discdesigner/templates/XmlPage.h"
#include "discdesigner/templates/XmlTemplate.h"
#include "platform/raster/LayerEffects.h"

// The page is as new afterwards: its own background, its music and all that was moved are gone.
void ApplyTemplate(XmlPage& page, const XmlTemplate& from);
// Would that leave its look as it is? The texts, their styles and sizes do not count.
bool MatchesTemplate(const XmlPage& page, const XmlTemplate& with);

bool HasSameNames(std::vector<CString> a, std::vector<CString> b);  // in any order
std::vector<CString> GetEffectThemeNames(const CString& theme);     // of its effects
CString FindEffectTheme(const std::vector<CString>& effects);       // made of just these; empty when there is none
CLayerEffects GetLayerEffects(const std::vector<CString>& effects); // unknown names are left out
// The picture of a theme's button; empty when it has none.
CString GetThemeButtonImageSymbol(const CString& theme, XmlButton::Action action);
