#pragma once

// Before a film is exported: what of it need not be made again.

#include "engine/exporting/Exporter.h"

namespace OrvanAV {

class RenderServices;
namespace Rec {
class CRecList;
}

struct CopiedStreams {
    std::optional<CopiedStream> video, audio;
};

// For discs, and for DV: where the range shows one recording and nothing else, and that is already as the options want
// it, its pictures go out as they lie there, which is much faster and loses nothing. The same of its sound. Together
// they take no more room than what the options ask for, or than there is on the disc, in bytes, if that is known.
//
// To find out, such a recording is read through once, which can take minutes. `stop` ends that. Any thread.
CopiedStreams FindCopiedStreams(RenderServices& engine, const Rec::CRecList& pictures, const Rec::CRecList& sound,
                                const CTRange& range, const CExportOptions& options, const std::atomic<bool>& stop,
                                ULONGLONG room = 0);

} // namespace OrvanAV
