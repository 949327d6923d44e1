#pragma once

// Dialogs of several pages. In a wizard they follow one another, with the buttons Back, Next and Finish; in a CTabSheet
// they stand behind tabs.

#include "platform/windows/Dialog.h"
#include "platform/windows/TabCtrl.h"

inline constexpr DWORD PSWIZB_BACK = 0x1;
inline constexpr DWORD PSWIZB_NEXT = 0x2;
inline constexpr DWORD PSWIZB_FINISH = 0x4; // in the place of Next
inline constexpr DWORD PSWIZB_DISABLEDFINISH = 0x8;

inline constexpr UINT ID_WIZBACK = 12323;
inline constexpr UINT ID_WIZNEXT = 12324;
inline constexpr UINT ID_WIZFINISH = 12325;

class CPropertySheet;

// A child dialog; its template has the style WS_CHILD. It is created when it is first shown, and then kept.
class CPropertyPage : public CDialog {
    DECLARE_DYNAMIC(CPropertyPage)
public:
    explicit CPropertyPage(UINT templateId) : CDialog(templateId) {}

    virtual void OnSetActive() {} // it is shown now
    // It is about to be left. False: it stays, since something that was entered is wrong.
    virtual bool OnKillActive() { return UpdateData(true); }
    // Where the button leads: the template of a page, 0 to the next one in order, -1 nowhere.
    virtual int OnWizardBack() { return 0; }
    virtual int OnWizardNext() { return 0; }
    virtual bool OnWizardFinish() { return true; } // false: the wizard stays open

    CPropertySheet* GetSheet() const { return m_sheet; }
    UINT GetTemplate() const { return m_templateId; }

protected:
    void OnOK() override {} // Enter is the sheet's
    void OnCancel() override;

private:
    friend class CPropertySheet;
    CPropertySheet* m_sheet = nullptr;
};

class CPropertySheet : public CDialog {
    DECLARE_DYNAMIC(CPropertySheet)
public:
    explicit CPropertySheet(const CString& caption, CWnd* parent = nullptr);

    void AddPage(CPropertyPage* page) { m_pages.push_back(page); } // before DoModal; it must live as long
    bool SetActivePage(int index);                                 // before DoModal: with which it begins
    CPropertyPage* GetActivePage() const;
    void SetWizardButtons(DWORD buttons); // PSWIZB_

    // ID_WIZFINISH or IDCANCEL from DoModal.
    bool OnInitDialog() override;

protected:
    CPropertySheet(UINT templateId, const CString& caption, CWnd* parent)
        : CDialog(templateId, parent), m_caption(caption) {}

    void OnOK() override {} // Enter presses Next or Finish
    void OnBack();
    void OnNext();
    void OnFinish();
    void OnHelp(); // about the page

    DECLARE_MESSAGE_MAP()

    std::vector<CPropertyPage*> m_pages;
    int m_active = 0;
    CTabCtrl m_tabs;    // no window in a wizard
    int m_pagesTop = 0; // below the tabs

private:
    void GoTo(int templateId, int step);
    void MakeRoom(); // for the largest page

    const CString m_caption;
};

// The captions of the pages are the tabs. DoModal answers IDOK or IDCANCEL; afterwards the members of the pages that
// were shown hold what was entered.
class CTabSheet : public CPropertySheet {
    DECLARE_DYNAMIC(CTabSheet)
public:
    CTabSheet(const CString& caption, int helpTopic, CWnd* parent = nullptr);

    bool PreTranslateMessage(MSG* message) override; // Ctrl+Tab
    bool OnInitDialog() override;

protected:
    void OnOK() override;
    void OnTab();
    void OnHelp();

    DECLARE_MESSAGE_MAP()

private:
    const int m_helpTopic;
};
