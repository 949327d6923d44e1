#include "app/discs/MenuAnimation.h"
#include "app/document/KestravaDoc.h"
#include "app/howto/Interpreter.h"
#include "app/panes/GalleriesPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/StyleImport.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/RenderOptions.h"
#include "platform/uikit/EntryNameDlg.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/WinApp.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <cstdlib>

// The DEBUG menu, for those who develop the program: the setting "Debug Menu" shows it.

using OrvanAV::CVideoRenderOptions;

namespace {

class CDebugCmdTarget : public BaseCmdTarget {
    static OrvanAV::CRenderEngine& Engine() { return *GetRenderEngine(); }

    void OnRefresh() { Engine().Refresh(); }
    void OnVideoGraph() { Engine().GenerateVideoDotFile(); }
    void OnAudioGraph() { Engine().GenerateAudioDotFile(); }

    template<bool CVideoRenderOptions::*option>
    void Toggle() {
        CVideoRenderOptions options = Engine().GetVideoRenderOptions();
        options.*option = !(options.*option);
        Engine().SetVideoRenderOptions(options);
    }
    void OnFullSize() { Toggle<&CVideoRenderOptions::fixedScale>(); }
    void OnUpdateFullSize(CCmdUI* item) { item->SetCheck(Engine().GetVideoRenderOptions().fixedScale); }
    void OnWorkingSet() { Toggle<&CVideoRenderOptions::useResultCache>(); }
    void OnUpdateWorkingSet(CCmdUI* item) { item->SetCheck(Engine().GetVideoRenderOptions().useResultCache); }
    void OnOptimizeVideo() { Engine().SetVideoOptimizePipeline(!Engine().IsVideoOptimizePipeline()); }
    void OnUpdateOptimizeVideo(CCmdUI* item) { item->SetCheck(Engine().IsVideoOptimizePipeline()); }

    void OnPurgeThumbnails() { GetGalleriesPane()->DropThumbnails(); }
    void OnHowTo() {
        CEntryNameDlg dialog(u"Test HowTo Command", u"&Command:", {});
        if (dialog.DoModal() == IDOK) {
            RunHowToScript(dialog.GetName());
        }
    }
    void OnImportStyles() {
        CFileDialog dialog(true, {}, u"document.xml", OFN_FILEMUSTEXIST, {}, AfxGetMainWnd());
        if (dialog.DoModal() == IDOK) {
            if (auto styles = ReadStyles(dialog.GetPathName())) {
                GetObjectStyles().styles = std::move(*styles);
            }
        }
    }
    void OnMenuAnimation() { PlayMenuAnimation(); }
    // Asks again every 5 seconds, as long as the program refuses.
    void OnShutdown() {
        SetTimer(nullptr, 0, 5000, [](HWND, UINT, UINT_PTR, DWORD) {
            if (CWnd* const frame = AfxGetMainWnd(); frame && frame->SendMessage(WM_QUERYENDSESSION)) {
                frame->SendMessage(WM_ENDSESSION, TRUE);
            }
        });
    }
    void OnCrash() { std::abort(); } // what comes back at the next start?
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CDebugCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_DEBUG_REFRESH, OnRefresh)
ON_COMMAND(ID_DEBUG_VIDEO_GRAPH, OnVideoGraph)
ON_COMMAND(ID_DEBUG_AUDIO_GRAPH, OnAudioGraph)
ON_COMMAND_AND_UPDATE(ID_DEBUG_FULL_SIZE, FullSize)
ON_COMMAND_AND_UPDATE(ID_DEBUG_WORKING_SET, WorkingSet)
ON_COMMAND_AND_UPDATE(ID_DEBUG_OPTIMIZE_VIDEO, OptimizeVideo)
ON_COMMAND(ID_DEBUG_PURGE_THUMBNAILS, OnPurgeThumbnails)
ON_COMMAND(ID_DEBUG_HOW_TO, OnHowTo)
ON_COMMAND(ID_DEBUG_IMPORT_STYLES, OnImportStyles)
ON_COMMAND(ID_DEBUG_MENU_ANIMATION, OnMenuAnimation)
ON_COMMAND(ID_DEBUG_SHUTDOWN, OnShutdown)
ON_COMMAND(ID_DEBUG_CRASH, OnCrash)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CDebugCmdTarget> add(BaseCmdTarget::Debug);

} // namespace
