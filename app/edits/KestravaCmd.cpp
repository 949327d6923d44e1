#include "app/edits/KestravaCmd.h"

#include "app/document/CmdStack.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"

#include <utility>

void CKestravaCmd::Undo() {
    PrepareChange(false);
    Notify(Hint_BeforeChange);
    FinishChange(true);
    Notify(Hint_AfterChange);
}

void CKestravaCmd::Redo() {
    PrepareChange(true);
    Notify(Hint_BeforeChange);
    FinishChange(false);
    Notify(Hint_AfterChange);
}

void CKestravaCmd::Notify(int hint) const {
    HintObject object(hint, GetSelection());
    SendHint(object);
}

void CKestravaCmd::SendHint(HintObject& hint) const {
    if (CKestravaDoc* const document = GetOpenDocument(); document && !m_quiet) {
        document->GetCmdStack().ForwardHint(*document, hint);
    }
}

void CKestravaCmd::NotifyAlways(int hint) {
    const bool quiet = std::exchange(m_quiet, false);
    Notify(hint);
    m_quiet = quiet;
}

void CKestravaCmd::UndoWithHints() {
    const bool quiet = std::exchange(m_quiet, false);
    Undo();
    m_quiet = quiet;
}

bool ExecuteCmd(CKestravaCmd* command, CKestravaDoc* document, bool undoable) {
    const Kernel::CPtr<CKestravaCmd> held = command;
    CmdTransaction transaction(document, {});
    return undoable ? transaction.Do(command) : transaction.Execute(command);
}
