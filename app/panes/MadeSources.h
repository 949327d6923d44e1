#pragma once

// The pictures that the engine makes by itself, as the media pane offers them.

#include "app/document/Envelope.h"

#include <span>

struct MadeSource {
    UINT command;
    UINT nameId;
    const char16_t* kindName;
    const char* paramsClass;

    // With the first settings; null while the engine has no such class.
    std::unique_ptr<Timeline::CKeyframeEnvelope> CreateEnvelope() const;
};

std::span<const MadeSource> GetMadeSources();
const MadeSource& FindMadeSource(UINT command); // of one of them
