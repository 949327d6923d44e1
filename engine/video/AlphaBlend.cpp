#include "engine/video/AlphaBlend.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CAlphaBlend, CVideoCmd)

CmdResult CAlphaBlend::Execute() {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
