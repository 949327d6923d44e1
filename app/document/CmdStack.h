#pragma once

// The undo steps of the film, and the way in which edits make them:
//   CCmdSession session(document, u"Delete Clip");
//   session.Do(new DeleteTimeObjectCmd(...));
// All that is done until the session ends becomes one step, also what is done through inner sessions.

#include "platform/common/Cmd.h"

class CKestravaCmd;
class CKestravaDoc;
class HintObject;

class CKestravaCmdStack : public OCCmdStack {
public:
    CKestravaCmdStack() : OCCmdStack(16'384) {}

    void AddDo(CKestravaCmd* command); // first adds it, then does it: it may add others itself
    void ForwardHint(CKestravaDoc& document, HintObject& hint);
};

class CCmdSession {
public:
    CCmdSession(CKestravaDoc* document, const CString& description); // opens a group at once
    ~CCmdSession() { Close(); }
    CCmdSession(const CCmdSession&) = delete;
    CCmdSession& operator=(const CCmdSession&) = delete;

    bool Do(CKestravaCmd* command);         // false when it cannot be done; one without effect leaves no trace
    bool Execute(CKestravaCmd* command);    // the same without undo
    void SetAbandon() { m_abandon = true; } // takes back what was done when the session ends: an edit was refused
    void Open();
    void Close();

private:
    CKestravaDoc* const m_document;
    const CString m_description;
    bool m_open = false;
    bool m_abandon = false;
};

using CmdTransaction = CCmdSession; // the same class: edits know it by either name
