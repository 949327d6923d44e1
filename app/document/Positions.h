#pragma once

// Where clips are: in the tree, in time, in their media. Edits note it first, so that they can put everything back.

#include "app/document/Connection.h"
#include "app/document/FileSource.h"
#include "app/document/Media.h"

namespace Timeline {

class CObjectPosition {
public:
    explicit CObjectPosition(CSource& source);
    virtual ~CObjectPosition() = default;
    virtual bool IsSamePosition(const CObjectPosition& other) const;
    virtual void Restore();

    CSource& GetSource() const { return m_source; }
    const OrvanAV::CTimeXForm& GetTimeMap() const { return m_timeMap; }
    const OrvanAV::CTRange& GetRange() const { return m_range; }
    const Connection<CTimeObject>& GetPlace() const { return m_place; }

private:
    CSource& m_source;
    OrvanAV::CTimeXForm m_timeMap;
    OrvanAV::CTRange m_range;
    Connection<CTimeObject> m_place;
};

class CFileSourcePosition : public CObjectPosition {
public:
    CFileSourcePosition(CSource& source, CFileSource& file);
    bool IsSamePosition(const CObjectPosition& other) const override;
    void Restore() override;

private:
    CFileSource& m_file;
    OrvanAV::CTRange m_mediaRange;
    OrvanAV::CTPos m_mediaStart;
    bool m_reverse;
    CFileSource::RepeatMode m_repeatMode;
    std::unique_ptr<OrvanAV::CMediaStreamInfo> m_streamInfo;
};

class CObjectPositions {
public:
    using Sources = std::vector<CSource*>;

    void Clear() { m_positions.clear(); }
    void Save(const Sources& sources);    // instead of what was here
    void TakeOut(const Sources& sources); // saves, and takes them out of the tree
    void RestoreAll();                    // from the last to the first
    void TakeOutAndRestore(const Sources& sources);

    std::size_t GetCount() const { return m_positions.size(); }
    CObjectPosition& GetAt(std::size_t index) const { return *m_positions.at(index); }
    Sources GetSources() const;

private:
    std::vector<std::unique_ptr<CObjectPosition>> m_positions;
};

} // namespace Timeline
