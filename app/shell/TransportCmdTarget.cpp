#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/FilmTimes.h"
#include "app/program/MainWindow.h"
#include "app/shell/MainFrame.h"
#include "app/timeline/TimelineControl.h"
#include "engine/playback/RenderEngine.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"

#include <algorithm>

// The Transport menu: what plays the film, at any speed, and what ends it.

namespace {

constexpr DWORD LongestWait = 60'000; // until the engine has come to rest

class CTransportCmdTarget : public BaseCmdTarget {
public:
    void OnHint(HintObject& hint) override;

private:
    void OnPlay() { PlayAtRate(GetMainFrame()->GetPlayRate()); }
    void OnPause();
    void OnStop();
    void OnPlayOrPause() { IsFilmPlaying() ? OnPause() : OnPlay(); }
    void OnPlayAtRate(UINT command);
    static void PlayAtRate(double rate);

    DECLARE_MESSAGE_MAP()
};

constexpr struct {
    UINT command;
    double rate;
} Rates[] = {{ID_REWIND, -10},    {ID_FAST_REVERSE, -2}, {ID_REVERSE, -1},     {ID_SLOW_REVERSE, -0.5},
             {ID_SLOW_PLAY, 0.5}, {ID_FAST_PLAY, 2},     {ID_FAST_FORWARD, 10}};

BEGIN_MESSAGE_MAP(CTransportCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_PLAY, OnPlay)
ON_COMMAND(ID_PAUSE, OnPause)
ON_COMMAND(ID_STOP, OnStop)
ON_COMMAND(ID_PLAY_OR_PAUSE, OnPlayOrPause)
ON_COMMAND(ID_REWIND, OnPlayAtRate)
ON_COMMAND(ID_FAST_REVERSE, OnPlayAtRate)
ON_COMMAND(ID_REVERSE, OnPlayAtRate)
ON_COMMAND(ID_SLOW_REVERSE, OnPlayAtRate)
ON_COMMAND(ID_SLOW_PLAY, OnPlayAtRate)
ON_COMMAND(ID_FAST_PLAY, OnPlayAtRate)
ON_COMMAND(ID_FAST_FORWARD, OnPlayAtRate)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CTransportCmdTarget> add(BaseCmdTarget::Transport);

void CTransportCmdTarget::OnPlayAtRate(UINT command) {
    PlayAtRate(std::ranges::find(Rates, command, [](const auto& entry) { return entry.command; })->rate);
}

void CTransportCmdTarget::PlayAtRate(double rate) {
    CKestravaDoc& document = *GetOpenDocument();
    // While the film plays, the caret waits where that began.
    const OrvanAV::CTPos now = IsFilmPlaying() ? GetRenderEngine()->GetTimelineTime() : document.GetCaret();
    const OrvanAV::CTPos end = document.GetExtent().GetRight();
    // Where the film ends between two frames, the caret goes no further than to the one before.
    if (rate > 0 && now >= std::min(end, FilmTimes::AlignToFrames(end, OrvanAV::Quantize_NearestDown))) {
        GetRenderEngine()->Seek(0); // from the start again
    }
    PlayFilm(rate);
}

void CTransportCmdTarget::OnPause() {
    CKestravaDoc& document = *GetOpenDocument();
    PlayFilm(0);
    GetRenderEngine()->WaitForState(OrvanAV::PlayState::Pause, LongestWait);
    document.SyncCaretToEngine(); // before the speed changes: that seeks, and shows no time meanwhile
    GetRenderEngine()->SetPlayRate(1);
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames")) {
        document.QuantizeCaret();
    }
    GetTimelineControl()->MoveCaret(document.GetCaret());
    document.SendHint(Hint_Paused);
}

void CTransportCmdTarget::OnStop() {
    CKestravaDoc& document = *GetOpenDocument();
    PlayFilm(0);
    document.SendHint(Hint_Paused);
    document.SyncCaretToEngine();
    GetRenderEngine()->SetPlayRate(1); // looking backwards, the engine finds no picture at the start of the film
    document.Seek(GetTimelineControl()->GetCaretPos()); // where it began
}

void CTransportCmdTarget::OnHint(HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_DocumentEmptied:
    case Hint_BeforeFormatChange:
        OnStop();
        GetRenderEngine()->Stop();
        break;
    case Hint_NewDocument:
    case Hint_FormatChanged:
        OnPause();
        break;
    }
}

} // namespace
