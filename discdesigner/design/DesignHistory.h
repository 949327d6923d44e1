#pragma once

// What the user does in one visit to the designer, to take it back and to do it again. A design is small: each step
// keeps all of it. In the film the whole visit is one step.

#include "discdesigner/design/BurnDoc.h"

class DesignHistory {
public:
    explicit DesignHistory(BurnDoc& document);

    void EndStep(); // what has changed since the last call, such as all that a dialog did, is taken back together
    bool CanUndo() const { return m_now > 0; }
    bool CanRedo() const { return m_now + 1 < m_designs.size(); }
    void Undo();
    void Redo();

private:
    void Show(std::size_t design, int page);
    void UpdateModified(); // all may have been taken back

    BurnDoc& m_document;
    std::vector<DesignState> m_designs; // before the first step and after each
    std::size_t m_now = 0;              // the one that is shown
    int m_changes;                      // of the document by then
    const bool m_wasModified;
};
