#include "engine/description/Record.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/common/HashArchive.h"
#include "platform/kernel/PtrMap.h"

#include <algorithm>

namespace OrvanAV::Rec {

static const Persist::Class<CRecList> entered{"class OrvanAV::Rec::CRecList", "CRecList"};

void CRecord::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, m_targetID);
    OCFF::Serialize(archive, m_createdID);
}

// --- The list ------------------------------------------------------------------------------------------------------
CRecList::CRecList(const CRecList& other)
    : Kernel::CRefCount(other), CPersist(other), m_rootID(other.m_rootID), m_hash(other.m_hash.load()) {
    for (const auto& record : other.m_records) {
        m_records.push_back(record->Clone());
    }
}

void CRecList::Replay(CRenderBase* target) const {
    CRecMap map;
    map.Add(m_rootID, target);
    for (const auto& record : m_records) {
        record->Replay(map.Find(record->GetTargetID()), map);
    }
}

void CRecList::Serialize(CArchive& archive) {
    const Persist::CPtrMapsSession session(archive);
    std::int32_t schema = 10, count = static_cast<std::int32_t>(m_records.size());
    OCFF::SerializeSchema(archive, schema);
    Kernel::CRefCount::Serialize(archive);
    OCFF::Serialize(archive, m_rootID);
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (const auto& record : m_records) {
            archive << record.get();
        }
        return;
    }
    m_records.clear();
    while (count-- > 0) {
        CRecord* record = nullptr;
        archive >> record;
        if (!record) {
            archive.Fail(CArchiveException::badClass);
        }
        Append(std::unique_ptr<CRecord>(record));
    }
}

std::uint32_t CRecList::GetHash() const {
    if (m_hash == 0) {
        m_hash = ComputeHash();
    }
    return m_hash;
}

std::uint32_t CRecList::ComputeHash() const {
    CArchive* const archive = OCHashArchiveOpen();
    *archive << *this;
    return OCHashArchiveClose(archive);
}

// --- Recorders -----------------------------------------------------------------------------------------------------
CRecTree::CRecTree() : m_list(new CRecList) {}

CRecTree::CRecTree(CRecTree* parent) : m_parent(parent), m_id(parent->m_nextID), m_nextID(m_id + 1) {}

Kernel::CPtr<CRecList> CRecTree::GetRecList() const {
    const CRecTree* root = this;
    while (root->m_parent) {
        root = root->m_parent;
    }
    return root->m_list;
}

void CRecTree::AddRecord(std::unique_ptr<CRecord> record, const CRecTree* created) {
    record->SetIDs(m_id, created ? created->m_id : 0);
    GetRecList()->Append(std::move(record));
}

void CRecTree::AddChild(std::unique_ptr<CRecTree> child) {
    m_nextID = child->m_id + 1;
    m_children.push_back(std::move(child));
}

void CRecTree::Close() {
    auto& siblings = m_parent->m_children;
    const auto self =
        std::find_if(siblings.begin(), siblings.end(), [this](const auto& child) { return child.get() == this; });
    if (self != siblings.end()) {
        m_parent->m_nextID = m_id + 1;
        siblings.erase(self);
    }
}

} // namespace OrvanAV::Rec
