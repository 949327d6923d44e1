#pragma once

#include "engine/video/VideoCommand.h"
#include "platform/geometry/Polygon.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV::Cmd::Video {

// Lays the frame of input 1 over that of input 0.
class CAlphaBlend : public CVideoCmd {
    DECLARE_DYNCREATE(CAlphaBlend)
public:
    CAlphaBlend() : CVideoCmd(2, 1) {}

    BYTE m_opacity = 255;
    BlendMode m_mode = BlendMode_Normal;
    O2DLtPlanar m_transform; // of the layer, into the coordinates of the output
    int m_quality = ResampleOption::CubicTaylor;
    O2DPolyDblPolygon m_clip; // in the coordinates of the output: nothing of the layer shows outside

protected:
    CmdResult Execute() override;
};

} // namespace OrvanAV::Cmd::Video
