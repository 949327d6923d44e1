#include "app/timeline/ControllerVisitor.h"

#include "app/timeline/SourceController.h"

namespace TimelineUI {

bool Visitor::VisitObjectController(ObjectController& object) {
    return VisitController(object);
}
bool Visitor::VisitGroupController(GroupController& group) {
    return VisitObjectController(group);
}
bool Visitor::VisitTrackController(TrackController& track) {
    return VisitObjectController(track);
}
bool Visitor::VisitAudioTrackController(AudioTrackController& track) {
    return VisitTrackController(track);
}
bool Visitor::VisitVideoTrackController(VideoTrackController& track) {
    return VisitTrackController(track);
}
bool Visitor::VisitSourceController(SourceController& clip) {
    return VisitObjectController(clip);
}
bool Visitor::VisitAudioFileSourceController(AudioFileSourceController& clip) {
    return VisitSourceController(clip);
}
bool Visitor::VisitVideoSourceController(VideoSourceController& clip) {
    return VisitSourceController(clip);
}

bool Traverse(Visitor& visitor, Controller& controller) {
    bool goesOn = controller.Accept(visitor);
    for (Controller* child = controller.GetChild(); child && goesOn; child = child->GetRightSibling()) {
        goesOn = Traverse(visitor, *child);
    }
    return goesOn;
}

Controller* FindRow(Controller& controller, const std::function<bool(const Controller&)>& test) {
    if (test(controller)) {
        return &controller;
    }
    Controller* found = controller.GetAttributeFolder() ? FindRow(*controller.GetAttributeFolder(), test) : nullptr;
    for (Controller* child = controller.GetChild(); child && !found; child = child->GetRightSibling()) {
        found = FindRow(*child, test);
    }
    return found;
}

} // namespace TimelineUI
