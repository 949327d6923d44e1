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
// Whose text can be typed over. Without a size it gets one that suits the open film.
std::unique_ptr<Timeline::CDrawSource> CreateNewTitle(int points = 0);
std::unique_ptr<Timeline::CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points);
