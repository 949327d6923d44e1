#pragma once

// Films for tests and benchmarks.

#include "app/document/Film.h"

// One with every kind of object: groups, tracks, clips, titles, made pictures, effects, transitions, animations,
// envelopes, markers, linked clips, media in folders, a disc.
std::unique_ptr<Film> CreateExampleFilm();
void SwapWithExample(Film& film); // gives it the timeline and the markers of that one

// Many clips with sound, side by side on 20 tracks.
std::unique_ptr<Film> CreateLargeFilm(int clipCount);
