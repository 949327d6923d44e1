#include "app/panes/EffectNames.h"

#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {IDS_GAMMA, u"Gamma"},
    {IDS_COLOUR_BALANCE, u"Colour Balance"},
    {IDS_UNSHARP_MASK, u"Unsharp Mask"},
    {IDS_FILTER_EFFECTS, u"Filter Effects"},
    {IDS_SOLARIZE, u"Solarize"},
    {IDS_THRESHOLD, u"Threshold"},
    {IDS_ADJUST_HSL, u"Adjust HSL"},
    {IDS_GREYSCALE, u"Greyscale"},
    {IDS_CHROMA_KEY, u"Chroma Key"},
    {IDS_MASK, u"Mask"},
    {IDS_GAUSSIAN_BLUR, u"Gaussian Blur"},
    {IDS_MOSAIC, u"Mosaic"},
    {IDS_BRIGHTNESS_CONTRAST, u"Brightness / Contrast"},
    {IDS_CURVES, u"Curves"},
    {IDS_CHANNEL_MIXER, u"Channel Mixer"},
    {IDS_EMBOSS, u"Emboss"},
    {IDS_MOTION_BLUR, u"Motion Blur"},
    {IDS_OLD_FILM, u"Old Film"},
    {IDS_DIFFUSE_GLOW, u"Diffuse Glow"},
    {IDS_INVERT, u"Invert"},
    {IDS_COLOURIZE, u"Colourize"},
    {IDS_GRADIENT_MAP, u"Gradient Map"},
    {IDS_LEVELS, u"Levels"},
};
const Resources::Add addTexts(Texts);

constexpr Resources::Text AudioTexts[] = {
    {IDS_HIGH_PASS, u"High Pass"},
    {IDS_FILL_LEFT, u"Fill Left"},
    {IDS_FILL_RIGHT, u"Fill Right"},
    {IDS_SWAP_CHANNELS, u"Swap Channels"},
    {IDS_BASS, u"Bass"},
    {IDS_TREBLE, u"Treble"},
    {IDS_REVERB, u"Reverb"},
    {IDS_COMPRESSOR, u"Compressor"},
    {IDS_EXPANDER, u"Expander"},
    {IDS_PAN_EFFECT, u"Pan"},
    {IDS_CHANNEL_VOLUME, u"Channel Volume"},
    {IDS_LOW_PASS, u"Low Pass"},
    {IDS_BAND_PASS, u"Band Pass"},
    {IDS_BAND_REJECT, u"Band Reject"},
    {IDS_INVERT_PHASE, u"Invert Phase"},
};
const Resources::Add addAudioTexts(AudioTexts);

} // namespace
