#pragma once

#include "platform/base/Rect.h"
#include "platform/story/Attributes.h"

#include <optional>

namespace Story {

class CLayout;

struct CLayPos { // a place between the characters of a layout
    const CLayout* layout = nullptr;
    int place = -1;
};

// What is selected in a text, or where its caret stands. User-interface thread only, except for texts that no window
// shows.
class CSelection {
public:
    explicit CSelection(CLayout& layout) : m_layout(layout) {}
    ULONG AddRef() const;
    ULONG Release() const;

    CLayout& GetLayout() const { return m_layout; }
    bool Contains(const CLayout* layout) const { return layout == &m_layout; }
    bool empty() const { return m_anchor == m_caret; }
    int GetFirst() const { return std::min(m_anchor, m_caret); }
    int GetCount() const { return std::abs(m_caret - m_anchor); }
    int GetAnchor() const { return m_anchor; }
    int GetCaret() const { return m_caret; }

    void Set(int anchor, int caret); // tells the listeners
    void SelectAll();
    void Collapse() { Set(m_caret, m_caret); }
    void Deactivate(); // its caret is no longer shown
    void Compose();    // lays the text out again, where it changed

    std::pair<CPoint, CPoint> GetCaretPosition() const { return GetCaretPosition({&m_layout, m_caret}); }
    std::pair<CPoint, CPoint> GetCaretPosition(const CLayPos& place) const; // upper and lower end, in story units

    CGlyphAttsRange GetGlyphAttsRange() const; // of an empty selection: what is typed next
    CParaAttsRange GetParaAttsRange() const;
    CGlyphAtts GetTypingAtts() const;
    void SetTypingAtts(const CGlyphAtts& atts) { m_typing = atts; } // until the caret moves

private:
    CLayout& m_layout;
    int m_anchor = 0;
    int m_caret = 0;
    std::optional<CGlyphAtts> m_typing;
};

} // namespace Story
