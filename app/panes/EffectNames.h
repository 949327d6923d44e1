#pragma once

// The names of effects. Some are labels in their dialogs, too.

enum EffectName : unsigned int {
    IDS_GAMMA = 1,
    IDS_COLOUR_BALANCE = 2,
    IDS_UNSHARP_MASK = 27,
    IDS_FILTER_EFFECTS = 32,
    IDS_SOLARIZE = 34,
    IDS_THRESHOLD = 207,
    IDS_ADJUST_HSL = 344,
    IDS_GREYSCALE = 346,
    IDS_CHROMA_KEY = 361,
    IDS_MASK = 373,
    IDS_GAUSSIAN_BLUR = 436,
    IDS_MOSAIC = 448,
    IDS_BRIGHTNESS_CONTRAST = 470,
    IDS_CURVES = 507,
    IDS_CHANNEL_MIXER = 508,
    IDS_EMBOSS = 511,
    IDS_MOTION_BLUR = 676,
    IDS_NOISE = 825,
    IDS_OLD_FILM = 827,
    IDS_DIFFUSE_GLOW = 863,
    IDS_INVERT = 864,
    IDS_COLOURIZE = 1056,
    IDS_GRADIENT_MAP = 1057,
    IDS_LEVELS = 1058,
};
