#include "app/timeline/tools/Texts.h"

#include "app/shell/KestravaView.h"
#include "platform/windows/Input.h"

namespace TimelineUI {

CString ToHint(const OrvanAV::CTBase& time) {
    return GetKestravaView()->FormatTime(OrvanAV::CTPos(time), true);
}

HCURSOR Offer(ToolCursor cursor, UINT text, CString& hint) {
    hint = LoadResourceString(text);
    return LoadCursorW(cursor);
}

} // namespace TimelineUI
