#pragma once

// What the rest of the program asks of the storyboard. All but the first are only for the time that it is shown
// (IsStoryboardMode).

#include "engine/foundation/TimeRange.h"

class SourceSelection;
class TransitionSelection;
namespace Timeline {
class CDrawSource;
class CSource;
} // namespace Timeline

namespace Storyboard {

// The clip itself, if it is a title that stands under one of the pictures. Null while the timeline is shown.
Timeline::CDrawSource* AsCaption(Timeline::CSource& clip);
void SetCaptionDuration(Timeline::CDrawSource& caption, OrvanAV::CTDur duration); // 0: that of its picture
void SetSelectedDuration(OrvanAV::CTDur duration);
void SetSelectedSpeed(double speed);
void SetTransitionDuration(const TransitionSelection& transitions, OrvanAV::CTDur duration);
// Before a transition is put at a cut or a gap, where it would begin with black.
void MakeOverlaps(const TransitionSelection& transitions);
void TrimClip(Timeline::CSource& clip, const OrvanAV::CTRange& range); // it keeps its start
void InsertNewClips(const SourceSelection& clips);                     // behind the selected one, or at the end
void ShowFilm(); // instead of the row of other pictures, such as those before a green screen
void ShowPlayPosition(OrvanAV::CTPos position);
void ScrollToCaret();

} // namespace Storyboard
