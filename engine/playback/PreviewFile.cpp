#include "engine/playback/PreviewFile.h"

#include "engine/video/HashedFilm.h"
#include "platform/common/ArchiveHelpers.h"

#include <algorithm>

namespace OrvanAV {

namespace {

const Persist::Class<CPreviewFile> entered{"class OrvanAV::CPreviewFile", "CPreviewFile"};

constexpr CTDur RoundingError = 2; // of times at rates whose frames are no whole number of ticks

// Where nothing shows in a part of it, a file may have something there.
bool FillsFrame(const CTRange& frame, const std::vector<FilmStretch>& stretches) {
    CTPos filled = frame.GetLeft();
    for (const FilmStretch& stretch : stretches) {
        filled = stretch.range.GetLeft() <= filled ? stretch.range.GetRight() : filled;
    }
    return !stretches.empty() && filled >= frame.GetRight();
}

} // namespace

CPreviewFile::CPreviewFile(double frameRate, const CTRange& range, const std::vector<FilmStretch>& stretches)
    : m_frameRate(frameRate) {
    for (const FilmStretch& stretch : stretches) {
        if (const CTRange part = stretch.range & range; !part.IsEmpty()) {
            m_segments.push_back(
                {CTPos() + (part.GetLeft() - range.GetLeft()), stretch.item.hash, stretch.GetLocal(part)});
        }
    }
}

std::set<std::uint32_t> CPreviewFile::GetHashes() const {
    std::set<std::uint32_t> hashes;
    for (const Segment& segment : m_segments) {
        hashes.insert(segment.hash);
    }
    return hashes;
}

// --- Finding frames --------------------------------------------------------------------------------------------------
CTRange CPreviewFile::Segment::OnTimeline(const FilmStretch& stretch) const {
    const CTDur shift = stretch.item.origin - CTPos();
    return {local.GetLeft() + shift, local.GetRight() + shift};
}

// What begins or ends within the frame must do so in the file's frame too.
bool CPreviewFile::Segment::ShowsPart(const CTRange& frame, const FilmStretch& stretch) const {
    const CTRange shown = OnTimeline(stretch);
    const bool begins = stretch.range.GetLeft() > frame.GetLeft(), ends = stretch.range.GetRight() < frame.GetRight();
    return hash == stretch.item.hash &&
           (begins ? shown.GetLeft() == stretch.range.GetLeft() : shown.GetLeft() <= frame.GetLeft()) &&
           (ends ? shown.GetRight() == stretch.range.GetRight() : shown.GetRight() >= frame.GetRight());
}

bool CPreviewFile::BeginsFrame(CTPos inFile) const {
    const CTDur late = inFile - FrameStart(FrameAt(inFile + RoundingError, m_frameRate), m_frameRate);
    return late <= RoundingError && late >= -RoundingError;
}

std::int64_t CPreviewFile::FindFrame(const CTRange& frame, const std::vector<FilmStretch>& stretches) const {
    if (!FillsFrame(frame, stretches)) {
        return -1;
    }
    for (std::size_t first = 0; first + stretches.size() <= m_segments.size(); ++first) {
        const CTDur shift = m_segments[first].GetShift(stretches.front());
        const auto isShown = [&](const Segment& segment, const FilmStretch& stretch) {
            return segment.ShowsPart(frame, stretch) && segment.GetShift(stretch) == shift;
        };
        const CTPos inFile = frame.GetLeft() + shift;
        if (std::equal(stretches.begin(), stretches.end(), m_segments.begin() + static_cast<std::ptrdiff_t>(first),
                       [&](const FilmStretch& stretch, const Segment& segment) { return isShown(segment, stretch); }) &&
            BeginsFrame(inFile)) {
            return FrameAt(inFile + RoundingError, m_frameRate);
        }
    }
    return -1;
}

bool CPreviewFile::CollectCovered(const FilmStretch& stretch, std::vector<CTRange>& covered) const {
    const std::size_t before = covered.size();
    for (const Segment& segment : m_segments) {
        const CTRange shown = segment.OnTimeline(stretch) & stretch.range;
        // The frames of the film are those of the file only when both begin at the same times.
        const CTPos frame = FrameStart(FrameAt(shown.GetLeft(), m_frameRate), m_frameRate);
        if (segment.hash == stretch.item.hash && !shown.IsEmpty() && BeginsFrame(frame + segment.GetShift(stretch))) {
            covered.push_back(shown);
        }
    }
    return covered.size() > before;
}

// --- Stored ----------------------------------------------------------------------------------------------------------
void CPreviewFile::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CRefCount::Serialize(archive);
    OCFF::Serialize(archive, m_frameRate);
    OCFF::Serialize(archive, m_path);
    auto count = static_cast<std::int32_t>(m_segments.size());
    OCFF::Serialize(archive, count);
    if (!archive.IsStoring()) {
        constexpr int BytesEach = 40;
        archive.CheckCount(static_cast<std::uint32_t>(count), BytesEach);
        m_segments.resize(static_cast<std::size_t>(count));
    }
    for (Segment& segment : m_segments) {
        OCFF::Serialize(archive, segment.inFile);
        OCFF::Serialize(archive, segment.hash);
        segment.local.Serialize(archive);
    }
    if (!archive.IsStoring() && !(m_frameRate > 0 && m_frameRate < 1'000)) {
        archive.Fail(CArchiveException::badSchema);
    }
}

// Each file stands there once for every hash it has.
void PreviewFileRecord::Serialize(CArchive& archive) {
    std::int32_t schema = 11;
    OCFF::SerializeSchema(archive, schema);
    struct : Kernel::CRefCount {
    } base;
    base.Serialize(archive);
    std::vector<std::pair<std::uint32_t, CPreviewFile*>> entries;
    for (CPreviewFile* const file : files) {
        for (const std::uint32_t hash : file->GetHashes()) {
            entries.emplace_back(hash, file);
        }
    }
    auto count = static_cast<std::int32_t>(entries.size());
    OCFF::Serialize(archive, count);
    if (schema >= 11) {
        OCFF::Serialize(archive, subFolder);
        OCFF::Serialize(archive, filmPath);
    }
    if (archive.IsStoring()) {
        for (const auto& [hash, file] : entries) {
            archive << hash << file;
        }
        return;
    }
    constexpr int BytesEach = 8;
    archive.CheckCount(static_cast<std::uint32_t>(count), BytesEach);
    files.clear();
    for (std::int32_t i = 0; i < count; ++i) {
        std::uint32_t hash = 0;
        CPreviewFile* file = nullptr;
        archive >> hash >> file;
        if (file && std::ranges::find(files, file, &Kernel::CPtr<CPreviewFile>::Get) == files.end()) {
            files.emplace_back(file);
        }
    }
}

} // namespace OrvanAV
