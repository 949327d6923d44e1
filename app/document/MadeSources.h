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

constexpr int NewTextPoints = 72;                        // of captions, and of what is added to a title
std::unique_ptr<Timeline::CDrawSource> CreateNewTitle(); // whose text can be typed over, in a size for the open film
std::unique_ptr<Timeline::CDrawSource> CreateNewTitle(int points);
std::unique_ptr<Timeline::CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points);
