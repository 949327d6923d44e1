#pragma once

// For the operations of StoryboardSlotList. An edit makes one of these and runs its commands; the slots get their
// shifts, these are applied, and FinishEdit() fits what belongs to the clips.

#include "app/document/Links.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Tracks.h"
#include "app/storyboard/SlotList.h"
#include "app/storyboard/Texts.h"
#include "ui/program/Program.h"

// One undo step, with the cross-fades of all the tracks that the list knows.
class StoryboardSlotList::Edit {
public:
    explicit Edit(const StoryboardSlotList& slots, UINT description = Storyboard::Text_Storyboard)
        : Edit(slots, LoadResourceString(description)) {}
    Edit(const StoryboardSlotList& slots, const CString& description);

    // --- False when it cannot be done ---
    bool Do(CKestravaCmd* command) { return m_transaction.Do(command); }
    bool Do(SourceCmd* command, const SourceSelection& clips);
    bool Move(const SourceSelection& clips, OrvanAV::CTDur by);
    bool SetEnd(const SourceSelection& clips, OrvanAV::CTPos end);
    bool Trim(const SourceSelection& clips, const OrvanAV::CTRange& range);
    bool Delete(const SourceSelection& clips);

    // These answer the copies.
    SourceSelection Insert(const SourceSelection& clips, Timeline::CTrack& track, OrvanAV::CTDur shift = {},
                           bool freshNames = false);

    CmdTransaction& GetTransaction() { return m_transaction; }
    void Finish();
    void Abandon() { m_transaction.SetAbandon(); }

private:
    CmdTransaction m_transaction;
    AutoXFadeEdit m_fades;
    SourceSelection m_inserted;
    Timeline::LinkIdRemap m_links; // of the copies
};

namespace Storyboard {

void SayNoRoomForSounds(); // in the status bar

} // namespace Storyboard
