// The commands that begin writing a title: Insert Text, and Format.

#include "app/document/DrawObjects.h"
#include "app/document/MadeSources.h"
#include "app/editors/PropertiesPane.h"
#include "app/edits/Selected.h"
#include "app/preview/TextObjectTool.h"
#include "app/program/MainWindow.h"
#include "app/shell/PasteInsert.h"
#include "ui/program/Ids.h"

using namespace Timeline;

namespace {

// The selected text, or the first one of the selected title; or null.
CTextObject* GetSelectedText() {
    const Selection* const selection = GetSelected();
    if (const auto* const texts = dynamic_cast<const DrawObjectSelection*>(selection)) {
        return dynamic_cast<CTextObject*>(texts->GetSingle());
    }
    const auto* const clips = dynamic_cast<const SourceSelection*>(selection);
    return clips && clips->GetSingle() ? dynamic_cast<CTextObject*>(clips->GetSingle()->GetChild()) : nullptr;
}

class TitleCmdTarget : public BaseCmdTarget {
    void OnInsertText() {
        EndTextEditing();
        if (PasteClip(*CreateNewTitle(), false)) {
            OnFormat();
        }
    }
    void OnUpdateInsertText(CCmdUI* item) {
        item->Enable(RememberTrial(item->m_nID, [] {
            CVideoProcSource any;
            return PasteClip(any, true);
        }));
    }

    // With all its letters selected, for the keys and for the page "Format".
    void OnFormat() {
        if (CTextObject* const text = GetSelectedText()) {
            SelectAndNotify(std::make_unique<DrawObjectSelection>(*text));
            GetPropertiesPane()->GetMainTabs().ShowPage(Page_Format);
            StartTextEditing(true);
        }
    }
    void OnUpdateFormat(CCmdUI* item) { item->Enable(GetSelectedText() != nullptr); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(TitleCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_INSERT_TEXT, OnInsertText)
ON_UPDATE_COMMAND_UI(ID_INSERT_TEXT, OnUpdateInsertText)
ON_COMMAND(ID_SHOW_FORMAT, OnFormat)
ON_UPDATE_COMMAND_UI(ID_SHOW_FORMAT, OnUpdateFormat)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<TitleCmdTarget> add(BaseCmdTarget::Insert);

} // namespace
