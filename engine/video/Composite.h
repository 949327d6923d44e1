#pragma once

#include "engine/video/Command.h"

#include <map>

namespace OrvanAV::Cmd {

class CCompPin;

// The side of a composite's pin to which the commands inside are connected.
class CInternalPin : public CPin {
public:
    CInternalPin(Direction direction, CCompPin* outside) : CPin(direction, nullptr), m_outside(outside) {}
    void SetConfig(const CConfig* config) override; // goes on outside
    std::unique_ptr<CConfig> GetOffer() override;
    std::uint64_t GetDigest(CDigestMemo& digests) const override;

private:
    CCompPin* const m_outside;
};

// A pin of a composite: stands for a pin of one of the commands inside.
class CCompPin : public CPin {
public:
    CCompPin(Direction direction, CCmd* owner, const CRuntimeClass* dataClass = nullptr);
    std::unique_ptr<CPin> Clone(CCmd* owner) const override; // without anything inside
    void SetConfig(const CConfig* config) override;          // goes on inside
    std::unique_ptr<CConfig> GetOffer() override;

    CInternalPin& GetInternal() { return m_internal; }
    const CInternalPin& GetInternal() const { return m_internal; }

private:
    CInternalPin m_internal;
};

// A command made of a graph of commands. The whole graph for a frame is one composite.
class CComposite : public CCmd {
    DECLARE_DYNCREATE(CComposite)
public:
    CComposite() : CCmd(0, 0) {}
    ~CComposite() override;

    // Holds the command from now on. A negative id means the next one. False when it is in a composite already.
    bool AddCommand(CCmd* command, std::int32_t id = -1);
    bool RemoveCommand(CCmd* command); // leaves its connections; it ends here when nobody else holds it
    bool AddInput(CPin* inner);        // the pin of a command inside becomes one of the composite's
    bool AddOutput(CPin* inner);

    int GetCommandCount() const { return static_cast<int>(m_commands.size()); }
    CCmd* GetCommand(int position) const { return m_commands[static_cast<std::size_t>(position)]; }
    int GetPositionOf(const CCmd* command) const; // -1 when it is not here
    CCmd* FindCommandById(std::int32_t id) const; // or null
    CPin* GetInnerInputPin(int index) const;      // the pin inside that the composite's one stands for
    CPin* GetInnerOutputPin(int index) const;

    bool Flatten();  // puts the content of every composite inside in its place
    bool Dissolve(); // moves its own content up into its parent

    void Serialize(CArchive& archive) override;
    CCmd* Clone() const override; // with all its commands
    std::unique_ptr<CCmdMemento> CreateMemento() override;
    double GetOwnCost() const override;
    bool IsIdentity() const override;

    void WriteDotNode(std::FILE*) const override {} // shows only what is inside
    void WriteDot(std::FILE* file) const;
    void WriteDotFile(const CString& path) const;

protected:
    CmdResult Execute() override;
    CmdResult ExecuteGraph(CDigestMemo& digests) override;
    void OnOutputConfigured(int) override {} // the pins hand it on

private:
    bool AddInnerPin(CPin* inner, CPin::Direction direction);
    CCompPin* GetCompPin(CPin* pin) const { return static_cast<CCompPin*>(pin); }

    std::vector<Kernel::CPtr<CCmd>> m_commands;
    std::map<std::int32_t, int> m_positions; // by id
    std::int32_t m_nextID = 0;
};

// Calls what(command) for each command of class T that the composite holds itself.
template<class T, class F>
void ForEachCommand(const CComposite& composite, F what) {
    for (int i = 0; i < composite.GetCommandCount(); ++i) {
        if (auto* const command = dynamic_cast<T*>(composite.GetCommand(i))) {
            what(*command);
        }
    }
}

} // namespace OrvanAV::Cmd
