#include "app/shell/PreRender.h"

#include "app/document/KestravaDoc.h"
#include "app/program/WriterTask.h"
#include "app/shell/ForegroundTaskDlg.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/Resources.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanAV;

namespace {

constexpr UINT Rendering = 79, NothingToRender = 41400;
constexpr Resources::Text Texts[] = {
    {Rendering, u"Rendering Preview"},
    {NothingToRender, u"Nothing there takes long to render: it plays as it is"},
};
const Resources::Add addTexts(Texts);

class CPreviewFileTask : public WriterTask {
public:
    CPreviewFileTask(CTaskManager* manager, CPreviewFileManager::Job job, bool& isWritten)
        : WriterTask(manager), m_job(std::move(job)), m_isWritten(isWritten) {}

    bool IsEqual(const CTask&) const override { return false; }

private:
    CString GetText() const override { return LoadResourceString(Rendering); }

    bool StartWriter(std::unique_ptr<FilmWriter>& writer, Listener listener) override {
        auto own = std::make_unique<CPreviewFileWriter>(std::move(listener));
        const bool isStarted = own->Start(*m_job.film, m_job.format, m_job.range, m_job.file->GetPath());
        writer = std::move(own);
        return isStarted;
    }

    void OnWritten() override {
        CPreviewFileManager& files = GetOpenDocument()->GetPreviewFiles();
        files.Add(m_job.file);
        files.Enable(true);
        GetAppAttributesMgr().Set(u"Use Preview Files", true);
        GetOpenDocument()->PreviewFilesChanged();
        m_isWritten = true;
    }

    const CPreviewFileManager::Job m_job;
    bool& m_isWritten;
};

// Until the user thinks better of it.
bool RenderParts(const std::vector<CTRange>& ranges, bool& isNeeded) {
    CKestravaDoc& document = *GetOpenDocument();
    document.RefreshChangedMedia();
    bool isRendered = false;
    for (const CTRange& range : MergeRanges(ranges)) {
        if (std::optional<CPreviewFileManager::Job> job = document.GetPreviewFiles().Plan(range)) {
            isNeeded = true;
            bool isWritten = false;
            CForegroundTaskDlg dialog;
            dialog.Run(std::make_unique<CPreviewFileTask>(&dialog, std::move(*job), isWritten));
            isRendered |= isWritten;
            if (!isWritten) {
                break;
            }
        }
    }
    return isRendered;
}

} // namespace

bool PreRender(const std::vector<CTRange>& ranges) {
    bool isNeeded = false;
    const bool isRendered = RenderParts(ranges, isNeeded);
    if (!isNeeded) {
        ShowStatusMessage(NothingToRender, 5'000);
    }
    return isRendered;
}

void PreRenderAfterEdit() {
    static Kernel::CPtr<const Rec::CRecList> rendered;
    CKestravaDoc* const document = GetOpenDocument();
    if (!document || !document->GetRenderEngine()->GetPreviewFileManager()->IsAutomatic()) {
        return;
    }
    const Kernel::CPtr<const Rec::CRecList> film = document->GetPreviewFiles().GetFilmDescription();
    if (std::exchange(rendered, film).Get() != film.Get()) {
        bool isNeeded = false;
        if (RenderParts({document->GetExtent()}, isNeeded)) {
            document->SetModifiedFlag();
        }
    }
}
