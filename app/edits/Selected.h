#pragma once

// What commands act on: what is selected in the main view.

#include "app/document/Selections.h"

#include <functional>

const Selection* GetSelected();                           // null: nothing
const SourceSelection* GetSelectedClips(bool withLinked); // null: no clips
Timeline::CSource* GetSingleClip();                       // null unless just one is selected; linked ones do not count
DrawObjectSelection GetSelectedTexts();                   // and shapes; or those of the selected titles
Timeline::CDrawSource* GetTitleOf(const Selection*);      // a title, or that of its texts; null: neither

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

// Also tells everybody that the user has chosen it. Null empties the selection; see SelectionHolder::Select.
void SelectAndNotify(std::unique_ptr<Selection> selection, int flags = 0, bool addMode = false);

void SayImpossible(); // in the status bar

// Buttons ask after every message whether their command can be done, and to try it on thousands of clips takes long. So
// the answer is kept until somebody forgets it: the timeline when its caret moves, and the view at every hint.
bool RememberTrial(UINT command, const std::function<bool()>& trial);
void ForgetTrials();
