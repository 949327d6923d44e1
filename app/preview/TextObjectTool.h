#pragma once

// The tool of a selected text. It has the handles of every object; a click on the text, or Enter, begins typing, and
// until that ends mouse, keys and the commands of the Edit menu belong to an InPlaceText.

#include "app/preview/ObjectTools.h"
#include "platform/kernel/RefCount.h"

#include <memory>

class InPlaceText;
class TitlePreview;
namespace OrvanAV::Sources {
class CTextParams;
}
namespace Story {
class CCmd;
class CSelection;
class CStory;
} // namespace Story
namespace Timeline {
class CTextObject;
}

class CTextObjectTool : public CDrawObjectTool {
public:
    CTextObjectTool(CMotionToolClient& client, Timeline::CTextObject& object, TitlePreview& preview);
    ~CTextObjectTool() override;

    void StartEditing(bool selectAll);
    void EndEditing(bool keep); // else a text that is empty now is deleted
    bool IsEditing() const { return m_editing != nullptr; }
    void TakeComposition();                      // see InPlaceText
    Story::CSelection* GetTextSelection() const; // null unless it is editing

    void OnDeactivate() override;
    int GetButtonImage() const override { return 3; }
    UINT GetTooltipId() const override;
    bool ForwardsDown() const override { return !IsEditing(); }
    bool AcceptsForwardedDown() const override { return !IsEditing(); }

    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    bool OnSetCursor() override;
    bool OnContextMenu(CPoint screen) override;
    bool PreTranslateMessage(MSG* message) override;
    bool OnCommand(UINT id) override;
    bool OnUpdateCommand(CCmdUI* item) override;

    void DrawFeedback(CDC* dc) override;
    void OnTimer(UINT_PTR id) override;

protected:
    bool OnClickInPlace(UINT flags, CPoint point) override;

private:
    class Editing;

    InPlaceText& GetEditor() const; // with the text where it is now
    bool TakeKeyWhileEditing(const MSG& message);
    void Align(const std::vector<Timeline::CDrawObject*>& objects, bool across, double position) const;
    void Delete() const;

    Timeline::CTextObject& m_text;
    TitlePreview& m_preview;
    std::unique_ptr<Editing> m_editing;
};

// The story that a text shows at the caret, to be changed by story commands; null when it has none.
Story::CStory* GetWritableStory(const Timeline::CTextObject& text);

// Does a command, and makes it an undo step, or a part of the one that is open, if it has changed the text.
void ExecuteStoryCommand(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection);

// Of the preview's tool for the selected text. They do nothing while no text is selected.
void StartTextEditing(bool selectAll);
void EndTextEditing();
void TakeComposedText();                     // that an input method has not finished
Story::CSelection* GetEditedTextSelection(); // null while nothing is typed
