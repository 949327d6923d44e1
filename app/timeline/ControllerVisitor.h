#pragma once

// Questions about the rows (which tracks can be seen, which clips are linked) are small classes derived from Visitor.
// A visit that is not overridden goes on to that of the controller's base class.

#include <functional>

namespace TimelineUI {

class AudioFileSourceController;
class AudioTrackController;
class Controller;
class GroupController;
class ObjectController;
class SourceController;
class TrackController;
class VideoSourceController;
class VideoTrackController;

class Visitor {
public:
    virtual ~Visitor() = default;

    // False ends the walk.
    virtual bool VisitController(Controller&) { return true; }
    virtual bool VisitObjectController(ObjectController& object);
    virtual bool VisitGroupController(GroupController& group);
    virtual bool VisitTrackController(TrackController& track);
    virtual bool VisitAudioTrackController(AudioTrackController& track);
    virtual bool VisitVideoTrackController(VideoTrackController& track);
    virtual bool VisitSourceController(SourceController& clip);
    virtual bool VisitAudioFileSourceController(AudioFileSourceController& clip);
    virtual bool VisitVideoSourceController(VideoSourceController& clip);
};

// The controller and all below it from top to bottom, also what is folded away, but no attribute rows. False when a
// visit has ended the walk.
bool Traverse(Visitor& visitor, Controller& controller);

// The first that passes the test, among the controller and all below it, attribute rows included; or null.
Controller* FindRow(Controller& controller, const std::function<bool(const Controller&)>& test);

} // namespace TimelineUI
