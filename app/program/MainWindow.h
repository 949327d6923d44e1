#pragma once

// What everybody may ask of the main window. This header only names the classes; who uses one includes it. The answers
// stand in app/shell/MainWindow.cpp, where all come together. User-interface thread only.

#include "engine/foundation/TimeRange.h"

#include <span>

class BaseControl;
class CategoryPane;
class GalleriesPane;
class MediaPane;
class PreviewPane;
class PropertiesPane;
namespace Storyboard {
class Control;
}
namespace Timeline {
class CEnvelope;
class CTrack;
} // namespace Timeline
namespace TimelineUI {
class Control;
}

// --- Panes. Null while there is no main window ---
PreviewPane* GetPreviewPane();
MediaPane* GetMediaPane();
GalleriesPane* GetGalleriesPane();
PropertiesPane* GetPropertiesPane();
bool IsAnimationPageShown();                              // of the Properties pane
bool AddToGallery(const Timeline::CEnvelope& envelope);   // asks for a name; false: no gallery has its kind
void ShowContextCommands(std::span<const UINT> commands); // on the bar for what is selected
void NotifyIndexed(const CString& path, bool success);    // a media file, for the film and the media pane

// --- The timeline, or the storyboard in its place ---
TimelineUI::Control* GetTimelineControl();
Storyboard::Control* GetStoryboardControl();
BaseControl* GetActiveControl(); // of the two
bool IsStoryboardMode();
void ShowStoryboard(Timeline::CTrack* track); // null: the timeline
void FocusTimeline();                         // or the storyboard
void ScrollTimelineTo(OrvanAV::CTPos position);
void ShowPlayPosition(OrvanAV::CTPos position); // in the storyboard, if it is shown
OrvanAV::CTPos GetShownCaret();                 // while the film plays: where it began

// --- Playing the open film ---
void PlayFilm(double rate); // from the caret; 0 pauses
void PlayFilm(const OrvanAV::CTRange& range);
bool IsFilmPlaying();

// While one lives, the engine is not told of each edit, but once at the end: of many steps that are undone at once.
struct RenderHold {
    RenderHold();
    ~RenderHold();
    RenderHold(const RenderHold&) = delete;
    RenderHold& operator=(const RenderHold&) = delete;
};
