#pragma once

// Files dragged from the desktop onto a window. Drags inside the program use the captured mouse. User-interface thread
// only.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <vector>

// Points are on the screen.
class IDropTarget {
public:
    virtual ~IDropTarget() = default;
    virtual void DragEnter(const std::vector<CString>& files, CPoint point) = 0;
    virtual void DragOver(CPoint point) = 0;
    virtual void DragLeave() = 0;
    virtual void Drop(const std::vector<CString>& files, CPoint point) = 0;
};

// The target must live until it is revoked or the window is gone.
void RegisterDragDrop(HWND window, IDropTarget* target);
void RevokeDragDrop(HWND window);

// The window gets WM_DROPFILES instead, handled by OnDropFiles(const std::vector<CString>* files), or with the place on
// the screen, packed into one number, before them.
void DragAcceptFiles(HWND window);
