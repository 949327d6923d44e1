#pragma once

#include "engine/video/MediaSource.h"
#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// A frame of a media file. It is asked for before the graph is pulled. What cannot be read is shown as nothing at all.
class CFileSource : public CVideoSourceCmd {
    DECLARE_DYNCREATE(CFileSource)
public:
    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override;
    CRect GetSourceRect() const override; // all of the picture, whatever is cropped

    void Prefetch(const PrefetchDescriptor& descriptor, std::atomic<int>& pending, CHintsMap* hints) override;
    void CancelPrefetch() override;
    bool OnRequestFailed(int requestId) override;

    MediaSource m_source;

protected:
    CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) override;

private:
    int m_requestID = 0; // 0: nothing is under way
};

} // namespace OrvanAV::Cmd::Video
