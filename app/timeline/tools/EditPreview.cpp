#include "app/timeline/tools/EditPreview.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"

namespace TimelineUI {

void EditPreview::TakeBack() {
    for (; !m_done.empty(); m_done.pop_back()) {
        m_done.back()->Undo();
    }
}

void EditPreview::Show(const std::function<void()>& edit, bool differs) {
    if (differs) {
        Tell(Hint_BeforeChange);
    }
    edit();
    m_isShown = !m_done.empty();
    if (differs) {
        Tell(Hint_AfterChange);
    }
}

bool EditPreview::Do(const Kernel::CPtr<CKestravaCmd>& command) {
    if (!command->IsValid()) {
        return false;
    }
    if (!command->IsNoOp()) {
        command->SetQuiet(true);
        command->Do();
        m_done.push_back(command);
    }
    return true;
}

void EditPreview::Commit(const std::function<void()>& edit) {
    const CKestravaCmdStack& steps = GetOpenDocument()->GetCmdStack();
    const std::uint64_t before = steps.GetState();
    edit();
    m_isShown &= steps.GetState() == before; // or its commands have told the windows
    Cancel();
}

void EditPreview::Cancel() {
    if (std::exchange(m_isShown, false)) {
        Tell(Hint_BeforeChange);
        TakeBack();
        Tell(Hint_AfterChange);
    }
}

void EditPreview::Tell(int id) const {
    HintObject hint(id, m_objects.get(), m_onlyMoved ? HowChanged::OnlyMoved : HowChanged::Any);
    GetOpenDocument()->SendHint(hint);
}

} // namespace TimelineUI
