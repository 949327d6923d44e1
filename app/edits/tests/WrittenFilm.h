#pragma once

// A film that is written down, for tests of what becomes of it:
//
//   "T: t5-7 u9-10@b | v5-6 | a0-4 b4-12 || A0-5 B5-12 | m0-30"
//
// Tracks from the top, "||" before those of sound. A clip has one letter, and its start and end in seconds. Captions
// ("T:") hold titles; "@b" are linked to b. B is the sound of b.

#include "app/document/SelectionCreators.h"
#include "app/edits/tests/EditedFilm.h"

class WrittenFilm : public EditedFilm {
public:
    explicit WrittenFilm(const std::string& text);
    std::string Show() const;

    Timeline::CSource& operator[](char name) const; // the first one of that name
    // By their names; with what belongs to them, as when the user selects them.
    SourceSelection Clips(const std::string& names, bool withLinked = true);

private:
    void AddTrack(const std::string& text, bool video);
    std::unique_ptr<Timeline::CSource> NewClip(char name, double start, double end, bool video) const;
};
