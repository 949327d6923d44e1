#pragma once

// The page "Properties" of transitions and animations: how long they last, and along which curve they run.
// Its settings are those of its key, and are shown below.

#include "app/document/Selections.h"
#include "app/editors/EnvelopeDlgs.h"
#include "app/editors/InterpolationRow.h"
#include "ui/rows/MappedCtrls.h"

// Shows how long they last on the timeline; nothing when they differ.
void ShowDuration(CTimeLabelSpinEdit& field, const std::vector<const Timeline::EndAttribute*>& ends);

class EndAttributeDlg : public BaseEnvelopeDlg {
protected:
    explicit EndAttributeDlg(UINT headingId);

    virtual std::vector<const Timeline::EndAttribute*> GetEnds() const = 0; // at least one
    virtual void SetDuration(OrvanAV::CTDur duration) = 0;
    virtual void SetInterpolation(OrvanAV::KeyInterpolation curve) = 0;

    void UpdateControls() override;

    CTimeLabelSpinEdit m_duration;
    InterpolationRow m_interpolation;

    DECLARE_MESSAGE_MAP()

private:
    Timeline::CEnvelope* GetEnvelope() const override;
    void OnDurationChange();
    void OnInterpolationChange();
};

class TransitionDlg : public EndAttributeDlg {
    DECLARE_DYNAMIC(TransitionDlg)
public:
    TransitionDlg();
    void SetSelection(const TransitionSelection& transitions) { m_transitions = transitions; }
    void MergeFrom(PropDlg& other) override { SetSelection(static_cast<TransitionDlg&>(other).m_transitions); }
    void GetContextCommands(std::vector<UINT>& commands) const override;

private:
    std::vector<const Timeline::EndAttribute*> GetEnds() const override;
    void SetDuration(OrvanAV::CTDur duration) override;
    void SetInterpolation(OrvanAV::KeyInterpolation curve) override;
    CString GetName() const override;
    bool CanUseGallery() const override;
    void OnGallery() override;
    void UpdateControls() override;
    void OnApplyToAll();
    DECLARE_MESSAGE_MAP()

    TransitionSelection m_transitions;
    CButtonDlgCtrl m_applyToAll;
};

class AnimationDlg : public EndAttributeDlg {
    DECLARE_DYNAMIC(AnimationDlg)
public:
    AnimationDlg();
    void SetAnimation(Timeline::CAnimation& animation) { m_animation = &animation; }
    void MergeFrom(PropDlg& other) override { m_animation = static_cast<AnimationDlg&>(other).m_animation; }

private:
    std::vector<const Timeline::EndAttribute*> GetEnds() const override { return {m_animation}; }
    void SetDuration(OrvanAV::CTDur duration) override;
    void SetInterpolation(OrvanAV::KeyInterpolation curve) override;
    CString GetName() const override { return NameWithKind(m_animation->GetName()); }
    void OnGallery() override;

    Timeline::CAnimation* m_animation = nullptr;
};
