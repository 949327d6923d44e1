#pragma once

// A flat strip of tabs, of equal width unless a long label needs more. Its parent gets its id as a command when the
// user picks another.

#include "platform/windows/Wnd.h"

class KVTabCtrl : public CWnd {
public:
    static constexpr int Height = 22;

    bool Create(CWnd* parent, UINT id);
    void AddItem(const CString& label) { m_labels.push_back(label); }
    void RemoveAll() { m_labels.clear(); }
    int GetCurrent() const { return m_current; }
    void SetCurrent(int index);
    CRect GetItemRect(int index) const;

protected:
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();
    void OnLButtonDown(UINT keys, CPoint point);

    DECLARE_MESSAGE_MAP()

private:
    int GetCount() const { return static_cast<int>(m_labels.size()); }

    std::vector<CString> m_labels;
    int m_current = 0;
};
