#pragma once

// A scroll bar that tells one listener where it stands, in pixels, instead of sending messages to its parent.

#include "platform/windows/Controls.h"

class CSimpleScrollBar;

class CSimpleScrollBarListener {
public:
    virtual void OnHScrollPos(int /*position*/, CSimpleScrollBar*) {}
    virtual void OnVScrollPos(int /*position*/, CSimpleScrollBar*) {}
    // Before a step down or to the right: the range may be made longer for it.
    virtual void OnLineDown(int /*position*/, CSimpleScrollBar*) {}

protected:
    ~CSimpleScrollBarListener() = default;
};

class CSimpleScrollBar : public CScrollBar {
public:
    CSimpleScrollBar(CSimpleScrollBarListener* listener, bool vertical) : m_listener(listener), m_vertical(vertical) {}
    bool Create(CWnd* parent, UINT id);

    // The position goes from the least to the most less a page.
    void SetRange(int least, int most);
    void SetPage(int page); // 0: as long as the bar itself
    // A disabled bar only moves when forced.
    void SetPos(int position, bool force = false, bool relative = false);

    int GetPos() const { return m_position; }
    int GetPage() const;
    int GetMaximum() const { return m_most; }

protected:
    void OnScrolled(UINT code, UINT position, CScrollBar* self); // by the user
    void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void Show(UINT mask);
    void ShowRange();

    CSimpleScrollBarListener* const m_listener;
    const bool m_vertical;
    int m_least = 0;
    int m_most = 0;
    int m_position = 0;
    int m_page = 0;
};
