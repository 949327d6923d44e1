// What the gallery of transitions offers at first, where that is more than the first settings.

#include "app/panes/FirstPresets.h"
#include "engine/transitions/Transitions.h"

namespace {

using namespace OrvanAV::Compositors;

constexpr double Down = std::numbers::pi / 2, Left = 2 * Down, Up = 3 * Down;

const FirstPresets<CLinearWipeParams> linearWipe{
    u"LinearWipeTransition",
    {
        {},
        {u"Wipe Left", [](auto& p) { p.SetAngle(Left); }},
        {u"Wipe Down", [](auto& p) { p.SetAngle(Down); }},
        {u"Soft Diagonal", [](auto& p) { p.SetAngle(Down / 2), p.SetFeather(30); }},
    }};
const FirstPresets<CIrisParams> iris{u"IrisTransition",
                                     {
                                         {},
                                         {u"Soft Circle", [](auto& p) { p.SetConstrain(true), p.SetFeather(25); }},
                                         {u"Closing Circle", [](auto& p) { p.SetConstrain(true), p.SetReverse(true); }},
                                         {u"Box", [](auto& p) { p.SetShape(p.Rectangle); }},
                                     }};
const FirstPresets<CPushParams> push{u"PushTransition",
                                     {
                                         {},
                                         {u"Push Left", [](auto& p) { p.SetDirection(MoveDirection::Left); }},
                                         {u"Push Up", [](auto& p) { p.SetDirection(MoveDirection::Up); }},
                                         {u"Push Down", [](auto& p) { p.SetDirection(MoveDirection::Down); }},
                                     }};
const FirstPresets<CSlideParams> slide{u"SlideTransition",
                                       {
                                           {},
                                           {u"Slide Left", [](auto& p) { p.SetAngle(Left); }},
                                           {u"Slide Up", [](auto& p) { p.SetAngle(Up); }},
                                           {u"Slide Away", [](auto& p) { p.SetReverse(true); }},
                                       }};
const FirstPresets<CSpinParams> spin{u"SpinTransition",
                                     {
                                         {},
                                         {u"Zoom In", [](auto& p) { p.SetRevolutions(0); }},
                                         {u"Zoom Out", [](auto& p) { p.SetRevolutions(0), p.SetReverse(true); }},
                                     }};
const FirstPresets<CColourFadeParams> colourFade{u"ColourFadeTransition",
                                                 {
                                                     {},
                                                     {u"Through White", [](auto& p) { p.SetColour(0xFFFFFFFF); }},
                                                 }};
const FirstPresets<CPageRollParams> pageRoll{
    u"PageRollTransition",
    {
        {},
        {u"Page Peel", [](auto& p) { p.SetPagePeel(true), p.SetAngle(Left + Down / 3), p.SetRadius(0.05); }},
    }};

} // namespace
