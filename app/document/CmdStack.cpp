#include "app/document/CmdStack.h"

#include "app/document/Hints.h"
#include "app/document/KestravaCmd.h"
#include "app/document/KestravaDoc.h"
#include "ui/program/Program.h"

// --- CKestravaCmdStack -----------------------------------------------------------------------------------------------
void CKestravaCmdStack::AddDo(CKestravaCmd* command) {
    Add(command);
    command->Do();
}

void CKestravaCmdStack::ForwardHint(CKestravaDoc& document, HintObject& hint) {
    document.SendHint(hint);
}

// --- CCmdSession -----------------------------------------------------------------------------------------------------
CCmdSession::CCmdSession(CKestravaDoc* document, const CString& description)
    : m_document(document), m_description(description) {
    Open();
}

void CCmdSession::Open() {
    if (!m_open && m_document) {
        m_document->GetCmdStack().Open(m_description);
        m_open = true;
    }
}

void CCmdSession::Close() {
    if (!std::exchange(m_open, false)) {
        return;
    }
    CKestravaCmdStack& steps = m_document->GetCmdStack();
    const std::uint64_t before = steps.GetState();
    if (m_abandon) {
        steps.Abandon();
    } else if (steps.Close()) {
        ShowStatusMessage(steps.GetUndoDescription(0, 80), 3000);
    }
    if (steps.GetState() != before) { // menus only try whether something could be done
        m_document->UpdateModified();
    }
}

bool CCmdSession::Do(CKestravaCmd* command) {
    const Kernel::CPtr<CKestravaCmd> held = command;
    if (!command->IsValid()) {
        return false;
    }
    if (!command->IsNoOp()) {
        Open();
        m_document->GetCmdStack().AddDo(command);
    }
    return true;
}

bool CCmdSession::Execute(CKestravaCmd* command) {
    const Kernel::CPtr<CKestravaCmd> held = command;
    if (!command->IsValid()) {
        return false;
    }
    if (!command->IsNoOp()) {
        command->Do();
    }
    return true;
}
