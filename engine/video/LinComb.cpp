#include "engine/video/LinComb.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CLinComb, CVideoCmd)

CmdResult CLinComb::Execute() {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
