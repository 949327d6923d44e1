#include "engine/video/Memento.h"

namespace OrvanAV::Cmd {

CCmdMemento::Peer::Peer(CPin* peer) : pin(peer) {
    if (pin && pin->GetOwner()) {
        owner = pin->GetOwner();
        isInput = pin->IsInput();
        index = owner->GetIndexOf(pin);
    }
}

CPin* CCmdMemento::Peer::Find() const {
    return !owner ? pin : isInput ? owner->GetInputPin(index) : owner->GetOutputPin(index);
}

void CCmdMemento::Capture(CCmd& command) {
    m_snapshot = command.Clone();
    m_command = &command;
    m_parent = command.GetParent();
    m_inputPeers.clear();
    m_outputPeers.clear();
    for (int i = 0; i < command.GetInputCount(); ++i) {
        m_inputPeers.emplace_back(command.GetInputPin(i)->GetPeer());
    }
    for (int i = 0; i < command.GetOutputCount(); ++i) {
        m_outputPeers.emplace_back(command.GetOutputPin(i)->GetPeer());
    }
}

void CCmdMemento::Restore() {
    m_command->Detach();
    m_command->CopyFrom(*m_snapshot);
    if (m_parent) {
        m_parent->AddCommand(m_command);
    }
    const auto connect = [](CPin* pin, const Peer& recorded) {
        if (CPin* const peer = recorded.Find()) {
            peer->Disconnect();
            ConnectPins(pin, peer);
        }
    };
    for (std::size_t i = 0; i < m_inputPeers.size(); ++i) {
        connect(m_command->GetInputPin(static_cast<int>(i)), m_inputPeers[i]);
    }
    for (std::size_t i = 0; i < m_outputPeers.size(); ++i) {
        connect(m_command->GetOutputPin(static_cast<int>(i)), m_outputPeers[i]);
    }
}

void CCmdMementos::Capture(const CComposite& composite) {
    m_mementos.clear();
    for (int i = 0; i < composite.GetCommandCount(); ++i) {
        AddMemento(*composite.GetCommand(i));
    }
}

void CCmdMementos::Restore() {
    for (auto memento = m_mementos.rbegin(); memento != m_mementos.rend(); ++memento) {
        (*memento)->Restore();
    }
}

} // namespace OrvanAV::Cmd
