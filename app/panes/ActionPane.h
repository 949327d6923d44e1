#pragma once

// A question with a row of large pictures as answers. What the one under the pointer means is said below. It comes up
// beside a button, and goes when something else is clicked.

#include "platform/uikit/Flyout.h"
#include "platform/uikit/ImageList.h"

#include <span>

class ActionPane : public OUIFlyout {
public:
    struct Action {
        int id; // not negative
        int image;
        UINT label;           // a text
        const char16_t* hint; // what it does, or why it can't
        bool isPossible = true;
    };

    // The pictures are one strip; the images of actions count in it.
    ActionPane(const char16_t* question, std::vector<Action> actions, UINT pictures, int pictureCount);
    int Choose(CPoint screen, CWnd* owner); // answers the action's id; -1: none

    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnPaint();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);

    DECLARE_MESSAGE_MAP()

private:
    CRect GetCellRect(int index) const;
    int HitTest(CPoint point) const; // -1: none
    bool IsPossible(int index) const { return index >= 0 && m_actions[static_cast<std::size_t>(index)].isPossible; }
    void Explain(int index);
    void Mark(int index); // one that is possible, or -1
    void MarkNext(int step);
    void Pick(int index);

    const char16_t* const m_question;
    const std::vector<Action> m_actions;
    OrvanUiGdi::ImageList m_pictures;
    int m_explained = -1;
    int m_marked = -1;
    int m_pressed = -1;
    int m_chosen = -1;
};
