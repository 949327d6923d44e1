#include "app/edits/SelectionHolder.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"

namespace {

void Tell(int hint, Selection* selection) {
    if (CKestravaDoc* const document = GetOpenDocument()) {
        HintObject object(hint, selection);
        document->SendHint(object);
    }
}

} // namespace

Selection* SelectionHolder::Get() const {
    return m_current && !m_current->IsEmpty() ? m_current.get() : nullptr;
}

void SelectionHolder::Select(std::unique_ptr<Selection> selection, int flags, bool) {
    Tell(Hint_BeforeSelectionChange, Get());
    if (selection || !(flags & Combine)) {
        m_current = std::move(selection);
    }
    Tell(Hint_SelectionChanged, Get());
}

void SelectionHolder::Unselect(const Selection* selection) {
    if (Get() && !selection) {
        Tell(Hint_BeforeSelectionChange, Get());
        m_current.reset();
        Tell(Hint_SelectionChanged, nullptr);
        Tell(Hint_Selected, nullptr);
    }
}
