#pragma once

#include "engine/video/MediaSource.h"
#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// A frame of a media file. It is asked for before the graph is pulled.
class CFileSource : public CVideoSourceCmd {
    DECLARE_DYNCREATE(CFileSource)
public:
    MediaSource m_source;

protected:
    CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) override;
};

} // namespace OrvanAV::Cmd::Video
