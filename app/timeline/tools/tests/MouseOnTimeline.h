#pragma once

// The running program with a small film, and a hand on the mouse. A pixel is a frame, 0.04 seconds.
//
//   seconds    0 1   5  8   12
//   upper        [ a ]  [ b ]      each shows the seconds 2 to 6 of a file of 12
//   lower
//   sound               [ s ]      linked to b

#include "app/document/AudioObjects.h"
#include "app/program/MainWindow.h"
#include "app/shell/tests/OpenFilm.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/ToolLayout.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

#include <string>

class MouseOnTimeline : public OpenFilm {
protected:
    using CTPos = OrvanAV::CTPos;

    MouseOnTimeline();
    ~MouseOnTimeline() override;

    static Timeline::CSource* NewClip(bool video, double start); // belongs to nobody yet
    void SetSetting(const char16_t* name, bool on);              // for this test
    void Changed();                                              // the test itself has changed the film
    void OpenRows(const Timeline::CTimeObject& object, TimelineUI::AttributeType type);

    // --- Places on the screen. The height is a part of the row, from its top ---
    CPoint At(const Timeline::CTimeObject* track, double seconds, double height = 0.5) const;
    CPoint At(const TimelineUI::Strip& strip, double seconds, double height = 0.5) const;
    static void Grab(CPoint from, CPoint to); // and keeps the button down
    static void Drag(CPoint from, CPoint to);

    // --- What has become of it ---
    // The tracks from the top, each clip as "start-end:in point", stretched ones with their speed: "1-5:2 | |
    // 8-10:2x2".
    static std::string Show();
    static std::string Store(); // all that a file would hold of the timeline
    static std::string Status();
    static std::vector<std::string> UndoSteps(); // the newest first
    static std::vector<Timeline::CSource*> Selected();

    TimelineUI::Control& control = *GetTimelineControl();
    Timeline::CTrack *upper, *lower, *sound;
    Timeline::CSource *a, *b, *s;

private:
    std::vector<std::pair<CString, bool>> m_settings; // as they were
};
