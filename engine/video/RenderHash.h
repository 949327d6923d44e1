#pragma once

// Recognises stretches of a film that show the same, wherever they stand. A description is replayed onto a tree of
// hashes, which keeps what was described instead of making it. The film is cut where anything begins, ends or has a
// key; the hash of such a segment covers all that is live in it, with times counted from an origin that moves with it.
//
// Hashes are stored with films: equal descriptions give equal ones on every machine.

#include "engine/description/RenderUsers.h"
#include "engine/video/RenderTimes.h"

#include <functional>
#include <memory>
#include <set>

class CArchive;

namespace OrvanAV {

class CMediaStreamInfo;

struct HashItem {
    std::uint32_t hash;
    CTPos origin; // on the timeline
};

// What is hashed: a range of the timeline, and how its times become those from the origin.
struct HashSegment {
    CTRange range;
    CTimeXForm toOrigin;
    bool isWidened = false; // by what effects look at besides, where clips may begin and end

    CTPos FromOrigin(CTPos time) const { return toOrigin.ApplyTo(time, Round_Nearest); }
};

// A range in which a single file is shown, unchanged.
struct SingleSourceInfo {
    CString path; // empty: no file was found
    int stream = 0;
    CTRange clipRange;  // where on the timeline it shows
    CTRange mediaRange; // where on the timeline all of it would lie
    CTPos mediaOffset;  // the place of the start of its stream
    bool mediaTime = false;
    std::unique_ptr<CMediaStreamInfo> streamInfo;
};

// A file as it was described. The times are those in force where it was.
struct HashedFile {
    CString name;
    int stream = 0;
    CTRange media; // what is used, in the source's own time
    bool repeat = false;
    std::shared_ptr<CMediaStreamInfo> streamInfo; // null: as the file says
    bool mediaTime = false;

    CTPos GetOrigin(const RenderTimes& times) const; // where the start of the stream would lie
    // The margin: how far beyond a moment the file is looked at, on the timeline.
    void Hash(CArchive& archive, const HashSegment& segment, const RenderTimes& times, CTDur margin = 0) const;
    bool DescribeAsSingle(SingleSourceInfo& info, const RenderTimes& times) const; // false: it is not the only one
};

class CRenderHash : public virtual CRenderUser {
public:
    void PushTimelineTransform(const CTimeXForm& transform) override { m_times.PushTransform(transform); }
    void PopTimelineTransform() override { m_times.PopTransform(); }
    void PushClipRange(const CTRange& range) override { m_times.PushClip(range); }
    void PopClipRange() override { m_times.PopClip(); }

    // All places where something changes.
    virtual void CollectKeyTimes(std::set<CTPos>& times) const;
    // How many steps it takes to show a range: 1 for a file or a picture, more with effects and transitions.
    virtual void CountOperations(const CTRange& range, int& count) const;
    virtual void CollectFiles(const CTRange& range, std::set<CString>& files) const; // that it takes to show it
    // False when the segment shows nothing.
    bool GetSegmentHash(const CTRange& segment, HashItem& item) const;
    // False when the range shows more than one file, or changes it.
    virtual bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const;

protected:
    virtual bool FindOrigin(const CTRange& range, CTPos& origin) const; // that of the first source
    virtual void Hash(CArchive& archive, const HashSegment& segment) const;

    void AddChild(std::unique_ptr<CRenderHash> child); // which starts with the times in force
    const RenderTimes& GetTimes() const { return m_times; }
    const CTRange& GetClip() const { return m_times.GetClip(); }
    bool IsLive(const CTRange& range) const { return GetClip().Overlaps(range); }
    // Calls what(child) for those that are live in the range, in the order of their description, until it answers
    // false.
    bool ForEachLive(const CTRange& range, const std::function<bool(const CRenderHash&)>& what) const;

private:
    void Sort() const;
    CTPos FindLatest(std::size_t begin, std::size_t end) const;
    void FindLive(std::size_t begin, std::size_t end, const CTRange& range, std::vector<std::size_t>& found) const;

    RenderTimes m_times;
    std::vector<std::unique_ptr<CRenderHash>> m_children;

    // The children by their start, as a balanced tree: the middle of a part is its root, and knows the latest end in
    // it. Made when it is first needed, since films have thousands of clips and as many segments.
    struct Entry {
        std::size_t child;
        CTPos latestEnd;
    };
    mutable std::vector<Entry> m_sorted;
};

} // namespace OrvanAV
