#pragma once

// What commands act on: the selection and the caret of the main view.

#include "app/edits/Selections.h"

#include <functional>

const Selection* GetSelected();                           // null: nothing
const SourceSelection* GetSelectedClips(bool withLinked); // null: no clips
Timeline::CSource* GetSingleClip();                       // null unless just one is selected; linked ones do not count
OrvanAV::CTPos GetShownCaret();                           // while the film plays: where it began

template<class Kind>
const Kind* GetSelectedAs() {
    return dynamic_cast<const Kind*>(GetSelected());
}

// Those of the selected clips that are of this class.
template<class Clip>
PtrSelection<Clip> GetSelectedClipsOf() {
    PtrSelection<Clip> found;
    if (const SourceSelection* const clips = GetSelectedClips(false)) {
        for (Timeline::CSource* clip : *clips) {
            if (auto* const wanted = dynamic_cast<Clip*>(clip)) {
                found.Add(wanted);
            }
        }
    }
    return found;
}

void SayImpossible(); // in the status bar

// Buttons ask after every message whether their command can be done, and to try it on thousands of clips takes long. So
// the answer is kept until the caret moves, or the view forgets it: at every hint.
bool RememberTrial(UINT command, const std::function<bool()>& trial);
void ForgetTrials();
