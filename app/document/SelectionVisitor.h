#pragma once

// For code that treats a selection according to its kind. A visit that is not overridden goes on to the one of what the
// objects have in common, and from there to VisitSelection. What the answer means is up to the visitor.

#include "app/document/Selections.h"

class SelectionVisitor {
public:
    virtual ~SelectionVisitor() = default;

    virtual bool VisitSelection(const Selection&) { return true; }

    virtual bool VisitTimeObjectSelection(const TimeObjectSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitSourceSelection(const SourceSelection& selection) {
        return VisitTimeObjectSelection(TimeObjectSelection(selection));
    }
    virtual bool VisitTrackSelection(const TrackSelection& selection) {
        return VisitTimeObjectSelection(TimeObjectSelection(selection));
    }
    virtual bool VisitGroupSelection(const GroupSelection& selection) {
        return VisitTimeObjectSelection(TimeObjectSelection(selection));
    }
    virtual bool VisitDrawObjectSelection(const DrawObjectSelection& selection) {
        return VisitTimeObjectSelection(TimeObjectSelection(selection));
    }

    virtual bool VisitEffectBaseSelection(const EffectBaseSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitEffectSelection(const EffectSelection& selection) {
        return VisitEffectBaseSelection(EffectBaseSelection(selection));
    }
    virtual bool VisitEffectGroupSelection(const EffectGroupSelection& selection) {
        return VisitEffectBaseSelection(EffectBaseSelection(selection));
    }

    virtual bool VisitEnvelopeSelection(const EnvelopeSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitNodeEnvSelection(const NodeEnvSelection& selection) {
        return VisitEnvelopeSelection(EnvelopeSelection(selection));
    }
    virtual bool VisitKeyframeEnvSelection(const KeyframeEnvSelection& selection) {
        return VisitEnvelopeSelection(EnvelopeSelection(selection));
    }

    virtual bool VisitTransitionSelection(const TransitionSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitAnimationSelection(const AnimationSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitMarkerSelection(const MarkerSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitKeyframeSelection(const KeyframeSelection& selection) { return VisitSelection(selection); }
    virtual bool VisitNodeSelection(const NodeSelection& selection) { return VisitSelection(selection); }
};
