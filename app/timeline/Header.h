#pragma once

// The column at the left: one header beside each strip.

#include "app/timeline/Layout.h"

namespace TimelineUI {

class Controller;

class Header : public TimelineLayout {
public:
    explicit Header(Controller& controller) : m_controller(controller) {}
    Controller& GetController() const { return m_controller; }

    void SetRect(const CRect& rect) override; // those below it are indented
    virtual void Refresh() {}                 // the film, or the state of the row, has changed
    std::optional<DropTargetInfo> GetDropTarget(Timeline::CSelectionToken& token, CPoint point, bool perform,
                                                bool copy) override;

private:
    Controller& m_controller;
};

// All headers of a section, one below the other.
class HeadersLayout : public TimelineLayout {
public:
    explicit HeadersLayout(Section section) : m_section(section) {}
    Section GetSection() const { return m_section; }

    void SetRect(const CRect& rect) override;
    void OnDraw(CDC& dc) override;
    void OnLButtonDown(UINT keys, CPoint point) override; // outside any header: selects nothing
    bool OnMouseWheel(UINT keys, int delta, CPoint point) override;

private:
    const Section m_section;
    int m_bottom = 0; // of the last header
};

} // namespace TimelineUI
