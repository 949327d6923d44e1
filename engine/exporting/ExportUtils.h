#pragma once

// Before a film is exported: what of it need not be made again.

#include "engine/exporting/Exporter.h"

namespace OrvanAV {

class RenderServices;
namespace Rec {
class CRecList;
}

// For discs: the range shows one recording and nothing else, and that is already as the options want it. Then its
// pictures go out as they lie there, which is much faster and loses nothing.
std::optional<CopiedVideo> FindCopiedVideo(RenderServices& engine, const Rec::CRecList& film, const CTRange& range,
                                           const CExportOptions& options);

} // namespace OrvanAV
