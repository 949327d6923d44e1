#pragma once

// A row of large pictures with names, from which the user chooses where to begin. It comes up beside a button, and goes
// when something else is clicked.

#include "platform/uikit/Flyout.h"
#include "platform/uikit/ImageList.h"

#include <span>

class ActionPane : public OUIFlyout {
public:
    struct Action {
        int id; // not negative
        int image;
        UINT label; // a text
        bool isPossible = true;
    };

    // The pictures are one strip; the images of actions count in it.
    ActionPane(std::vector<Action> actions, UINT pictures, int pictureCount);
    int Choose(CPoint screen, CWnd* owner); // answers the action's id; -1: none

    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnPaint();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave() { Mark(-1); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    DECLARE_MESSAGE_MAP()

private:
    CRect GetCellRect(int index) const;
    int HitTest(CPoint point) const; // -1: none that is possible
    void Mark(int index);
    void MarkNext(int step);
    void Pick(int index);

    const std::vector<Action> m_actions;
    OrvanUiGdi::ImageList m_pictures;
    int m_marked = -1;
    int m_pressed = -1;
    int m_chosen = -1;
};
