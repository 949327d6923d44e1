#include "engine/video/NullSource.h"

#include "platform/base/Archive.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CNullSource, CVideoSourceCmd)

void CNullSource::Serialize(CArchive& archive) {
    archive << std::int32_t{10} << static_cast<std::int32_t>(m_format);
    CVideoSourceCmd::Serialize(archive);
}

CmdResult CNullSource::ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) {
    frame = CreateEmptyFrame();
    return frame ? CmdDone : CmdFailed;
}

} // namespace OrvanAV::Cmd::Video
