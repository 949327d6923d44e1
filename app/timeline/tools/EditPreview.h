#pragma once

// What a drag shows while the mouse moves: real commands, done to the film but never entered among its undo steps.
// Each step of the drag takes the last ones back and works from the film as it was at the press.

#include "app/document/KestravaCmd.h"

#include <functional>

namespace TimelineUI {

class EditPreview {
public:
    // The hints name these objects; `onlyMoved` says that they look as before.
    explicit EditPreview(const Selection& objects, bool onlyMoved = false)
        : m_objects(objects.Clone()), m_onlyMoved(onlyMoved) {}

    // --- A step: TakeBack, then Show. Nobody hears of the film in between. ---
    void TakeBack();
    void Show(const std::function<void()>& edit, bool differs = true); // from what was shown before
    bool Do(const Kernel::CPtr<CKestravaCmd>& command);                // in `edit`. False when it cannot be done

    // --- The end ---
    void Commit(const std::function<void()>& edit); // after TakeBack; it makes an undo step, or nothing
    void Cancel();

private:
    void Tell(int hint) const;

    const std::unique_ptr<Selection> m_objects;
    const bool m_onlyMoved;
    std::vector<Kernel::CPtr<CKestravaCmd>> m_done;
    bool m_isShown = false; // the windows show something else than the film without the preview
};

} // namespace TimelineUI
