#pragma once

#include "engine/video/Placement.h"
#include "engine/video/VideoCommand.h"
#include "platform/media/DecodedPicture.h"

namespace OrvanAV::Cmd::Video {

// Moves, scales, turns and clips a picture.
class CTransformCmd : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CTransformCmd)
public:
    CTransformCmd() { SetCacheable(true); }

    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override;
    double GetOwnCost() const override;
    bool IsIdentity() const override { return m_placement.IsIdentity(); }
    CRect GetRequiredRect(const CRect& output) const override;
    CRect GetAffectedRect(const CRect& input) const override { return m_placement.GetPlacedRect(input); }

    Placement m_placement;
    PictureFormat m_encoder; // that alone gets the output; without a size: somebody wants its pixels

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;

private:
    std::shared_ptr<const DecodedPicture> ScaleForEncoder(const CVideoFrame& input) const;
    bool IsFilled(const CRect& placed, const CRect& picture) const;
    CmdResult Shift(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input, const CPoint& by) const;
};

} // namespace OrvanAV::Cmd::Video
