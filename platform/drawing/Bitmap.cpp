#include "platform/drawing/Bitmap.h"

#include "platform/base/Archive.h"

namespace OrvanGDI {

// Not by its plain name, which is that of the bitmaps that device contexts draw with.
IMPLEMENT_RUNTIMECLASS_(CBitmap, CObject, "OrvanGDI::CBitmap", CRuntimeClass::NoSchema, nullptr)

CArchive& operator>>(CArchive& archive, CBitmap*& bitmap) {
    bitmap = dynamic_cast<CBitmap*>(archive.ReadObject(RUNTIME_CLASS(CBitmap)));
    return archive;
}

} // namespace OrvanGDI
