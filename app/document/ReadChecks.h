#pragma once

// What holds of every film. A file can be damaged, or made by somebody else, and still be read without an error.

struct Film;

// Whether each object stands where it can be read back.
bool HasSoundStructure(const Film& film);

// False when it cannot be a film of this program. Smaller faults are mended.
bool CheckFilm(Film& film);
