#pragma once

// What everybody may ask of the main window. This header only names the classes; who uses one includes it. The answers
// stand in app/shell/MainWindow.cpp, where all come together. User-interface thread only.

#include "engine/foundation/TimeRange.h"

#include <span>

class BaseControl;
class CategoryPane;
class GalleriesPane;
class MediaPane;
class OUIToolBar;
class OUIToolBarButton;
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

void NewProject(); // in place of the open film, whose changes are asked for

// --- Panes. Null while there is no main window ---
PreviewPane* GetPreviewPane();
MediaPane* GetMediaPane();
GalleriesPane* GetGalleriesPane();
PropertiesPane* GetPropertiesPane();
bool IsAnimationPageShown();                            // of the Properties pane
bool AddToGallery(const Timeline::CEnvelope& envelope); // asks for a name; false: no gallery has its kind
void NotifyIndexed(const CString& path, bool success);  // a media file, for the media pane
void NotifyPluginsFound();                              // for sound, that were not known before

// --- Tool bars ---
inline constexpr UINT IDW_STANDARD_BAR = 59396;
inline constexpr UINT IDW_TASKS_BAR = 59397;
inline constexpr UINT IDW_TIMELINE_BAR = 59398;
inline constexpr UINT IDW_STORYBOARD_BAR = 59401;
// What can be done with the selection, and where it is edited; over the timeline and over the storyboard.
inline constexpr UINT IDW_TIMELINE_CONTEXT = 59402;
inline constexpr UINT IDW_STORYBOARD_CONTEXT = 59403;
inline constexpr UINT IDW_TIMELINE_EDIT = 59404;
inline constexpr UINT IDW_STORYBOARD_EDIT = 59405;

OUIToolBar* FindToolBar(UINT id);                  // null when there is none
OUIToolBarButton* FindToolBarButton(UINT command); // of the bars over the timeline or the storyboard: that is shown
void ShowContextCommands(std::span<const UINT> commands); // on the bar for what is selected

// --- The timeline, or the storyboard in its place ---
TimelineUI::Control* GetTimelineControl();
Storyboard::Control* GetStoryboardControl();
BaseControl* GetActiveControl(); // of the two
bool IsStoryboardMode();
void ShowStoryboard(Timeline::CTrack* track); // null: the timeline
void FocusTimeline();                         // or the storyboard
void ScrollTimelineTo(OrvanAV::CTPos position);
void ShowPlayPosition(OrvanAV::CTPos position); // in the storyboard, if it is shown
OrvanAV::CTPos GetShownCaret();                 // while the film plays: the frame that is seen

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
