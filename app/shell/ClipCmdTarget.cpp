#include "app/clipdialogs/TrimmerDlg.h"
#include "app/document/AudioObjects.h"
#include "app/document/DocumentEngine.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/LinkCmds.h"
#include "app/edits/MissingMedia.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/Tracks.h"
#include "app/edits/ValueCmds.h"
#include "app/program/BackgroundTasks.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/TimelineControl.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/mining/ProxyManager.h"
#include "engine/playback/RenderEngine.h"
#include "platform/common/KnownFiles.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

// The part of the Edit menu that is about clips: links, splitting and trimming, their media.

using namespace FilmTimes;
using namespace OrvanAV;
using namespace Timeline;

namespace {

// The command with the selected clips; null when there are none.
template<class Command>
Kernel::CPtr<Command> ForSelectedClips(Command* command, bool withLinked) {
    const Kernel::CPtr<Command> held = command;
    const SourceSelection* const clips = GetSelectedClips(withLinked);
    if (!clips) {
        return nullptr;
    }
    held->SetSelection(*clips);
    return held;
}

bool WouldChange(const CKestravaCmd* command) {
    return command && command->IsValid() && !command->IsNoOp();
}

void Execute(CKestravaCmd* command) {
    if (!command || !ExecuteCmd(command, GetOpenDocument())) {
        SayImpossible();
    }
}

// --- Links -----------------------------------------------------------------------------------------------------------
Kernel::CPtr<CLinkCmd> CreateLinkCmd(UINT command) {
    switch (command) {
    case ID_LINK_CREATE: // pictures keep their sound
        return ForSelectedClips<CLinkCmd>(new CCreateLinkCmd, true);
    case ID_LINK_ADD:
        return ForSelectedClips<CLinkCmd>(new CAddLinkCmd, false);
    case ID_LINK_REMOVE:
        return ForSelectedClips<CLinkCmd>(new CRemoveLinkCmd, false);
    default:
        return ForSelectedClips<CLinkCmd>(new CClearLinkCmd, false);
    }
}

// --- Splitting and trimming ------------------------------------------------------------------------------------------
// The selected clips, if one of them lies at the position. Else all pictures there, or if there are none, all sounds:
// of the selected tracks, or of all. Where pictures begin there is a cut already: who presses S twice keeps his music.
SourceSelection FindClipsToSplit(CTPos position) {
    const CTDur least = GetHalfFrame(); // a slow clip may end between two frames
    const auto isElsewhere = [=](const CSource* clip) {
        const CTRange range = clip->GetTimelineRange();
        return position < range.GetLeft() + least || range.GetRight() - least < position;
    };
    const SourceSelection* const selected = GetSelectedClips(true);
    if (selected && !std::ranges::all_of(*selected, isElsewhere)) {
        return *GetSelectedClips(false);
    }
    TrackEnum chosen, all;
    if (const auto* const tracks = GetSelectedAs<TrackSelection>()) {
        std::ranges::for_each(*tracks, [&](CTrack* track) { chosen.Traverse(track); });
    }
    all.Traverse(GetOpenDocument()->GetTimeline());
    for (const TrackEnum* found : {&chosen, &all}) {
        for (const bool video : {true, false}) {
            SourceSelection clips;
            bool isCut = false;
            for (const CTrack* const track : found->Of(video)) {
                for (const auto& [range, clip] : SourceRangeMap(*track, {position, position + CTDur(1)}, 0)) {
                    isCut |= isElsewhere(clip);
                    if (!isElsewhere(clip)) {
                        clips.Add(clip);
                    }
                }
            }
            if (!clips.IsEmpty() || isCut) {
                return clips;
            }
        }
    }
    return {};
}

void SplitAt(CTPos position) {
    const SourceSelection chosen = FindClipsToSplit(position);
    const Kernel::CPtr<CSplitCmd> split = CreateSplitCmd(chosen, position);
    if (!WouldChange(split)) {
        return SayImpossible();
    }
    SplitClips(*split);
    GetTimelineControl()->ScrollToPos(position); // who has looked elsewhere sees what was cut
    const auto getParts = [&](const SourceSelection& clips) {
        SourceSelection parts;
        for (CSource* part : split->GetPartsOf(clips, false)) {
            if (part->GetParent()) { // else it has faded away
                parts.Add(part);
            }
        }
        return parts;
    };
    // Its linked sound is not selected with a picture, or the properties would be those that both have.
    const SourceSelection parts = getParts(chosen);
    SelectAndNotify((parts.IsEmpty() ? getParts(*split->GetSelection()) : parts).Clone());
}

// Sound is often some samples longer than its pictures, and a slow clip may end between two frames.
bool LooksTheSame(const CSource& clip, CTPos position, bool start) {
    const CTRange range = clip.GetTimelineRange();
    const CTDur longer = start ? range.GetLeft() - position : position - range.GetRight();
    const CTDur frame = GetFrame();
    return GetAppAttributesMgr().GetBool(u"Quantize To Frames") && longer < frame &&
           longer > (clip.GetMediaObject()->IsVideo() ? CTDur() : -frame);
}

// How far its start or end goes to be at the position, as far as its media reaches.
CTDur GetWayTo(CTPos position, const CSource& clip, bool start) {
    const CTRange now = clip.GetTimelineRange();
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    if (CTRange media;
        file && file->GetRepeatMode() == CFileSource::RepeatNone && file->GetWholeMediaRange(media, true)) {
        clip.GetTimelineXForm().ApplyTo(media, Round_Nearest);
        position = start ? std::max(position, media.GetLeft()) : std::min(position, media.GetRight());
    }
    return LooksTheSame(clip, position, start) ? CTDur() : position - (start ? now.GetLeft() : now.GetRight());
}

Kernel::CPtr<TrimCmd> CreateTrim(const SourceSelection& clips, bool start, CTDur by) {
    const Kernel::CPtr<TrimCmd> trim = new TrimCmd;
    trim->SetStartOrEnd(start, by);
    trim->SetSelection(clips);
    return trim;
}

// What makes them begin or end at the position. With rippling, sound changes by as much as its picture: else there
// would be silence where it is heard earlier or longer. Without, it stays where nothing would be left of the picture.
std::vector<Kernel::CPtr<TrimCmd>> CreateTrimsTo(CTPos position, const SourceSelection& clips, bool start) {
    const auto create = [=](const CSource& clip, const SourceSelection& together) {
        return CreateTrim(together, start, GetWayTo(position, clip, start));
    };
    const bool ripples = GetAppAttributesMgr().GetBool(u"Rippling");
    const auto sounds = GetSoundsOfPictures(clips);
    std::vector<Kernel::CPtr<TrimCmd>> trims;
    for (CSource* clip : clips) {
        const auto sound = sounds.find(clip);
        CSource* const picture = sound != sounds.end() ? const_cast<CSource*>(sound->second) : nullptr;
        if (picture && (ripples || !create(*picture, SourceSelection(*picture))->IsValid())) {
            continue;
        }
        SourceSelection together(*clip);
        for (const auto& [other, its] : sounds) {
            if (ripples && its == clip) {
                together.Add(other);
            }
        }
        if (const Kernel::CPtr<TrimCmd> trim = create(*clip, together); WouldChange(trim)) {
            trims.push_back(trim);
        }
    }
    return trims;
}

// --- The same while the clip's file is watched -----------------------------------------------------------------------
// The only selected clip, if it comes from a file with a running time; or null.
const CFileSource* GetSingleTimedFile() {
    const auto* const file = dynamic_cast<const CFileSource*>(GetSingleClip());
    return file && HasTimedMedia(*GetSingleClip()) && file->GetMediaDuration() > 0 ? file : nullptr;
}

// The only selected clip, if its file is missing or cannot be shown; or null.
const CFileSource* GetSingleLostFile() {
    const auto* const file = dynamic_cast<const CFileSource*>(GetSingleClip());
    return file && file->IsOffline() && !KnownFiles::IsSilent(file->GetFileName()) ? file : nullptr;
}

// In its file.
CTRange GetStreamRange(const CSource& clip) {
    const CMediaStreamInfo& stream = *clip.GetMediaObject()->GetStreamInfo();
    return {stream.GetStartTime(), stream.GetStartTime() + stream.GetDuration()};
}

// From the times of its file to those of the timeline; backwards for a reversed clip.
CTimeXForm GetFileToTimeline(const CSource& clip) {
    const auto& file = dynamic_cast<const CFileSource&>(clip);
    CTRange whole;
    file.GetWholeMediaRange(whole, true);
    clip.GetTimelineXForm().ApplyTo(whole, Round_Nearest);
    return {file.IsReversed() ? CTRange(whole.GetRight(), whole.GetLeft()) : whole, GetStreamRange(clip)};
}

CTRange Map(const CTimeXForm& map, const CTRange& range) {
    const CTPos a = map.ApplyTo(range.GetLeft(), Round_Nearest), b = map.ApplyTo(range.GetRight(), Round_Nearest);
    return {std::min(a, b), std::max(a, b)};
}

void TrimTo(CTPos start, CTPos end) {
    if (IsStoryboardMode()) {
        return Storyboard::TrimClip(*GetSingleClip(), {start, end});
    }
    RippleEdit edit(*GetSelectedClips(true));
    const Kernel::CPtr<TrimCmd> trim = new TrimCmd;
    trim->SetSelection(edit.GetClips());
    trim->SetPoint(true, GetAppAttributesMgr().GetBool(u"Rippling") ? start : std::max(start, CTPos(0)));
    trim->SetPoint(false, end);
    if (!edit.GetTransaction().Do(trim)) {
        return SayImpossible();
    }
    edit.Finish();
}

// --- Sound that belongs to a video clip ------------------------------------------------------------------------------
std::vector<CVideoFileSource*> GetClipsWithSound() {
    std::vector<CVideoFileSource*> clips = GetSelectedClipsOf<CVideoFileSource>().GetAll();
    std::erase_if(clips, [](const CVideoFileSource* clip) {
        return !clip->GetEmbeddedAudio() || !clip->GetEmbeddedAudio()->GetFileSource();
    });
    return clips;
}

class ClipCmdTarget : public BaseCmdTarget {
    void OnLink(UINT command) { Execute(CreateLinkCmd(command)); }
    void OnUpdateLink(CCmdUI* item) { item->Enable(WouldChange(CreateLinkCmd(item->m_nID))); }

    void OnSplit() { SplitAt(GetShownCaret()); }
    void OnUpdateSplit(CCmdUI* item);
    void OnTrimToCaret(UINT command);
    void OnUpdateTrimToCaret(CCmdUI* item);
    void OnSplitClip();
    void OnUpdateSplitClip(CCmdUI* item) { item->Enable(GetSingleTimedFile() != nullptr); }
    void OnTrim();
    void OnUpdateTrim(CCmdUI* item) { item->Enable(GetSingleTimedFile() || GetSingleLostFile()); }

    void OnUseProxy();
    void OnUpdateUseProxy(CCmdUI* item);
    void OnFindCodec();
    void OnUpdateFindCodec(CCmdUI* item);
    void OnExtractAudio();
    void OnUpdateExtractAudio(CCmdUI* item) { item->Enable(!GetClipsWithSound().empty()); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ClipCmdTarget, BaseCmdTarget)
ON_COMMAND_AND_UPDATE(ID_LINK_CREATE, Link)
ON_COMMAND_AND_UPDATE(ID_LINK_ADD, Link)
ON_COMMAND_AND_UPDATE(ID_LINK_REMOVE, Link)
ON_COMMAND_AND_UPDATE(ID_LINK_DESTROY, Link)
ON_COMMAND_AND_UPDATE(ID_EDIT_SPLIT, Split)
ON_COMMAND_AND_UPDATE(ID_EDIT_SET_START, TrimToCaret)
ON_COMMAND_AND_UPDATE(ID_EDIT_SET_END, TrimToCaret)
ON_COMMAND_AND_UPDATE(ID_EDIT_SPLIT_CLIP, SplitClip)
ON_COMMAND_AND_UPDATE(ID_EDIT_TRIM, Trim)
ON_COMMAND_AND_UPDATE(ID_CLIP_USE_PROXY, UseProxy)
ON_COMMAND_AND_UPDATE(ID_CLIP_FIND_CODEC, FindCodec)
ON_COMMAND_AND_UPDATE(ID_CLIP_EXTRACT_AUDIO, ExtractAudio)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<ClipCmdTarget> add(BaseCmdTarget::Edit);

// While the film plays, its clips come and go: a command that finds none then says so.
void ClipCmdTarget::OnUpdateSplit(CCmdUI* item) {
    item->Enable(IsFilmPlaying() || RememberTrial(item->m_nID, [] {
                     const CTPos caret = GetShownCaret();
                     return WouldChange(CreateSplitCmd(FindClipsToSplit(caret), caret));
                 }));
}

void ClipCmdTarget::OnTrimToCaret(UINT command) {
    const bool start = command == ID_EDIT_SET_START;
    const CTPos caret = GetShownCaret(); // once: the film may be playing
    RippleEdit edit(*GetSelectedClips(true));
    SourceSelection trimmed;
    for (const Kernel::CPtr<TrimCmd>& trim : CreateTrimsTo(caret, edit.GetClips(), start)) {
        edit.GetTransaction().Do(trim);
        trimmed.AddAll(trim->GetSelection()->GetAll());
    }
    edit.Finish();
    // With rippling, what begins at the caret now has moved: the picture that is shown stays the same.
    const SourceSelection deciding = GetDecidingClips(trimmed);
    if (const CTPos first = deciding.GetRange().GetLeft(); start && !deciding.IsEmpty() && first < caret) {
        edit.GetTransaction().Do(Kernel::CPtr<MoveCaretCmd>(new MoveCaretCmd(first)));
    }
    GetTimelineControl()->ScrollToPos(GetShownCaret());
}

void ClipCmdTarget::OnUpdateTrimToCaret(CCmdUI* item) {
    item->Enable((IsFilmPlaying() && GetSelectedClips(true)) ||
                 RememberTrial(item->m_nID, [start = item->m_nID == ID_EDIT_SET_START] {
                     const SourceSelection* const clips = GetSelectedClips(true);
                     return clips && !CreateTrimsTo(GetShownCaret(), LeaveOutTheirCaptions(*clips), start).empty();
                 }));
}

void ClipCmdTarget::OnSplitClip() {
    SendCommand(ID_PAUSE);
    if (CSplitDlg dialog(GetSingleTimedFile()->GetFileName(), true); dialog.DoModal() == IDOK) {
        const CTPos position = GetFileToTimeline(*GetSingleClip()).ApplyTo(dialog.GetSplitPosition(), Round_Nearest);
        SplitAt(AlignToFrames(position, Quantize_Nearest));
    }
}

// A clip that repeats, or reaches beyond its media, keeps its length and gets another part of the file.
void ClipCmdTarget::OnTrim() {
    SendCommand(ID_PAUSE);
    const CSource& clip = *GetSingleClip();
    const auto& file = dynamic_cast<const CFileSource&>(clip);
    if (GetSingleLostFile() || KnownFiles::IsMissing(file.GetFileName())) { // it may have gone a moment ago
        return LocateMissingFile(file.GetFileName());
    }
    const bool repeats = file.GetRepeatMode() != CFileSource::RepeatNone;
    const CTDur streamStart(GetStreamRange(clip).GetLeft());
    const CTimeXForm toTimeline = GetFileToTimeline(clip);
    const CTRange used =
        repeats ? file.GetMediaRange(false) + streamStart : Map(toTimeline.GetInverse(), clip.GetTimelineRange());
    CTrimmerDlg dialog(file.GetFileName(), used, true);
    if (dialog.DoModal() != IDOK) {
        return;
    }
    const CTRange chosen = dialog.GetTrimRange() & GetStreamRange(clip); // the file's other stream may be longer
    if (repeats) {
        return Execute(ForSelectedClips(new InOutMediaCmd(chosen + -streamStart), true));
    }
    // The first frame is the one that the handle has shown, unless that would begin before the media do.
    const CTRange range = Map(toTimeline, chosen);
    CTPos start = AlignToFrames(range.GetLeft(), Quantize_Down);
    if (start < Map(toTimeline, GetStreamRange(clip)).GetLeft()) {
        start = AlignToFrames(range.GetLeft(), Quantize_Up);
    }
    TrimTo(start, AlignToFrames(range.GetRight(), Quantize_Down));
}

// The file that the only selected clip shows; without a path when it is no video clip of a file.
CProxyManager::Stream GetSingleFilm() {
    const auto* const film = dynamic_cast<const CVideoFileSource*>(GetSingleClip());
    return film ? CProxyManager::Stream{film->GetFileName(), film->GetStreamIndex()} : CProxyManager::Stream();
}

void ClipCmdTarget::OnUseProxy() {
    CProxyManager& proxies = CProxyManager::Instance();
    const CProxyManager::Stream film = GetSingleFilm();
    const bool enable = !proxies.IsProxyEnabled(film);
    proxies.EnableProxy(film.path, enable);
    if (enable && !proxies.ProxyExists(film)) {
        GetBackgroundTasks().AddProxyTask(film.path, film.number);
    }
    GetRenderEngine()->Refresh();
}

void ClipCmdTarget::OnUpdateUseProxy(CCmdUI* item) {
    const CProxyManager::Stream film = GetSingleFilm();
    item->Enable(!film.path.IsEmpty());
    item->SetCheck(CProxyManager::Instance().IsProxyEnabled(film));
}

void ClipCmdTarget::OnFindCodec() {
    if (!GetOpenDocument()->TryCustomFilters(dynamic_cast<const CFileSource&>(*GetSingleClip()).GetFileName())) {
        SayImpossible();
    }
}

void ClipCmdTarget::OnUpdateFindCodec(CCmdUI* item) {
    const auto* const file = dynamic_cast<const CFileSource*>(GetSingleClip());
    const auto streams = file ? GetFileFormats(GetRenderEngine(), file->GetFileName()) : nullptr;
    item->Enable(streams && streams->HasUnhandledStreams());
}

// It is copied to a track, and falls silent in the clip.
void ClipCmdTarget::OnExtractAudio() {
    SourceSelection sounds;
    MutableSelection silenced;
    for (const CVideoFileSource* clip : GetClipsWithSound()) {
        clip->GetEmbeddedAudio()->Follow(*clip);
        sounds.Add(clip->GetEmbeddedAudio()->GetFileSource());
        silenced.Add(clip->GetEmbeddedAudio()->GetFileSource());
    }
    CmdTransaction transaction(GetOpenDocument(), LoadResourceString(IDS_EXTRACT_AUDIO));
    CTrack* const free = FindTrackFor(false);
    CTrack& track = free ? *free : AddTrack(transaction, false);
    VPaster paster(sounds, VPaster::KeepTimes | VPaster::NoRippling | VPaster::HideNothing);
    track.Accept(paster);
    paster.Finish();
    if (paster.HasPasted()) {
        transaction.Do(new MuteCmd(silenced));
    } else {
        transaction.SetAbandon();
        SayImpossible();
    }
}

} // namespace
