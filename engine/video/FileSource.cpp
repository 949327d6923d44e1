#include "engine/video/FileSource.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CFileSource, CVideoSourceCmd)

CmdResult CFileSource::ProduceFrame(Kernel::CPtr<CVideoFrame>&) {
    return CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
