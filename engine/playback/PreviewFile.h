#pragma once

// Stretches of a film that were rendered beforehand, since they take long: frame after frame in one file.

#include "engine/foundation/TimeRange.h"
#include "platform/base/String.h"
#include "platform/kernel/RefCount.h"

#include <set>
#include <vector>

namespace OrvanAV {

struct FilmStretch;

class CPreviewFile : public Kernel::CRefCount, public CPersist {
public:
    CPreviewFile() = default; // to be read
    // Will show this range of a film, which begins with a frame.
    CPreviewFile(double frameRate, const CTRange& range, const std::vector<FilmStretch>& stretches);

    const CString& GetPath() const { return m_path; }
    void SetPath(const CString& path) { m_path = path; }
    std::set<std::uint32_t> GetHashes() const;

    // The number in the file of a frame of a film; -1 when it is not there. The stretches are all that have a part in
    // it.
    std::int64_t FindFrame(const CTRange& frame, const std::vector<FilmStretch>& stretches) const;
    // Adds the parts of a film's stretch whose frames are there. False when there are none.
    bool CollectCovered(const FilmStretch& stretch, std::vector<CTRange>& covered) const;

    void Serialize(CArchive& archive) override;

private:
    struct Segment {
        CTPos inFile; // where it begins there
        std::uint32_t hash = 0;
        CTRange local; // from the origin of the hash

        CTRange OnTimeline(const FilmStretch& stretch) const;
        CTDur GetShift(const FilmStretch& stretch) const { return inFile - OnTimeline(stretch).GetLeft(); }
        bool ShowsPart(const CTRange& frame, const FilmStretch& stretch) const;
    };
    bool BeginsFrame(CTPos inFile) const;

    double m_frameRate = 25;
    std::vector<Segment> m_segments; // in the order of the file
    CString m_path;
};

// What a film stores of its preview files.
struct PreviewFileRecord {
    std::vector<Kernel::CPtr<CPreviewFile>> files; // no two the same
    CString subFolder; // of the film's own, below the folder for all of them; empty: it has none yet
    CString filmPath;  // for which that was made

    void Serialize(CArchive& archive);
};

} // namespace OrvanAV
