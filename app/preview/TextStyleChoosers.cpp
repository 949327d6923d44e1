#include "app/preview/TextStyleChoosers.h"

#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/raster/LayerEffects.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/ColourDialog.h"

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

bool ChooseTextColour(COLORREF& colour) {
    OUIColourDialog dialog(colour);
    const bool chosen = dialog.DoModal() == IDOK;
    colour = dialog.GetColour();
    return chosen;
}

bool ChooseTextTransparency(const CPoint& screen, BYTE& level) {
    constexpr std::pair<const char16_t*, BYTE> levels[] = {{u"None", 255}, {u"25%", 191}, {u"50%", 128}, {u"75%", 64}};
    std::vector<Choice> choices;
    for (const auto& [text, value] : levels) {
        choices.push_back({text, value == level});
    }
    const int chosen = Choose(screen, choices);
    level = chosen < 0 ? level : levels[chosen].second;
    return chosen >= 0;
}

bool ChooseTextLine(const CPoint& screen, int size, OrvanAV::CPen& pen) {
    constexpr std::pair<const char16_t*, double> widths[] = {
        {u"None", 0}, {u"Thin", 0.04}, {u"Medium", 0.08}, {u"Thick", 0.16}}; // of the size; the inner half is covered
    std::vector<Choice> choices;
    for (const auto& [text, part] : widths) {
        choices.push_back({text, std::abs(pen.GetWidth() - part * size) < 0.01 * size});
    }
    choices.insert(choices.end(), {{nullptr}, {u"Colour..."}});
    const int chosen = Choose(screen, choices);
    const bool isWidth = chosen < std::ssize(widths);
    const auto* const solid = dynamic_cast<const OrvanGDI::CFillSolid*>(pen.GetFill());
    COLORREF colour = solid ? solid->GetLastColour().GetRGB() : RGB(0, 0, 0);
    if (chosen < 0 || (!isWidth && !ChooseTextColour(colour))) {
        return false;
    }
    pen = {isWidth ? widths[chosen].second * size : pen.IsNull() ? widths[2].second * size : pen.GetWidth(), colour};
    pen.GetLineStyle()->SetBehindFill(true);
    return true;
}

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
