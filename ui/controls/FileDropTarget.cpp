#include "ui/controls/FileDropTarget.h"

#include "platform/base/Messages.h"
#include "platform/base/Resources.h"
#include "platform/windows/MessageBox.h"

#include <utility>

namespace {

constexpr UINT NotSupported = 788;
constexpr Resources::Text Texts[] = {{NotSupported, u"Adding media failed - file type(s) not supported"}};
const Resources::Add addTexts(Texts);

// Not at once: the program that the files come from holds the mouse until it has its answer.
void RefuseLater() {
    SetTimer(nullptr, 0, 0, [](HWND, UINT, UINT_PTR timer, DWORD) {
        KillTimer(nullptr, timer);
        AfxMessageBox(NotSupported, MB_ICONERROR);
    });
}

} // namespace

void CFileDropTarget::DragEnter(const std::vector<CString>& files, CPoint point) {
    m_accepted = !files.empty() && AcceptFiles(files);
    DragOver(point);
}

void CFileDropTarget::DragOver(CPoint point) {
    if (m_accepted) {
        OnDragOverFiles(point);
    }
}

void CFileDropTarget::DragLeave() {
    if (std::exchange(m_accepted, false)) {
        OnDragLeaveFiles();
    }
}

void CFileDropTarget::Drop(const std::vector<CString>& files, CPoint point) {
    const bool accepted = m_accepted;
    DragLeave();
    if (!accepted) {
        RefuseLater();
    } else if (!files.empty()) {
        OnDropFiles(files, point);
    }
}
