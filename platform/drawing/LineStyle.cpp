#include "platform/drawing/LineStyle.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanGDI {

IMPLEMENT_SERIAL(CLineStyle, CObject, 1 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(CLineStyleSolid, CLineStyle, 1 | CRuntimeClass::Versionable)

bool CLineStyle::operator==(const CLineStyle& other) const {
    return GetRuntimeClass() == other.GetRuntimeClass() && m_width == other.m_width &&
           m_behindFill == other.m_behindFill;
}

O2DDblRect CLineStyle::GetBBox(const O2DPolyCurve& outline) const {
    O2DDblRect box = outline.GetBBox();
    if (!IsNone()) {
        box.Inflate(m_width / 2, m_width / 2);
    }
    return box;
}

void CLineStyle::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_width);
    OCFF::Serialize(archive, m_behindFill);
}

} // namespace OrvanGDI
