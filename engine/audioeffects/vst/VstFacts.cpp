#include "engine/audioeffects/vst/VstFacts.h"

#include "engine/audioeffects/vst/VstInstance.h"
#include "platform/common/FileName.h"

namespace OrvanAV {

VstFacts VstFacts::FindOut(const CString& path) {
    VstFacts facts;
    if (const Kernel::CPtr<CVstInstance> instance = CVstInstance::Open(path)) {
        facts.isUsable = !instance->IsSynth() && instance->GetInputCount() == 2 && instance->GetOutputCount() == 2;
        facts.id = instance->GetUniqueId();
        facts.name = instance->GetName();
        facts.state = facts.isUsable ? instance->GetState() : nullptr;
    }
    if (facts.name.IsEmpty()) {
        facts.name = OCFileName::GetTitle(path);
    }
    return facts;
}

void VstFacts::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << isUsable << id << name << state.Get();
    } else {
        CVstState* read = nullptr;
        archive >> isUsable >> id >> name >> read;
        state = read;
    }
}

} // namespace OrvanAV
