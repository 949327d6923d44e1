#pragma once

// What one archive remembers of the objects written or read by reference, so that each is stored once.

#include "platform/kernel/Persist.h"

#include <unordered_map>

namespace Persist {

class CPtrMap {
public:
    static constexpr std::int32_t NotStored = -1;

    // Writing. An object that was written must live until the session ends: another one could get its address.
    std::int32_t GetStoreID(const CPersist* object) const; // or NotStored
    std::int32_t NextID() { return ++m_lastID; }           // 1, 2, 3 ...
    void AddStoreID(const CPersist* object, std::int32_t id);

    // Reading.
    void AddPtr(std::int32_t id, CPersist* object) { m_read[id] = object; }
    CPersist* GetPtr(std::int32_t id) const; // or null

    // Reading the older form: its classes and objects by number, 0 for null.
    struct LoadMapPtr {
        const Dynamic::CAbstractFactory* factory = nullptr;
        CPersist* object = nullptr;
    };
    void AppendLoadMapPtr(const LoadMapPtr& entry) { m_loadMap.push_back(entry); }
    const LoadMapPtr& GetLoadMapPtr(std::size_t index) const { return m_loadMap.at(index); }
    std::size_t GetLoadMapPtrCount() const { return m_loadMap.size(); }

private:
    friend class CArchiveMaps;
    friend class CUnsharedObjects;
    friend void Discard(CArchive& archive, std::shared_ptr<const void> object);

    void ForgetRead();

    std::unordered_map<const void*, std::int32_t> m_stored;
    std::unordered_map<std::int32_t, CPersist*> m_read;
    std::vector<LoadMapPtr> m_loadMap{1};
    std::vector<std::shared_ptr<const void>> m_discarded;
    std::int32_t m_lastID = 0;
    int m_sessions = 0;
};

// Sessions of an archive nest. All use the same maps, which are deleted when the outermost session closes.
class CArchiveMaps {
public:
    static CArchiveMaps* Instance();

    CPtrMap* GetMap(CArchive& archive);
    void OpenArchive(CArchive& archive);
    void CloseArchive(CArchive& archive);
};

class CPtrMapsSession {
public:
    explicit CPtrMapsSession(CArchive& archive) : m_archive(archive) { CArchiveMaps::Instance()->OpenArchive(archive); }
    ~CPtrMapsSession() { CArchiveMaps::Instance()->CloseArchive(m_archive); }
    CPtrMapsSession(const CPtrMapsSession&) = delete;
    CPtrMapsSession& operator=(const CPtrMapsSession&) = delete;

private:
    CArchive& m_archive;
};

// For an object that was read and is not wanted: damaged files may still refer to it, so it lives as long as the
// session.
void Discard(CArchive& archive, std::shared_ptr<const void> object);

// References read while this lives are among themselves: none leads to an object from before, and no later one to
// them. So they can be thrown away, whatever a damaged file holds.
class CUnsharedObjects {
public:
    explicit CUnsharedObjects(CArchive& archive);
    ~CUnsharedObjects();
    CUnsharedObjects(const CUnsharedObjects&) = delete;
    CUnsharedObjects& operator=(const CUnsharedObjects&) = delete;

private:
    CPtrMap& m_map;
    const CPtrMap m_before;
};

} // namespace Persist
