#include "engine/foundation/StandardRenders.h"
#include "engine/foundation/PictureUtilities.h"

#include <cmath>
#include <iterator>

namespace OrvanAV {
namespace {

constexpr tagVideoRender Pal[] = {
    {352, 288, 25, PixelAspect::Pal}, {352, 288, 25, PixelAspect::PalWide}, {480, 576, 25, 59.0 / 36},
    {480, 576, 25, 59.0 / 27},        {720, 576, 25, PixelAspect::Pal},     {720, 576, 25, PixelAspect::PalWide},
    {720, 576, 25, PixelAspect::Pal}, {720, 576, 25, PixelAspect::PalWide}, {1280, 720, 25, 1},
    {1440, 1080, 25, 4.0 / 3}};
constexpr tagVideoRender Ntsc[] = {{352, 240, 29.97, PixelAspect::Ntsc},
                                   {352, 240, 29.97, PixelAspect::NtscWide},
                                   {480, 480, 29.97, 15.0 / 11},
                                   {480, 480, 29.97, 20.0 / 11},
                                   {720, 480, 29.97, PixelAspect::Ntsc},
                                   {720, 480, 29.97, PixelAspect::NtscWide},
                                   {720, 480, 29.97, PixelAspect::Ntsc},
                                   {720, 480, 29.97, PixelAspect::NtscWide},
                                   {1280, 720, 29.97, 1},
                                   {1440, 1080, 29.97, 4.0 / 3}};

} // namespace

const tagVideoRender* GetStandardVideoRender(OrvanAnalogVideoStandardOutput standard, OrvanOutputMediaId medium) {
    if (standard < VideoStandard_PAL || standard > VideoStandard_NTSC || medium < 0 || medium >= std::ssize(Pal)) {
        return nullptr;
    }
    return standard == VideoStandard_NTSC ? &Ntsc[medium] : &Pal[medium];
}

double GetPixelAspectRatio(int x, int y, int width, int height) {
    if (x == 0 || y == 0 || width == 0 || height == 0) {
        return 1;
    }
    const double exact = static_cast<double>(x) * height / (static_cast<double>(y) * width);
    for (const auto& standard : {Pal, Ntsc}) {
        for (int medium = OutputMedia_VCD; medium <= OutputMedia_HD1080; ++medium) {
            const tagVideoRender& render = standard[medium];
            constexpr double Margin = 0.04; // less than between 4:3 and 16:9
            if (render.width == width && render.height == height &&
                std::fabs(exact / render.pixelAspect - 1) < Margin) {
                return render.pixelAspect;
            }
        }
    }
    return exact;
}

bool CompareSizes(double pixelAspect, const CSize& size, OrvanAnalogVideoStandardOutput standard,
                  OrvanOutputMediaId medium) {
    const tagVideoRender* const render = GetStandardVideoRender(standard, medium);
    return render && size == CSize(render->width, render->height) &&
           std::fabs(render->pixelAspect - pixelAspect) <= 0.0001;
}

} // namespace OrvanAV
