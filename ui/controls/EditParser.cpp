#include "ui/controls/EditParser.h"

#include "platform/windows/Controls.h"

#include <algorithm>

using namespace OrvanAV;

TimeEditParser::TimeEditParser(CEdit& edit, CTDur fraction) : m_edit(edit), m_fraction(fraction) {
    int first = 0, end = 0;
    edit.GetSel(first, end);
    const CString text = edit.GetWindowText();
    if (first == 0 && end == text.GetLength()) {
        return;
    }
    const std::u16string_view before = text.View().substr(0, static_cast<std::size_t>(end));
    const std::u16string_view after = text.View().substr(before.size());
    const auto colons = std::ranges::count(after, u':');
    if (colons > 0) {
        m_field = colons > 1 ? Hours : Minutes;
    } else if (before.find_first_of(u"./") != before.npos) {
        m_field = Fraction;
    }
}

CTPos TimeEditParser::GetStep() const {
    switch (m_field) {
    case Hours:
        return 3600 * TicksPerSecond;
    case Minutes:
        return 60 * TicksPerSecond;
    case Seconds:
        return TicksPerSecond;
    default:
        return CTPos(m_fraction);
    }
}

void TimeEditParser::SelectField() {
    const CString content = m_edit.GetWindowText();
    const std::u16string_view text = content.View();
    std::size_t first = 0;
    for (int field = Hours; field < m_field; ++field) { // each ends with a sign of its own
        const std::size_t end = text.find_first_of(u":./", first);
        first = end == text.npos ? text.size() : end + 1;
    }
    const std::size_t end = std::min(text.find_first_of(u":./", first), text.size());
    m_edit.SetSel(static_cast<int>(first), static_cast<int>(end));
}

void FramesEditParser::SelectField() {
    m_edit.SetSel(0, -1);
}
