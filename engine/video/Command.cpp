#include "engine/video/Command.h"

#include "engine/mining/Mine.h"
#include "engine/video/Composite.h"
#include "engine/video/DataCache.h"
#include "engine/video/Memento.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"

#include <algorithm>

namespace OrvanAV::Cmd {

IMPLEMENT_DYNAMIC(CData, CObject)
IMPLEMENT_DYNAMIC(CCmd, CObject)
IMPLEMENT_DYNAMIC(CAVCmd, CCmd)

// --- Pins ----------------------------------------------------------------------------------------------------------
std::unique_ptr<CPin> CPin::Clone(CCmd* owner) const {
    auto clone = std::make_unique<CPin>(m_direction, owner, m_dataClass);
    clone->m_config = m_config ? m_config->Clone() : nullptr;
    clone->m_preConfig = m_preConfig ? m_preConfig->Clone() : nullptr;
    return clone;
}

bool CPin::CanConnect(const CPin* other) const {
    if (!other) {
        return true;
    }
    if (m_direction == other->m_direction || m_peer || other->m_peer) {
        return false;
    }
    const CRuntimeClass* const made = IsInput() ? other->m_dataClass : m_dataClass;
    const CRuntimeClass* const accepted = IsInput() ? m_dataClass : other->m_dataClass;
    return !made || !accepted || made->IsDerivedFrom(accepted);
}

bool CPin::Connect(CPin* other, bool propagate) {
    if (!other || !CanConnect(other)) {
        return false;
    }
    m_peer = other;
    other->m_peer = this;
    CPin* const input = IsInput() ? this : other;
    if (propagate && input->m_config) {
        input->m_peer->SetConfig(input->m_config.get());
    }
    return true;
}

CPin* CPin::Disconnect() {
    if (m_peer) {
        m_peer->m_peer = nullptr;
    }
    return std::exchange(m_peer, nullptr);
}

bool CPin::SetData(CData* data) {
    const bool accepted = Accepts(data);
    if (accepted) {
        m_data = CDataPtr(data);
    }
    return accepted;
}

void CPin::SetConfig(const CConfig* config) {
    if (config ? m_config && config->IsEqual(*m_config) : !m_config) {
        return;
    }
    m_config = config ? config->Clone() : nullptr;
    if (m_owner) {
        m_owner->OnPinConfigured(*this);
    }
}

void CPin::MergeConfig(const CConfig& config) {
    if (m_config) {
        m_config->Merge(config);
    } else {
        m_config = config.Clone();
    }
}

const CConfig* CPin::QueryPreConfig() {
    m_preConfig = GetOffer();
    return m_preConfig.get();
}

std::unique_ptr<CConfig> CPin::GetOffer() {
    if (IsInput()) {
        return m_peer ? m_peer->GetOffer() : nullptr;
    }
    return m_owner ? m_owner->GetPreConfig(*this) : nullptr;
}

std::uint64_t CPin::GetDigest(CDigestMemo& digests) const {
    const std::uint64_t made = m_owner ? m_owner->GetDigest(digests) : 0;
    return made == 0 ? 0 : made + static_cast<std::uint64_t>(m_owner->GetIndexOf(this));
}

bool ConnectPins(CPin* first, CPin* second) {
    return first->Connect(second, true);
}

// --- Commands ------------------------------------------------------------------------------------------------------
CCmd::CCmd(int inputCount, int outputCount) {
    for (int i = 0; i < inputCount; ++i) {
        AddPin(std::make_unique<CPin>(CPin::Input, this));
    }
    for (int i = 0; i < outputCount; ++i) {
        AddPin(std::make_unique<CPin>(CPin::Output, this));
    }
}

CCmd::CCmd(const CCmd& other)
    : CObject(other), Kernel::CRefCount(other), m_id(other.m_id), m_cacheable(other.m_cacheable) {
    CopyPins(other);
}

CCmd::~CCmd() = default;

void CCmd::AddPin(std::unique_ptr<CPin> pin) {
    (pin->IsInput() ? m_inputs : m_outputs).push_back(std::move(pin));
}

void CCmd::CopyPins(const CCmd& other) {
    RemovePins();
    for (const auto* const pins : {&other.m_inputs, &other.m_outputs}) {
        for (const auto& pin : *pins) {
            AddPin(pin->Clone(this));
        }
    }
}

void CCmd::SetPinDataClass(const CRuntimeClass* dataClass) {
    for (auto* const pins : {&m_inputs, &m_outputs}) {
        for (const auto& pin : *pins) {
            pin->SetDataClass(dataClass);
        }
    }
}

int CCmd::GetIndexOf(const CPin* pin) const {
    const auto& pins = pin->IsInput() ? m_inputs : m_outputs;
    const auto found = std::find_if(pins.begin(), pins.end(), [&](const auto& own) { return own.get() == pin; });
    return found == pins.end() ? -1 : static_cast<int>(found - pins.begin());
}

void CCmd::CopyFrom(const CCmd& other) {
    CopyPins(other);
    m_id = other.m_id;
    m_cache = other.m_cache;
    m_cacheable = other.m_cacheable;
}

CCmd* CCmd::Clone() const {
    CObject* const object = GetRuntimeClass()->CreateObject();
    auto* const clone = dynamic_cast<CCmd*>(object);
    if (!clone) {
        delete object;
        return nullptr;
    }
    clone->CopyFrom(*this);
    return clone;
}

std::unique_ptr<CCmdMemento> CCmd::CreateMemento() {
    return std::make_unique<CCmdMemento>(*this);
}

// --- Pulling -------------------------------------------------------------------------------------------------------
CDataCache* CCmd::FindCache() const {
    CDataCache* cache = IsCacheable() ? m_cache : nullptr;
    for (const CCmd* above = m_parent; IsCacheable() && !cache && above; above = above->m_parent) {
        cache = above->m_cache;
    }
    return cache;
}

CmdResult CCmd::Pull() {
    CDigestMemo digests;
    return Pull(digests);
}

CmdResult CCmd::Pull(CDigestMemo& digests) {
    if (m_outputs.empty()) {
        return CmdDone;
    }
    CDataCache* const cache = FindCache();
    const bool isDone = std::all_of(m_outputs.begin(), m_outputs.end(), [](auto& pin) { return pin->HasValidData(); });
    if (!isDone && !(cache && cache->Lookup(*this, digests))) {
        CmdResult result = PullInputs(digests);
        if (result == CmdDone) {
            result = ExecuteGraph(digests);
        }
        if (result != CmdDone) {
            return result;
        }
        for (const auto& pin : m_outputs) {
            if (pin->GetData()) {
                pin->GetData()->SetValid();
            }
        }
        if (cache) {
            cache->Store(*this, digests);
        }
    }
    for (const auto& pin : m_inputs) {
        pin->SetData(nullptr);
    }
    return CmdDone;
}

// What has come in stays when another input is not ready, so that its producer is not pulled again.
CmdResult CCmd::PullInputs(CDigestMemo& digests) {
    CmdResult result = CmdDone;
    for (const auto& pin : m_inputs) {
        CPin* const producer = pin->GetPeer();
        if (!producer || pin->HasValidData()) {
            continue;
        }
        if (!producer->HasValidData() && producer->GetOwner()) {
            const CmdResult pulled = producer->GetOwner()->Pull(digests);
            if (pulled == CmdFailed) {
                return CmdFailed;
            }
            if (pulled == CmdNotReady) {
                result = CmdNotReady;
                continue;
            }
        }
        pin->SetData(producer->GetData());
        producer->SetData(nullptr);
    }
    return result;
}

double CCmd::GetCost(CDigestMemo& digests) const {
    CDataCache* const cache = FindCache();
    if (cache && cache->Contains(*this, digests)) {
        return 0;
    }
    double cost = GetOwnCost();
    for (const auto& pin : m_inputs) {
        if (pin->GetPeer() && pin->GetPeer()->GetOwner()) {
            cost += pin->GetPeer()->GetOwner()->GetCost(digests);
        }
    }
    return cost;
}

// --- Telling commands apart ----------------------------------------------------------------------------------------
void CCmd::Serialize(CArchive& archive) {
    if (archive.IsStoring()) {
        archive << std::int32_t{11};
        Kernel::CRefCount::Serialize(archive);
        archive << CString::FromUtf8(GetRuntimeClass()->m_lpszClassName) << m_cacheable;
    }
}

namespace {

class DigestFile : public CFile {
public:
    void Write(const void* buffer, UINT count) override {
        const auto* const bytes = static_cast<const BYTE*>(buffer);
        for (UINT i = 0; i < count; ++i) {
            digest = (digest ^ bytes[i]) * 0x100000001B3u;
        }
    }
    void Flush() override {}

    std::uint64_t digest = 0xCBF29CE484222325u;
};

} // namespace

std::uint64_t CCmd::GetDigest(CDigestMemo& digests) const {
    if (const auto known = digests.find(this); known != digests.end()) {
        return known->second;
    }
    std::uint64_t digest = 0;
    try {
        DigestFile file;
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        archive << std::string_view(GetRuntimeClass()->m_lpszClassName);
        const_cast<CCmd*>(this)->Serialize(archive);
        bool isKnown = true;
        for (const auto& pin : m_inputs) {
            const std::uint64_t input = pin->GetPeer() ? pin->GetPeer()->GetDigest(digests) : 1;
            isKnown = isKnown && input != 0;
            archive << input;
        }
        archive.Flush();
        digest = isKnown ? file.digest : 0;
    } catch (CException* exception) {
        exception->Delete();
    }
    return digests[this] = digest;
}

std::uint32_t CCmd::GetHash() const {
    CDigestMemo digests;
    return static_cast<std::uint32_t>(GetDigest(digests));
}

// --- Configuring ---------------------------------------------------------------------------------------------------
std::unique_ptr<CConfig> CCmd::GetPreConfig(const CPin&) {
    std::unique_ptr<CConfig> all;
    for (const auto& pin : m_inputs) {
        const CConfig* const input = pin->QueryPreConfig();
        if (all && input) {
            all->Merge(*input);
        } else if (input) {
            all = input->Clone();
        }
    }
    return all;
}

void CCmd::OnOutputConfigured(int output) {
    DeriveInputConfigs(output);
    for (const auto& pin : m_inputs) {
        if (pin->GetPeer()) {
            pin->GetPeer()->SetConfig(pin->GetConfig());
        }
    }
}

// Several readers get, together, what each of them needs.
void CCmd::DeriveInputConfigs(int output) {
    if (const CConfig* const config = GetOutputPin(output)->GetConfig()) {
        for (const auto& pin : m_inputs) {
            pin->MergeConfig(*config);
        }
    }
}

// --- Editing a graph -----------------------------------------------------------------------------------------------
void CCmd::DisconnectAll() {
    for (auto* const pins : {&m_inputs, &m_outputs}) {
        for (const auto& pin : *pins) {
            pin->Disconnect();
        }
    }
}

bool CCmd::Bypass() {
    if (m_inputs.size() != m_outputs.size()) {
        return false;
    }
    bool isConnected = true;
    for (std::size_t i = 0; i < m_inputs.size(); ++i) {
        CPin* const producer = m_inputs[i]->Disconnect();
        CPin* const reader = m_outputs[i]->Disconnect();
        if (producer && reader) {
            isConnected = producer->Connect(reader, true) && isConnected;
        }
    }
    if (m_parent) {
        m_parent->RemoveCommand(this);
    }
    return isConnected;
}

void CCmd::Detach() {
    DisconnectAll();
    if (m_parent) {
        m_parent->RemoveCommand(this);
    }
}

// --- For people ----------------------------------------------------------------------------------------------------
CString CCmd::GetName() const {
    return {};
}

void CCmd::WriteDotNode(std::FILE* file) const {
    const auto node = [](const CCmd* command) { return reinterpret_cast<std::uintptr_t>(command); };
    const char* const shape = m_inputs.empty() ? ", shape=ellipse" : "";
    std::fprintf(file, "x%08zX [label=\"%s\"%s];\n", node(this), GetDotLabel().ToUtf8().c_str(), shape);
    for (const auto& pin : m_outputs) {
        if (pin->GetPeer() && pin->GetPeer()->GetOwner()) {
            std::fprintf(file, "x%08zX -> x%08zX;\n", node(this), node(pin->GetPeer()->GetOwner()));
        }
    }
}

// --- Pictures and sound --------------------------------------------------------------------------------------------
CAVCmd::CAVCmd(int inputCount, int outputCount) : CCmd(inputCount, outputCount) {}

CAVCmd::~CAVCmd() {
    SetMine(nullptr);
}

void CAVCmd::SetMine(CMine* mine) {
    if (mine) {
        mine->AddRef();
    }
    if (CMine* const old = std::exchange(m_mine, mine)) {
        old->Release();
    }
}

} // namespace OrvanAV::Cmd
