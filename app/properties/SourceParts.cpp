#include "app/properties/SourceParts.h"

#include "app/docking/PaneManager.h"
#include "app/document/DocumentEngine.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/MissingMedia.h"
#include "app/edits/ProxyRequests.h"
#include "app/edits/Selected.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/panes/StreamPropDlg.h"
#include "app/program/MainWindow.h"
#include "app/properties/PartsDialog.h"
#include "app/properties/Texts.h"
#include "app/properties/VideoFileSourceDlg.h"
#include "app/storyboard/Storyboard.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <map>

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum Control : int {
    StartId = 1200,
    DurationId,
    SpeedId,
    MatchClipId,

    ReverseId = 1500,
    ExtendId,
    StaticId,
    LoopId,

    MediaPropertiesId = 1602,

    AdvancedId = 1700,
    UndersamplingSliderId,
    UndersamplingId
};

constexpr int AdvancedImage = 8, MediaPropertiesImage = 10;

CSource& GetClip(CFileSource& file) {
    return static_cast<CSource&>(*file.GetTimeObject());
}

CTPos GetStart(const CSource& clip) {
    return clip.GetTimelineRange().GetLeft();
}
CTPos GetLength(const CSource& clip) {
    return CTPos(clip.GetTimelineRange().Size());
}
double GetSpeed(const CSource& clip) {
    return 1 / clip.GetTimeMap().GetScale();
}

} // namespace

// --- Every clip ------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CSourceDialogPart, CDialogPart)
ON_CONTROL(CN_VALUE_CHANGED, StartId, OnStart)
ON_CONTROL(CN_VALUE_CHANGED, DurationId, OnDuration)
ON_CONTROL(CN_VALUE_CHANGED, SpeedId, OnSpeed)
ON_COMMAND(MatchClipId, OnMatchClip)
END_MESSAGE_MAP()

CSourceDialogPart::CSourceDialogPart()
    : m_matchClip(PropText::MatchClipDuration), m_duration(PropText::Duration), m_speed(PropText::PlaySpeed),
      m_start(PropText::StartTime) {
    m_matchClip.SetFixedId(MatchClipId);
    m_duration.GetEdit().SetFixedId(DurationId);
    m_speed.GetEdit().SetFixedId(SpeedId);
    m_start.GetEdit().SetFixedId(StartId);
}

void CSourceDialogPart::PlaceControls() {
    GetOwner().GetSection(Section_Playback).AddItems(m_matchClip, m_duration, m_speed, m_start);
}

CDrawSource* CSourceDialogPart::GetCaption() const {
    return GetSingle() ? Storyboard::AsCaption(GetFirst()) : nullptr;
}

void CSourceDialogPart::UpdateControls() {
    const std::optional<CTPos> start = GetCommon(GetStart);
    ShowCommon(m_start, start);
    ShowCommon(m_duration, GetCommon(GetLength));
    ShowCommon(m_speed, GetCommon(GetSpeed));

    const CDrawSource* const caption = GetCaption();
    const bool matchesClip = caption && caption->IsMatchingClip();
    m_matchClip.SetHidden(!caption);
    m_matchClip.SetCheck(matchesClip);

    const std::optional<bool> timed = GetCommon(HasTimedMedia);
    m_duration.EnableControls(timed == false && !matchesClip);
    m_speed.EnableControls(timed == true);
    m_start.EnableControls(start && !IsStoryboardMode());
}

void CSourceDialogPart::GetContextCommands(std::vector<UINT>& commands) const {
    if (!IsStoryboardMode()) {
        commands.insert(commands.end(), {ID_EDIT_SET_START, ID_EDIT_SPLIT, ID_EDIT_SET_END});
    }
    // Who selects the whole film means all of its pictures, though there is a title among them.
    if (std::ranges::any_of(m_objects, [](CSource* clip) { return dynamic_cast<CVideoFileSource*>(clip); })) {
        commands.insert(commands.end(), {ID_ROTATE_MENU, ID_PAN_AND_ZOOM, ID_FIT_MENU});
    }
}

// While texts are selected instead of clips, it is about their titles.
void CSourceDialogPart::ExecuteAndRipple(SourceCmd* command, RippleCmd::Kind kind) {
    const Kernel::CPtr<SourceCmd> held = command;
    const RenderHold hold;
    const CmdTransaction transaction(GetOpenDocument(), {});
    RippleEdit edit(GetSelectedClips(true) ? *GetSelectedClips(true) : SourceSelection(m_objects), kind);
    command->SetSelection(edit.GetClips());
    if (ExecuteCmd(command)) {
        edit.Finish();
    }
}

void CSourceDialogPart::OnStart() {
    const CTDur shift = std::max(m_start.GetValue(), CTPos(0)) - GetStart(GetFirst());
    ExecuteAndRipple(new CMoveSizeCmd(CTimeXForm(1, CDouble128(shift.GetSamples()))), RippleCmd::Moves);
}

void CSourceDialogPart::OnDuration() {
    const CTDur duration(std::max(m_duration.GetValue(), CTPos(0)));
    if (CDrawSource* const caption = GetCaption()) {
        Storyboard::SetCaptionDuration(*caption, duration);
        GetOwner().Refresh(); // it may have found less room
    } else if (IsStoryboardMode()) {
        Storyboard::SetSelectedDuration(duration);
        GetOwner().Refresh();
    } else if (const std::optional<CTPos> length = GetCommon(GetLength)) {
        auto* const resize = new StartEndCmd;
        resize->SetStartOrEnd(false, duration - CTDur(*length));
        ExecuteAndRipple(resize);
    } else { // each clip must change by another amount
        ExecuteAndRipple(new DurationCmd(duration));
    }
}

void CSourceDialogPart::OnSpeed() {
    if (IsStoryboardMode()) {
        return Storyboard::SetSelectedSpeed(m_speed.GetValue());
    }
    ExecuteAndRipple(new CPlaySpeedCmd(m_speed.GetValue()));
}

void CSourceDialogPart::OnMatchClip() {
    if (CDrawSource* const caption = GetCaption()) {
        const CmdTransaction transaction(GetOpenDocument(), {});
        if (ExecuteCmd(new AutoCaptionCmd(*caption)) && caption->IsMatchingClip()) {
            Storyboard::SetCaptionDuration(*caption, {});
        }
    }
}

// --- Clips with a running time ---------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CTimeFileSourceDialogPart, CDialogPart)
ON_COMMAND(ReverseId, OnReverse)
ON_COMMAND(ExtendId, OnExtend)
ON_COMMAND_RANGE(StaticId, LoopId, OnRepeatMode)
END_MESSAGE_MAP()

CTimeFileSourceDialogPart::CTimeFileSourceDialogPart()
    : m_reverse(PropText::Reverse, true), m_extend(PropText::EnableExtending, true), m_static(PropText::Static, true),
      m_loop(PropText::Loop) {
    m_modes.SetIndent(20);
    m_modes.AddItem(m_static, StaticId);
    m_modes.AddItem(m_loop, LoopId);
}

void CTimeFileSourceDialogPart::PlaceControls() {
    AddToSection(Section_Playback, m_reverse, ReverseId);
    AddToSection(Section_Playback, m_extend, ExtendId);
    AddToSection(Section_Playback, m_modes);
}

void CTimeFileSourceDialogPart::UpdateControls() {
    const auto mode = GetCommon(&CFileSource::GetRepeatMode);
    m_reverse.SetCheck(ToCheckState(GetCommon(&CFileSource::IsReversed)));
    m_extend.SetCheck(mode ? *mode != CFileSource::RepeatNone : BST_INDETERMINATE);
    m_static.SetCheck(mode == CFileSource::RepeatStatic);
    m_loop.SetCheck(mode == CFileSource::RepeatLoop);
    m_extend.SetHidden(IsStoryboardMode());
    m_modes.SetHidden(IsStoryboardMode() || mode == CFileSource::RepeatNone);
}

void CTimeFileSourceDialogPart::ExecuteForSelected(SourceCmd* command) {
    const SourceSelection clips = *GetSelectedClips(true);
    AutoXFadeEdit edit; // sound may end earlier and begin later, or the other way round
    edit.AddMoving(clips);
    command->SetSelection(clips);
    edit.GetTransaction().Do(command);
    edit.Finish();
}

void CTimeFileSourceDialogPart::OnReverse() {
    ExecuteForSelected(new ReverseCmd(!m_reverse.IsChecked()));
}

void CTimeFileSourceDialogPart::OnExtend() {
    ExecuteForSelected(new RepeatModeCmd(m_extend.IsChecked() ? CFileSource::RepeatNone : CFileSource::RepeatStatic));
}

void CTimeFileSourceDialogPart::OnRepeatMode(UINT id) {
    ExecuteForSelected(new RepeatModeCmd(id == StaticId ? CFileSource::RepeatStatic : CFileSource::RepeatLoop));
}

// --- Clips of files --------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CFileSourceDialogPart, CDialogPart)
ON_COMMAND(MediaPropertiesId, OnMediaProperties)
END_MESSAGE_MAP()

CFileSourceDialogPart::CFileSourceDialogPart() : m_properties(PropText::MediaProperties, MediaPropertiesImage) {
    m_properties.SetText(PropText::MediaProperties);
}

void CFileSourceDialogPart::PlaceControls() {
    AddToSection(Section_More, m_properties, MediaPropertiesId);
}

void CFileSourceDialogPart::GetContextCommands(std::vector<UINT>& commands) const {
    commands.push_back(ID_EDIT_TRIM);
}

// A picture with the sound of its file that is linked to it, and the other way round.
std::vector<CFileSource*> CFileSourceDialogPart::GetWithOtherStreams() const {
    PtrSelection<CFileSource> files(m_objects);
    std::multimap<std::int32_t, const CSource*> byLink;
    for (CFileSource* file : m_objects) {
        byLink.emplace(GetClip(*file).GetLinkID(), &GetClip(*file));
    }
    for (CSource* clip : *GetSelectedClips(true)) {
        auto* const file = dynamic_cast<CFileSource*>(clip);
        if (file && !files.Contains(file)) {
            const auto [first, end] = byLink.equal_range(clip->GetLinkID());
            if (std::any_of(first, end, [=](const auto& held) { return held.second->IsOtherStreamOf(*clip); })) {
                files.Add(file);
            }
        }
    }
    return files.GetAll();
}

void CFileSourceDialogPart::OnMediaProperties() {
    const std::vector<CFileSource*> files = GetWithOtherStreams();
    CStreamPropDlg dialog(true);
    for (const CFileSource* file : files) {
        const CMediaStreamInfo* const stream = file->GetMediaObject()->GetStreamInfo();
        dialog.AddItem(file->GetFileName(),
                       {dynamic_cast<const CVideoStreamInfo*>(stream), dynamic_cast<const CAudioStreamInfo*>(stream)},
                       GetFileFormats(GetRenderEngine(), file->GetFileName()));
    }
    if (dialog.DoModal() != IDOK) {
        return;
    }

    const RenderHold hold;
    const CmdTransaction transaction(GetOpenDocument(), {});
    for (CFileSource* file : files) {
        const CMediaStreamInfo* const stream = file->GetMediaObject()->GetStreamInfo();
        if (const CString path = dialog.GetNewPath(); !path.IsEmpty()) {
            if (CheckReplacement(*file, path) && ExecuteCmd(new ReplaceMediaCmd(GetClip(*file), path))) {
                RequestProxies(SourceSelection(GetClip(*file)));
            }
        } else if (stream) {
            const std::unique_ptr<CMediaStreamInfo> changed = stream->Clone();
            dialog.ApplyToStreams(dynamic_cast<CVideoStreamInfo*>(changed.get()),
                                  dynamic_cast<CAudioStreamInfo*>(changed.get()));
            const Kernel::CPtr<StreamInfoCmd> command = new StreamInfoCmd(*changed);
            command->SetSelection(SourceSelection(GetClip(*file)));
            ExecuteCmd(command);
        }
    }
}

// --- Clips of video files and photos ---------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CVideoFileSourceDialogPart, CDialogPart)
ON_COMMAND(AdvancedId, OnAdvanced)
ON_CONTROL(CN_SLIDER_MOVED, UndersamplingSliderId, OnUndersampling)
ON_CONTROL(CN_VALUE_CHANGED, UndersamplingId, OnUndersampling)
END_MESSAGE_MAP()

CVideoFileSourceDialogPart::CVideoFileSourceDialogPart()
    : m_undersampling(PropText::Undersampling, {.low = 1, .scale = 100, .step = 0.5, .format = u"%.1lf%%"}),
      m_advanced(PropText::Advanced, AdvancedImage) {
    m_undersampling.SetFixedIds(UndersamplingSliderId, UndersamplingId);
    m_advanced.SetText(PropText::Advanced);
}

void CVideoFileSourceDialogPart::PlaceControls() {
    AddToSection(Section_Playback, m_undersampling);
    AddToSection(Section_More, m_advanced, AdvancedId);
}

void CVideoFileSourceDialogPart::UpdateControls() {
    ShowCommon(m_undersampling, GetCommon(&CVideoFileSource::GetUndersampling));
    m_undersampling.EnableControls(GetCommon(&CVideoFileSource::HasTimedStream) == true);
    m_advanced.EnableControls(GetSingle());
}

void CVideoFileSourceDialogPart::OnUndersampling() {
    ExecuteCmd(new UndersampleCmd(PtrSelection<CVideoFileSource>(m_objects), m_undersampling.GetValue()));
}

void CVideoFileSourceDialogPart::OnAdvanced() {
    if (VideoFileSourceDlg dialog(GetFirst()); dialog.DoModal() == IDOK) {
        ExecuteCmd(dialog.CreateCmd());
    }
}

// --- Made pictures ---------------------------------------------------------------------------------------------------
bool CProcSourceDialogPart::CanAddToLibrary(bool& toMediaPane) const {
    toMediaPane = true;
    return GetSingle();
}

void CProcSourceDialogPart::AddToLibrary() {
    MediaPane& pane = *GetMediaPane();
    pane.GetActiveGallery().AddProcItem(GetFirst().GetParamsEnvelope(), GetFirst().GetTimeObject()->GetName());
    GetPaneManager().ShowPane(Pane_Media);
}
