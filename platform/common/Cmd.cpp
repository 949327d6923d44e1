#include "platform/common/Cmd.h"

#include <algorithm>
#include <cassert>

void OCCmdStack::Open(const CString& description) {
    m_groups.push_back({description, m_open.size()});
}

void OCCmdStack::Add(OCCmd* command) {
    assert(IsOpen());
    if (m_open.empty()) {
        m_replaced = std::exchange(m_redo, {});
    }
    m_open.push_back(command);
}

bool OCCmdStack::Close() {
    assert(IsOpen());
    if (GetDepth() > 1) {
        const Group inner = m_groups.back();
        m_groups.pop_back();
        if (m_groups.back().description.IsEmpty() && m_open.size() > inner.first) {
            m_groups.back().description = inner.description;
        }
        return false;
    }
    Step step = TakeOpen();
    m_groups.clear();
    if (step.commands.empty() || MergeIntoLast(step)) {
        return false;
    }
    m_undo.push_back(std::move(step));
    if (m_undo.size() > m_limit) {
        m_undo.pop_front();
    }
    return true;
}

void OCCmdStack::Abandon() {
    assert(IsOpen());
    const std::size_t first = m_groups.back().first;
    if (first == 0 && !m_open.empty()) {
        m_redo = std::exchange(m_replaced, {});
    }
    while (m_open.size() > first) {
        m_open.back()->Undo();
        m_open.pop_back();
    }
    m_groups.pop_back();
}

bool OCCmdStack::IsEdit() const {
    return std::any_of(m_open.begin(), m_open.end(), [](const auto& command) { return command->IsEdit(); });
}

void OCCmdStack::Undo() {
    if (CanUndo(0)) {
        m_redo.push_back(TakeBack());
        m_replaced.clear();
    }
}

void OCCmdStack::UndoAndForget() {
    if (CanUndo(0)) {
        TakeBack();
        m_redo = std::exchange(m_replaced, {});
    }
}

void OCCmdStack::Redo() {
    if (!CanRedo(0)) {
        return;
    }
    Step step = std::move(m_redo.back());
    m_redo.pop_back();
    m_replaced.clear();
    for (const auto& command : step.commands) {
        command->Redo();
    }
    m_state = step.after;
    m_undo.push_back(std::move(step));
}

void OCCmdStack::Clear() {
    m_groups.clear();
    m_open.clear();
    m_undo.clear();
    m_redo.clear();
    m_replaced.clear();
    NewState();
}

void OCCmdStack::MarkSaved() {
    if (!m_undo.empty()) {
        m_undo.back().saved = true;
    }
}

int OCCmdStack::UndoSize() const {
    return static_cast<int>(m_undo.size()) + (m_open.empty() ? 0 : 1);
}

CString OCCmdStack::GetUndoDescription(int index, int lengthLimit) const {
    if (!m_open.empty() && index-- == 0) {
        return Step{m_groups.front().description, m_open}.Describe(lengthLimit);
    }
    return m_undo.at(m_undo.size() - 1 - static_cast<std::size_t>(index)).Describe(lengthLimit);
}

CString OCCmdStack::GetRedoDescription(int index, int lengthLimit) const {
    return m_redo.at(m_redo.size() - 1 - static_cast<std::size_t>(index)).Describe(lengthLimit);
}

CString OCCmdStack::Step::Describe(int lengthLimit) const {
    CString text = description;
    for (auto command = commands.begin(); text.IsEmpty() && command != commands.end(); ++command) {
        text = (*command)->GetDescription(lengthLimit);
    }
    return text.GetLength() > lengthLimit ? text.Left(lengthLimit - 1) + u"\u2026" : text;
}

// What the open groups hold so far; they stay open, and empty.
OCCmdStack::Step OCCmdStack::TakeOpen() {
    const std::uint64_t before = m_state, after = IsEdit() ? NewState() : m_state;
    Step step{m_groups.front().description, std::exchange(m_open, {}), before, after};
    for (Group& group : m_groups) {
        group.first = 0;
    }
    return step;
}

// Undoes the newest step, which is then in no list.
OCCmdStack::Step OCCmdStack::TakeBack() {
    Step step;
    if (m_open.empty()) {
        step = std::move(m_undo.back());
        m_undo.pop_back();
    } else {
        step = TakeOpen();
    }
    for (auto command = step.commands.rbegin(); command != step.commands.rend(); ++command) {
        (*command)->Undo();
    }
    m_state = step.before;
    return step;
}

// A slider that is moved again and again leaves one step.
bool OCCmdStack::MergeIntoLast(const Step& step) {
    if (step.commands.size() != 1 || m_undo.empty() || m_undo.back().saved || m_undo.back().commands.size() != 1) {
        return false;
    }
    OCCmd* last = m_undo.back().commands.front();
    OCCmd* newer = step.commands.front();
    if (!last->CanMerge(newer)) {
        return false;
    }
    last->Merge(newer);
    m_replaced.clear();
    m_undo.back().after = step.after;
    return true;
}
