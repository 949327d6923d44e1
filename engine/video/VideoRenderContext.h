#pragma once

// The making of one frame, or of one field of it: Begin, replay the description onto the render tree, End; then the
// root of the node tree can be taken.

#include "engine/foundation/RenderOptions.h"
#include "engine/video/RenderContext.h"
#include "engine/video/VideoNode.h"
#include "engine/video/VideoRenderTree.h"

namespace OrvanAV {

class CVideoRenderContext : public CRenderContext {
public:
    explicit CVideoRenderContext(RenderServices& engine) : CRenderContext(engine) {}

    void Begin(const CTRange& frameRange, const CRect& outputRect, Field field, const CVideoStreamInfo& format,
               double outputScale);
    void End();
    std::unique_ptr<CVideoNode> TakeRoot() { return std::move(m_root); } // what End has made

    CRenderTree* GetRenderTree() const override { return m_tree.get(); }
    Cmd::CCmd* CreateNullSource() const override;

    Field GetField() const { return m_field; }
    bool IsFirstField() const { return m_field == GetFirstField(m_format.GetInterlacingType()); } // in time
    const CVideoStreamInfo& GetFormat() const { return m_format; }
    const CRect& GetOutputRect() const { return m_outputRect; }
    double GetOutputScale() const { return m_outputScale; } // of the output against the film's own format

    CAVQuality::Video m_quality;
    O2DLtGeneral m_outputTransform; // from the film's picture to the output
    bool m_playsBackwards = false;

private:
    std::unique_ptr<CVideoRenderTree> m_tree; // while the pass runs
    std::unique_ptr<CVideoNode> m_root;
    Field m_field = WholeFrame;
    CVideoStreamInfo m_format;
    CRect m_outputRect;
    double m_outputScale = 1;
};

} // namespace OrvanAV
