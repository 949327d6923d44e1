#pragma once

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Adds up pictures, each with a weight.
class CLinComb : public CVideoCmd {
    DECLARE_DYNCREATE(CLinComb)
public:
    explicit CLinComb(int inputCount = 2) : CVideoCmd(inputCount, 1), m_weights(static_cast<std::size_t>(inputCount)) {
        SetCacheable(true);
    }

    void CopyFrom(const CCmd& other) override;
    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Lin. Comb."; }
    bool IsIdentity() const override { return GetInputCount() == 1; }

    std::vector<double> m_weights; // one for each input

protected:
    CmdResult Execute() override;

private:
    PixelFormat GetSumFormat(const CRect& sum) const;
};

} // namespace OrvanAV::Cmd::Video
