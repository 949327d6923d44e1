#pragma once

#include "engine/video/Placement.h"
#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Lays the frame of input 1 over that of input 0.
class CAlphaBlend : public CVideoCmd {
    DECLARE_DYNCREATE(CAlphaBlend)
public:
    CAlphaBlend() : CVideoCmd(2, 1) {}

    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override;
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;

    BYTE m_opacity = 255;
    LayerBlend m_mode = LayerBlend_Normal;
    Placement m_placement{{}, ResampleOption::CubicTaylor, {}}; // of the layer on the output

protected:
    void DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const override;
    CmdResult Execute() override;

private:
    bool ChangesAll() const; // also where the layer is empty
    CRect GetOutputArea(const CRect& background, const CRect& layer) const;
    PixelFormat GetOutputFormat(const CVideoFrame& background, const CVideoFrame& layer, const CRect& output) const;
    Kernel::CPtr<CVideoFrame> MakeOutput(CVideoFrame& background, const CRect& output, PixelFormat format) const;
    void DrawLayer(CVideoFrame& output, const CVideoFrame& layer) const;
};

} // namespace OrvanAV::Cmd::Video
