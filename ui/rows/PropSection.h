#pragma once

// A column of rows under a heading, which folds them away when it is clicked.
//     CPropSection m_more{72, u"ShowProperties More", true};    m_more.AddItems(m_gain, m_pan);

#include "ui/rows/DlgCtrl.h"

#include <functional>

// Sent to the dialog when the user has opened or closed the CPropSection in lParam: it must be laid out again.
inline constexpr UINT WM_SECTION_TOGGLED = WM_APP + 0x650;

// The title of a section, with a line to the right edge, and an arrow if it can be clicked.
class CSectionHeader : public TDlgCtrl<CWnd> {
public:
    CSectionHeader(const CString& title, std::function<void()> onClick);
    void SetTitle(const CString& title);
    void SetCollapsed(bool collapsed);

    bool PreTranslateMessage(MSG* message) override;

private:
    bool CreateWnd(int id, CWnd* parent) override;
    void SetHot(bool hot);

    void OnPaint();
    void OnLButtonDown(UINT, CPoint);
    void OnMouseMove(UINT, CPoint);
    void OnMouseLeave() { SetHot(false); }
    void OnFocusChanged(CWnd*) { Invalidate(false); }
    DECLARE_MESSAGE_MAP()

    CString m_title;
    const std::function<void()> m_onClick;
    bool m_collapsed = false;
    bool m_hot = false;
};

// One that holds nothing, or only what is hidden, takes no room, and its heading is not seen.
class CPropSection : public CVertContainer {
public:
    // Without a title there is no heading. The setting `key` remembers whether the section is collapsed; without a key
    // it is always open.
    explicit CPropSection(UINT titleId = 0, const CString& key = {}, bool collapsedAtFirst = false);

    void AddItem(CArrangeItems& item, int id = 0) override { m_body.AddItem(item, id); }
    bool IsEmpty() const override { return m_body.IsEmpty(); }
    void SetTitle(const CString& title) { m_header.SetTitle(title); }
    void IndentBody(); // as if it had a heading

    bool IsCollapsed() const { return m_folding.IsHidden(); }
    void Toggle();
    const CWnd& GetHeader() const { return m_header; }
    const CWnd& GetLastShown() const; // of its windows

private:
    SizeLimits Measure() const override;

    const CString m_key;
    CSectionHeader m_header;
    CVertContainer m_folding; // holds the body, which so can be measured while it is folded away
    CVertContainer m_body;
};
