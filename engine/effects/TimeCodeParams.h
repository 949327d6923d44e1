#pragma once

#include "engine/effects/FilledSourceParams.h"

namespace OrvanAV::Sources {

// The time since its clip began, such as 0:01:05.250, in the top left corner of the frame.
class CTimeCodeParams : public COutlineSourceParams {
public:
    void SetTime(CTPos time) { m_time = time; }
    CString GetText() const;

    CRect GetBox() const override;
    void Draw(CGDIContext& context) const override;

    CTimeCodeParams* Clone() const override { return new CTimeCodeParams(*this); }
    CTimeCodeParams* TweenAbsolute(const CTPos& position) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    CTPos m_time;
};

} // namespace OrvanAV::Sources
