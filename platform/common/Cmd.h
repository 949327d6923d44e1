#pragma once

// What the user did, in steps that can be undone and redone. User-interface thread only.

#include "platform/base/Object.h"
#include "platform/base/String.h"
#include "platform/kernel/RefCount.h"

#include <deque>
#include <vector>

class OCCmd : public CObject, public Kernel::CRefCount {
public:
    virtual CString GetDescription(int lengthLimit) const = 0; // "Change Gain"; may be longer
    virtual bool IsEdit() const { return true; }               // changes what a save would store
    virtual bool IsSelectOnly() const { return false; }        // only changes what is selected
    virtual void Undo() = 0;
    virtual void Redo() = 0;

    // Takes over a newer command that has been done, so that one Undo() takes back both.
    virtual bool CanMerge(OCCmd*) const { return false; }
    virtual void Merge(OCCmd*) {}
};

// Commands are added in groups, which can be nested. When the outermost group closes, its commands become one undo
// step. An open group that is not empty counts as the newest step.
class OCCmdStack : public CObject {
public:
    explicit OCCmdStack(int limit) : m_limit(static_cast<std::size_t>(limit)) {} // older steps are forgotten

    void Open(const CString& description = {}); // without one, the step is called as its first command that has a text
    void Add(OCCmd* command);                   // in an open group. Only keeps it: the caller does it
    bool Close();   // false when this made no step: inside another group, empty, or merged into the step before
    void Abandon(); // closes too, but takes back and forgets what the group did
    bool IsOpen() const { return !m_groups.empty(); }
    int GetDepth() const { return static_cast<int>(m_groups.size()); }
    bool IsEdit() const; // something in the open groups is an edit

    // A number for what a save would store now. It is the same again when an edit has been undone, and never by chance.
    std::uint64_t GetState() const { return m_state; }

    void Undo();
    void Redo();
    void UndoAndForget(); // as if the newest step had never been: what could be redone before it can be redone again
    void Clear();

    // After a save: nothing merges into the last step any more, so that undoing finds back to what was saved.
    void MarkSaved();

    // Steps by their distance: 0 is the next one to be undone or redone.
    int UndoSize() const;
    int RedoSize() const { return static_cast<int>(m_redo.size()); }
    bool CanUndo(int index) const { return index < UndoSize(); }
    bool CanRedo(int index) const { return index < RedoSize(); }
    CString GetUndoDescription(int index, int lengthLimit) const;
    CString GetRedoDescription(int index, int lengthLimit) const;

private:
    using Commands = std::vector<Kernel::CPtr<OCCmd>>;
    struct Step {
        CString description;
        Commands commands;
        std::uint64_t before = 0, after = 0; // the states between which it leads
        bool saved = false;

        CString Describe(int lengthLimit) const;
    };
    struct Group {
        CString description;
        std::size_t first; // of its commands in m_open
    };

    Step TakeOpen();
    Step TakeBack();
    bool MergeIntoLast(const Step& step);

    std::uint64_t NewState() { return m_state = ++m_lastState; }

    std::size_t m_limit;
    std::uint64_t m_state = 0;
    std::uint64_t m_lastState = 0;
    std::deque<Step> m_undo; // the newest last, as in m_redo
    std::vector<Step> m_redo;
    std::vector<Step> m_replaced; // what could be redone until the newest step began
    std::vector<Group> m_groups;  // the innermost last
    Commands m_open;              // what all of them hold
};
