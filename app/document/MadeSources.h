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

// Their text can be typed over. Its letters take the same share of every film's picture.
std::unique_ptr<Timeline::CDrawSource> CreateNewTitle();
int GetTitlePoints();
// Smaller, below the faces, and with a dark edge: it can be read on every picture.
std::unique_ptr<Timeline::CDrawSource> CreateNewCaption();
std::unique_ptr<Timeline::CTextObject> CreateCaptionText();
int GetCaptionPoints();
inline constexpr double CaptionPosY = 0.3; // from the middle of the picture, as a share of its height

std::unique_ptr<Timeline::CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points);
