// What the gallery of animations offers at first, where that is more than the first settings.

#include "app/panes/FirstPresets.h"
#include "engine/text/Animators.h"
#include "engine/text/TextZoomFadeParams.h"

namespace {

using namespace OrvanAV::Animators;

const FirstPresets<CTextZoomFadeParams> zoomFade{
    u"TextZoomFadeAnimation",
    {
        {},
        {u"Fade", [](auto& p) { p.SetUnit(p.Unit_All), p.SetScale(1); }},
        {u"Word By Word", [](auto& p) { p.SetUnit(p.Unit_Word), p.SetScale(1); }},
    }};
const FirstPresets<CTextSlideParams> textSlide{
    u"TextSlideAnimation",
    {
        {},
        {u"Lines Rising", [](auto& p) { p.SetUnit(p.Unit_Line), p.SetDirection(Direction::Up); }},
        {u"Roll In", [](auto& p) { p.SetRollChars(true); }},
    }};
const FirstPresets<CTextGlowParams> glow{u"TextGlowAnimation",
                                         {
                                             {},
                                             {u"Embers", [](auto& p) { p.SetColour(0xFF8C1A), p.SetRandom(true); }},
                                         }};

} // namespace
