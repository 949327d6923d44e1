#include "engine/text/BrushPen.h"

#include "engine/text/ByValue.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

IMPLEMENT_SERIAL(CBrush, CObject, 1)
IMPLEMENT_SERIAL(CPen, CBrush, 1)

void CBrush::Transform(const CRect& target, const CRect& source) {
    for (OrvanGDI::CFill* const fill : {m_fill.Get(), m_transparency.Get()}) {
        if (fill) {
            fill->Transform(O2DLtGeneral::FromTo(source, target));
        }
    }
}

void CBrush::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    SerializeByValue(archive, m_fill);
    SerializeByValue(archive, m_transparency);
}

void CPen::Serialize(CArchive& archive) {
    CBrush::Serialize(archive);
    SerializeByValue(archive, m_style);
}

} // namespace OrvanAV
