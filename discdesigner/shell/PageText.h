#pragma once

#include "discdesigner/design/PageElements.h"
#include "engine/text/TextColumn.h"
#include "platform/common/Cmd.h"
#include "ui/canvas/InPlaceText.h"

class BurnView;

// A text of the page while the user types it there. It lies as the page will show it, and undoes for itself.
class PageText : InPlaceTextNotify {
public:
    // `shown`: what is drawn of that element.
    PageText(BurnView& view, const PageElement& element, const DrawObject& shown);

    const PageElement& GetElement() const { return m_element; }
    CString GetText() const { return m_column->GetStory()->GetText(); }
    bool HasChanged() const { return m_editor.HasChanged(); }
    InPlaceText& GetEditor();  // with the text where it is now
    O2DDblRect GetBox() const; // of all that is typed, on the page
    void Undo() { m_undo.Undo(); }
    void Redo() { m_undo.Redo(); }

private:
    void Execute(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection) override;
    void OnTextChanged() override;
    void OnCaretMoved() override {}
    CRect GetTextBox() const;
    O2DLtGeneral GetTextToPage() const;

    BurnView& m_view;
    const PageElement m_element;
    const Kernel::CPtr<const DrawObject> m_shown;
    const Kernel::CPtr<OrvanAV::CTextManager> m_manager; // not the film's: its titles are no concern of ours
    const Kernel::CPtr<OrvanAV::CTextColumn> m_column;
    OCCmdStack m_undo{1000};
    InPlaceText m_editor;
};
