#pragma once

// New clips that are dragged onto the timeline from the media pane. They land at the time under the pointer, on the
// track there; what is of the other medium goes to the track whose clips are linked with this one's, or to the first.
// What is dropped below all rows gets a track where it hides nothing, sound a new one there; and so does what would
// hide others that do not move out of the way. With Shift the first track that is touched is kept, and the pointer
// chooses the other.

#include "app/timeline/tools/DragDropSession.h"
#include "app/timeline/tools/Snapper.h"

#include <map>

namespace TimelineUI {
class Control;
class TrackMediaStrip;
} // namespace TimelineUI

class SourceDragDropSession : public DragDropSession {
public:
    // The clips are laid out from 0 on, and become its own: the film gets copies.
    SourceDragDropSession(const SourceSelection& audio, const SourceSelection& video);
    ~SourceDragDropSession() override;

    bool DragOver() override;
    bool Drop() override;
    bool HasTarget() const override { return m_audio.target.HasTarget() || m_video.target.HasTarget(); }
    void Leave() override;
    void DrawFeedback(CDC& dc) override;

private:
    struct Medium {
        SourceSelection clips;
        SessionTarget target;
        Timeline::CTrack* track = nullptr; // that takes them
    };

    TimelineUI::TrackMediaStrip* FindStrip(const Timeline::CTrack* track) const; // null when it has left the film
    void ChooseTracks(TimelineUI::TrackMediaStrip* strip, OrvanAV::CTPos time);
    DropTargetInfo GetPlaceBelow() const;
    bool HidesOthers(const Medium& medium) const;
    void DropOnFreeTrack(Timeline::CTrack* aimed); // beside this one, or null
    Timeline::CTrack* FindPartner(const Timeline::CTrack& track);
    OrvanAV::CTPos Snap(OrvanAV::CTPos time);
    void ShowStatus() const;

    TimelineUI::Control& m_timeline;
    Medium m_audio, m_video;
    const OrvanAV::CTDur m_length;
    const Medium* m_locked = nullptr;
    bool m_isBelow = false; // the last row
    OrvanAV::CTPos m_time;
    std::map<const Timeline::CTrack*, Timeline::CTrack*> m_partners; // as far as they were asked for
    std::map<const Timeline::CTrack*, TimelineUI::ClipTargets> m_neighbours;
    std::optional<std::vector<OrvanAV::CTPos>> m_cuts; // of the whole film
};
