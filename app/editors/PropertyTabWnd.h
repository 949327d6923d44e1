#pragma once

// Property dialogs as pages, with a strip of tabs when there are several; and the floating frame for those that need
// more room than the pane has.

#include "app/properties/PropertyPage.h"
#include "platform/windows/FrameWnd.h"
#include "ui/controls/TabCtrl.h"

#include <array>
#include <memory>

class HintObject;
class PropDlg;

using PropertyPages = std::array<std::unique_ptr<PropDlg>, PageCount>; // null: no such page

class CPropertyTabWnd : public CWnd {
public:
    CPropertyTabWnd();
    ~CPropertyTabWnd() override;
    bool Create(CWnd* parent);

    // Replaces all pages. An old page that can take over a new one's objects stays. True: the current page stayed.
    bool SetPages(PropertyPages pages);
    bool ShowPage(PropertyPage page); // false: there is none
    void ShowNextPage(int step);
    void OnUpdate(HintObject& hint);

    PropDlg* GetPage(PropertyPage page) const { return page == Page_None ? nullptr : m_pages[page].get(); }
    PropDlg* GetCurrentPage() const { return GetPage(m_current); }
    PropertyPage GetCurrent() const { return m_current; }
    bool HasPages() const { return GetCurrentPage() != nullptr; }
    int TabStripHeight() const;
    bool GetMinSize(CSize& size) const; // raises it to what the pages need; false when one cannot tell
    void Layout();

protected:
    void OnSize(UINT, int, int) { Layout(); }
    void OnTab();
    DECLARE_MESSAGE_MAP()

private:
    std::vector<PropertyPage> GetFilled() const;
    void SetCurrent(PropertyPage page);

    KVTabCtrl m_tabs;
    PropertyPages m_pages;
    PropertyPage m_current = Page_None;
};

class CExtraPropFrame : public CMiniFrameWnd {
public:
    bool Create(CWnd* owner); // hidden

    void SetPages(PropertyPages pages, bool ofKey); // pages for the selection, or for its selected key
    void OnUpdate(HintObject& hint);
    bool HasPages() const { return m_main.HasPages() || m_sub.HasPages(); }
    PropertyPage GetCurrent() const { return m_main.GetCurrent(); }
    void UpdateCaption(); // and size, after its dialog has another GetTitle or GetSizeKey
    void Layout();

    bool PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override {} // it is a member of the pane

protected:
    void OnSize(UINT, int, int) { Layout(); }
    void OnClose() { ShowWindow(SW_HIDE); }
    void OnDestroy() { SaveSize(); }
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    DECLARE_MESSAGE_MAP()

private:
    void SaveSize();
    void Resize(CSize size);

    CPropertyTabWnd m_main;
    CPropertyTabWnd m_sub;
    CString m_sizeKey; // under which its size is kept; may be empty
};
