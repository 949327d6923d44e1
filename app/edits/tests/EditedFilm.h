#pragma once

// An open film for tests of edits, without windows.

#include "app/document/AudioObjects.h"
#include "app/document/DrawObjects.h"
#include "app/document/KestravaCmd.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/SelectionHolder.h"

#include <string>

class EditedFilm {
public:
    CKestravaDoc document;
    SelectionHolder selection;

    // Clips of moving pictures, a letter for each second that they show: "abcdefghij" are the first ten of their file.
    Timeline::CVideoFileSource* AddClip(Timeline::CTrack* track, int start, int firstSecond, int lastSecond);
    // Linked to it. So much later than the picture it begins in their file.
    Timeline::CAudioFileSource* AddSound(Timeline::CVideoFileSource& picture, Timeline::CTrack* track,
                                         OrvanAV::CTDur later = {});
    Timeline::CDrawSource* AddCaption(Timeline::CVideoFileSource& picture); // its first three seconds, but the first
    Timeline::CTrack* AddTrack(bool video = true);
    Timeline::CTrack* GetTrack(bool video = true);

    // What the track shows, second by second: "--cdef--ab". Where clips overlap, the later one counts.
    std::string Show(const Timeline::CTrack& track) const;
    bool Do(CKestravaCmd* command) { return ExecuteCmd(command, &document); }

    std::string Store(); // all that a file would hold of the timeline and the markers
};
