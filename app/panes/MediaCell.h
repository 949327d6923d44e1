#pragma once

// A cell that clips for the timeline are made of: a file, a made picture or a title.

#include "app/document/Media.h"
#include "app/panes/GalleryCell.h"

// New clips, at the start of the timeline; each may be missing.
struct MediaClips {
    OrvanAV::CTDur duration; // of the longer one
    std::unique_ptr<Timeline::CSource> audio;
    std::unique_ptr<Timeline::CSource> video;
};

class CMediaCell : public GalleryCell {
public:
    virtual bool HasVideo() const = 0;
    virtual bool HasAudio() const { return false; }
    virtual MediaClips CreateSources(bool onlyVideo) = 0; // `onlyVideo` leaves out files without pictures
};
