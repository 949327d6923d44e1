#include "app/docking/PaneManager.h"
#include "app/document/AudioObjects.h"
#include "app/document/DocumentTemplates.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/Selected.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/DocSettingsDlg.h"
#include "app/shell/MainFrame.h"
#include "app/shell/MediaDlg.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/base/Resources.h"
#include "platform/windows/DocTemplate.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

// What the File menu does with the open project.

using namespace OrvanAV;

namespace {

constexpr UINT AskRevert = 789;
constexpr Resources::Text Texts[] = {{AskRevert, u"Abandon changes since last save?"}};
const Resources::Add addTexts(Texts);

// Null: as it is.
void SetProjectFormats(const CAudioStreamInfo* audio, const CVideoStreamInfo* video) {
    if (!ExecuteCmd(new CDocSettingsCmd(*GetOpenDocument(), audio, video), GetOpenDocument())) {
        SayImpossible();
    }
}

// Of the only selected clip, if it is of this kind; or null.
template<class Object>
auto GetSelectedStream() {
    const auto* const object = dynamic_cast<const Object*>(GetSingleClip());
    return object ? object->GetStreamInfo() : nullptr;
}

class FileCmdTarget : public BaseCmdTarget {
    void OnProjectSettings();
    void OnProjectMedia() { CMediaDlg(*GetOpenDocument()->GetTimeline()).DoModal(); }
    void OnMatchVideo();
    void OnMatchAudio() { SetProjectFormats(GetSelectedStream<Timeline::CAudioObject>(), nullptr); }
    void OnUpdateMatchVideo(CCmdUI* item) { item->Enable(GetSelectedStream<Timeline::CVideoObject>() != nullptr); }
    void OnUpdateMatchAudio(CCmdUI* item) { item->Enable(GetSelectedStream<Timeline::CAudioObject>() != nullptr); }
    void OnRevert();
    void OnUpdateRevert(CCmdUI* item);
    void OnImportMedia();

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(FileCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_PROJECT_SETTINGS, OnProjectSettings)
ON_COMMAND(ID_PROJECT_MEDIA, OnProjectMedia)
ON_COMMAND_AND_UPDATE(ID_MATCH_VIDEO_SETTINGS, MatchVideo)
ON_COMMAND_AND_UPDATE(ID_MATCH_AUDIO_SETTINGS, MatchAudio)
ON_COMMAND_AND_UPDATE(ID_FILE_REVERT, Revert)
ON_COMMAND(ID_MEDIA_IMPORT, OnImportMedia)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<FileCmdTarget> add(BaseCmdTarget::File);

void FileCmdTarget::OnProjectSettings() {
    GetOpenDocument()->SendHint(Hint_BeforeSettings);
    CDocSettingsDlg dialog(GetOpenDocument()->GetFilm());
    if (dialog.DoModal() == IDOK) {
        SetProjectFormats(&dialog.GetAudioSettings(), &dialog.GetVideoSettings());
    }
}

void FileCmdTarget::OnMatchVideo() {
    CVideoStreamInfo format = MakeUpright(*GetSelectedStream<Timeline::CVideoObject>());
    format.SetInterlacingType(Interlace_None);
    format.GetDIBFormat().SetFrameSize(LimitFrameSize(format.GetDIBFormat().GetFrameSize())); // photos can be larger
    SetProjectFormats(nullptr, &format);
}

void FileCmdTarget::OnUpdateRevert(CCmdUI* item) {
    item->Enable(GetOpenDocument()->IsModified() && !GetOpenDocument()->GetPathName().IsEmpty());
}

void FileCmdTarget::OnRevert() {
    CKestravaDoc& document = *GetOpenDocument();
    const CString path = document.GetPathName();
    if (AfxMessageBox(AskRevert, MB_YESNO | MB_ICONWARNING) != IDYES) {
        return;
    }
    // The user has agreed to lose the changes: not marked as modified, the film is closed without asking once more. If
    // it can't be opened again, the changes are still there, and so is the mark.
    document.SetModifiedFlag(false);
    if (!document.GetDocTemplate()->OpenDocumentFile(path)) {
        document.SetModifiedFlag(true);
    }
}

void FileCmdTarget::OnImportMedia() {
    GetPaneManager().ShowPane(Pane_Media);
    GetMediaPane()->ShowMediaBin();
    GetMediaPane()->GetMediaBinGallery().ImportMedia();
}

} // namespace
