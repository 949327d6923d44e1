#pragma once

// How much of a disc a film takes, and the other way round. All in bytes.

#include "discdesigner/templates/DocSize.h"
#include "engine/foundation/TimeBase.h"
#include "platform/base/String.h"

class XmlPage;

ULONGLONG EstimateVOBSize(const DocSize& disc, ULONGLONG mpegSize); // of MPEG files, once they are on the disc
// The same of a whole film. A second of a Video CD takes as much as any other, so its size is known.
ULONGLONG EstimateFilmSize(const DocSize& disc, ULONGLONG mpegSize, OrvanAV::CTDur duration);
ULONGLONG EstimateMPEGSize(const DocSize& disc, ULONGLONG discSize);
ULONGLONG EstimateMenuSize(const DocSize& disc, const XmlPage& page);
ULONGLONG EstimateMenuSize(const DocSize& disc, const CString& design); // of all pages, as XML
ULONGLONG GetSafetySpace(const DocSize& disc);                          // that stays free
ULONGLONG GetUsualCapacity(const DocSize& disc);
