#pragma once

// What a Windows Media file contains, as the XML text that templates and films keep.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

struct WmProfile {
    int videoBitRate = 0; // 0: no pictures
    CSize size = {};
    double frameRate = 0;
    int audioBitRate = 0; // 0: no sound
    int sampleRate = 0;
    int channelCount = 0;
    int videoQuality = 0;         // from 1 to 100, and then the bit rate is only a guess; 0: the bit rate counts
    bool hasAudioQuality = false; // the same of sound, whose quality the format says
    // Only some profiles say these; they are read, and not written.
    double pixelAspect = 0;
    std::int32_t fields = 0; // 1: the upper one first; 2: the lower one

    bool HasVideo() const { return videoBitRate > 0; }
    bool HasAudio() const { return audioBitRate > 0; }

    CString ToXml() const;
    bool FromXml(const CString& xml); // false when there is no stream in it
};
