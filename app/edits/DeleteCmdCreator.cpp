#include "app/edits/DeleteCmdCreator.h"

#include "app/edits/DeleteCmds.h"
#include "app/edits/MarkerCmds.h"
#include "app/edits/ReplaceCmds.h"

using namespace Timeline;

bool VDeleteCmdCreator::Set(CKestravaCmd* command) {
    m_cmd = command;
    return true;
}

bool VDeleteCmdCreator::VisitSourceSelection(const SourceSelection& clips) {
    return Set(new DeleteSourceCmd(clips));
}

bool VDeleteCmdCreator::VisitTimeObjectSelection(const TimeObjectSelection& objects) {
    return std::ranges::none_of(objects, &CTimeObject::IsTopLevel) && // not the masters
           Set(new DeleteTimeObjectCmd(objects));
}

bool VDeleteCmdCreator::VisitEffectBaseSelection(const EffectBaseSelection& effects) {
    return Set(new DeleteEffectCmd(effects));
}
bool VDeleteCmdCreator::VisitEnvelopeSelection(const EnvelopeSelection& envelopes) {
    return !envelopes.IsEmpty() && Set(new ChangeEnvelopeCmd(*envelopes.GetAt(0), nullptr, false, false));
}
bool VDeleteCmdCreator::VisitTransitionSelection(const TransitionSelection& transitions) {
    return Set(new ChangeTransitionCmd(transitions, nullptr, ChangeTransitionCmd::NoDuration));
}
bool VDeleteCmdCreator::VisitAnimationSelection(const AnimationSelection& animations) {
    return !animations.IsEmpty() && Set(new ChangeAnimationCmd(animations.GetAt(0), nullptr, true));
}
bool VDeleteCmdCreator::VisitMarkerSelection(const MarkerSelection& markers) {
    return Set(new DeleteMarkerCmd(markers));
}
