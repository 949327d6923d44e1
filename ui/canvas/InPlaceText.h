#pragma once

// Edits a story where it is seen: draws it with its caret and selection, and turns keys and clicks into story commands.
// There is at most one.

#include "platform/story/Commands.h"
#include "platform/story/ControllerMouse.h"

class CCmdUI;
class CDC;

class InPlaceTextNotify {
public:
    // Does a command, and keeps it to be undone if it has changed the text.
    virtual void Execute(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection) = 0;
    virtual void OnTextChanged() = 0; // it has another size now, and so another place
    virtual void OnCaretMoved() = 0;  // by a key or a command

protected:
    ~InPlaceTextNotify() = default;
};

class InPlaceText {
public:
    InPlaceText(Story::CStory& story, CWnd& window, InPlaceTextNotify& notify);
    ~InPlaceText();
    InPlaceText(const InPlaceText&) = delete;
    InPlaceText& operator=(const InPlaceText&) = delete;

    Story::CStory& GetStory() const { return *m_story; }
    Story::CSelection& GetSelection() const { return *m_story->GetFirstLayout()->GetSelection(); }
    CRect GetTextBox() const; // around its lines, in story units
    bool HasChanged() const { return m_story->GetRevision() != m_firstRevision; }

    void SetTransform(const O2DLtPlanar& toWindow); // from story units; before it is drawn or clicked
    void Draw(CDC& dc) const;
    void OnTimer(UINT_PTR id);
    // Before typing ends or the window loses the keyboard: what an input method has not finished belongs to the text.
    void TakeComposition();

    bool Contains(const CPoint& point) const;
    OuiStory::CControllerMouse& GetMouse() { return m_mouse; }
    // True when the key or the command means something to a text.
    bool OnKeyDown(UINT key, UINT repeat, UINT flags);
    bool OnChar(UINT character, UINT repeat, UINT flags);
    bool OnCommand(UINT id);
    bool OnUpdateCommand(CCmdUI* item) const;

private:
    Story::CColumn& GetColumn() const { return *m_story->GetFirstLayout()->GetColumn(); }
    O2DDblRect GetFrame() const; // a little larger than the text
    bool Execute(const Kernel::CPtr<Story::CCmd>& command);
    CRect GetCaretInWindow() const;
    void DrawComposition(CDC& dc) const;
    bool OnShowCaret(const Story::CEvent& event);
    bool OnStoryChanged(const Story::CEvent& event);

    const Kernel::CPtr<Story::CStory> m_story;
    CWnd& m_window;
    InPlaceTextNotify& m_notify;
    OuiStory::CControllerMouse m_mouse;
    const std::uint64_t m_firstRevision;
    O2DLtPlanar m_toWindow;
    bool m_blinkOn = true;
};
