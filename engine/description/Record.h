#pragma once

// A description of a film, written down: each call that was made on the interfaces of RenderUsers.h is a record in one
// list. Replaying the list makes the same calls on another target. Lists are stored, compared by their hash, and shared
// by all threads; a finished one is not changed.
//
// Objects are told apart by numbers: 0 is the root, and each composite or effect stack has the number that its creating
// record gives it. What was described on an object that the target did not want is left out.

#include "engine/description/RenderUsers.h"
#include "platform/kernel/Persist.h"
#include "platform/kernel/RefCount.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

namespace OrvanAV::Rec {

// The targets of one replay, by number.
class CRecMap {
public:
    void Add(std::int32_t id, CRenderBase* target) { m_targets.emplace(id, target); }
    CRenderBase* Find(std::int32_t id) const {
        const auto found = m_targets.find(id);
        return found == m_targets.end() ? nullptr : found->second;
    }
    void Remove(std::int32_t id) { m_targets.erase(id); }

private:
    std::map<std::int32_t, CRenderBase*> m_targets;
};

class CRecord : public CPersist {
public:
    void Serialize(CArchive& archive) override; // first in every record below
    virtual std::unique_ptr<CRecord> Clone() const = 0;
    virtual void Replay(CRenderBase* target, CRecMap& map) const = 0;

    std::int32_t GetTargetID() const { return m_targetID; }   // of the object that was called
    std::int32_t GetCreatedID() const { return m_createdID; } // of the one that the call created, or 0
    void SetIDs(std::int32_t target, std::int32_t created) { m_targetID = target, m_createdID = created; }

protected:
    CRecord() = default;
    CRecord(const CRecord&) = default;
    CRecord& operator=(const CRecord&) = default;

private:
    std::int32_t m_targetID = 0;
    std::int32_t m_createdID = 0;
};

inline CRenderUser* As(CRenderBase* target, CRenderUser*) {
    return target ? target->GetRenderUser() : nullptr;
}
inline CVideoRenderUser* As(CRenderBase* target, CVideoRenderUser*) {
    return target ? target->GetVideoRenderUser() : nullptr;
}
inline CAudioRenderUser* As(CRenderBase* target, CAudioRenderUser*) {
    return target ? target->GetAudioRenderUser() : nullptr;
}
inline CVideoEffectUser* As(CRenderBase* target, CVideoEffectUser*) {
    return target ? target->GetVideoEffectUser() : nullptr;
}
inline CAudioEffectUser* As(CRenderBase* target, CAudioEffectUser*) {
    return target ? target->GetAudioEffectUser() : nullptr;
}

// A call on one interface.
template<class Interface>
class TRecord : public CRecord {
public:
    void Replay(CRenderBase* target, CRecMap& map) const override {
        Apply(As(target, static_cast<Interface*>(nullptr)), map);
    }
    virtual void Apply(Interface* target, CRecMap& map) const = 0; // the target may be null
};

class CRecList : public Kernel::CRefCount, public CPersist {
public:
    explicit CRecList(std::int32_t rootID = 0) : m_rootID(rootID) {}
    CRecList(const CRecList& other);
    CRecList& operator=(const CRecList&) = delete;
    CRecList* Clone() const { return new CRecList(*this); }

    void Append(std::unique_ptr<CRecord> record) { m_records.push_back(std::move(record)); }
    const std::vector<std::unique_ptr<CRecord>>& GetRecords() const { return m_records; }

    void Replay(CRenderBase* target) const;
    std::uint32_t GetHash() const; // of a finished list
    std::uint32_t ComputeHash() const;
    void Serialize(CArchive& archive) override;

private:
    // The records of a clip, from its transform to the end of its clip range.
    struct Clip {
        std::size_t begin, end;
        CTimeXForm toComposite;
        CTRange range;
    };
    const std::vector<Clip>& GetClips() const;

    std::vector<std::unique_ptr<CRecord>> m_records;
    mutable std::once_flag m_clipsFound; // when a finished list is first replayed onto a target that needs only a part
    mutable std::vector<Clip> m_clips;   // in the order of their beginnings
    std::int32_t m_rootID;
    mutable std::atomic<std::uint32_t> m_hash = 0; // 0: not known yet
};

// An object that writes down what is called on it. Its children are the composites that are still open.
class CRecTree {
public:
    virtual ~CRecTree() = default;
    CRecTree(const CRecTree&) = delete;
    CRecTree& operator=(const CRecTree&) = delete;

    Kernel::CPtr<CRecList> GetRecList() const { return m_list; } // of the whole description
    std::int32_t GetID() const { return m_id; }

protected:
    CRecTree();                          // the root, with a new list
    explicit CRecTree(CRecTree* parent); // takes the parent's next number

    void AddRecord(std::unique_ptr<CRecord> record, const CRecTree* created = nullptr);
    void AddChild(std::unique_ptr<CRecTree> child);
    // For calls that create the object of a composite: records the call and answers its recorder.
    template<class Child>
    Child* Begin(std::unique_ptr<Child> child, std::unique_ptr<CRecord> record) {
        Child* const created = child.get();
        AddRecord(std::move(record), created);
        AddChild(std::move(child));
        return created;
    }
    void Close(); // deletes this child

private:
    std::vector<std::unique_ptr<CRecTree>> m_children;
    CRecTree* const m_parent = nullptr;
    const Kernel::CPtr<CRecList> m_list;
    const std::int32_t m_id = 0;
    std::int32_t m_nextID = 1;
};

} // namespace OrvanAV::Rec
