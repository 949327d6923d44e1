#pragma once

// What the user has selected. The main view keeps it; before and after each change it tells everybody by hints.

#include "app/document/Selections.h"

#include <functional>
#include <unordered_set>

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
    // Undoes or redoes. What was selected when it left the film, and comes back now, is selected again, unless
    // something else is.
    void RunSteps(const std::function<void()>& steps);

    // The selected clips, with those that are linked to them if the user wants that, and always on the storyboard. Null
    // when no clips are selected. It is valid until the selection or the links change.
    const SourceSelection* GetSourceSelection(bool withLinked) const;
    void RefreshLinked() { m_withLinked.reset(); } // after the links have changed
    void SetAlwaysLinked(bool always) { m_alwaysLinked = always; }

private:
    bool ExtendTo(const Selection& clicked);
    void Join(const Selection& selection, bool addMode);
    std::unique_ptr<Selection> TakeReturned(); // null: none

    std::unique_ptr<Selection> m_current;
    mutable std::unique_ptr<SourceSelection> m_withLinked; // made when it is asked for
    bool m_alwaysLinked = false;
    std::unordered_set<const void*> m_left; // addresses of what was selected until it left the film; it may be deleted
};

// Adds those that are linked to them. Captions go with their clip, but what is done to a caption leaves the clip alone.
void AddClipsThatGoAlong(SourceSelection& clips);

// Takes objects that are about to leave the film out of what the user has selected.
void Unselect(const Selection& selection);
