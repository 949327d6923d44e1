#include "platform/base/Resources.h"
#include "app/editors/Texts.h"

namespace EditorText {
namespace {

constexpr Resources::Text Texts[] = {
    {Mix, u"Mix"},
    {AddKeyframe, u"Add Keyframe"},
    {Opacity, u"Opacity"},
    {Effects, u"Effects"},
    {KeyframeMode, u"Keyframe Mode"},
    {Reset, u"Reset"},
    {KeyframeTime, u"Keyframe time"},
    {Interpolation, u"Interpolation"},
    {Transition, u"Transition"},
    {Absolute, u"Absolute"},
    {InAnimation, u"In Animation"},
    {Envelope, u"Envelope"},
    {Effect, u"Effect"},
    {EffectGroup, u"Effect Group Properties"},
    {Parameters, u"Parameters"},
    {Proportional, u"Proportional"},
    {RelativeToStart, u"Relative to Start"},
    {RelativeToEnd, u"Relative to End"},
    {Gallery, u"Gallery..."},
    {Muted, u"Mute"},
    {Animation, u"Animation"},
    {ApplyToAll, u"Apply to all"},
    {MoveUp, u"Move Up"},
    {MoveDown, u"Move Down"},
    {AddEffect, u"Add Effect..."},
    {Delete, u"Delete"},
    {Select, u"Select"},
    {Replace, u"Replace..."},
    {OutAnimation, u"Out Animation"},
    {MultipleSelection, u"Multiple Selection"},
    {Save, u"Save"},
    {PreviousKeyTips, u"Select the previous keyframe\nSelect Previous Keyframe"},
    {NextKeyTips, u"Select the next keyframe\nSelect Next Keyframe"},
    {ReplaceEffect, u"Replace Effect"},
    {MoveEffect, u"Move Effect"},
    {Hold, u"Hold"},
    {Linear, u"Linear"},
    {QuadraticSlow, u"Quadratic Slow"},
    {QuadraticFast, u"Quadratic Fast"},
    {CubicSmooth, u"Cubic Smooth"},
    {CubicSharp, u"Cubic Sharp"},
    {ParametersOfKey, u"Parameters at %s"},
};
const Resources::Add addTexts(Texts);

} // namespace
} // namespace EditorText
