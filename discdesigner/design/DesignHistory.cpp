#include "discdesigner/design/DesignHistory.h"

DesignHistory::DesignHistory(BurnDoc& document)
    : m_document(document), m_designs{document.GetState()}, m_changes(document.GetNumChanges()),
      m_wasModified(document.IsModified()) {}

void DesignHistory::EndStep() {
    if (m_document.GetNumChanges() == m_changes) {
        return;
    }
    m_changes = m_document.GetNumChanges();
    DesignState design = m_document.GetState();
    if (design != m_designs[m_now]) { // the same can be chosen again
        m_designs.erase(m_designs.begin() + static_cast<std::ptrdiff_t>(++m_now), m_designs.end());
        m_designs.push_back(std::move(design));
    }
    UpdateModified();
}

void DesignHistory::UpdateModified() {
    if (m_now == 0 && !m_wasModified) {
        m_document.SetModifiedFlag(false);
    }
}

// The user sees the page that changes.
void DesignHistory::Undo() {
    EndStep();
    if (CanUndo()) {
        Show(m_now - 1, m_designs[m_now].activePage);
    }
}

void DesignHistory::Redo() {
    EndStep();
    if (CanRedo()) {
        Show(m_now + 1, m_designs[m_now + 1].activePage);
    }
}

void DesignHistory::Show(std::size_t design, int page) {
    m_now = design;
    m_document.SetState(m_designs[design], page);
    m_changes = m_document.GetNumChanges();
    UpdateModified();
}
