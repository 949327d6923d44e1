#include "engine/video/RenderHash.h"

#include "engine/foundation/StreamInfo.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace OrvanAV {

// --- Files ---------------------------------------------------------------------------------------------------------
CTPos HashedFile::GetOrigin(const RenderTimes& times) const {
    return times.GetTransform().ApplyTo(-media.GetLeft(), Round_Nearest);
}

void HashedFile::Hash(CArchive& archive, const HashSegment& segment, const RenderTimes& times, CTDur margin) const {
    archive << name << std::int32_t{stream} << repeat << mediaTime << times.GetTransform().GetScale();
    archive << (streamInfo != nullptr);
    if (streamInfo) {
        streamInfo->Serialize(archive);
        // A file that takes its place may have its date. Films don't store the size: before the file is described anew,
        // that must not look like another one.
        const ULONGLONG size = streamInfo->GetFileVersion().size;
        archive << (size ? size : KnownFiles::Recall(name).status.m_size);
    }
    archive << segment.FromOrigin(GetOrigin(times));

    // Where the file ends counts only when that shows.
    CTRange onTimeline = media;
    times.GetTransform().ApplyTo(onTimeline, Round_Nearest);
    const CTRange covered(onTimeline.GetLeft() + margin, onTimeline.GetRight() - margin);
    const bool isEndSeen = !covered.Contains(times.GetClip());
    archive << isEndSeen;
    if (isEndSeen) {
        archive << segment.FromOrigin(onTimeline.GetLeft()) << segment.FromOrigin(onTimeline.GetRight());
    }
}

bool HashedFile::DescribeAsSingle(SingleSourceInfo& info, const RenderTimes& times) const {
    if (!info.path.IsEmpty() || !streamInfo || repeat) {
        return false;
    }
    const double ownScale = mediaTime ? streamInfo->GetScaleMedia2Std().GetScale() : 1;
    if (std::fabs(times.GetTransform().GetScale() / ownScale - 1) > 1e-6) { // it plays faster or slower
        return false;
    }
    info.path = name;
    info.stream = stream;
    info.clipRange = times.GetClip();
    info.mediaRange = CTRange(0, CTPos() + (media.GetRight() - media.GetLeft()));
    times.GetTransform().ApplyTo(info.mediaRange, Round_Nearest);
    info.mediaOffset = GetOrigin(times);
    info.mediaTime = mediaTime;
    info.streamInfo = streamInfo->Clone();
    return true;
}

// --- Trees ---------------------------------------------------------------------------------------------------------
void CRenderHash::AddChild(std::unique_ptr<CRenderHash> child) {
    child->m_times = m_times.GetInnermost();
    m_children.push_back(std::move(child));
    m_sorted.clear();
}

bool CRenderHash::GetSegmentHash(const CTRange& segment, HashItem& item) const {
    if (!FindOrigin(segment, item.origin)) {
        return false;
    }
    CArchive* const archive = OCHashArchiveOpen();
    Hash(*archive, {segment, CTimeXForm(1, -item.origin.GetSamples())});
    item.hash = OCHashArchiveClose(archive);
    return true;
}

// --- What children answer together ---------------------------------------------------------------------------------
void CRenderHash::CollectKeyTimes(std::set<CTPos>& times) const {
    for (const auto& child : m_children) {
        child->CollectKeyTimes(times);
    }
}

void CRenderHash::CountOperations(const CTRange& range, int& count) const {
    ForEachLive(range, [&](const CRenderHash& child) { return child.CountOperations(range, count), true; });
}

void CRenderHash::CollectFiles(const CTRange& range, std::set<CString>& files) const {
    ForEachLive(range, [&](const CRenderHash& child) { return child.CollectFiles(range, files), true; });
}

bool CRenderHash::FindOrigin(const CTRange& range, CTPos& origin) const {
    return !ForEachLive(range, [&](const CRenderHash& child) { return !child.FindOrigin(range, origin); });
}

// An empty track changes nothing, unless it has effects that show without a clip.
void CRenderHash::Hash(CArchive& archive, const HashSegment& segment) const {
    ForEachLive(segment.range, [&](const CRenderHash& child) {
        int operations = 0;
        child.CountOperations(segment.range, operations);
        if (CTPos origin; operations > 0 || child.FindOrigin(segment.range, origin)) {
            child.Hash(archive, segment);
        }
        return true;
    });
}

bool CRenderHash::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    return ForEachLive(range, [&](const CRenderHash& child) { return child.GetSingleSource(range, info); });
}

// --- Finding children ----------------------------------------------------------------------------------------------
void CRenderHash::Sort() const {
    m_sorted.resize(m_children.size());
    for (std::size_t i = 0; i < m_sorted.size(); ++i) {
        m_sorted[i].child = i;
    }
    std::stable_sort(m_sorted.begin(), m_sorted.end(), [this](const Entry& a, const Entry& b) {
        return m_children[a.child]->GetClip().GetLeft() < m_children[b.child]->GetClip().GetLeft();
    });
    FindLatest(0, m_sorted.size());
}

CTPos CRenderHash::FindLatest(std::size_t begin, std::size_t end) const {
    if (begin == end) {
        return std::numeric_limits<std::int64_t>::min();
    }
    const std::size_t middle = std::midpoint(begin, end);
    Entry& root = m_sorted[middle];
    root.latestEnd = std::max(
        {m_children[root.child]->GetClip().GetRight(), FindLatest(begin, middle), FindLatest(middle + 1, end)});
    return root.latestEnd;
}

void CRenderHash::FindLive(std::size_t begin, std::size_t end, const CTRange& range,
                           std::vector<std::size_t>& found) const {
    const std::size_t middle = std::midpoint(begin, end);
    if (begin == end || m_sorted[middle].latestEnd < range.GetLeft()) {
        return;
    }
    FindLive(begin, middle, range, found);
    const std::size_t child = m_sorted[middle].child;
    if (m_children[child]->IsLive(range)) {
        found.push_back(child);
    }
    if (m_children[child]->GetClip().GetLeft() <= range.GetRight()) {
        FindLive(middle + 1, end, range, found);
    }
}

bool CRenderHash::ForEachLive(const CTRange& range, const std::function<bool(const CRenderHash&)>& what) const {
    if (m_sorted.size() != m_children.size()) {
        Sort();
    }
    std::vector<std::size_t> live;
    FindLive(0, m_sorted.size(), range, live);
    std::sort(live.begin(), live.end());
    return std::all_of(live.begin(), live.end(), [&](std::size_t child) { return what(*m_children[child]); });
}

} // namespace OrvanAV
