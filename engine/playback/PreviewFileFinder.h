#pragma once

// Finds the frames of a film in files that were rendered beforehand. Stretches are known by their hashes, so a file
// still serves after its clips were moved. In an export of another size, shape or rate than the film's it finds
// nothing.

#include "engine/video/HashedFilm.h"

namespace OrvanAV {

class CPreviewFileManager;

class PreviewFileFinder {
public:
    PreviewFileFinder(const Rec::CRecList& film, const CVideoStreamInfo& format); // with the film's fields

    // A description that shows this one frame from a file, in the place of the film's, as a picture with these fields.
    // Null when no file has it.
    Kernel::CPtr<Rec::CRecList> Find(std::int64_t frame, const CPreviewFileManager& files, InterlaceType fields);

private:
    CVideoStreamInfo m_format; // of the picture that is looked for
    HashedFilm m_film;
};

} // namespace OrvanAV
