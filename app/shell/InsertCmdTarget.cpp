#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/Paster.h"
#include "app/edits/ReplaceCmds.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"
#include "platform/base/Resources.h"
#include "platform/windows/Input.h"

#include <optional>

// The Insert menu, and what context menus add to it: tracks, groups, markers, transitions.

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum Text : UINT {
    Text_AudioGroup = 229,
    Text_VideoGroup = 230,
    Text_AudioTrack = 231,
    Text_VideoTrack = 232,
    Text_Marker = 632,
    Text_Chapter = 633
};
constexpr Resources::Text texts[] = {{Text_AudioGroup, u"Audio Group"},
                                     {Text_VideoGroup, u"Video Group"},
                                     {Text_Marker, u"Marker %d"},
                                     {Text_Chapter, u"Chapter %d"}};
const Resources::Add addTexts(texts);

CTPos GetCaret() {
    return GetKestravaView()->GetTimelineControl()->GetCaretPos();
}

// Puts copies of new objects where the selected object suggests, or else there. With Shift they come below it.
bool PasteInsert(const Selection& objects, bool testOnly, CTimeObject* otherwise = nullptr) {
    const Selection* const selected = GetKestravaView()->GetSelection();
    const std::unique_ptr<Selection> target = selected && selected->GetCount() == 1 ? selected->Clone() : nullptr;
    const bool below = GetKeyState(VK_SHIFT) < 0;
    VPaster paster(objects, VPaster::AsStored | (testOnly ? VPaster::TestOnly : 0),
                   below ? VPaster::After : VPaster::Into);
    paster.SetInsertPosition(GetCaret());
    const auto isPlaced = [&] { return paster.GetPlaceCode() != VPaster::Nowhere; };
    if (target) {
        target->Traverse(paster);
    }
    if (target && !isPlaced() && objects.HoldsTimeObjects()) {
        IntelligentPaster around(paster);
        target->Traverse(around);
    }
    if (otherwise && !isPlaced()) {
        otherwise->Accept(paster);
    }
    return isPlaced();
}

// --- Tracks and groups -----------------------------------------------------------------------------------------------
template<class Row>
std::unique_ptr<CTimeObject> Create() {
    return std::make_unique<Row>();
}
struct RowKind {
    UINT name;
    std::unique_ptr<CTimeObject> (*create)();
};
constexpr RowKind tracks[] = {{Text_AudioTrack, Create<CAudioTrack>}, {Text_VideoTrack, Create<CVideoTrack>}};
constexpr RowKind groups[] = {{Text_AudioGroup, Create<CAudioGroup>}, {Text_VideoGroup, Create<CVideoGroup>}};

bool InsertRow(bool video, bool group, bool testOnly) {
    CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    const RowKind& kind = (group ? groups : tracks)[video];
    const std::unique_ptr<CTimeObject> row = kind.create();
    row->SetName(CreateTimeObjectName(timeline, kind.name));
    CTimeObject* const masters[] = {timeline.GetAudioMaster(), timeline.GetVideoMaster()};
    return PasteInsert(TimeObjectSelection(*row), testOnly, masters[video]);
}

// Whether what is selected, or what it belongs to, is of pictures; nothing for markers and the like.
std::optional<bool> IsVideoSelected() {
    struct : CVisitor {
        Visit_Result VisitMediaObject(CMediaObject* object) override {
            video = object->IsVideo();
            return Visit_Stop;
        }
        std::optional<bool> video;
    } found;
    if (const Selection* const selection = GetKestravaView()->GetSelection()) {
        selection->Traverse(found);
    }
    return found.video;
}

// --- Markers ---------------------------------------------------------------------------------------------------------
CSource* GetSelectedClip() {
    const SourceSelection* const clips = GetKestravaView()->GetSelectionHolder().GetSourceSelection(false);
    return clips ? clips->GetSingle() : nullptr;
}

// At the caret; one that hangs on a clip is in the clip's time and has its name.
bool InsertMarker(CMarker::Kind kind, CSource* clip, bool testOnly) {
    CTPos position = GetCaret();
    Film& film = GetOpenDocument()->GetFilm();
    CString name;
    if (clip) {
        position = clip->GetTimelineXForm().GetInverse().ApplyTo(position, Round_Nearest);
        name = clip->GetName();
        if (const std::size_t count = clip->GetMarkers().size()) {
            name.AppendFormat(u" [%d]", static_cast<int>(count));
        }
    } else {
        name.Format(LoadResourceString(kind == CMarker::KindChapter ? Text_Chapter : Text_Marker), film.markerCounter);
    }
    CMarker marker(position, kind);
    marker.SetName(name);
    marker.SetSource(clip);
    const bool inserted = PasteInsert(MarkerSelection(marker), testOnly, film.timeline.get());
    if (inserted && !clip && !testOnly) {
        ++film.markerCounter;
    }
    return inserted;
}

// --- The commands ----------------------------------------------------------------------------------------------------
const TransitionSelection* GetTransitions() {
    return dynamic_cast<const TransitionSelection*>(GetKestravaView()->GetSelection());
}

class InsertCmdTarget : public BaseCmdTarget {
    void OnRow(UINT command) { Row(command, false); }
    void OnUpdateRow(CCmdUI* item) { item->Enable(Row(item->m_nID, true)); }
    static bool Row(UINT command, bool testOnly);
    void OnMarker(UINT command) { Marker(command, false); }
    void OnUpdateMarker(CCmdUI* item) { item->Enable(Marker(item->m_nID, true)); }
    static bool Marker(UINT command, bool testOnly);

    void OnResetTransition() {
        ExecuteCmd(new ChangeTransitionCmd(*GetTransitions(), nullptr, ChangeTransitionCmd::KeepDuration),
                   GetOpenDocument());
    }
    void OnUpdateResetTransition(CCmdUI* item) { item->Enable(GetTransitions() != nullptr); }
    void OnSetOverlap() {
        GetAppAttributesMgr().Set(u"Overlap Duration",
                                  GetTransitions()->GetSingle()->GetTimelineRange().Size().GetSamples());
    }
    void OnUpdateSetOverlap(CCmdUI* item) {
        const CTransition* const transition = GetTransitions() ? GetTransitions()->GetSingle() : nullptr;
        item->Enable(transition && (transition->IsOverlap() || transition->GetDuration() == 0));
    }

    DECLARE_MESSAGE_MAP()
};

#define ON_INSERT(command, handler)                                                                                    \
    ON_COMMAND(command, On##handler)                                                                                   \
    ON_UPDATE_COMMAND_UI(command, OnUpdate##handler)

BEGIN_MESSAGE_MAP(InsertCmdTarget, BaseCmdTarget)
ON_INSERT(ID_INSERT_VIDEO_TRACK, Row)
ON_INSERT(ID_INSERT_AUDIO_TRACK, Row)
ON_INSERT(ID_INSERT_VIDEO_GROUP, Row)
ON_INSERT(ID_INSERT_AUDIO_GROUP, Row)
ON_INSERT(ID_INSERT_TRACK, Row)
ON_INSERT(ID_INSERT_GROUP, Row)
ON_INSERT(ID_INSERT_MARKER, Marker)
ON_INSERT(ID_INSERT_CHAPTER, Marker)
ON_INSERT(ID_INSERT_CLIP_MARKER, Marker)
ON_INSERT(ID_INSERT_CLIP_CHAPTER, Marker)
ON_INSERT(ID_SET_SELECTION_START, Marker)
ON_INSERT(ID_SET_SELECTION_END, Marker)
ON_INSERT(ID_TRANSITION_RESET, ResetTransition)
ON_INSERT(ID_TRANSITION_SET_OVERLAP, SetOverlap)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<InsertCmdTarget> add(BaseCmdTarget::Insert);

bool InsertCmdTarget::Row(UINT command, bool testOnly) {
    switch (command) {
    case ID_INSERT_VIDEO_TRACK:
    case ID_INSERT_VIDEO_GROUP:
        return InsertRow(true, command == ID_INSERT_VIDEO_GROUP, testOnly);
    case ID_INSERT_AUDIO_TRACK:
    case ID_INSERT_AUDIO_GROUP:
        return InsertRow(false, command == ID_INSERT_AUDIO_GROUP, testOnly);
    default:
        const std::optional<bool> video = IsVideoSelected();
        return video && InsertRow(*video, command == ID_INSERT_GROUP, testOnly);
    }
}

bool InsertCmdTarget::Marker(UINT command, bool testOnly) {
    switch (command) {
    case ID_INSERT_MARKER:
        return InsertMarker(CMarker::KindMarker, nullptr, testOnly);
    case ID_INSERT_CHAPTER:
        return InsertMarker(CMarker::KindChapter, nullptr, testOnly);
    case ID_SET_SELECTION_START:
    case ID_SET_SELECTION_END: {
        const bool start = command == ID_SET_SELECTION_START;
        const std::unique_ptr<CMarker> marker = CMarkers::CreateUnsetEnd(start); // with its name
        marker->SetStoredPos(GetCaret());
        return PasteInsert(MarkerSelection(*marker), testOnly, GetOpenDocument()->GetTimeline());
    }
    default:
        CSource* const clip = GetSelectedClip();
        const bool chapter = command == ID_INSERT_CLIP_CHAPTER;
        return clip && InsertMarker(chapter ? CMarker::KindChapter : CMarker::KindMarker, clip, testOnly);
    }
}

} // namespace
