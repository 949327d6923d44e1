#pragma once

// What stands at the ends of clips and titles: how long it lasts, along which curve it runs.

#include "app/edits/ValueCmds.h"

// The common part of TransitionDurationCmd and AnimationDurationCmd.
class EndDurationCmd : public CKestravaCmd {
public:
    // On the timeline. Either all get one length, or each gets longer; the inner edge of what stands at the end of its
    // owner moves to the left then. No more than there is room for.
    void SetDuration(OrvanAV::CTDur duration) { m_duration = std::max(duration, OrvanAV::CTDur(0)); }
    void SetDelta(OrvanAV::CTDur delta) { m_delta = delta; }
    bool IsNoOp() const override;
    bool CanMerge(OCCmd* newer) const override;

protected:
    using Ends = std::vector<Timeline::EndAttribute*>;
    explicit EndDurationCmd(Ends ends) : m_ends(std::move(ends)) {}
    void Change() override;
    void Exchange() override;

private:
    OrvanAV::CTDur GetNewDuration(const Timeline::EndAttribute& end) const;

    const Ends m_ends;
    std::optional<OrvanAV::CTDur> m_duration;
    OrvanAV::CTDur m_delta;
    SavedValues<Timeline::EndAttribute, OrvanAV::CTDur> m_durations;
    std::vector<EnvelopeKeys> m_keys; // that are tied to the ends
};

class TransitionDurationCmd : public EndDurationCmd {
public:
    explicit TransitionDurationCmd(const TransitionSelection& transitions)
        : EndDurationCmd({transitions.begin(), transitions.end()}), m_selection(transitions) {}
    CString GetDescription(int lengthLimit) const override;
    const Selection* GetSelection() const override { return &m_selection; }

private:
    const TransitionSelection m_selection;
};

class AnimationDurationCmd : public EndDurationCmd {
public:
    explicit AnimationDurationCmd(const AnimationSelection& animations)
        : EndDurationCmd({animations.begin(), animations.end()}), m_selection(animations) {}
    CString GetDescription(int lengthLimit) const override;
    const Selection* GetSelection() const override { return &m_selection; }

private:
    const AnimationSelection m_selection;
};

class TransitionInterCmd : public ValueCmd<Timeline::CTransition, OrvanAV::KeyInterpolation> {
public:
    TransitionInterCmd(const TransitionSelection& transitions, OrvanAV::KeyInterpolation mode)
        : ValueCmd(transitions, mode) {}
    CString GetDescription(int lengthLimit) const override;

protected:
    OrvanAV::KeyInterpolation Get(const Timeline::CTransition& transition) const override {
        return transition.GetMode();
    }
    void Set(Timeline::CTransition& transition, const OrvanAV::KeyInterpolation& mode) const override {
        transition.SetMode(mode);
    }
};

class AnimationInterCmd : public ValueCmd<Timeline::CAnimation, OrvanAV::KeyInterpolation> {
public:
    AnimationInterCmd(Timeline::CAnimation& animation, OrvanAV::KeyInterpolation mode)
        : ValueCmd(AnimationSelection(animation), mode) {}
    CString GetDescription(int lengthLimit) const override;

protected:
    OrvanAV::KeyInterpolation Get(const Timeline::CAnimation& animation) const override { return animation.GetMode(); }
    void Set(Timeline::CAnimation& animation, const OrvanAV::KeyInterpolation& mode) const override {
        animation.SetMode(mode);
    }
};
