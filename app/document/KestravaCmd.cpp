#include "app/document/KestravaCmd.h"

#include "app/document/CmdStack.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "ui/program/Program.h"

#include <utility>

void CKestravaCmd::Do() {
    TellBefore();
    Change();
    TellAfter();
}

void CKestravaCmd::DoExchange() {
    TellBefore();
    Exchange();
    TellAfter();
}

void CKestravaCmd::TellBefore() const {
    Notify(Hint_BeforeChange);
}
void CKestravaCmd::TellAfter() const {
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

void CKestravaCmd::SendHint(int hint, const Selection& selection, HowChanged change) const {
    HintObject object(hint, &selection, change);
    SendHint(object);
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

CString DescribeEdit(UINT textWithName, UINT text, const Selection& selection) {
    struct NameGetter : Timeline::CVisitor {
        Timeline::Visit_Result VisitNamable(Timeline::CNamable* object) override {
            name = object->GetName();
            return Timeline::Visit_Continue;
        }
        CString name;
    } getter;
    if (selection.GetCount() != 1) {
        return LoadResourceString(text);
    }
    selection.Traverse(getter);
    CString description = LoadResourceString(textWithName);
    description.Replace(u"%s", getter.name);
    return description;
}

bool ExecuteCmd(CKestravaCmd* command, CKestravaDoc* document, bool undoable) {
    const Kernel::CPtr<CKestravaCmd> held = command;
    CmdTransaction transaction(document, {});
    return undoable ? transaction.Do(command) : transaction.Execute(command);
}
