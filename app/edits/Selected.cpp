#include "app/edits/Selected.h"

#include "app/document/DrawObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/SelectionHolder.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <map>

namespace {

std::map<UINT, bool> trials; // by command

} // namespace

const Selection* GetSelected() {
    return SelectionHolder::Current()->Get();
}

const SourceSelection* GetSelectedClips(bool withLinked) {
    return SelectionHolder::Current()->GetSourceSelection(withLinked);
}

void SelectAndNotify(std::unique_ptr<Selection> selection, int flags, bool addMode) {
    SelectionHolder::Current()->Select(std::move(selection), flags, addMode);
    GetOpenDocument()->SendHint(Hint_Selected);
}

Timeline::CSource* GetSingleClip() {
    const SourceSelection* const clips = GetSelectedClips(false);
    return clips ? clips->GetSingle() : nullptr;
}

DrawObjectSelection GetSelectedTexts() {
    if (const auto* const objects = GetSelectedAs<DrawObjectSelection>()) {
        return *objects;
    }
    DrawObjectSelection objects;
    for (Timeline::CDrawSource* title : GetSelectedClipsOf<Timeline::CDrawSource>()) {
        for (Timeline::CTimeObject* child = title->GetChild(); child; child = child->GetRightSibling()) {
            if (auto* const object = dynamic_cast<Timeline::CDrawObject*>(child)) {
                objects.Add(object);
            }
        }
    }
    return objects;
}

Timeline::CDrawSource* GetTitleOf(const Selection* selected) {
    if (const auto* const texts = dynamic_cast<const DrawObjectSelection*>(selected)) {
        return texts->IsEmpty() ? nullptr : texts->GetAt(0)->GetDrawSource();
    }
    const auto* const clips = dynamic_cast<const SourceSelection*>(selected);
    return clips ? dynamic_cast<Timeline::CDrawSource*>(clips->GetSingle()) : nullptr;
}

void SayImpossible() {
    ShowStatusMessage(IDS_NOT_POSSIBLE, 3000);
}

bool RememberTrial(UINT command, const std::function<bool()>& trial) {
    if (const auto known = trials.find(command); known != trials.end()) {
        return known->second;
    }
    const bool answer = trial(); // first, since it may make others forget
    return trials[command] = answer;
}

void ForgetTrials() {
    trials.clear();
}
