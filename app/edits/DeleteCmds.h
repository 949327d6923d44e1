#pragma once

// Deleted objects leave the film and stay with their command, which puts them back into their places.

#include "app/document/KestravaCmd.h"
#include "app/document/Links.h"
#include "app/edits/Exchange.h"

// Clips, groups, tracks, drawn objects; the markers on them go too. A clip that was linked only to them is free.
class DeleteTimeObjectCmd : public CKestravaCmd {
public:
    explicit DeleteTimeObjectCmd(const Selection& objects);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override { return m_objects.IsEmpty(); }
    const Selection* GetSelection() const override { return &m_parents; }

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

    TimeObjectSelection m_objects;

private:
    TimeObjectSelection m_parents;
    TakenOut<Timeline::CTimeObject> m_out;
    MarkerSelection m_markers; // that hang on them
    SavedMarkerLists m_markerLists;
    Timeline::LinkIDBackup m_links;
};

// Also closes the gaps, if the user wants that.
class DeleteSourceCmd : public DeleteTimeObjectCmd {
public:
    explicit DeleteSourceCmd(const SourceSelection& clips) : DeleteTimeObjectCmd(clips), m_clips(clips) {}
    void Do() override;

private:
    const SourceSelection m_clips;
};

// What the film has queued for deletion: as soon as the program has nothing else to do.
void IdleDeletePending(CKestravaDoc& film);

class DeleteEffectCmd : public CKestravaCmd {
public:
    explicit DeleteEffectCmd(const Selection& effects);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override { return m_effects.IsEmpty(); }
    const Selection* GetSelection() const override { return &m_owners; }

protected:
    void Exchange() override { m_out.Exchange(m_effects.GetAll()); }
    void TellBefore() const override;
    void TellAfter() const override;

private:
    EffectBaseSelection m_effects;
    TimeObjectSelection m_owners;
    TakenOut<Timeline::CEffectBase> m_out;
};
