#include "platform/story/Story.h"

namespace Story {

ULONG CSelection::AddRef() const {
    return m_layout.AddRef();
}
ULONG CSelection::Release() const {
    return m_layout.Release();
}

namespace {

CEvent MakeEvent(CSelection& selection, bool shown) {
    CLayout& layout = selection.GetLayout();
    return {&layout.GetStory(), &layout, layout.GetColumn(), &selection, selection.GetCaret(), shown};
}

} // namespace

void CSelection::Set(int anchor, int caret) {
    const int end = m_layout.GetStory().GetLength();
    m_anchor = std::clamp(anchor, 0, end);
    m_caret = std::clamp(caret, 0, end);
    m_typing.reset();
    CEventRouter& router = *m_layout.GetStory().GetRoot().GetEventRouter();
    const CEvent event = MakeEvent(*this, true);
    router.OnChangeCaret(event);
    router.ShowCaret(event);
    router.Draw(event);
}

void CSelection::SelectAll() {
    Set(0, m_layout.GetStory().GetLength());
}

void CSelection::Deactivate() {
    m_layout.GetStory().GetRoot().GetEventRouter()->ShowCaret(MakeEvent(*this, false));
}

void CSelection::Compose() {
    m_layout.GetColumn()->Compose();
}

std::pair<CPoint, CPoint> CSelection::GetCaretPosition(const CLayPos& place) const {
    CColumn& column = *m_layout.GetColumn();
    column.Compose();
    const int at = std::max(place.place, 0);
    const CLinePart& line = column.GetLine(at);
    const double x = line.GetCaretX(at), y = line.GetBaselinePos().y;
    return {CPoint(O2DDblPoint(x, y - line.GetAscent())), CPoint(O2DDblPoint(x, y + line.GetDescent()))};
}

CGlyphAtts CSelection::GetTypingAtts() const {
    const Fragment& content = m_layout.GetStory().GetContent();
    const int first = GetFirst(); // as the letter before, in the same paragraph
    const bool follows = empty() && first > 0 && content.text[static_cast<std::size_t>(first) - 1] != u'\n';
    return m_typing ? *m_typing : content.GetAtts(follows ? first - 1 : first);
}

CGlyphAttsRange CSelection::GetGlyphAttsRange() const {
    if (empty()) {
        return CGlyphAttsRange({GetTypingAtts()});
    }
    std::vector<CGlyphAtts> all;
    for (const GlyphRun& run : m_layout.GetStory().GetContent().GetPart(GetFirst(), GetCount()).runs) {
        all.push_back(run.atts);
    }
    return CGlyphAttsRange(std::move(all));
}

CParaAttsRange CSelection::GetParaAttsRange() const {
    const Fragment& content = m_layout.GetStory().GetContent();
    const auto begin = content.alignments.begin();
    return CParaAttsRange(
        {begin + content.GetParagraph(GetFirst()), begin + content.GetParagraph(GetFirst() + GetCount()) + 1});
}

} // namespace Story
