#pragma once

// What the user has selected. The main view keeps it; before and after each change it tells everybody by hints.

#include "app/edits/Selection.h"

class SelectionHolder {
public:
    enum Flag : int { ExtendRange = 4, Combine = 8 };

    Selection* Get() const; // null when nothing is selected
    void Set(std::unique_ptr<Selection> selection) { m_current = std::move(selection); } // without hints
    // Null empties it, unless the new one is to be combined with it.
    void Select(std::unique_ptr<Selection> selection, int flags = 0, bool addMode = false);
    void Unselect(const Selection* selection); // null: all

private:
    std::unique_ptr<Selection> m_current;
};
