#include "app/document/EnvelopeKinds.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ReplaceCmds.h"
#include "app/panes/PromptManager.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Selected.h"
#include "app/shell/Shell.h"
#include "engine/parameters/CropParams.h"

#include <algorithm>

// What the bar beside the timeline offers for the selected clips: how they stand in the frame, and menus under buttons.

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr struct {
    UINT command;
    const char16_t* menu;
} menus[] = {{ID_ROTATE_MENU, u"Rotate"},
             {ID_FIT_MENU, u"Fit"},
             {ID_ANIMATION_MENU, u"Animation"},
             {ID_MARKER_MENU, u"MarkerDropdown"}};

PtrSelection<CVideoFileSource> GetPictures() {
    return GetSelectedClipsOf<CVideoFileSource>();
}

CCropParams::CropMode GetModeOf(UINT command) {
    return command == ID_FIT_AUTOMATIC ? CCropParams::CropAuto
                                       : static_cast<CCropParams::CropMode>(command - ID_FIT_CROP);
}

CCropEnvelope& GetCrop(const CVideoFileSource& clip) {
    return dynamic_cast<CCropEnvelope&>(*clip.GetEnvelopeGroup()->GetEnvelope(CCropEnvelope().GetKind()));
}
bool IsPannedAndZoomed(const CVideoFileSource* clip) {
    return GetCrop(*clip).GetFunction().GetKeyCount() > 1;
}

// How the clip stands in the frame; nothing when it shows a chosen part of its picture.
std::optional<CCropParams::CropMode> GetFitMode(const CVideoFileSource* clip) {
    const auto* const crop = dynamic_cast<const CCropParams*>(GetCrop(*clip).GetKeyParams(0));
    const CVideoStreamInfo* const stream = clip->GetStreamInfo();
    if (!crop || !stream || IsPannedAndZoomed(clip) || crop->GetArea() < 1) {
        return {};
    }
    const auto aspect = [](const CDIBFormat& format) { return format.GetSquareWidth() / format.GetHeight(); };
    return crop->ResolveMode(aspect(stream->GetDIBFormat()), aspect(*GetProjectVideoFormat()));
}

class CContextCmdTarget : public BaseCmdTarget {
    void OnMenu(UINT command) {
        const auto* const entry = std::ranges::find(menus, command, [](const auto& one) { return one.command; });
        GetMainFrame()->ShowMenuBelowButton(entry->menu, command);
    }
    void OnRotate(UINT command) {
        const std::int32_t quarterTurns = command == ID_ROTATE_LEFT ? 1 : 3;
        ExecuteCmd(new VideoSourceRotateCmd(GetPictures(), quarterTurns), GetOpenDocument());
    }
    void OnUpdateRotate(CCmdUI* item) { item->Enable(!GetPictures().IsEmpty()); }
    void OnFit(UINT command);
    void OnUpdateFit(CCmdUI* item);

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CContextCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_ROTATE_MENU, OnMenu)
ON_COMMAND(ID_FIT_MENU, OnMenu)
ON_COMMAND(ID_ANIMATION_MENU, OnMenu)
ON_COMMAND(ID_MARKER_MENU, OnMenu)
ON_COMMAND_AND_UPDATE(ID_ROTATE_LEFT, Rotate)
ON_COMMAND_AND_UPDATE(ID_ROTATE_RIGHT, Rotate)
ON_COMMAND_AND_UPDATE(ID_FIT_CROP, Fit)
ON_COMMAND_AND_UPDATE(ID_FIT_LETTERBOX, Fit)
ON_COMMAND_AND_UPDATE(ID_FIT_STRETCH, Fit)
ON_COMMAND_AND_UPDATE(ID_FIT_AUTOMATIC, Fit)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CContextCmdTarget> add(BaseCmdTarget::Context);

void CContextCmdTarget::OnFit(UINT command) {
    const PtrSelection<CVideoFileSource> clips = GetPictures();
    if (std::ranges::any_of(clips, IsPannedAndZoomed) &&
        PromptManager::Instance().ShowPrompt(Prompt_ResetPanAndZoom) != 0) {
        return;
    }
    const Kernel::CPtr<CCropParams> params = new CCropParams;
    params->SetMode(GetModeOf(command));
    CCropEnvelope crop;
    crop.SetKeyParams(0, *params);
    CmdTransaction transaction(GetOpenDocument(), {});
    for (const CVideoFileSource* clip : clips) {
        transaction.Do(new ChangeEnvelopeCmd(GetCrop(*clip), &crop, false, false));
    }
}

void CContextCmdTarget::OnUpdateFit(CCmdUI* item) {
    const PtrSelection<CVideoFileSource> clips = GetPictures();
    const auto mode = GetModeOf(item->m_nID);
    item->Enable(!clips.IsEmpty());
    item->SetRadio(!clips.IsEmpty() &&
                   std::ranges::all_of(clips, [=](const CVideoFileSource* clip) { return GetFitMode(clip) == mode; }));
}

} // namespace
