#pragma once

// What films of older versions need once they have been read.

#include "app/document/Timeline.h"

void TrimClipsToMedia(CKestravaTimeline& timeline);  // clips that their media cover do not repeat
void RemoveCropAspects(CKestravaTimeline& timeline); // crops were stored for one shape of the frame
// Titles were made pictures with a text at each key; each text becomes a title clip. False when there were none.
bool ConvertTextSources(Timeline::CTimeline& timeline);
