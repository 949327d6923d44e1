#pragma once

// A pane that holds others and shows one of them at a time, chosen by a row of buttons.

#include "app/docking/Pane.h"
#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/PngHotButton.h"

#include <memory>

class ParentPane : public TopLevelPane {
public:
    using TopLevelPane::TopLevelPane;

    void SelectChild(int index); // one that is not there does nothing
    int GetCurrentChildId() const { return m_children[m_current].pane->GetPaneId(); }
    bool ShowChildPane(int id); // also one that lies deeper; false: there is none
    void EnableChildPane(int id, bool enable);
    void OnIdleUpdate() override;
    void TakeFocus() override { m_children[m_current].pane->TakeFocus(); }
    void ShowNextTab(int step) override { SelectChild((m_current + step + GetCount()) % GetCount()); }

protected:
    virtual void CreateChildPanes() = 0; // while its window is made
    void AddChildPane(std::unique_ptr<Pane> pane);

    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    void OnButton(UINT id);

    DECLARE_MESSAGE_MAP()

private:
    struct Child {
        std::unique_ptr<Pane> pane;
        std::unique_ptr<PngHotButton> button;
    };

    int GetCount() const { return static_cast<int>(m_children.size()); }
    CRect GetBarRect() const;

    std::vector<Child> m_children;
    OUIHotButtonBar m_bar;
    int m_current = 0;
};
