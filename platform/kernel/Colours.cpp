#include "platform/kernel/Colours.h"

#include <algorithm>
#include <cmath>

namespace Kernel {

namespace {

int Nearest(double value) {
    return static_cast<int>(std::floor(value + 0.5));
}

} // namespace

void RGBToHSL(COLORREF colour, double& hue, double& saturation, double& lightness) {
    const int red = GetRValue(colour), green = GetGValue(colour), blue = GetBValue(colour);
    const int most = std::max({red, green, blue}), least = std::min({red, green, blue});
    const double span = most - least;
    lightness = (most + least) / 510.0;
    if (span == 0) {
        hue = saturation = 0;
        return;
    }
    saturation = span / (most + least <= 255 ? most + least : 510 - most - least);
    const double sextant = most == red     ? (green - blue) / span + (green < blue ? 6 : 0)
                           : most == green ? (blue - red) / span + 2
                                           : (red - green) / span + 4;
    hue = sextant * 60;
}

COLORREF HSLToRGB(double hue, double saturation, double lightness) {
    const double span = std::clamp(saturation, 0.0, 1.0) * std::min(lightness, 1 - lightness);
    const auto channel = [&](double turned) {
        const double sextant = std::fmod(std::fmod(hue + turned, 360) + 360, 360) / 60;
        const double part = std::clamp(std::abs(sextant - 3) - 1, 0.0, 1.0); // 1 around red, 0 opposite
        return std::clamp(Nearest((lightness + span * (2 * part - 1)) * 255), 0, 255);
    };
    return RGB(channel(0), channel(-120), channel(-240));
}

void RGBToHSL(COLORREF colour, int& hue, int& saturation, int& lightness) {
    double h = 0, s = 0, l = 0;
    RGBToHSL(colour, h, s, l);
    hue = Nearest(h) % 360;
    saturation = Nearest(s * 255);
    lightness = Nearest(l * 255);
}

COLORREF HSLToRGB(int hue, int saturation, int lightness) {
    return HSLToRGB(double(hue), saturation / 255.0, lightness / 255.0);
}

DWORD TweenColour(double progress, DWORD from, DWORD to) {
    DWORD between = 0;
    for (const int shift : {0, 8, 16, 24}) {
        const int a = from >> shift & 255, b = to >> shift & 255;
        between |= static_cast<DWORD>(std::clamp(a + Nearest((b - a) * progress), 0, 255)) << shift;
    }
    return between;
}

} // namespace Kernel
