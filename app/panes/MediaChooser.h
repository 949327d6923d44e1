#pragma once

// What the media pane holds: the tabs "Project" and "Library", a row of buttons, a field that finds media by their
// names, and below them the bin of that tab.

#include "app/panes/GallerySearch.h"
#include "app/panes/MediaBinGallery.h"
#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/PngHotButton.h"
#include "ui/controls/TabCtrl.h"

#include <map>

class CMediaChooser : public CWnd {
public:
    enum Tab { Tab_Project, Tab_Library };

    bool Create(CWnd* parent, UINT id);
    CMediaBinGallery& GetBin(Tab tab) { return tab == Tab_Project ? m_project : m_library; }
    CMediaBinGallery& GetVisibleBin() { return GetBin(static_cast<Tab>(m_tabs.GetCurrent())); }
    void ShowTab(Tab tab);
    void SwitchViewStyle(); // small pictures or a list, in both

    enum Area { Area_AddMedia, Area_LibraryTab, Area_ProjectTab };
    CRect GetAreaRect(Area area) const; // on the screen
    void OnHint(HintObject& hint);

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    bool PreTranslateMessage(MSG* message) override;
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    LRESULT OnFileDescribed(WPARAM, LPARAM);
    void OnTimer(UINT_PTR id);

    void ApplyTab();
    void OnSearch();
    void OnAddMedia();
    void OnFindCodec();
    void OnRotateLeft() { GetVisibleBin().Rotate(1); }
    void OnRotateRight() { GetVisibleBin().Rotate(3); }
    void OnTrim() { GetVisibleBin().Trim(); }
    void OnScenes() { GetVisibleBin().FindScenes(); }

    DECLARE_MESSAGE_MAP()

private:
    void CreateButtons();
    void ApplyViewStyle();
    void UpdateButtons();
    CFileCell* GetCellWithoutCodec(); // if it alone is selected

    std::map<UINT, PngHotButton> m_buttons; // by their ids
    bool m_areButtonsDue = false;
    OUIHotButtonBar m_mainBar;
    OUIHotButtonBar m_codecBar;
    OUIHotButtonBar m_styleBar;
    KVTabCtrl m_tabs;
    GallerySearch m_search;
    CMediaBinGallery m_project{false};
    CMediaBinGallery m_library{true};
};
