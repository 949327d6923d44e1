#pragma once

#include "engine/effects/SourceParams.h"

namespace OrvanAV::Sources {

// A picture that the program has in memory, pixel for pixel. It must not change while it is shown. It can be written,
// for the renderer to know it again, but not read: no film holds one.
class CBitmapParams : public CSourceParams {
public:
    void SetBitmap(const Kernel::CBaseBitmap* bitmap, const CRect* part = nullptr); // null: all of it
    const Kernel::CBaseBitmap* GetBitmap() const { return m_bitmap; }
    const CRect& GetPart() const { return m_part; }

    CBitmapParams* Clone() const override { return new CBitmapParams(*this); }
    CBitmapParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsEqual(const CParams& other) const override; // the very same bitmap
    void Serialize(CArchive& archive) override;

protected:
    bool Transform(const O2DLtPlanar&, O2DLtPlanar&) override { return false; }
    bool Scale(double) override { return false; }
    bool Scale(double, double) override { return false; }

private:
    Kernel::CPtr<const Kernel::CBaseBitmap> m_bitmap;
    CRect m_part;
};

} // namespace OrvanAV::Sources
