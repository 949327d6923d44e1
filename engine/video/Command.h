#pragma once

// A frame, or a buffer of sound, is made by a graph of commands. A command has numbered input and output pins; an
// output pin is connected to one input pin at most, and data travels through them.
//
//   configure   the last command is told what is wanted (CConfig), and tells its producers what it needs for that; so
//               it goes on to the first ones
//   pull        a command pulls its producers, then executes. "Not ready" means: pull again when data has arrived
//
// One thread builds, configures and pulls a graph. Data and the result cache are shared by the graphs of all threads.

#include "engine/description/RenderTypes.h"
#include "engine/foundation/ContextCount.h"
#include "engine/video/CommandConfig.h"
#include "platform/base/Object.h"
#include "platform/base/String.h"

#include <cstdio>
#include <unordered_map>
#include <vector>

namespace OrvanAV {

class CHintsMap;
class CMine;
struct PrefetchDescriptor;

namespace Cmd {

class CCmd;
class CCmdMemento;
class CComposite;
class CDataCache;

// What travels between commands. Whoever finds it shared changes a clone instead.
class CData : public CObject, public Kernel::CRefCount {
    DECLARE_DYNAMIC(CData)
public:
    void Serialize(CArchive&) override {}
    virtual CData* Clone() const = 0;
    virtual bool IsUsable() const { return true; }
    virtual void AddUse() const { ++m_uses; }
    virtual void ReleaseUse() const { --m_uses; }
    virtual bool IsShared() const { return m_uses > 1; }

    bool IsValid() const { return m_valid; } // the command that made it has succeeded
    void SetValid() { m_valid = true; }

protected:
    CData() = default;
    CData(const CData& other) : CObject(other), Kernel::CRefCount(other), m_valid(other.m_valid.load()) {}
    CData& operator=(const CData&) = delete;

private:
    std::atomic<bool> m_valid = false; // data that is kept is used by several graphs
    mutable std::atomic<int> m_uses = 0;
};
using CDataPtr = CContextPtr<CData>;

// The digests worked out so far, as long as nobody changes the graph.
using CDigestMemo = std::unordered_map<const CCmd*, std::uint64_t>;

class CPin {
public:
    enum Direction { Input, Output };

    CPin(Direction direction, CCmd* owner, const CRuntimeClass* dataClass = nullptr)
        : m_direction(direction), m_owner(owner), m_dataClass(dataClass) {}
    virtual ~CPin() = default; // the peer keeps its link: disconnect first
    CPin(const CPin&) = delete;
    CPin& operator=(const CPin&) = delete;
    virtual std::unique_ptr<CPin> Clone(CCmd* owner) const; // without connection and data

    bool IsInput() const { return m_direction == Input; }
    CCmd* GetOwner() const { return m_owner; } // null inside the pins of a composite
    CPin* GetPeer() const { return m_peer; }   // or null

    bool CanConnect(const CPin* other) const;
    // Propagating tells the output side at once what the input side needs.
    bool Connect(CPin* other, bool propagate);
    CPin* Disconnect(); // the former peer

    const CRuntimeClass* GetDataClass() const { return m_dataClass; } // of what it accepts; null: all
    void SetDataClass(const CRuntimeClass* dataClass) { m_dataClass = dataClass; }
    bool Accepts(const CData* data) const { return !data || !m_dataClass || data->IsKindOf(m_dataClass); }
    CData* GetData() const { return m_data; }
    bool SetData(CData* data); // false, and nothing changed, when it is of another class
    bool HasValidData() const { return m_data && m_data->IsValid(); }

    const CConfig* GetConfig() const { return m_config.get(); } // or null
    virtual void SetConfig(const CConfig* config);              // tells the owner when it changes
    void SetConfigQuiet(std::unique_ptr<CConfig> config) { m_config = std::move(config); }
    void MergeConfig(const CConfig& config);

    // What the producer can deliver; null when it does not say. Asked once before the graph is configured.
    const CConfig* QueryPreConfig();
    const CConfig* GetPreConfig() const { return m_preConfig.get(); } // the last answer
    virtual std::unique_ptr<CConfig> GetOffer();

    virtual std::uint64_t GetDigest(CDigestMemo& digests) const; // of the data that an output delivers

private:
    const Direction m_direction;
    CCmd* const m_owner;
    CPin* m_peer = nullptr;
    CDataPtr m_data;
    const CRuntimeClass* m_dataClass;
    std::unique_ptr<CConfig> m_config;
    std::unique_ptr<CConfig> m_preConfig;
};

// Connects and propagates.
bool ConnectPins(CPin* first, CPin* second);

class CCmd : public CObject, public Kernel::CRefCount {
    DECLARE_DYNAMIC(CCmd)
public:
    ~CCmd() override;
    CCmd& operator=(const CCmd&) = delete;

    // All that the result depends on, beside what comes in. Writes only: for hashes.
    void Serialize(CArchive& archive) override;
    virtual void CopyFrom(const CCmd& other); // pins included, but not their connections
    virtual CCmd* Clone() const;              // or null
    virtual std::unique_ptr<CCmdMemento> CreateMemento();

    int GetInputCount() const { return static_cast<int>(m_inputs.size()); }
    int GetOutputCount() const { return static_cast<int>(m_outputs.size()); }
    CPin* GetInputPin(int index) const { return m_inputs[static_cast<std::size_t>(index)].get(); }
    CPin* GetOutputPin(int index) const { return m_outputs[static_cast<std::size_t>(index)].get(); }
    int GetIndexOf(const CPin* pin) const; // among the pins of its direction; -1 when it is not there

    CComposite* GetParent() const { return m_parent; }
    std::int32_t GetID() const { return m_id; } // within the composite; -1 while it is in none
    void SetCache(CDataCache* cache) { m_cache = cache; }
    void SetCacheable(bool cacheable) { m_cacheable = cacheable; }
    virtual bool IsCacheable() const { return m_cacheable; }

    CmdResult Pull();
    virtual CmdResult Pull(CDigestMemo& digests);
    virtual double GetCost(CDigestMemo& digests) const; // 0 when the cache has the result
    virtual double GetOwnCost() const { return 0; }

    // Of the command, its settings and everything that it gets its data from. 0: cannot be told, equal to no other.
    std::uint64_t GetDigest(CDigestMemo& digests) const;
    std::uint32_t GetHash() const; // the low half

    virtual CString GetName() const;
    virtual CString GetDotLabel() const { return GetName(); }
    virtual void WriteDotNode(std::FILE* file) const; // with its connections, as Graphviz reads it

    void DisconnectAll();
    bool Bypass(); // takes it out and connects its neighbours; needs as many inputs as outputs
    void Detach(); // takes it out

    virtual bool IsIdentity() const { return false; }                  // hands on what comes in
    virtual std::unique_ptr<CConfig> GetPreConfig(const CPin& output); // what the output can deliver
    void OnPinConfigured(const CPin& pin) { OnOutputConfigured(GetIndexOf(&pin)); }

protected:
    CCmd(int inputCount, int outputCount);
    CCmd(const CCmd& other);

    void SetPinDataClass(const CRuntimeClass* dataClass);
    void AddPin(std::unique_ptr<CPin> pin);
    void RemovePins() { m_inputs.clear(), m_outputs.clear(); }

    virtual void OnOutputConfigured(int output);
    virtual void DeriveInputConfigs(int output);
    // Makes the output data from what the input pins hold. One of the two.
    virtual CmdResult Execute() = 0;
    virtual CmdResult ExecuteGraph(CDigestMemo&) { return Execute(); }
    CDataCache* FindCache() const; // its own, or the nearest composite's; null when it has no results to keep

private:
    friend class CComposite;

    void CopyPins(const CCmd& other);
    CmdResult PullInputs(CDigestMemo& digests);

    CComposite* m_parent = nullptr;
    CDataCache* m_cache = nullptr;
    std::vector<std::unique_ptr<CPin>> m_inputs;
    std::vector<std::unique_ptr<CPin>> m_outputs;
    std::int32_t m_id = -1;
    bool m_cacheable = false;
};

// Commands that make pictures or sound.
class CAVCmd : public CCmd {
    DECLARE_DYNAMIC(CAVCmd)
public:
    ~CAVCmd() override;

    void SetMine(CMine* mine); // where the files are read
    CMine* GetMine() const { return m_mine; }
    void SetThreadCount(int count) { m_threadCount = count; } // how many threads one command may use
    int GetThreadCount() const { return m_threadCount; }

    // Sources ask for their data here, count the request, and revoke it when nobody needs it any more.
    virtual void Prefetch(const PrefetchDescriptor&, std::atomic<int>& /*pending*/, CHintsMap*) {}
    virtual void CancelPrefetch() {}
    // A request has failed: its source delivers something empty instead. False when the request is another's.
    virtual bool OnRequestFailed(int /*requestId*/) { return false; }

protected:
    CAVCmd(int inputCount, int outputCount);

private:
    CMine* m_mine = nullptr; // counted
    int m_threadCount = 1;
};

} // namespace Cmd
} // namespace OrvanAV
