#pragma once

// The command that deletes what is selected, whatever that is:
//   VDeleteCmdCreator creator;
//   selection.Accept(creator);
//   if (creator.GetCmd()) ...
// Transitions, animations and envelopes are reset, since their places are never empty.

#include "app/document/KestravaCmd.h"
#include "app/document/SelectionVisitor.h"

class VDeleteCmdCreator : public SelectionVisitor {
public:
    CKestravaCmd* GetCmd() const { return m_cmd; } // null: this cannot be deleted

    bool VisitSourceSelection(const SourceSelection& clips) override;
    bool VisitTimeObjectSelection(const TimeObjectSelection& objects) override;
    bool VisitEffectBaseSelection(const EffectBaseSelection& effects) override;
    bool VisitEnvelopeSelection(const EnvelopeSelection& envelopes) override;
    bool VisitTransitionSelection(const TransitionSelection& transitions) override;
    bool VisitAnimationSelection(const AnimationSelection& animations) override;
    bool VisitMarkerSelection(const MarkerSelection& markers) override;

private:
    bool Set(CKestravaCmd* command);

    Kernel::CPtr<CKestravaCmd> m_cmd;
};
