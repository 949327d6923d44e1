#include "app/preview/TextStyleChoosers.h"

#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/raster/LayerEffects.h"
#include "platform/uikit/MenuMgr.h"

namespace {

struct Choice {
    const char16_t* text; // null: a line between the others
    bool checked = false;
};

int Choose(const CPoint& screen, const std::vector<Choice>& choices) { // the index, or -1
    OUIPopupMenu menu;
    menu.CreatePopupMenu();
    for (UINT id = 1; const auto& [text, checked] : choices) {
        text ? menu.AddItem(id, text) : menu.AddSeparator();
        menu.CheckMenuItem(id++, checked ? MF_CHECKED : MF_UNCHECKED);
    }
    return menu.TrackPopupMenu(TPM_RETURNCMD, screen.x, screen.y, GetMainFrame()) - 1;
}

// As wide as suits letters of so many pixels.
void Fit(CLayerEffect& effect, double pixels) {
    if (auto* const shadow = dynamic_cast<CShadowEffect*>(&effect)) {
        shadow->SetDistance(pixels / 18);
        shadow->SetRadius(pixels / 18);
    } else if (auto* const glow = dynamic_cast<CGlowEffect*>(&effect)) {
        glow->SetRadius(pixels / 6);
        glow->SetIntensity(2);
    } else if (auto* const bevel = dynamic_cast<CLightingEffect*>(&effect)) {
        bevel->SetGradRadius(pixels / 30);
        bevel->SetDepth(pixels / 20);
    }
}

} // namespace

bool ChooseTextEffects(const CPoint& screen, int size, CLayerEffects& effects) {
    constexpr std::pair<const char16_t*, Effect::Type> kinds[] = {
        {u"Drop Shadow", Effect::OuterShadow}, {u"Outer Glow", Effect::OuterGlow}, {u"Bevel", Effect::BevelEmboss}};
    std::vector<Choice> choices;
    for (const auto& [text, type] : kinds) {
        choices.push_back({text, effects.GetEffect(type)->IsOn()});
    }
    const int chosen = Choose(screen, choices);
    if (chosen >= 0) {
        CLayerEffect& effect = *effects.GetEffect(kinds[chosen].second);
        effect.SetOn(!effect.IsOn());
        Fit(effect, size / 1000.0 * 96 / 72);
    }
    return chosen >= 0;
}
