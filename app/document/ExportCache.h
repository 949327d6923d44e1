#pragma once

// Remembers exported files, so that the same part of the same film need not be exported twice. User-interface
// thread only.

#include "engine/foundation/TimeRange.h"
#include "platform/base/String.h"
#include "platform/base/Time.h"

#include <optional>
#include <vector>

namespace Timeline {
class CTimeline;
}
namespace OrvanAV {
class CExportTemplate;
}

struct ExportCacheKey {
    DWORD timeline = 0; // hashes
    DWORD exportTemplate = 0;
    DWORD media = 0;

    void Serialize(CArchive& archive);
    friend bool operator==(const ExportCacheKey&, const ExportCacheKey&) = default;
};

struct ExportCacheEntry {
    CString path;
    ExportCacheKey key;
    FILETIME written; // the file's time when it was added; a changed file is not used again
    double bitRate = 0;

    void Serialize(CArchive& archive);
};

class ExportCache {
public:
    static ExportCache& Instance(); // in a file of the user's
    explicit ExportCache(const CString& path);

    using Chapters = std::vector<OrvanAV::CTPos>; // for which the file was made; see CExportFile::SetChapters

    // A file of just the template's rate.
    bool Find(Timeline::CTimeline& timeline, const OrvanAV::CExportTemplate& exportTemplate,
              const OrvanAV::CTRange& range, int quality, CString& path) const;
    // The best file that is not above the template's rate.
    bool FindBest(Timeline::CTimeline& timeline, const OrvanAV::CExportTemplate& exportTemplate,
                  const OrvanAV::CTRange& range, int quality, const Chapters& chapters, CString& path,
                  double& bitRate) const;
    // False when the file cannot be found.
    bool Add(const CString& path, Timeline::CTimeline& timeline, const OrvanAV::CExportTemplate& exportTemplate,
             const OrvanAV::CTRange& range, int quality, const Chapters& chapters = {});

    void AddCopy(const CString& path, const CString& copy); // of a file that is remembered

private:
    struct Wanted {
        ExportCacheKey key;
        double bitRate;
    };
    static std::optional<Wanted> ComputeKey(Timeline::CTimeline& timeline,
                                            const OrvanAV::CExportTemplate& exportTemplate,
                                            const OrvanAV::CTRange& range, int quality, const Chapters& chapters);
    void Save();

    const CString m_path;
    std::vector<ExportCacheEntry> m_entries;
};
