#include "engine/video/HashedFilm.h"

#include "engine/foundation/PictureUtilities.h"

#include <cmath>

namespace OrvanAV {

namespace {

// Stored with films, as all these hashes.
std::uint32_t HashFormat(const CVideoStreamInfo& format) {
    const CDIBFormat& frame = format.GetDIBFormat();
    std::uint32_t hash =
        2'166'136'261 ^ HashedFilm::MadeLike << 8 ^ static_cast<std::uint32_t>(format.GetInterlacingType());
    for (const long value :
         {long{frame.GetWidth()}, long{frame.GetHeight()}, std::lround(1'000 * LookupPAR(frame.GetPixelAspectRatio())),
          std::lround(1'000 * format.GetFrameRate())}) {
        hash = (hash ^ static_cast<std::uint32_t>(value)) * 16'777'619;
    }
    return hash;
}

} // namespace

HashedFilm::HashedFilm(const Rec::CRecList& film, const CVideoStreamInfo& format)
    : m_film(format), m_format(HashFormat(format)) {
    film.Replay(&m_film);
    m_film.CollectKeyTimes(m_cuts);
}

std::vector<FilmStretch> HashedFilm::GetStretches(const CTRange& range) {
    std::vector<FilmStretch> stretches;
    for (auto end = m_cuts.upper_bound(range.GetLeft()); end != m_cuts.end(); ++end) {
        if (end == m_cuts.begin()) {
            continue;
        }
        const CTRange stretch(*std::prev(end), *end);
        if (stretch.GetLeft() >= range.GetRight()) {
            break;
        }
        const auto [known, isNew] = m_known.try_emplace(stretch.GetLeft());
        if (HashItem item; isNew && m_film.GetSegmentHash(stretch, item)) {
            item.hash ^= m_format;
            known->second = item;
        }
        if (known->second) {
            stretches.push_back({stretch, *known->second});
        }
    }
    return stretches;
}

int HashedFilm::CountOperations(const FilmStretch& stretch) const {
    int count = 0;
    m_film.CountOperations(stretch.range, count);
    return count;
}

std::set<CString> HashedFilm::GetFiles(const FilmStretch& stretch) const {
    std::set<CString> files;
    m_film.CollectFiles(stretch.range, files);
    return files;
}

} // namespace OrvanAV
