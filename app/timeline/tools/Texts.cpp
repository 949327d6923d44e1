#include "app/timeline/tools/Texts.h"

#include "platform/windows/Input.h"
#include "ui/controls/RulerUnit.h"
#include "ui/program/Program.h"

namespace TimelineUI {

CString ToHint(const OrvanAV::CTBase& time) {
    return FormatTime(OrvanAV::CTPos(time), true);
}

HCURSOR Offer(ToolCursor cursor, UINT text, CString& hint) {
    hint = LoadResourceString(text);
    return LoadCursorW(cursor);
}

} // namespace TimelineUI
