#pragma once

// The base of every undoable change of the film. A command is built with all that it needs, done once, and undone and
// redone any number of times. It tells the views before and after each change.

#include "app/edits/Selection.h"
#include "platform/common/Cmd.h"

class CKestravaDoc;
class HintObject;

class CKestravaCmd : public OCCmd {
public:
    virtual void Do() = 0;                        // the first time: notes the old values, then changes them
    virtual bool IsValid() const { return true; } // false: it cannot be done at all
    virtual bool IsNoOp() const { return false; } // it would change nothing

    // Commands that exchange two states only say how; others override Undo and Redo, with hints 7 and 8 around the
    // change.
    void Undo() override;
    void Redo() override;

    virtual void Notify(int hint) const; // with the selection of what is changed
    virtual Selection* GetSelection() const { return nullptr; }
    virtual std::unique_ptr<Selection> CreateResultSelection() const { return nullptr; } // what it has made

    // A quiet command sends no hints: previews while the mouse moves.
    bool IsQuiet() const { return m_quiet; }
    void SetQuiet(bool quiet) { m_quiet = quiet; }
    void NotifyAlways(int hint);
    void UndoWithHints();

protected:
    void SendHint(HintObject& hint) const;
    virtual void PrepareChange(bool /*before*/) {} // notes the present state as the one before or after
    virtual void FinishChange(bool /*before*/) {}  // puts that state back

private:
    bool m_quiet = false;
};

// Runs a command as an undo step of its own, or as a part of the one that is open. False when it cannot be done.
bool ExecuteCmd(CKestravaCmd* command, CKestravaDoc* document, bool undoable = true);
