#pragma once

// A small edit box over a name that is drawn, to change it in place: Return or a click elsewhere takes the new name,
// Escape leaves the old one.

#include "platform/windows/Controls.h"

class CRenameEdit;

class CRenameEditOwner {
public:
    virtual ~CRenameEditOwner(); // closes an open box; its text is dropped
    virtual void OnRenamed(const CString& text) = 0;

protected:
    void StartRename(const CString& text, bool centred, const CRect& rect, CWnd* parent, UINT id);

private:
    friend class CRenameEdit;
    CRenameEdit* m_edit = nullptr;
};

// Deletes itself with its window. Without an owner, it sends its number to its parent as a command.
class CRenameEdit : public CEdit {
public:
    explicit CRenameEdit(CRenameEditOwner* owner) : m_owner(owner) {}
    bool Create(const CString& text, bool centred, const CRect& rect, CWnd* parent, UINT id);

    void Commit() { Finish(true); } // the box is gone then
    bool PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override { delete this; }

protected:
    void OnKillFocus(CWnd* next);
    DECLARE_MESSAGE_MAP()

private:
    friend class CRenameEditOwner;
    void Finish(bool take);

    CRenameEditOwner* m_owner;
    bool m_finished = false;
};
