#pragma once

// Inside this folder: the page of a menu, a picture or a film, becomes a stream with sound, as discs need it.

#include "platform/discs/DiscTask.h"

// What streams on this kind of disc are like.
struct DiscStreamFormat {
    explicit DiscStreamFormat(const OrvanBurnAS::CDiscProject& project);

    bool isDVD;
    CSize size;
    double frameRate;
    double pixelAspect;
    int bitRate; // of the pictures
    int sampleRate;
};

// Calls back often, with the share that is done; may be ended from there by an exception.
void WriteMenuStream(const OrvanBurnAS::CDiscMenu& menu, const DiscStreamFormat& format, const CString& path,
                     const std::function<void(double)>& onProgress);
