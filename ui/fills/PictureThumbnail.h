#pragma once

#include "platform/drawing/LtBitmap.h"

class CString;

// The picture ROOT/PLACE in small, at most 85 x 64; null when it can't be read. Photos take long to read, so small
// pictures are kept among the user's settings, until their large ones change.
Kernel::CPtr<OrvanGDI::CLtBitmap> GetPictureThumbnail(const CString& root, const CString& place);
