#pragma once

// Entries of the galleries made from a page, for those who design them.

#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlTemplate.h"

// The page's layout, with everything where it lies now. That for the other shape of television stays as it was. Null
// when the page has none.
Kernel::CPtr<XmlMultiDocSizeLayout> CaptureLayout(const BurnDoc& document, const Page& page, const CString& name);
Kernel::CPtr<XmlTemplate> CaptureTemplate(const Page& page, const CString& name);
