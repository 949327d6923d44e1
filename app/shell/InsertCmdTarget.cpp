#include "app/document/AudioObjects.h"
#include "app/document/Clipboard.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/shell/KestravaApp.h"
#include "app/shell/PasteInsert.h"
#include "platform/base/Resources.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <optional>

// The Insert menu, and what context menus add to it: tracks, groups, markers, transitions. Made pictures and titles
// have targets of their own.

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum Text : UINT {
    Text_EffectGroup = 201,
    Text_AudioGroup = 229,
    Text_VideoGroup = 230,
    Text_AudioTrack = 231,
    Text_VideoTrack = 232,
    Text_Marker = 632,
    Text_Chapter = 633
};
constexpr Resources::Text Texts[] = {
    {Text_EffectGroup, u"Effect Group"}, {Text_Marker, u"Marker %d"}, {Text_Chapter, u"Chapter %d"}};
const Resources::Add addTexts(Texts);

// --- Tracks and groups -----------------------------------------------------------------------------------------------
template<class Row>
std::unique_ptr<CTimeObject> Create() {
    return std::make_unique<Row>();
}
struct RowKind {
    UINT name;
    std::unique_ptr<CTimeObject> (*create)();
};
constexpr RowKind Tracks[] = {{Text_AudioTrack, Create<CAudioTrack>}, {Text_VideoTrack, Create<CVideoTrack>}};
constexpr RowKind Groups[] = {{Text_AudioGroup, Create<CAudioGroup>}, {Text_VideoGroup, Create<CVideoGroup>}};

bool InsertRow(bool video, bool group, bool testOnly) {
    CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    const RowKind& kind = (group ? Groups : Tracks)[video];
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
    if (const Selection* const selection = GetSelected()) {
        selection->Traverse(found);
    }
    return found.video;
}

// --- Markers ---------------------------------------------------------------------------------------------------------
// At the caret; one that hangs on a clip is in the clip's time and has its name.
bool InsertMarker(CMarker::Kind kind, CSource* clip, bool testOnly) {
    Film& film = GetOpenDocument()->GetFilm();
    CString name;
    if (clip) {
        name = clip->GetName();
        if (const std::size_t count = clip->GetMarkers().size()) {
            name.AppendFormat(u" [%d]", static_cast<int>(count));
        }
    } else {
        name = LoadAndFormat(kind == CMarker::KindChapter ? Text_Chapter : Text_Marker, film.markerCounter);
    }
    CMarker marker({}, kind);
    marker.SetName(name);
    marker.SetSource(clip);
    marker.SetPos(GetShownCaret());
    const bool inserted = PasteInsert(MarkerSelection(marker), testOnly, film.timeline.get());
    if (inserted && !clip && !testOnly) {
        ++film.markerCounter;
    }
    return inserted;
}

// --- Groups of effects -----------------------------------------------------------------------------------------------
template<class Group>
bool InsertEffectGroup(bool testOnly) {
    Group group;
    group.SetName(LoadResourceString(Text_EffectGroup));
    return PasteInsert(EffectGroupSelection(group), testOnly);
}

// --- The commands ----------------------------------------------------------------------------------------------------
const CTransition* GetSingleTransition() {
    const auto* const transitions = GetSelectedAs<TransitionSelection>();
    return transitions ? transitions->GetSingle() : nullptr;
}

class InsertCmdTarget : public BaseCmdTarget {
    void OnInsert(UINT command) { Insert(command, false); }
    void OnUpdateInsert(CCmdUI* item) { item->Enable(Insert(item->m_nID, true)); }
    static bool Insert(UINT command, bool testOnly);

    void OnResetTransition();
    void OnUpdateResetTransition(CCmdUI* item) { item->Enable(GetSelectedAs<TransitionSelection>() != nullptr); }
    void OnSetDefault() { GetKestravaApp()->SetDefaultTransition(*GetSingleTransition()); }
    void OnUpdateSetDefault(CCmdUI* item);
    void OnSetOverlap();
    void OnUpdateSetOverlap(CCmdUI* item);

    void OnReplaceClip();
    void OnUpdateReplaceClip(CCmdUI* item) { item->Enable(!GetSelectedClipsOf<CVideoProcSource>().IsEmpty()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(InsertCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_INSERT_VIDEO_TRACK, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_AUDIO_TRACK, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_VIDEO_GROUP, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_AUDIO_GROUP, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_TRACK, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_GROUP, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_VIDEO_EFFECT_GROUP, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_AUDIO_EFFECT_GROUP, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_MARKER, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_CHAPTER, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_CLIP_MARKER, Insert)
ON_COMMAND_AND_UPDATE(ID_INSERT_CLIP_CHAPTER, Insert)
ON_COMMAND_AND_UPDATE(ID_SET_SELECTION_START, Insert)
ON_COMMAND_AND_UPDATE(ID_SET_SELECTION_END, Insert)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_RESET, ResetTransition)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_SET_OVERLAP, SetOverlap)
ON_COMMAND_AND_UPDATE(ID_TRANSITION_SET_DEFAULT, SetDefault)
ON_COMMAND_AND_UPDATE(ID_CLIP_REPLACE_FROM_CLIPBOARD, ReplaceClip)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<InsertCmdTarget> add(BaseCmdTarget::Insert);

bool InsertCmdTarget::Insert(UINT command, bool testOnly) {
    switch (command) {
    case ID_INSERT_VIDEO_TRACK:
    case ID_INSERT_VIDEO_GROUP:
        return InsertRow(true, command == ID_INSERT_VIDEO_GROUP, testOnly);
    case ID_INSERT_AUDIO_TRACK:
    case ID_INSERT_AUDIO_GROUP:
        return InsertRow(false, command == ID_INSERT_AUDIO_GROUP, testOnly);
    case ID_INSERT_TRACK:
    case ID_INSERT_GROUP: {
        const std::optional<bool> video = IsVideoSelected();
        return video && GetSelected()->GetCount() == 1 && InsertRow(*video, command == ID_INSERT_GROUP, testOnly);
    }
    case ID_INSERT_VIDEO_EFFECT_GROUP:
        return InsertEffectGroup<CVideoEffectGroup2>(testOnly);
    case ID_INSERT_AUDIO_EFFECT_GROUP:
        return InsertEffectGroup<CAudioEffectGroup>(testOnly);
    case ID_INSERT_MARKER:
        return InsertMarker(CMarker::KindMarker, nullptr, testOnly);
    case ID_INSERT_CHAPTER:
        return InsertMarker(CMarker::KindChapter, nullptr, testOnly);
    case ID_INSERT_CLIP_MARKER:
        return GetSingleClip() && InsertMarker(CMarker::KindMarker, GetSingleClip(), testOnly);
    case ID_INSERT_CLIP_CHAPTER:
        return GetSingleClip() && InsertMarker(CMarker::KindChapter, GetSingleClip(), testOnly);
    default:
        const std::unique_ptr<CMarker> marker = CMarkers::CreateUnsetEnd(command == ID_SET_SELECTION_START);
        marker->SetStoredPos(GetShownCaret());
        return PasteInsert(MarkerSelection(*marker), testOnly, GetOpenDocument()->GetTimeline());
    }
}

void InsertCmdTarget::OnResetTransition() {
    const TransitionSelection& transitions = *GetSelectedAs<TransitionSelection>();
    ExecuteCmd(new ChangeTransitionCmd(transitions, nullptr, ChangeTransitionCmd::KeepDuration), GetOpenDocument());
}

void InsertCmdTarget::OnUpdateSetDefault(CCmdUI* item) {
    const CTransition* const transition = GetSingleTransition();
    item->Enable(transition && transition->IsVideo() && transition->GetDuration() > 0);
}

void InsertCmdTarget::OnSetOverlap() {
    GetAppAttributesMgr().Set(u"Overlap Duration", GetSingleTransition()->GetTimelineRange().Size().GetSamples());
}
void InsertCmdTarget::OnUpdateSetOverlap(CCmdUI* item) {
    const CTransition* const transition = GetSingleTransition();
    item->Enable(transition && (transition->IsOverlap() || transition->GetDuration() == 0));
}

// Made pictures get the settings of the one on the clipboard.
void InsertCmdTarget::OnReplaceClip() {
    const std::unique_ptr<Selection> copied = ReadClipboardSelection(GetSelectionClipboardFormat());
    const auto* const clips = dynamic_cast<const SourceSelection*>(copied.get());
    bool replaced = false;
    if (const auto* const model = clips ? dynamic_cast<const CVideoProcSource*>(clips->GetSingle()) : nullptr) {
        CmdTransaction transaction(GetOpenDocument(), {});
        for (CVideoProcSource* clip : GetSelectedClipsOf<CVideoProcSource>()) {
            replaced |= transaction.Do(new ChangeProcSourceCmd(*clip, *model));
        }
    }
    if (!replaced) {
        SayImpossible();
    }
    if (copied) {
        copied->DeleteObjects();
    }
}

} // namespace
