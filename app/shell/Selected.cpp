#include "app/shell/Selected.h"

#include "app/shell/Ids.h"
#include "app/shell/KestravaView.h"
#include "app/shell/Shell.h"

#include <map>

namespace {

struct Trial {
    OrvanAV::CTPos caret;
    bool answer;
};
std::map<UINT, Trial> trials; // by command

} // namespace

const Selection* GetSelected() {
    return GetKestravaView()->GetSelection();
}

const SourceSelection* GetSelectedClips(bool withLinked) {
    return GetKestravaView()->GetSourceSelection(withLinked);
}

Timeline::CSource* GetSingleClip() {
    const SourceSelection* const clips = GetSelectedClips(false);
    return clips ? clips->GetSingle() : nullptr;
}

OrvanAV::CTPos GetShownCaret() {
    return GetKestravaView()->GetTimelineControl()->GetCaretPos();
}

void SayImpossible() {
    ShowStatusMessage(IDS_NOT_POSSIBLE, 3000);
}

bool RememberTrial(UINT command, const std::function<bool()>& trial) {
    if (const auto known = trials.find(command); known != trials.end() && known->second.caret == GetShownCaret()) {
        return known->second.answer;
    }
    const bool answer = trial();
    trials[command] = {GetShownCaret(), answer};
    return answer;
}

void ForgetTrials() {
    trials.clear();
}
