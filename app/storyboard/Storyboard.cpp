#include "app/storyboard/Storyboard.h"

#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"

using namespace OrvanAV;
using namespace Timeline;

namespace Storyboard {

static Layout& GetLayout() {
    return GetStoryboardControl()->GetLayout();
}

CDrawSource* AsCaption(CSource& clip) {
    const bool isCaption =
        IsStoryboardMode() && clip.GetParent() != GetLayout().GetTrack() && GetLayout().GetSlots().Find(&clip) >= 0;
    return isCaption ? dynamic_cast<CDrawSource*>(&clip) : nullptr;
}

void SetCaptionDuration(CDrawSource& caption, CTDur duration) {
    GetLayout().Edit().OnCaptionDurationChanged(caption, duration);
}

// While texts are selected instead of clips, it is about their titles.
void SetSelectedDuration(CTDur duration) {
    SourceSelection clips = GetSelectedClips(false) ? *GetSelectedClips(false) : SourceSelection();
    if (const auto* const texts = GetSelectedAs<DrawObjectSelection>()) {
        for (CDrawObject* text : *texts) {
            clips.Add(text->GetDrawSource());
        }
    }
    GetLayout().Edit().SetClipDuration(clips, duration);
}

void SetSelectedSpeed(double speed) {
    GetLayout().SetPlaySpeed(speed);
}

static SourceSelection GetClipsBehind(const TransitionSelection& transitions) {
    SourceSelection clips;
    for (const CTransition* transition : transitions) {
        if (!transition->IsOut()) {
            clips.Add(static_cast<CSource*>(transition->GetOwnerObject()));
        }
    }
    return clips;
}

void SetTransitionDuration(const TransitionSelection& transitions, CTDur duration) {
    GetLayout().Edit().SetTransitionDuration(GetClipsBehind(transitions), duration);
}

void MakeOverlaps(const TransitionSelection& transitions) {
    GetLayout().Edit().MakeOverlaps(GetClipsBehind(transitions));
}

void TrimClip(CSource& clip, const CTRange& range) {
    GetLayout().Edit().TrimClip(clip, range);
}

void InsertNewClips(const SourceSelection& clips) {
    const auto isTitle = [](const CSource* clip) { return dynamic_cast<const CDrawSource*>(clip) != nullptr; };
    if (GetLayout().GetFirstSelected() < 0 && std::ranges::all_of(clips, isTitle)) {
        ShowFilm(); // closing titles come at its end
    }
    GetLayout().InsertSelection(clips, true);
}

void ShowPlayPosition(CTPos position) {
    GetLayout().FollowPlaying(position);
}

void ScrollToCaret() {
    GetLayout().ShowCaret();
}

} // namespace Storyboard
