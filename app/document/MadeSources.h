#pragma once

// The pictures that the engine makes by itself, as the media pane offers them.

#include "app/document/DrawObjects.h"

struct MadeSource {
    UINT command;
    UINT nameId;
    const char16_t* kindName;
    const char* paramsClass;

    std::unique_ptr<Timeline::CKeyframeEnvelope> CreateEnvelope() const; // with the first settings
};

const MadeSource& FindMadeSource(UINT command); // one of the ID_MEDIA_NEW_ commands for them

// What suits the open film.
int GetTitlePoints();
int GetCaptionPoints(); // smaller in all films but those of a DVD: it stands below somebody's face
std::unique_ptr<Timeline::CDrawSource> CreateNewTitle(int points = GetTitlePoints()); // whose text can be typed over
std::unique_ptr<Timeline::CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points);
