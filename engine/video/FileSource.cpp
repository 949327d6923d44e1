#include "engine/video/FileSource.h"

#include "engine/mining/Mine.h"
#include "engine/video/Pipeline.h"
#include "platform/base/Archive.h"

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CFileSource, CVideoSourceCmd)

void CFileSource::CopyFrom(const CCmd& other) {
    if (const auto* const source = dynamic_cast<const CFileSource*>(&other)) {
        CVideoSourceCmd::CopyFrom(other);
        m_source = source->m_source;
    }
}

void CFileSource::Serialize(CArchive& archive) {
    CVideoSourceCmd::Serialize(archive);
    archive << m_source.fileName << std::int32_t{m_source.stream} << std::int32_t{m_source.frame} << m_source.time;
    m_source.format.Serialize(archive);
    m_source.crop.Serialize(archive);
}

CString CFileSource::GetName() const {
    CString name;
    if (m_source.frame >= 0) {
        name.Format(u"Frame %ld", m_source.frame);
    } else {
        name.Format(u"Frame time %g", m_source.time.GetSeconds());
    }
    return name;
}

CRect CFileSource::GetSourceRect() const {
    const CDIBFormat& format = m_source.format.GetDIBFormat();
    return {0, 0, format.GetWidth(), std::abs(format.GetHeight())};
}

void CFileSource::Prefetch(const PrefetchDescriptor& descriptor, std::atomic<int>& pending, CHintsMap* hints) {
    if (ClipToOutputRect(GetSourceRect(), 0).IsRectEmpty()) {
        return;
    }
    const MediaSource& source = m_source;
    const CVideoRequestTarget target = source.GetRequestTarget();
    const bool inOrder = descriptor.inOrder && source.inOrder && !source.format.IsStatic();
    const std::uint32_t tag = descriptor.tag != 0 ? descriptor.tag : source.tag;
    if (hints) {
        Kernel::CPtr<StreamHints>& ofStream = (*hints)[StreamKey(target)];
        if (!ofStream) {
            ofStream = new StreamHints;
        }
        ofStream->Add(source.frame >= 0 ? source.frame : source.time.GetSamples(), tag, source.forward);
    }
    ++pending; // first: the answer may come at once
    descriptor.context->AddRef();
    GetMine()->RequestVideoFrame({target, descriptor.callback, descriptor.context, inOrder, tag, descriptor.priority},
                                 m_requestID);
}

void CFileSource::CancelPrefetch() {
    if (m_requestID != 0) {
        GetMine()->RevokeVideoRequest(std::exchange(m_requestID, 0));
    }
}

bool CFileSource::OnRequestFailed(int requestId) {
    if (m_requestID != requestId) {
        return false;
    }
    CancelPrefetch();
    return true;
}

CmdResult CFileSource::ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) {
    if (m_requestID == 0) {
        frame = CreateEmptyFrame();
        return frame ? CmdDone : CmdFailed;
    }
    const CContextPtr<CVideoFrame> fetched = GetMine()->FetchVideoFrame(m_requestID);
    if (!fetched) {
        return CmdNotReady;
    }
    m_requestID = 0;
    const CRect whole = GetSourceRect();
    const O2DDblRect& crop = m_source.crop;
    O2DDblRect cropped(whole.right * crop.left, whole.bottom * crop.top, whole.right * crop.right,
                       whole.bottom * crop.bottom);
    cropped.Inflate(-1e-6, -1e-6); // what rounding left behind is no pixel
    const CRect shown = cropped.RoundOut() & whole;
    frame = fetched.Get();
    if (shown != frame->GetLogicalRect() || shown != frame->GetValidRect()) {
        frame = ShareRect(*fetched, shown, shown);
    }
    return CmdDone;
}

} // namespace OrvanAV::Cmd::Video
