#include "app/panes/AnimationNames.h"

#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {IDS_TEXT_FLY, u"Fly"},
    {IDS_TEXT_SLIDE, u"Slide"},
    {IDS_TEXT_SPIN, u"Spin"},
    {IDS_TEXT_SPIRAL, u"Spiral"},
    {IDS_TEXT_SPRING, u"Spring"},
    {IDS_TEXT_EXPLODE, u"Explode"},
    {IDS_TEXT_RAIN, u"Rain"},
    {IDS_TEXT_TYPE, u"Type"},
    {IDS_TEXT_POP_UP, u"Pop Up"},
    {IDS_TEXT_BLINDS, u"Blinds"},
    {IDS_TEXT_GHOST, u"Ghost"},
    {IDS_TEXT_BLUR, u"Blur"},
    {IDS_TEXT_MOTION_BLUR, u"Motion Blur"},
    {IDS_TEXT_GLOW, u"Glow"},
};
const Resources::Add addTexts(Texts);

} // namespace
