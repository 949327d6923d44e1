#pragma once

// A window takes files from the desktop by deriving from this and calling RegisterDragDrop. The user is told when it
// will have none of them. Points are on the screen.

#include "platform/windows/DragDrop.h"

class CFileDropTarget : public IDropTarget {
public:
    void DragEnter(const std::vector<CString>& files, CPoint point) final;
    void DragOver(CPoint point) final;
    void DragLeave() final;
    void Drop(const std::vector<CString>& files, CPoint point) final;

protected:
    virtual bool AcceptFiles(const std::vector<CString>&) { return false; }
    // Only for files that were accepted:
    virtual void OnDragOverFiles(CPoint) {}
    virtual void OnDragLeaveFiles() {} // also just before they are dropped
    virtual void OnDropFiles(const std::vector<CString>&, CPoint) {}

private:
    bool m_accepted = false;
};
