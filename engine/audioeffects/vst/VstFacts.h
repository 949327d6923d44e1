#pragma once

// What the file of a plug-in holds. It is opened to find out, which may crash or hang: `vst-probe` does it in a process
// of its own, and this is its answer.

#include "engine/audioeffects/vst/VstState.h"
#include "platform/base/String.h"

namespace OrvanAV {

struct VstFacts {
    bool isUsable = false; // an effect that turns two channels into two
    std::int32_t id = 0;
    CString name;                        // that its makers gave it
    Kernel::CPtr<const CVstState> state; // with which it starts; may be null

    static VstFacts FindOut(const CString& path);
    void Serialize(CArchive& archive);
};

} // namespace OrvanAV
