#include "app/document/KestravaDoc.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "platform/base/Resources.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/MessageBox.h"

// What the File menu does with the open project.

namespace {

constexpr UINT AskRevert = 789;
constexpr Resources::Text texts[] = {{AskRevert, u"Abandon changes since last save?"}};
const Resources::Add addTexts(texts);

class FileCmdTarget : public BaseCmdTarget {
    void OnRevert();
    void OnUpdateRevert(CCmdUI* item);

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(FileCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_FILE_REVERT, OnRevert)
ON_UPDATE_COMMAND_UI(ID_FILE_REVERT, OnUpdateRevert)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<FileCmdTarget> add(BaseCmdTarget::File);

void FileCmdTarget::OnUpdateRevert(CCmdUI* item) {
    item->Enable(GetOpenDocument()->IsModified() && !GetOpenDocument()->GetPathName().IsEmpty());
}

void FileCmdTarget::OnRevert() {
    CKestravaDoc& document = *GetOpenDocument();
    const CString path = document.GetPathName();
    if (AfxMessageBox(AskRevert, MB_YESNO | MB_ICONWARNING) != IDYES) {
        return;
    }
    // Without the mark nobody asks for the changes again. It comes back when they are still there.
    document.SetModifiedFlag(false);
    if (!document.GetDocTemplate()->OpenDocumentFile(path)) {
        document.SetModifiedFlag(document.GetPathName() == path);
    }
}

} // namespace
