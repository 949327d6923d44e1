#include "engine/video/VideoRenderContext.h"

#include "engine/video/NullSource.h"

namespace OrvanAV {

void CVideoRenderContext::Begin(const CTRange& frameRange, const CRect& outputRect, Field field,
                                const CVideoStreamInfo& format, double outputScale) {
    SetFrameRange(frameRange);
    SetOutputPin(nullptr);
    m_outputRect = outputRect;
    m_field = field;
    m_format = format;
    m_outputScale = outputScale;
    m_tree = std::make_unique<CVideoRenderTree>(*this);
    m_tree->InitStacks();
}

// The description speaks of square pixels; the frame has its own.
void CVideoRenderContext::End() {
    CVideoNode* root = m_tree->TakeRoot().release();
    m_tree.reset();
    if (root) {
        root->Add1stChild(new CNullNode);
        const O2DLtScale toPixels(1 / m_format.GetDIBFormat().GetPixelAspectRatio(), 1);
        root = InsertTransformAbove(root, toPixels, m_quality.transformQuality);
        root = m_field == WholeFrame ? root : InsertAbove(root, new CKillNode(OtherField(m_field)));
    }
    m_root.reset(root ? root : new CNullNode);
}

Cmd::CCmd* CVideoRenderContext::CreateNullSource() const {
    auto* const source = new Cmd::Video::CNullSource;
    source->m_format = m_format.GetDIBFormat().GetPixelFormat();
    return source;
}

} // namespace OrvanAV
