#pragma once

// New objects of the film: copies of those that are given, so that they can be inserted again and again. While they are
// out of the film, their command owns them.

#include "app/document/KestravaCmd.h"
#include "app/document/Links.h"
#include "app/edits/Exchange.h"

// Clips, groups, tracks, drawn objects.
class InsertTimeObjectCmd : public CKestravaCmd {
public:
    // They are moved by `shift` on the timeline. `skipIfInPlace` is for moves: nothing happens when they stand there
    // already. `freshNames` numbers the copies.
    InsertTimeObjectCmd(const Selection& objects, bool skipIfInPlace, Timeline::CTimeObject* target,
                        OrvanAV::CTPos shift = {}, bool freshNames = false);
    // Without a place they come first. A null sibling stands for the end of the row, or for its start.
    void SetInsertBefore(Timeline::CTimeObject* sibling);
    void SetInsertAfter(Timeline::CTimeObject* sibling);
    // Copies of linked clips are linked to each other, also with those of other commands that share the map.
    void SetLinkMap(Timeline::LinkIdRemap* map) { m_linkMap = map; } // only has to live until it is done

    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool IsValid() const override { return !m_objects.IsEmpty() && m_target; }
    const Selection* GetSelection() const override { return &m_targetSelection; }
    std::unique_ptr<Selection> CreateResultSelection() const override;
    void Undo() override;

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    void Place();

    TimeObjectSelection m_objects; // once it is done, the copies
    Timeline::CTimeObject* const m_target;
    TimeObjectSelection m_targetSelection;
    const OrvanAV::CTPos m_shift;
    const bool m_skipIfInPlace;
    const bool m_freshNames;
    std::optional<Timeline::CTimeObject*> m_before;
    Timeline::LinkIdRemap* m_linkMap = nullptr;

    TakenOut<Timeline::CTimeObject> m_out;
    MarkerSelection m_markers; // that hang on the copies
    SavedMarkerLists m_markerLists;
};

class InsertEffectCmd : public CKestravaCmd {
public:
    // `freshCopies`: numbered names, and other random numbers in effects that use some.
    InsertEffectCmd(const Selection& effects, bool skipIfInPlace, bool freshCopies, Timeline::CEffectGroup* target);
    void SetInsertBefore(Timeline::CEffectBase* sibling) { m_before = sibling; } // null: they come last
    // Where the clip stood from which the effects were copied; negative: they are from none.
    void SetPastePosition(OrvanAV::CTPos position) { m_pastePosition = position; }

    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool IsValid() const override { return !m_effects.IsEmpty() && m_target; }
    std::unique_ptr<Selection> CreateResultSelection() const override;
    void Undo() override;

protected:
    void Change() override;
    void Exchange() override { m_out.Exchange(m_effects.GetAll()); }
    void TellBefore() const override;
    void TellAfter() const override;

private:
    void PlaceInTime(Timeline::CEffectBase& effect, const Timeline::CTimeObject& owner) const;

    EffectBaseSelection m_effects; // once it is done, the copies
    Timeline::CEffectGroup* m_target;
    Timeline::CEffectBase* m_before = nullptr;
    const bool m_skipIfInPlace;
    const bool m_freshCopies;
    OrvanAV::CTPos m_pastePosition = -1;
    TakenOut<Timeline::CEffectBase> m_out;
};
