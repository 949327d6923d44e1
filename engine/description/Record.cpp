#include "engine/description/Record.h"

#include "engine/description/Calls.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/common/HashArchive.h"
#include "platform/kernel/PtrMap.h"

#include <algorithm>

namespace OrvanAV::Rec {

static const Persist::Class<CRecList> enteredRecList{"class OrvanAV::Rec::CRecList", "CRecList"};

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

// A film has thousands of clips, a frame shows a few of them.
void CRecList::Replay(CRenderBase* target) const {
    CRecMap map;
    map.Add(m_rootID, target);
    const bool isFiltered = target && target->GetReplayFilter();
    const Clip* clip = isFiltered ? GetClips().data() : nullptr;
    const Clip* const end = isFiltered ? clip + GetClips().size() : nullptr;
    for (std::size_t i = 0; i < m_records.size();) {
        CRenderBase* const described = map.Find(m_records[i]->GetTargetID());
        while (clip != end && clip->begin < i) {
            ++clip; // within one that was left out
        }
        if (clip != end && clip->begin == i) {
            const CReplayFilter* const filter = described ? described->GetReplayFilter() : nullptr;
            if (filter && !filter->Needs(clip->toComposite, clip->range)) {
                i = clip->end;
                continue;
            }
        }
        m_records[i++]->Replay(described, map);
    }
}

const std::vector<CRecList::Clip>& CRecList::GetClips() const {
    using PushTransform = TCall<&CRenderUser::PushTimelineTransform>;
    using PopTransform = TCall<&CRenderUser::PopTimelineTransform>;
    using PushClip = TCall<&CRenderUser::PushClipRange>;
    using PopClip = TCall<&CRenderUser::PopClipRange>;
    std::call_once(m_clipsFound, [this] {
        std::vector<std::size_t> open; // clips whose end has not come yet
        for (std::size_t i = 0; i < m_records.size(); ++i) {
            if (const auto* const push = dynamic_cast<const PushClip*>(m_records[i].get())) {
                open.push_back(m_clips.size());
                m_clips.push_back({i, m_records.size(), {}, push->GetArgument<0>()});
            } else if (dynamic_cast<const PopClip*>(m_records[i].get()) && !open.empty()) {
                Clip& clip = m_clips[open.back()];
                open.pop_back();
                clip.end = i + 1;
                // The transform around it goes with it.
                const auto* const transform =
                    clip.begin > 0 ? dynamic_cast<const PushTransform*>(m_records[clip.begin - 1].get()) : nullptr;
                if (transform && clip.end < m_records.size() &&
                    dynamic_cast<const PopTransform*>(m_records[clip.end].get())) {
                    clip.toComposite = transform->GetArgument<0>();
                    --clip.begin;
                    ++clip.end;
                }
            }
        }
    });
    return m_clips;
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
    for (; count > 0; --count) {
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

CRecTree::CRecTree(CRecTree* parent)
    : m_parent(parent), m_list(parent->m_list), m_id(parent->m_nextID), m_nextID(m_id + 1) {}

void CRecTree::AddRecord(std::unique_ptr<CRecord> record, const CRecTree* created) {
    record->SetIDs(m_id, created ? created->m_id : 0);
    m_list->Append(std::move(record));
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
