#pragma once

#include "engine/video/VideoCommand.h"
#include "platform/geometry/Polygon.h"
#include "platform/raster/RasterTypes.h"

namespace OrvanAV::Cmd::Video {

class CTransformCmd : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CTransformCmd)
public:
    CTransformCmd() { SetCacheable(true); }

    O2DLtPlanar m_transform;
    int m_quality = ResampleOption::Nearest;
    O2DPolyDblPolygon m_clip; // in the coordinates of the output

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

} // namespace OrvanAV::Cmd::Video
