#include "app/discs/MenuAnimation.h"
#include "app/document/KestravaDoc.h"
#include "app/howto/Interpreter.h"
#include "app/panes/GalleriesPane.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/StyleImport.h"
#include "engine/foundation/RenderOptions.h"
#include "engine/mining/MineOptions.h"
#include "engine/playback/RenderEngine.h"
#include "platform/uikit/EntryNameDlg.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/WinApp.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <cstdlib>

// The DEBUG menu, for those who develop the program: the setting "Debug Menu" shows it.

using OrvanAV::CMineOptions;
using OrvanAV::CVideoRenderOptions;
using OrvanAV::MinerType;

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

    // Of each group what this system has. The others have no handler, and so are grey.
    void OnWindow() { GetPreviewPane()->ShowOnTelevision(false); }
    void OnUpdateWindow(CCmdUI* item) { item->SetCheck(!GetPreviewPane()->IsOnTelevision()); }

    static CMineOptions GetMining() {
        CMineOptions options;
        Engine().GetMineOptions(options);
        return options;
    }
    static constexpr int OwnDVDecoder = 3;
    void OnDVMiner() {
        CMineOptions options = GetMining();
        options.dvDecoder = OwnDVDecoder;
        Engine().SetMineOptions(options);
    }
    void OnUpdateDVMiner(CCmdUI* item) { item->SetRadio(GetMining().dvDecoder == OwnDVDecoder); }

    static MinerType GetMpegMiner(UINT id) {
        return id == ID_DEBUG_MPEG_MINER_FIRST ? OrvanAV::MinerType_Mpeg : OrvanAV::MinerType_General;
    }
    void OnMpegMiner(UINT id) {
        CMineOptions options = GetMining();
        options.mpegMiner = GetMpegMiner(id);
        Engine().SetMineOptions(options);
    }
    void OnUpdateMpegMiner(CCmdUI* item) { item->SetRadio(GetMining().mpegMiner == GetMpegMiner(item->m_nID)); }

    static constexpr int Raster = ID_DEBUG_3D_LAST - ID_DEBUG_3D_FIRST;
    void OnRaster() {
        constexpr DWORD LongestWait = 60'000;
        Engine().Stop();
        Engine().WaitForState(OrvanAV::PlayState::Stop, LongestWait);
        CVideoRenderOptions options = Engine().GetVideoRenderOptions();
        options.gpuMode = Raster;
        Engine().SetVideoRenderOptions(options);
        Engine().Pause(); // builds the pictures anew
    }
    void OnUpdateRaster(CCmdUI* item) { item->SetCheck(Engine().GetVideoRenderOptions().gpuMode == Raster); }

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
ON_COMMAND_AND_UPDATE(ID_DEBUG_DISPLAY_FIRST, Window)
ON_COMMAND_AND_UPDATE(ID_DEBUG_DV_MINER_FIRST + 1, DVMiner)
ON_COMMAND_RANGE(ID_DEBUG_MPEG_MINER_FIRST, ID_DEBUG_MPEG_MINER_LAST, OnMpegMiner)
ON_UPDATE_COMMAND_UI_RANGE(ID_DEBUG_MPEG_MINER_FIRST, ID_DEBUG_MPEG_MINER_LAST, OnUpdateMpegMiner)
ON_COMMAND_AND_UPDATE(ID_DEBUG_3D_LAST, Raster)
ON_COMMAND(ID_DEBUG_PURGE_THUMBNAILS, OnPurgeThumbnails)
ON_COMMAND(ID_DEBUG_HOW_TO, OnHowTo)
ON_COMMAND(ID_DEBUG_IMPORT_STYLES, OnImportStyles)
ON_COMMAND(ID_DEBUG_MENU_ANIMATION, OnMenuAnimation)
ON_COMMAND(ID_DEBUG_SHUTDOWN, OnShutdown)
ON_COMMAND(ID_DEBUG_CRASH, OnCrash)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CDebugCmdTarget> add(BaseCmdTarget::Debug);

} // namespace
