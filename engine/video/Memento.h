#pragma once

// Puts commands back where they were, with the settings that they had.

#include "engine/video/Composite.h"

namespace OrvanAV::Cmd {

class CCmdMemento {
public:
    explicit CCmdMemento(CCmd& command) { Capture(command); }
    virtual ~CCmdMemento() = default;
    CCmdMemento(const CCmdMemento&) = delete;
    CCmdMemento& operator=(const CCmdMemento&) = delete;

    void Capture(CCmd& command);
    virtual void Restore(); // under a new id

protected:
    CCmdMemento() = default;

private:
    // A pin at the other end of a connection. Restoring gives commands new pins, so theirs are found by number.
    struct Peer {
        explicit Peer(CPin* pin);
        CPin* Find() const; // null when there was none

        Kernel::CPtr<CCmd> owner;
        bool isInput = false;
        int index = 0;
        CPin* pin; // of a composite, which has no owner
    };

    Kernel::CPtr<CCmd> m_snapshot;
    Kernel::CPtr<CCmd> m_command;
    Kernel::CPtr<CComposite> m_parent;
    std::vector<Peer> m_inputPeers;
    std::vector<Peer> m_outputPeers;
};

// All commands of a composite.
class CCmdMementos : public CCmdMemento {
public:
    explicit CCmdMementos(const CComposite& composite) { Capture(composite); }

    void Capture(const CComposite& composite);
    void AddMemento(CCmd& command) { m_mementos.push_back(command.CreateMemento()); }
    void Restore() override;

private:
    std::vector<std::unique_ptr<CCmdMemento>> m_mementos;
};

} // namespace OrvanAV::Cmd
