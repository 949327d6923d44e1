#pragma once

// The pane with the properties of what is selected; below them, those of the selected key. Which dialogs these are is
// said in app/editors/DlgCreators.cpp.

#include "app/docking/Pane.h"
#include "app/editors/PropertyTabWnd.h"
#include "ui/controls/UpDownWnd.h"

#include <optional>

class PropertiesPane : public TopLevelPane {
public:
    explicit PropertiesPane(CFrameWnd* frame);

    CPropertyTabWnd& GetMainTabs() { return m_main; }
    CPropertyTabWnd& GetSubTabs() { return m_sub; }
    bool IsMainTabCurrent(PropertyPage page) const { return m_main.GetCurrent() == page; }
    void RecalcLayout();
    void EnsureVisible(const CWnd& control); // scrolls to it, if it is in the pane

    // --- The floating frame ---
    CExtraPropFrame& GetExtraPropFrame() { return m_extra; }
    void ShowExtraPropFrame(bool show);
    // The newest undo step has only made what the frame shows. It is forgotten when the frame closes without another.
    void ForgetStepIfUnused();
    bool HasExtraDialogs() const { return m_extra.HasPages(); }
    void UpdateExtraPropPages(); // asks the pages for them again

    int GetIconIndex() const override { return 4; }
    void TakeFocus() override;
    void ShowNextTab(int step) override { m_main.ShowNextPage(step); }
    void OnHint(HintObject& hint) override;
    void OnIdleUpdate() override;

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    // Around both tab windows. It draws the line between them, or says that nothing is selected.
    class ContainerWnd : public CWnd {
    public:
        void Show(int separator, bool empty); // 0: no line

    private:
        void OnPaint();
        int m_separator = 0;
        bool m_empty = true;
        DECLARE_MESSAGE_MAP()
    };

    void ShowSelection(const Selection* selection);
    void ShowKey(const Selection* keys);
    void ForgetUnusedStep();

    KVUpDownWnd m_scroller;
    ContainerWnd m_container;
    CPropertyTabWnd m_main;
    CPropertyTabWnd m_sub;
    CExtraPropFrame m_extra;
    bool m_keyOnTop = false; // it is what the selected clip is about; else it stands below
    std::optional<std::pair<std::uint64_t, int>> m_unusedStep; // the film's state and the number of steps with it
    HWND m_lastFocus = nullptr;                                // a control that gets the keyboard is scrolled into view
};
