#pragma once

#include "engine/effects/FilledSourceParams.h"

namespace OrvanAV::Sources {

// A colour or a gradient over the whole frame, perhaps with a hole in it.
class CColourParams : public CFilledSourceParams {
public:
    void SetARGB(DWORD colour);                                  // 0xAARRGGBB
    const O2DDblRect& GetCutOutRect() const { return m_cutOut; } // in parts of the frame; empty: none
    void SetCutOutRect(const O2DDblRect& rect) { m_cutOut = rect; }

    CColourParams* Clone() const override { return new CColourParams(*this); }
    CColourParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) override;

private:
    O2DDblRect m_cutOut;
};

} // namespace OrvanAV::Sources
