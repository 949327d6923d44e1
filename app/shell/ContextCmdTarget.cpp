#include "app/document/CropAspect.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/editors/PropertiesPane.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/properties/KeyEdit.h"
#include "app/properties/PictureTexts.h"
#include "app/shell/MainFrame.h"
#include "engine/parameters/CropParams.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"
#include "ui/program/PromptManager.h"

#include <algorithm>

// What the bar beside the timeline offers for the selected clips: how they stand in the frame, and menus under buttons.

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr struct {
    UINT command;
    const char16_t* menu;
} Menus[] = {{ID_ROTATE_MENU, u"Rotate"},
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

bool IsPannedAndZoomed(const CVideoFileSource* clip) {
    return GetCropEnvelope(*clip).GetKeyCount() > 1;
}
bool ConfirmResetCrop(const PtrSelection<CVideoFileSource>& clips) {
    return std::ranges::none_of(clips, IsPannedAndZoomed) ||
           PromptManager::Instance().ShowPrompt(Prompt_ResetPanAndZoom) == 0;
}

// Keeps the earliest ones.
void TrimCropKeys(CKeyframeEnvelope& crop, int count) {
    if (const std::vector<int> keys = GetKeysByTime(crop); std::ssize(keys) > count) {
        ExecuteCmd(new DeleteKeyframeCmd(KeyframeSelection(&crop, std::vector(keys.begin() + count, keys.end()))),
                   GetOpenDocument());
    }
}

// How the clip stands in the frame; nothing when it shows a chosen part of its picture.
std::optional<CCropParams::CropMode> GetFitMode(const CVideoFileSource* clip) {
    const auto* const crop = dynamic_cast<const CCropParams*>(GetCropEnvelope(*clip).GetKeyParams(0));
    if (!crop || IsPannedAndZoomed(clip) || crop->GetArea() < 1) {
        return {};
    }
    return CropAspect(*clip).ResolveMode(*crop);
}

class CContextCmdTarget : public BaseCmdTarget {
    void OnMenu(UINT command) {
        const auto* const entry = std::ranges::find(Menus, command, [](const auto& one) { return one.command; });
        GetMainFrame()->ShowMenuBelowButton(entry->menu, command);
    }
    void OnRotate(UINT command) {
        const std::int32_t quarterTurns = command == ID_ROTATE_LEFT ? 1 : 3;
        ExecuteCmd(new VideoSourceRotateCmd(GetPictures(), quarterTurns), GetOpenDocument());
    }
    void OnUpdateRotate(CCmdUI* item) { item->Enable(!GetPictures().IsEmpty()); }
    void OnFit(UINT command);
    void OnUpdateFit(CCmdUI* item);
    void OnCustomCrop();
    void OnUpdateCustomCrop(CCmdUI* item) { item->Enable(GetSingleClip() && !GetPictures().IsEmpty()); }
    void OnPanAndZoom();
    void OnUpdatePanAndZoom(CCmdUI* item) { item->Enable(!GetPictures().IsEmpty()); }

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
ON_COMMAND_AND_UPDATE(ID_FIT_CUSTOM, CustomCrop)
ON_COMMAND_AND_UPDATE(ID_PAN_AND_ZOOM, PanAndZoom)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CContextCmdTarget> add(BaseCmdTarget::Context);

void CContextCmdTarget::OnFit(UINT command) {
    const PtrSelection<CVideoFileSource> clips = GetPictures();
    if (!ConfirmResetCrop(clips)) {
        return;
    }
    const Kernel::CPtr<CCropParams> params = new CCropParams;
    params->SetMode(GetModeOf(command));
    CCropEnvelope crop;
    crop.SetKeyParams(0, *params);
    CmdTransaction transaction(GetOpenDocument(), {});
    for (const CVideoFileSource* clip : clips) {
        transaction.Do(new ChangeEnvelopeCmd(GetCropEnvelope(*clip), &crop, false, false));
    }
}

void CContextCmdTarget::OnUpdateFit(CCmdUI* item) {
    const PtrSelection<CVideoFileSource> clips = GetPictures();
    const auto mode = GetModeOf(item->m_nID);
    item->Enable(!clips.IsEmpty());
    item->SetRadio(!clips.IsEmpty() &&
                   std::ranges::all_of(clips, [=](const CVideoFileSource* clip) { return GetFitMode(clip) == mode; }));
}

void CContextCmdTarget::OnCustomCrop() {
    if (const PtrSelection<CVideoFileSource> clips = GetPictures(); ConfirmResetCrop(clips)) {
        TrimCropKeys(GetCropEnvelope(*clips.GetAt(0)), 1);
        GetPropertiesPane()->ShowExtraPropFrame(true);
    }
}

// A crop that stands still gets a key at each end of its clip, which stays there when that is trimmed. For one clip the
// user then chooses what both show. Of several, as in a slide show, one after the other comes closer and moves away.
void CContextCmdTarget::OnPanAndZoom() {
    constexpr double Closer = 0.7;
    int moved = 0;
    const std::uint64_t before = GetOpenDocument()->GetCmdStack().GetState();
    CmdTransaction transaction(GetOpenDocument(), LoadResourceString(PictureText::PanAndZoom));
    for (const CVideoFileSource* clip : GetPictures()) {
        CKeyframeEnvelope& crop = GetCropEnvelope(*clip);
        if (GetSingleClip()) {
            TrimCropKeys(crop, 2);
        }
        if (crop.GetKeyCount() == 1) {
            const Kernel::CPtr toStart = new MoveKeyframeCmd(KeyframeSelection(&crop, {0}));
            toStart->SetPosition(clip->GetTimelineRange().GetLeft());
            transaction.Do(toStart);
            transaction.Do(new ScaleKeyframeCmd(KeyframeSelection(&crop, {0}), KeyMode_FromStart));
            transaction.Do(new AddKeyframeCmd(crop, clip->GetRange().GetRight()));
            transaction.Do(new ScaleKeyframeCmd(KeyframeSelection(&crop, {1}), KeyMode_FromEnd));
            if (const auto* const whole = dynamic_cast<const CCropParams*>(crop.GetKeyParams(0)); !GetSingleClip()) {
                const Kernel::CPtr<CCropParams> part = whole->Clone();
                part->SetArea(Closer * whole->GetArea());
                transaction.Do(new ParamsCmd(KeyframeSelection(&crop, {++moved % 2}), *part));
            }
        }
    }
    transaction.Close();
    GetPropertiesPane()->ShowExtraPropFrame(true);
    if (GetSingleClip() && GetOpenDocument()->GetCmdStack().GetState() != before) {
        GetPropertiesPane()->ForgetStepIfUnused();
    }
}

} // namespace
