#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/Tracks.h"
#include "app/preview/TextObjectTool.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/storyboard/Texts.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

// The switch between timeline and storyboard, and the commands that mean something else on the storyboard, or nothing.

using namespace Storyboard;
using namespace Timeline;

namespace {

Control& GetControl() {
    return *GetStoryboardControl();
}
Storyboard::Layout& GetLayout() {
    return GetControl().GetLayout();
}

// --- The switch ------------------------------------------------------------------------------------------------------
constexpr auto ModeSetting = u"Storyboard Mode";

// The selected track, or that of all selected pictures, or else the lowest one; or null.
CTrack* FindStoryboardTrack() {
    struct VideoTrackGetter : CVisitor {
        Visit_Result VisitTimeObject(CTimeObject* object) override {
            auto* const track = dynamic_cast<CVideoTrack*>(object->IsSource() ? object->GetParent() : object);
            if (track && !IsNamedTrack(track, NamedTrack::Captions)) {
                tracks.insert(track);
            }
            return tracks.size() > 1 ? Visit_Stop : Visit_Continue;
        }
        std::set<CTrack*> tracks;
    } selected;
    if (GetSelected()) {
        GetSelected()->Traverse(selected);
    }
    CTimeObject* const first = GetOpenDocument()->GetTimeline()->GetVideoMaster()->GetChild();
    auto* const last = first ? dynamic_cast<CTrack*>(first->Rightmost()) : nullptr;
    CTrack* const film = IsNamedTrack(last, NamedTrack::Captions) ? nullptr : last;
    return selected.tracks.size() == 1 ? *selected.tracks.begin() : film;
}

bool HasLinksWithin(const CTrack& track) { // those would have to move together
    std::set<std::int32_t> groups;
    for (const CTimeObject* clip = track.GetChild(); clip; clip = clip->GetRightSibling()) {
        const std::int32_t group = static_cast<const CSource*>(clip)->GetLinkID();
        if (group != CSource::NotLinked && !groups.insert(group).second) {
            return true;
        }
    }
    return false;
}

bool CanShow(const CTrack& track) {
    return !GetAppAttributesMgr().GetBool(u"Linking") || !HasLinksWithin(track);
}

// Of the selected objects of a kind, those that are on the track or belong to a clip there; or null.
template<class Kind>
std::unique_ptr<Selection> ReduceSelection(const CTrack& track) {
    auto kept = std::make_unique<Kind>();
    if (const Kind* const selected = GetSelectedAs<Kind>()) {
        for (auto* object : *selected) {
            if (object->GetTimeObject()->GetParent() == &track) {
                kept->Add(object);
            }
        }
    }
    return kept->IsEmpty() ? nullptr : std::move(kept);
}

class SwitchCmdTarget : public BaseCmdTarget {
    void OnHint(HintObject& hint) override;
    void OnShow();
    void OnUpdateShow(CCmdUI* item) {
        item->Enable(IsStoryboardMode() || RememberTrial(ID_STORYBOARD_SHOW, FindStoryboardTrack));
    }
    void OnHide();
    void OnToggle() { IsStoryboardMode() ? OnHide() : OnShow(); }
    void OnUpdateToggle(CCmdUI* item) {
        OnUpdateShow(item);
        item->SetText(LoadResourceString(IsStoryboardMode() ? Text_ToTimeline : Text_ToStoryboard));
    }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(SwitchCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_STORYBOARD_SHOW, Show)
ON_COMMAND(ID_STORYBOARD_HIDE, OnHide)
ON_COMMAND_AND_UPDATE(ID_STORYBOARD_TOGGLE, Toggle)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<SwitchCmdTarget> addSwitch(BaseCmdTarget::View);

void SwitchCmdTarget::OnHint(HintObject& hint) {
    if (hint.GetID() == Hint_NewDocument && GetAppAttributesMgr().GetBool(ModeSetting)) {
        GetTimelineControl()->ZoomToRange({0, GetOpenDocument()->GetExtent().GetRight()});
        OnShow();
    }
}

// The clips that were worked on stay in sight: other tracks may fill the timeline.
void SwitchCmdTarget::OnHide() {
    const CTrack* const track = IsStoryboardMode() ? GetLayout().GetTrack() : nullptr;
    GetAppAttributesMgr().Set(ModeSetting, false);
    ShowStoryboard(nullptr);
    TimelineUI::Control& timeline = *GetTimelineControl();
    if (const TimelineUI::ObjectController* const row = track ? timeline.FindObjectController(track) : nullptr) {
        timeline.EnsureRowVisible(*row, TimelineUI::Section::Video);
    }
    if (const auto* const clips = GetSelectedAs<SourceSelection>(); clips && !clips->IsEmpty()) {
        timeline.ScrollToPos(clips->GetAt(0)->GetTimelineRange().GetLeft());
    }
}

void SwitchCmdTarget::OnShow() {
    CTrack* const track = IsStoryboardMode() ? nullptr : FindStoryboardTrack();
    if (!track) {
        return;
    }
    if (!CanShow(*track)) {
        AfxMessageBox(Text_ClipsAreLinked);
        return;
    }
    GetAppAttributesMgr().Set(ModeSetting, true);
    EndTextEditing();
    std::unique_ptr<Selection> clips = ReduceSelection<SourceSelection>(*track);
    SelectAndNotify(clips ? std::move(clips) : ReduceSelection<TransitionSelection>(*track));
    ShowStoryboard(track);
}

// --- While the storyboard is shown: it is asked before the other targets ---------------------------------------------
// They need a time axis or other tracks to be seen, or would tear the row of clips apart. Switches for the timeline are
// not here: their own targets still show how they are set.
constexpr UINT TimelineOnly[] = {ID_EDIT_MUTE,
                                 ID_EDIT_SOLO,
                                 ID_EDIT_SPLIT,
                                 ID_EDIT_SPLIT_CLIP,
                                 ID_EDIT_SET_START,
                                 ID_EDIT_SET_END,
                                 ID_EDIT_DELETE_SELECTION_ONLY,
                                 ID_LINK_CREATE,
                                 ID_LINK_ADD,
                                 ID_LINK_REMOVE,
                                 ID_LINK_DESTROY,
                                 ID_TIMELINE_ZOOM_ALL,
                                 ID_TIMELINE_ZOOM_SELECTION,
                                 ID_TIMELINE_SCROLL_TO_CARET,
                                 ID_VIEW_MINIMIZE_TRACKS,
                                 ID_INSERT_VIDEO_TRACK,
                                 ID_INSERT_AUDIO_TRACK,
                                 ID_INSERT_VIDEO_GROUP,
                                 ID_INSERT_AUDIO_GROUP,
                                 ID_INSERT_TRACK,
                                 ID_INSERT_GROUP,
                                 ID_INSERT_VIDEO_EFFECT_GROUP,
                                 ID_INSERT_AUDIO_EFFECT_GROUP,
                                 ID_INSERT_MARKER,
                                 ID_SET_SELECTION_START,
                                 ID_SET_SELECTION_END};

class StoryboardCmdTarget : public BaseCmdTarget {
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;

    void OnZoom(UINT command) { GetLayout().ZoomStep(command == ID_TIMELINE_ZOOM_IN ? 1 : -1); }
    void OnWrap() { GetControl().SetWrap(!GetControl().IsWrapped()); }
    void OnUpdateWrap(CCmdUI* item) { item->SetCheck(GetControl().IsWrapped()); }
    void OnSelectAll();
    void OnUpdateSelectAll(CCmdUI* item) {
        item->Enable(GetLayout().GetGrid().count > 0);
        item->SetText(LoadResourceString(Text_SelectAll));
    }
    void OnChapter() { GetLayout().AddChapterPoints(); }
    void OnUpdateChapter(CCmdUI* item);
    void OnCaption() { GetLayout().AddCaption(); }
    void OnUpdateCaption(CCmdUI* item);
    void OnImageDuration() {
        GetAppAttributesMgr().Set(u"Image Duration", GetSingleClip()->GetTimelineRange().Size().GetSamples());
    }
    void OnUpdateImageDuration(CCmdUI* item) { item->Enable(GetSingleClip() && !HasTimedMedia(*GetSingleClip())); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(StoryboardCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_TIMELINE_ZOOM_IN, OnZoom)
ON_COMMAND(ID_TIMELINE_ZOOM_OUT, OnZoom)
ON_COMMAND_AND_UPDATE(ID_STORYBOARD_WRAP, Wrap)
ON_COMMAND_AND_UPDATE(ID_EDIT_SELECT_ALL, SelectAll)
ON_COMMAND_AND_UPDATE(ID_INSERT_CHAPTER, Chapter)
ON_COMMAND_AND_UPDATE(ID_ADD_CAPTION, Caption)
ON_COMMAND_AND_UPDATE(ID_IMAGE_SET_DURATION, ImageDuration)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<StoryboardCmdTarget> add(BaseCmdTarget::Context);

bool StoryboardCmdTarget::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    if (!IsStoryboardMode()) {
        return false;
    }
    if (std::ranges::count(TimelineOnly, id) == 0) {
        return BaseCmdTarget::OnCmdMsg(id, code, extra, info);
    }
    if (code == CN_UPDATE_COMMAND_UI) {
        static_cast<CCmdUI*>(extra)->Enable(false);
    }
    return true;
}

// Of the kind that is selected.
void StoryboardCmdTarget::OnSelectAll() {
    const StoryboardSlotList& slots = GetLayout().GetSlots();
    SourceSelection clips;
    TransitionSelection transitions;
    MarkerSelection markers;
    for (int index = 0; index < slots.GetCount(); ++index) {
        CSource* const clip = slots[index].clip;
        clips.Add(clip);
        markers.AddAll(clip->GetMarkers());
        if (index > 0 && !slots[index].gapBefore) {
            transitions.Add(clip->GetInTransition());
        }
    }
    std::unique_ptr<Selection> all = GetSelectedAs<TransitionSelection>() ? transitions.Clone()
                                     : GetSelectedAs<MarkerSelection>()   ? markers.Clone()
                                                                          : clips.Clone();
    if (!all->IsEmpty()) {
        SelectAndNotify(std::move(all));
    }
}

void StoryboardCmdTarget::OnUpdateChapter(CCmdUI* item) {
    const SourceSelection* const clips = GetSelectedClips(false);
    item->Enable(clips && std::ranges::any_of(*clips, [](const CSource* clip) {
                     return clip->GetParent() == GetLayout().GetTrack() && !clip->ShowsMarkers();
                 }));
}

void StoryboardCmdTarget::OnUpdateCaption(CCmdUI* item) {
    item->Enable(GetSelected() && GetSelected()->GetCount() == 1 && GetLayout().GetFirstSelected() >= 0);
}

} // namespace

void Storyboard::ShowFilm() {
    CTrack* const film = FindTrackFor(true);
    if (film && film != GetLayout().GetTrack() && CanShow(*film)) {
        SelectAndNotify(nullptr); // nobody would see what is selected
        ShowStoryboard(film);
    }
}
