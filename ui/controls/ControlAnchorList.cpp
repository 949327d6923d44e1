#include "ui/controls/ControlAnchorList.h"

#include "platform/windows/Wnd.h"

CRect ControlAnchorList::GetPlace(const CWnd& control) const {
    CRect place;
    control.GetWindowRect(&place);
    m_dialog.ScreenToClient(&place);
    return place;
}

CPoint ControlAnchorList::GetAnchorPoint(const CWnd& control, int edges) const {
    const CRect place = GetPlace(control);
    return {edges & Left    ? place.left
            : edges & Right ? place.right
                            : 0,
            edges & Top      ? place.top
            : edges & Bottom ? place.bottom
                             : 0};
}

void ControlAnchorList::Add(CWnd& control, int edges) {
    m_items.push_back({&control, GetAnchorPoint(control, edges) - m_reference, edges});
}

void ControlAnchorList::AddDlgItem(int id, int edges) {
    if (CWnd* const control = m_dialog.GetDlgItem(id)) {
        Add(*control, edges);
    }
}

CRect ControlAnchorList::MoveTo(const CPoint& point) {
    CRect around;
    for (const auto& [control, distance, edges] : m_items) {
        CRect place = GetPlace(*control);
        const CPoint anchor = point + distance;
        const auto move = [edges = edges](int first, int second, int& begin, int& end, int to) {
            const int length = end - begin;
            begin = edges & first ? to : begin;
            end = !(edges & second) ? end : edges & first ? to + length : to;
        };
        move(Top, Bottom, place.top, place.bottom, anchor.y);
        move(Left, Right, place.left, place.right, anchor.x);
        control->MoveWindow(place);
        around |= place;
    }
    return around;
}
