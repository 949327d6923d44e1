#include "app/shell/PasteInsert.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "platform/base/WindowMessages.h"
#include "platform/windows/Input.h"

bool PasteInsert(const Selection& objects, bool testOnly, Timeline::CTimeObject* otherwise) {
    if (const auto* const clips = dynamic_cast<const SourceSelection*>(&objects); clips && IsStoryboardMode()) {
        if (!testOnly) {
            Storyboard::InsertNewClips(*clips);
        }
        return true;
    }
    const std::unique_ptr<Selection> target = GetSelected() ? GetSelected()->Clone() : nullptr; // pasting selects anew
    const bool below = GetKeyState(VK_SHIFT) < 0;
    VPaster paster(objects, VPaster::AsStored | VPaster::HideNothing | (testOnly ? VPaster::TestOnly : 0),
                   below ? VPaster::After : VPaster::Into);
    paster.SetInsertPosition(GetShownCaret());
    const auto isPlaced = [&] { return paster.GetPlaceCode() != VPaster::Nowhere; };
    if (target && target->GetCount() == 1) {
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

bool PasteClip(Timeline::CSource& clip, bool testOnly) {
    return PasteInsert(SourceSelection(clip), testOnly, GetOpenDocument()->GetTimeline()->GetVideoMaster());
}
