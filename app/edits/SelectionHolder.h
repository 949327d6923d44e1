#pragma once

// What the user has selected. The main view keeps it; before and after each change it tells everybody by hints.

#include "app/document/Selections.h"

class SelectionHolder {
public:
    enum Flag : int { ExtendRange = 4, Combine = 8 }; // clicks with Shift, with Ctrl

    SelectionHolder();
    ~SelectionHolder();
    SelectionHolder(const SelectionHolder&) = delete;
    SelectionHolder& operator=(const SelectionHolder&) = delete;
    static SelectionHolder* Current(); // null without a view

    Selection* Get() const;                         // null when nothing is selected
    void Set(std::unique_ptr<Selection> selection); // without hints
    // Null empties it, unless the new one is to be combined with it. Combining toggles each object; `addMode` only
    // adds.
    void Select(std::unique_ptr<Selection> selection, int flags = 0, bool addMode = false);
    void Unselect(const Selection* selection); // these objects and what is below them; null: all

    // The selected clips, with those that are linked to them if the user wants that. Null when no clips are selected.
    // It is valid until the selection or the links change.
    const SourceSelection* GetSourceSelection(bool withLinked) const;
    void RefreshLinked() { m_withLinked.reset(); } // after the links have changed

private:
    bool ExtendTo(const Selection& clicked);
    void Join(const Selection& selection, bool addMode);

    std::unique_ptr<Selection> m_current;
    mutable std::unique_ptr<SourceSelection> m_withLinked; // made when it is asked for
};

// Takes objects that are about to leave the film out of what the user has selected.
void Unselect(const Selection& selection);
