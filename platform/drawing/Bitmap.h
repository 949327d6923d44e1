#pragma once

#include "platform/base/Object.h"
#include "platform/common/PropHandler.h"
#include "platform/raster/BaseBitmap.h"

namespace OrvanGDI {

// A bitmap that can stand in archives as an object: write it with WriteObject.
class CBitmap : public Kernel::CBaseBitmap, public CObject, public IPropHandler {
    DECLARE_DYNAMIC(CBitmap)
public:
    void Serialize(CArchive& archive) override { CBaseBitmap::Serialize(archive); }
};

CArchive& operator>>(CArchive& archive, CBitmap*& bitmap); // null is allowed

} // namespace OrvanGDI
