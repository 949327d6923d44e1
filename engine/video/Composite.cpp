#include "engine/video/Composite.h"

#include "engine/video/Memento.h"
#include "platform/base/Archive.h"
#include "platform/base/Path.h"

namespace OrvanAV::Cmd {

IMPLEMENT_DYNCREATE(CComposite, CCmd)

// --- Pins ----------------------------------------------------------------------------------------------------------
void CInternalPin::SetConfig(const CConfig* config) {
    CPin::SetConfig(config);
    if (m_outside->GetPeer()) {
        m_outside->GetPeer()->SetConfig(config);
    }
}

std::unique_ptr<CConfig> CInternalPin::GetOffer() {
    return IsInput() ? CPin::GetOffer() : m_outside->GetOffer();
}

// Commands inside are told apart by which input they read, whatever comes in there.
std::uint64_t CInternalPin::GetDigest(CDigestMemo&) const {
    return 2 + static_cast<std::uint64_t>(m_outside->GetOwner()->GetIndexOf(m_outside));
}

CCompPin::CCompPin(Direction direction, CCmd* owner, const CRuntimeClass* dataClass)
    : CPin(direction, owner, dataClass), m_internal(direction == Input ? Output : Input, this) {
    m_internal.SetDataClass(dataClass);
}

std::unique_ptr<CPin> CCompPin::Clone(CCmd* owner) const {
    return std::make_unique<CCompPin>(IsInput() ? Input : Output, owner);
}

void CCompPin::SetConfig(const CConfig* config) {
    CPin::SetConfig(config);
    if (m_internal.GetPeer()) {
        m_internal.GetPeer()->SetConfig(config);
    }
}

std::unique_ptr<CConfig> CCompPin::GetOffer() {
    return IsInput() ? CPin::GetOffer() : m_internal.GetOffer();
}

// --- Content -------------------------------------------------------------------------------------------------------
CComposite::~CComposite() {
    for (CCmd* const command : m_commands) { // others may hold them still
        command->m_parent = nullptr;
        command->m_id = -1;
    }
}

bool CComposite::AddCommand(CCmd* command, std::int32_t id) {
    if (command->m_parent) {
        return false;
    }
    command->m_id = id < 0 ? m_nextID : id;
    command->m_parent = this;
    m_nextID = std::max(m_nextID, command->m_id + 1);
    m_positions.emplace(command->m_id, GetCommandCount());
    m_commands.emplace_back(command);
    return true;
}

bool CComposite::RemoveCommand(CCmd* command) {
    const int position = GetPositionOf(command);
    if (position < 0) {
        return false;
    }
    m_positions.erase(command->m_id);
    for (auto& [id, other] : m_positions) {
        other -= other > position;
    }
    command->m_parent = nullptr;
    command->m_id = -1;
    m_commands.erase(m_commands.begin() + position);
    return true;
}

int CComposite::GetPositionOf(const CCmd* command) const {
    const auto found = command->m_parent == this ? m_positions.find(command->m_id) : m_positions.end();
    return found == m_positions.end() ? -1 : found->second;
}

CCmd* CComposite::FindCommandById(std::int32_t id) const {
    const auto found = m_positions.find(id);
    return found == m_positions.end() ? nullptr : GetCommand(found->second);
}

bool CComposite::AddInnerPin(CPin* inner, CPin::Direction direction) {
    auto pin = std::make_unique<CCompPin>(direction, this, inner ? inner->GetDataClass() : nullptr);
    if (!pin->GetInternal().Connect(inner, true)) {
        return false;
    }
    AddPin(std::move(pin));
    return true;
}

bool CComposite::AddInput(CPin* inner) {
    return AddInnerPin(inner, CPin::Input);
}

bool CComposite::AddOutput(CPin* inner) {
    return AddInnerPin(inner, CPin::Output);
}

CPin* CComposite::GetInnerInputPin(int index) const {
    return GetCompPin(GetInputPin(index))->GetInternal().GetPeer();
}

CPin* CComposite::GetInnerOutputPin(int index) const {
    return GetCompPin(GetOutputPin(index))->GetInternal().GetPeer();
}

// --- Running -------------------------------------------------------------------------------------------------------
CmdResult CComposite::Execute() {
    CDigestMemo digests;
    return ExecuteGraph(digests);
}

CmdResult CComposite::ExecuteGraph(CDigestMemo& digests) {
    for (int i = 0; i < GetInputCount(); ++i) {
        if (CPin* const inner = GetInnerInputPin(i)) {
            inner->SetData(GetInputPin(i)->GetData());
        }
        GetInputPin(i)->SetData(nullptr);
    }
    CmdResult result = CmdDone;
    for (int i = 0; i < GetOutputCount(); ++i) {
        const CPin* const inner = GetInnerOutputPin(i);
        const CmdResult pulled = inner && inner->GetOwner() ? inner->GetOwner()->Pull(digests) : CmdDone;
        if (pulled == CmdFailed) {
            return CmdFailed;
        }
        result = std::min(result, pulled);
    }
    if (result != CmdDone) {
        return result;
    }
    for (int i = 0; i < GetOutputCount(); ++i) {
        if (CPin* const inner = GetInnerOutputPin(i)) {
            GetOutputPin(i)->SetData(inner->GetData());
            inner->SetData(nullptr);
        }
    }
    return CmdDone;
}

double CComposite::GetOwnCost() const {
    CDigestMemo digests;
    double cost = 0;
    for (int i = 0; i < GetOutputCount(); ++i) {
        const CPin* const inner = GetInnerOutputPin(i);
        cost += inner && inner->GetOwner() ? inner->GetOwner()->GetCost(digests) : 0;
    }
    return cost;
}

bool CComposite::IsIdentity() const {
    if (GetInputCount() != 1 || GetOutputCount() != 1) {
        return false;
    }
    const CPin* const end = &GetCompPin(GetOutputPin(0))->GetInternal();
    const CPin* pin = GetInnerInputPin(0);
    while (pin && pin != end) {
        const CCmd* const command = pin->GetOwner();
        pin = command && command->IsIdentity() ? command->GetOutputPin(0)->GetPeer() : nullptr;
    }
    return pin == end;
}

// --- Editing -------------------------------------------------------------------------------------------------------
bool CComposite::Flatten() {
    bool isFlat = true;
    for (int i = 0; i < GetCommandCount();) {
        auto* const inner = dynamic_cast<CComposite*>(GetCommand(i));
        const bool isGone = inner && inner->Dissolve() && RemoveCommand(inner);
        isFlat = isFlat && (isGone || !inner);
        i += !isGone;
    }
    return isFlat;
}

bool CComposite::Dissolve() {
    CComposite* const parent = GetParent();
    if (!parent) {
        return false;
    }
    while (!m_commands.empty()) {
        const Kernel::CPtr<CCmd> command = m_commands.front();
        RemoveCommand(command);
        parent->AddCommand(command);
    }
    const auto join = [this](CPin* pin) {
        CPin* const outer = pin->Disconnect();
        CPin* const inner = GetCompPin(pin)->GetInternal().Disconnect();
        if (outer && inner) {
            inner->Connect(outer, true);
        }
    };
    for (int i = 0; i < GetInputCount(); ++i) {
        join(GetInputPin(i));
    }
    for (int i = 0; i < GetOutputCount(); ++i) {
        join(GetOutputPin(i));
    }
    RemovePins();
    return true;
}

CCmd* CComposite::Clone() const {
    auto* const clone = new CComposite;
    clone->SetCacheable(CCmd::IsCacheable());
    for (CCmd* const command : m_commands) {
        clone->AddCommand(command->Clone(), command->GetID());
    }
    const auto twin = [&](const CPin* pin) -> CPin* { // of a pin inside; null for what is not a command's
        const CCmd* const owner = pin ? pin->GetOwner() : nullptr;
        if (!owner || GetPositionOf(owner) < 0) {
            return nullptr;
        }
        const CCmd* const cloned = clone->GetCommand(GetPositionOf(owner));
        const int index = owner->GetIndexOf(pin);
        return pin->IsInput() ? cloned->GetInputPin(index) : cloned->GetOutputPin(index);
    };
    for (const CCmd* const command : m_commands) {
        for (int i = 0; i < command->GetOutputCount(); ++i) {
            ConnectPins(twin(command->GetOutputPin(i)), twin(command->GetOutputPin(i)->GetPeer()));
        }
    }
    for (int i = 0; i < GetInputCount(); ++i) {
        clone->AddInput(twin(GetInnerInputPin(i)));
    }
    for (int i = 0; i < GetOutputCount(); ++i) {
        clone->AddOutput(twin(GetInnerOutputPin(i)));
    }
    return clone;
}

std::unique_ptr<CCmdMemento> CComposite::CreateMemento() {
    return std::make_unique<CCmdMementos>(*this);
}

// The results of its outputs say all about the commands that they come from.
void CComposite::Serialize(CArchive& archive) {
    CDigestMemo digests;
    archive << std::int32_t{GetOutputCount()};
    for (int i = 0; i < GetOutputCount(); ++i) {
        const CPin* const inner = GetInnerOutputPin(i);
        const std::uint64_t digest = inner ? inner->GetDigest(digests) : 1;
        if (digest == 0) {
            AfxThrowNotSupportedException(); // what cannot be told inside cannot be told of the whole
        }
        archive << digest;
    }
}

// --- For people ----------------------------------------------------------------------------------------------------
void CComposite::WriteDot(std::FILE* file) const {
    std::fputs("digraph G {\n\tsize=\"40,4\"\n\trankdir=LR\n\tnode [shape=box, fontname=\"Verdana\", fontsize=\"10\", "
               "fixedsize=\"true\", width=\"1.5\", height=\"0.5\"];\n",
               file);
    for (const CCmd* const command : m_commands) {
        command->WriteDotNode(file);
    }
    std::fputc('}', file);
}

void CComposite::WriteDotFile(const CString& path) const {
    if (std::FILE* const file = std::fopen(ToNative(path).c_str(), "w")) {
        WriteDot(file);
        std::fclose(file);
    }
}

} // namespace OrvanAV::Cmd
