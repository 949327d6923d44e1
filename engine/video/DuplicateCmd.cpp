#include "engine/video/DuplicateCmd.h"

#include "platform/base/Archive.h"

namespace OrvanAV::Cmd {

IMPLEMENT_DYNCREATE(CDuplicateCmd, CCmd)

void CDuplicateCmd::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << std::int32_t{10} << std::int32_t{GetOutputCount()};
    }
}

std::unique_ptr<CConfig> CDuplicateCmd::GetPreConfig(const CPin&) {
    if (!std::exchange(m_hasAsked, true)) {
        GetInputPin(0)->QueryPreConfig();
    }
    const CConfig* const known = GetInputPin(0)->GetPreConfig();
    return known ? known->Clone() : nullptr;
}

CmdResult CDuplicateCmd::Execute() {
    CData* const data = GetInputPin(0)->GetData();
    for (int i = 0; data && i < GetOutputCount(); ++i) {
        if (GetOutputPin(i)->GetPeer()) {
            GetOutputPin(i)->SetData(data);
        }
    }
    return data ? CmdDone : CmdFailed;
}

} // namespace OrvanAV::Cmd
