#include "app/document/Clipboard.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmdCreator.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/LinkCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/ValueCmds.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/uikit/Flyout.h"
#include "platform/uikit/ToolBar.h"
#include "platform/windows/Clipboard.h"

// The Edit menu.

using namespace OrvanAV;
using namespace Timeline;

namespace {

CKestravaView& GetView() {
    return *GetKestravaView();
}
const SourceSelection* GetClips(bool withLinked) {
    return GetView().GetSelectionHolder().GetSourceSelection(withLinked);
}
// What copying and deleting act on: linked clips go along.
const Selection* GetEditSelection() {
    const SourceSelection* const clips = GetClips(true);
    return clips ? clips : GetView().GetSelection();
}
CTPos GetCaret() {
    return GetView().GetTimelineControl()->GetCaretPos();
}
void SayImpossible() {
    ShowStatusMessage(IDS_NOT_POSSIBLE, 3000);
}

// The parts of what is selected that a creator of selections gathers.
template<class Creator, class Kind>
Kind Collect(const Selection* selection) {
    Kind found;
    if (selection) {
        Creator creator(found);
        selection->Traverse(creator);
    }
    return found;
}

struct MutableGetter : CVisitor {
    explicit MutableGetter(MutableSelection& found) : found(found) {}
    Visit_Result VisitMutable(CMutable* object) override {
        found.Add(object);
        return Visit_Continue;
    }
    MutableSelection& found;
};
struct SoloableGetter : CVisitor {
    explicit SoloableGetter(SoloableSelection& found) : found(found) {}
    Visit_Result VisitSoloable(CSoloable* object) override {
        found.Add(object);
        return Visit_Continue;
    }
    Visit_Result VisitSource(CSource*) override { return Visit_Continue; }
    Visit_Result VisitMediaObject(CMediaObject* object) override {
        return object->GetTimeObject()->IsSource() ? Visit_Continue : VisitSoloable(object);
    }
    SoloableSelection& found;
};

constexpr int ListArrow = 1; // what a button in two parts sends when its arrow is pressed

class CEditCmdTarget : public BaseCmdTarget {
    // --- Undo and redo ---
    void OnUndo() { GetOpenDocument()->Undo(); }
    void OnRedo() { GetOpenDocument()->Redo(); }
    void OnUndoList();
    void OnRedoList();
    static int PickSteps(UINT command, UINT title, const std::vector<CString>& steps);
    void OnUpdateUndo(CCmdUI* item);
    void OnUpdateRedo(CCmdUI* item);

    // --- Clipboard, deleting ---
    void OnCopy();
    void OnCut();
    void OnPaste();
    void OnDelete();
    void OnDeleteSelectionOnly();
    void OnUpdateSelected(CCmdUI* item) { item->Enable(GetView().GetSelection() != nullptr); }
    void OnUpdatePaste(CCmdUI* item) { item->Enable(IsClipboardFormatAvailable(GetSelectionClipboardFormat())); }
    void OnUpdateDelete(CCmdUI* item);
    void OnUpdateClips(CCmdUI* item) { item->Enable(GetClips(false) != nullptr); }

    // --- Mute and solo ---
    void OnMute();
    void OnSolo();
    void OnUpdateMute(CCmdUI* item);
    void OnUpdateSolo(CCmdUI* item);

    // --- Clips ---
    void OnLink(UINT command);
    void OnUpdateLink(CCmdUI* item);
    void OnSplit();
    void OnUpdateSplit(CCmdUI* item);
    void OnTrimToCaret(UINT command) { TrimToCaret(command == ID_EDIT_SET_START, false); }
    void OnUpdateTrimToCaret(CCmdUI* item) { item->Enable(TrimToCaret(item->m_nID == ID_EDIT_SET_START, true)); }
    static bool TrimToCaret(bool start, bool testOnly);

    void OnExtractAudio();
    void OnUpdateExtractAudio(CCmdUI* item) { item->Enable(!GetClipsWithSound().empty()); }
    static std::vector<CVideoFileSource*> GetClipsWithSound();

    void OnSelectAll();

    DECLARE_MESSAGE_MAP()
};

#define ON_EDIT(command, handler, update)                                                                              \
    ON_COMMAND(command, On##handler)                                                                                   \
    ON_UPDATE_COMMAND_UI(command, OnUpdate##update)

BEGIN_MESSAGE_MAP(CEditCmdTarget, BaseCmdTarget)
ON_EDIT(ID_EDIT_UNDO, Undo, Undo)
ON_EDIT(ID_EDIT_REDO, Redo, Redo)
ON_CONTROL(ListArrow, ID_EDIT_UNDO, OnUndoList)
ON_CONTROL(ListArrow, ID_EDIT_REDO, OnRedoList)
ON_EDIT(ID_EDIT_COPY, Copy, Selected)
ON_EDIT(ID_EDIT_CUT, Cut, Selected)
ON_EDIT(ID_EDIT_PASTE, Paste, Paste)
ON_EDIT(ID_EDIT_DELETE, Delete, Delete)
ON_EDIT(ID_EDIT_RESET_ENVELOPE, Delete, Delete)
ON_EDIT(ID_EDIT_DELETE_SELECTION_ONLY, DeleteSelectionOnly, Clips)
ON_EDIT(ID_EDIT_MUTE, Mute, Mute)
ON_EDIT(ID_EDIT_SOLO, Solo, Solo)
ON_EDIT(ID_LINK_CREATE, Link, Link)
ON_EDIT(ID_LINK_ADD, Link, Link)
ON_EDIT(ID_LINK_REMOVE, Link, Link)
ON_EDIT(ID_LINK_DESTROY, Link, Link)
ON_EDIT(ID_EDIT_SPLIT, Split, Split)
ON_EDIT(ID_EDIT_SET_START, TrimToCaret, TrimToCaret)
ON_EDIT(ID_EDIT_SET_END, TrimToCaret, TrimToCaret)
ON_EDIT(ID_CLIP_EXTRACT_AUDIO, ExtractAudio, ExtractAudio)
ON_COMMAND(ID_EDIT_SELECT_ALL, OnSelectAll)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CEditCmdTarget> add(BaseCmdTarget::Edit);

// --- Undo and redo ---------------------------------------------------------------------------------------------------
void CEditCmdTarget::OnUpdateUndo(CCmdUI* item) {
    const CKestravaCmdStack& steps = GetOpenDocument()->GetCmdStack();
    item->Enable(steps.CanUndo(0));
    item->SetText(EscapeAmpersands(steps.CanUndo(0)
                                       ? LoadResourceString(IDS_UNDO) + steps.GetUndoDescription(0, 25) + u"\tCtrl+Z"
                                       : LoadResourceString(IDS_CANNOT_UNDO) + u"\tCtrl+Z"));
}

void CEditCmdTarget::OnUpdateRedo(CCmdUI* item) {
    const CKestravaCmdStack& steps = GetOpenDocument()->GetCmdStack();
    item->Enable(steps.CanRedo(0));
    item->SetText(EscapeAmpersands(steps.CanRedo(0)
                                       ? LoadResourceString(IDS_REDO) + steps.GetRedoDescription(0, 25) + u"\tCtrl+Y"
                                       : LoadResourceString(IDS_CANNOT_REDO) + u"\tCtrl+Y"));
}

// The user picks how many of them, from the newest on; 0 for none.
int CEditCmdTarget::PickSteps(UINT command, UINT title, const std::vector<CString>& steps) {
    const OUIToolBarButton* const button = GetMainFrame()->FindToolBarButton(command);
    if (!button) {
        return 0;
    }
    CPoint corner(button->GetItemRect().left, button->GetItemRect().bottom);
    button->GetToolBar()->ClientToScreen(&corner);
    OUIListFlyout list;
    list.Init(command, CSize(156, 114), LoadResourceString(title));
    for (const CString& step : steps) {
        list.AddText(step);
    }
    list.TrackFlyout(corner.x, corner.y, GetMainFrame());
    return list.GetPickedCount();
}

void CEditCmdTarget::OnUndoList() {
    const CKestravaCmdStack& stack = GetOpenDocument()->GetCmdStack();
    std::vector<CString> steps;
    while (stack.CanUndo(static_cast<int>(steps.size()))) {
        steps.push_back(stack.GetUndoDescription(static_cast<int>(steps.size()), 255));
    }
    GetOpenDocument()->Undo(PickSteps(ID_EDIT_UNDO, IDS_UNDO_LIST, steps));
}

void CEditCmdTarget::OnRedoList() {
    const CKestravaCmdStack& stack = GetOpenDocument()->GetCmdStack();
    std::vector<CString> steps;
    while (stack.CanRedo(static_cast<int>(steps.size()))) {
        steps.push_back(stack.GetRedoDescription(static_cast<int>(steps.size()), 255));
    }
    GetOpenDocument()->Redo(PickSteps(ID_EDIT_REDO, IDS_REDO_LIST, steps));
}

// --- Clipboard, deleting ---------------------------------------------------------------------------------------------
void CEditCmdTarget::OnCopy() {
    if (const Selection* const selection = GetEditSelection()) {
        const std::unique_ptr<Selection> sorted = SortSelection(*selection);
        sorted->RemoveNested();
        sorted->CopyToClipboard(GetSelectionClipboardFormat());
    }
}

void CEditCmdTarget::OnCut() {
    OnCopy();
    OnDelete();
}

void CEditCmdTarget::OnPaste() {
    const std::unique_ptr<Selection> copied = ReadClipboardSelection(GetSelectionClipboardFormat());
    if (!copied) {
        return;
    }
    if (!PasteAt(*copied, GetCaret())) {
        SayImpossible();
    }
    copied->DeleteObjects();
}

void CEditCmdTarget::OnDelete() {
    VDeleteCmdCreator creator;
    if (const Selection* const selection = GetEditSelection()) {
        selection->Accept(creator);
    }
    if (creator.GetCmd()) {
        ExecuteCmd(creator.GetCmd(), GetOpenDocument());
    }
}

void CEditCmdTarget::OnDeleteSelectionOnly() {
    if (const SourceSelection* const clips = GetClips(false)) {
        ExecuteCmd(new DeleteTimeObjectCmd(*clips), GetOpenDocument());
    }
}

void CEditCmdTarget::OnUpdateDelete(CCmdUI* item) {
    VDeleteCmdCreator creator;
    if (const Selection* const selection = GetEditSelection()) {
        selection->Accept(creator);
    }
    item->Enable(creator.GetCmd() != nullptr);
}

// --- Mute and solo ---------------------------------------------------------------------------------------------------
void CEditCmdTarget::OnMute() {
    ExecuteCmd(new MuteCmd(Collect<MutableGetter, MutableSelection>(GetView().GetSelection())), GetOpenDocument());
}
void CEditCmdTarget::OnSolo() {
    ExecuteCmd(new SoloCmd(Collect<SoloableGetter, SoloableSelection>(GetView().GetSelection())), GetOpenDocument());
}

void CEditCmdTarget::OnUpdateMute(CCmdUI* item) {
    const auto objects = Collect<MutableGetter, MutableSelection>(GetView().GetSelection());
    item->Enable(!objects.IsEmpty());
    item->SetCheck(!objects.IsEmpty() && std::ranges::all_of(objects, &CMutable::IsMuted));
}
void CEditCmdTarget::OnUpdateSolo(CCmdUI* item) {
    const auto objects = Collect<SoloableGetter, SoloableSelection>(GetView().GetSelection());
    item->Enable(!objects.IsEmpty());
    item->SetCheck(!objects.IsEmpty() && std::ranges::all_of(objects, &CSoloable::IsSoloed));
}

// --- Clips -----------------------------------------------------------------------------------------------------------
Kernel::CPtr<CLinkCmd> CreateLinkCmd(UINT command) {
    const SourceSelection* const clips = GetClips(false);
    if (!clips) {
        return nullptr;
    }
    Kernel::CPtr<CLinkCmd> link;
    switch (command) {
    case ID_LINK_CREATE:
        link = new CCreateLinkCmd;
        break;
    case ID_LINK_ADD:
        link = new CAddLinkCmd;
        break;
    case ID_LINK_REMOVE:
        link = new CRemoveLinkCmd;
        break;
    default:
        link = new CClearLinkCmd;
    }
    link->SetSelection(*clips);
    return link;
}

void CEditCmdTarget::OnLink(UINT command) {
    const Kernel::CPtr<CLinkCmd> link = CreateLinkCmd(command);
    if (!link || !ExecuteCmd(link, GetOpenDocument())) {
        SayImpossible();
    }
}
void CEditCmdTarget::OnUpdateLink(CCmdUI* item) {
    const Kernel::CPtr<CLinkCmd> link = CreateLinkCmd(item->m_nID);
    item->Enable(link && link->IsValid());
}

Kernel::CPtr<CSplitCmd> CreateSplitCmd() {
    const Kernel::CPtr<CSplitCmd> split = new CSplitCmd(GetCaret());
    if (const SourceSelection* const clips = GetClips(true)) {
        split->SetSelection(*clips);
    }
    return split;
}

void CEditCmdTarget::OnSplit() {
    const Kernel::CPtr<CSplitCmd> split = CreateSplitCmd();
    AutoXFadeEdit edit;
    edit.AddSelection(*split->GetSelection());
    if (!edit.GetTransaction().Do(split)) {
        SayImpossible();
        return;
    }
    edit.Finish();
    GetView().SelectAndNotify(split->CreateResultSelection());
}
void CEditCmdTarget::OnUpdateSplit(CCmdUI* item) {
    item->Enable(CreateSplitCmd()->IsValid());
}

// Clips begin or end at the caret, as far as their media reaches.
bool CEditCmdTarget::TrimToCaret(bool start, bool testOnly) {
    const SourceSelection* const selected = GetClips(true);
    if (!selected) {
        return false;
    }
    const SourceSelection clips = *selected;
    std::optional<RippleEdit> edit;
    if (!testOnly) {
        edit.emplace(start ? RippleEdit::AtStart : RippleEdit::AtEnd, false, clips);
    }
    bool trims = false;
    for (CSource* clip : clips) {
        CTPos position = GetCaret();
        const auto* const file = dynamic_cast<const CFileSource*>(clip);
        if (CTRange media;
            file && file->GetRepeatMode() == CFileSource::RepeatNone && file->GetWholeMediaRange(media, true)) {
            clip->GetTimelineXForm().ApplyTo(media, Round_Nearest);
            position = start ? std::max(position, media.GetLeft()) : std::min(position, media.GetRight());
        }
        const Kernel::CPtr<TrimCmd> trim = new TrimCmd;
        trim->SetPoint(start, position);
        trim->SetSelection(SourceSelection(*clip));
        trims |= trim->IsValid() && !trim->IsNoOp();
        if (edit) {
            edit->GetTransaction().Do(trim);
        }
    }
    if (edit) {
        edit->Finish();
    }
    return trims;
}

// --- Sound that belongs to a video clip ------------------------------------------------------------------------------
std::vector<CVideoFileSource*> CEditCmdTarget::GetClipsWithSound() {
    std::vector<CVideoFileSource*> found;
    if (const auto* const clips = dynamic_cast<const SourceSelection*>(GetView().GetSelection())) {
        for (CSource* clip : *clips) {
            auto* const video = dynamic_cast<CVideoFileSource*>(clip);
            if (video && video->GetEmbeddedAudio() && video->GetEmbeddedAudio()->GetFileSource()) {
                found.push_back(video);
            }
        }
    }
    return found;
}

// It is copied to a track of its own, and falls silent in the clip.
void CEditCmdTarget::OnExtractAudio() {
    SourceSelection sounds;
    MutableSelection silenced;
    for (const CVideoFileSource* clip : GetClipsWithSound()) {
        clip->GetEmbeddedAudio()->Follow(*clip);
        sounds.Add(clip->GetEmbeddedAudio()->GetFileSource());
        silenced.Add(clip->GetEmbeddedAudio()->GetFileSource());
    }
    CmdTransaction transaction(GetOpenDocument(), LoadResourceString(IDS_EXTRACT_AUDIO));
    CTimeline& timeline = *GetOpenDocument()->GetTimeline();
    TrackEnum all;
    all.Traverse(timeline.GetAudioMaster());
    if (all.tracks[false].empty()) {
        CAudioTrack track;
        track.SetName(CreateTimeObjectName(timeline, IDS_AUDIO_TRACK));
        transaction.Do(new InsertTimeObjectCmd(TrackSelection(track), false, timeline.GetAudioMaster()));
    }
    VPaster paster(sounds, VPaster::KeepTimes);
    timeline.GetAudioMaster()->Accept(paster);
    paster.Finish();
    if (paster.HasPasted()) {
        transaction.Do(new MuteCmd(silenced));
    } else {
        transaction.SetAbandon();
        SayImpossible();
    }
}

// --- Select All ------------------------------------------------------------------------------------------------------
// All that is like what is selected: the clips of the same tracks, their transitions, or the markers.
void CEditCmdTarget::OnSelectAll() {
    struct RelatedObjectsCollector : CVisitor {
        Visit_Result VisitTrack(CTrack* track) override {
            tracks.Add(track);
            return Visit_SkipChildren;
        }
        Visit_Result VisitSource(CSource* clip) override {
            if (auto* const track = dynamic_cast<CTrack*>(clip->GetParent())) {
                tracks.Add(track);
            }
            return Visit_SkipChildren;
        }
        Visit_Result VisitGroup(CGroup* group) override {
            for (CTimeObject* child = group->GetChild(); child; child = child->GetRightSibling()) {
                child->Accept(*this);
            }
            return Visit_SkipChildren;
        }
        Visit_Result VisitTransition(CTransition* transition) override {
            const CTimeObject* const clip = transition->GetOwnerObject();
            transitionTracks.Add(const_cast<CTrack*>(dynamic_cast<const CTrack*>(clip->GetParent())));
            ends[transition->IsOut()] = true;
            return Visit_Continue;
        }
        PtrSelection<CTrack> tracks, transitionTracks;
        bool ends[2] = {};
    } related;
    const Selection* const selection = GetView().GetSelection();
    if (selection) {
        selection->Traverse(related);
    } else {
        related.Traverse(GetOpenDocument()->GetTimeline());
    }

    SourceSelection clips;
    SourceSelectionCreator creator(clips);
    for (CTrack* track : related.tracks.IsEmpty() ? related.transitionTracks : related.tracks) {
        creator.Traverse(track);
    }
    std::unique_ptr<Selection> all;
    if (!related.tracks.IsEmpty()) {
        all = clips.Clone();
    } else if (!related.transitionTracks.IsEmpty()) {
        auto transitions = std::make_unique<TransitionSelection>();
        for (const CSource* clip : clips) {
            for (const bool out : {false, true}) {
                if (related.ends[out]) {
                    transitions->Add(clip->GetTransition(out));
                }
            }
        }
        all = std::move(transitions);
    } else if (dynamic_cast<const MarkerSelection*>(selection)) {
        all = std::make_unique<MarkerSelection>(GetOpenDocument()->GetMarkers().GetAll());
    }
    if (all && !all->IsEmpty()) {
        GetView().SelectAndNotify(std::move(all));
    }
}

} // namespace
