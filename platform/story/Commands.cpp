#include "platform/story/Commands.h"

#include "platform/base/Translation.h"
#include "platform/story/TextBoundaries.h"
#include "platform/windows/Clipboard.h"

namespace Story {

// --- Changes of the text -------------------------------------------------------------------------------------------
void CEditCmd::Edit::Exchange() {
    CStory& story = selection->GetLayout().GetStory();
    const int newCount = other.GetLength(), oldAnchor = selection->GetAnchor(), oldCaret = selection->GetCaret();
    const CGlyphAtts oldTyping = selection->GetTypingAtts();
    other = story.Exchange(first, count, other);
    count = newCount;
    selection->Set(anchor, caret);
    selection->SetTypingAtts(typing);
    anchor = oldAnchor;
    caret = oldCaret;
    typing = oldTyping;
    CLayout& layout = selection->GetLayout();
    story.GetRoot().GetEventRouter()->OnChangeStory(
        {&story, &layout, layout.GetColumn(), selection, selection->GetCaret(), true});
}

void CEditCmd::Change(CSelection& selection, int first, int count, const Fragment& with, int anchor, int caret) {
    m_edits.resize(m_done);
    m_edits.push_back({&selection, first, count, with, anchor, caret, selection.GetTypingAtts()});
    Redo();
}
void CEditCmd::Undo() {
    if (m_done > 0) {
        m_edits[--m_done].Exchange();
    }
}
void CEditCmd::Redo() {
    if (m_done < m_edits.size()) {
        m_edits[m_done++].Exchange();
    }
}

CCmdInsertText::CCmdInsertText(const CString& text, bool typed)
    : CEditCmd(Translated(u"Typing")), m_text(text), m_typed(typed) {
    for (const char16_t* const lineEnd : {u"\r\n", u"\r", u"\v", u"\f", u"\u2028", u"\u2029"}) {
        m_text.Replace(lineEnd, u"\n");
    }
    m_text.Replace(u"\t", u" "); // there are no columns
}

void CCmdInsertText::Do(CSelection& selection) {
    const Fragment& content = selection.GetLayout().GetStory().GetContent();
    Fragment with{std::u16string(m_text.View()), {}, {}};
    if (with.GetLength() > 0) {
        with.runs.push_back({with.GetLength(), selection.GetTypingAtts()});
    }
    with.alignments.assign(static_cast<std::size_t>(with.GetParagraph(with.GetLength())),
                           content.alignments[static_cast<std::size_t>(content.GetParagraph(selection.GetFirst()))]);
    const int caret = selection.GetFirst() + with.GetLength();
    Change(selection, selection.GetFirst(), selection.GetCount(), with, caret, caret);
}

bool CCmdInsertText::CanMerge(OCCmd* command) const {
    const auto* const next = dynamic_cast<const CCmdInsertText*>(command);
    if (!next || !m_typed || !next->m_typed || m_edits.size() != 1 || next->m_edits.size() != 1) {
        return false;
    }
    const Edit &edit = m_edits[0], &follows = next->m_edits[0];
    const bool newWord = m_text.View().ends_with(u' ') && !next->m_text.View().starts_with(u' ');
    return edit.selection.Get() == follows.selection.Get() && follows.first == edit.first + edit.count &&
           follows.other.GetLength() == 0 && !newWord && next->m_text != u"\n";
}
void CCmdInsertText::Merge(OCCmd* command) {
    const auto* const next = static_cast<const CCmdInsertText*>(command);
    m_edits[0].count += next->m_edits[0].count;
    m_text += next->m_text;
}

CCmdDeleteText::CCmdDeleteText(int direction, bool wholeWord)
    : CEditCmd(Translated(u"Delete Text")), m_direction(direction), m_wholeWord(wholeWord) {}

void CCmdDeleteText::Do(CSelection& selection) {
    const CStory& story = selection.GetLayout().GetStory();
    const auto text =
        std::u16string_view(story.GetContent().text).substr(0, static_cast<std::size_t>(story.GetLength()));
    int first = selection.GetFirst(), end = first + selection.GetCount();
    if (selection.empty()) {
        const int other = (m_wholeWord ? GetNextWord : GetNextLetter)(text, first, m_direction);
        end = std::max(first, other);
        first = std::min(first, other);
    }
    if (first < end) {
        Change(selection, first, end - first, {}, first, first);
    }
}

CCmdApplyGlyphDelta::CCmdApplyGlyphDelta(const CGlyphAttsDelta& delta)
    : CEditCmd(Translated(u"Text Style")), m_delta(delta) {}

void CCmdApplyGlyphDelta::Do(CSelection& selection) {
    const CStory& story = selection.GetLayout().GetStory();
    CGlyphAtts typing = selection.GetTypingAtts();
    m_delta.ApplyTo(typing);
    // The last mark follows when all is selected: it gives an empty text its size.
    int count = selection.GetCount();
    if (selection.GetFirst() == 0 && count == story.GetLength()) {
        ++count;
    }
    Fragment part = story.GetContent().GetPart(selection.GetFirst(), count);
    bool changes = false;
    for (GlyphRun& run : part.runs) {
        const CGlyphAtts old = run.atts;
        m_delta.ApplyTo(run.atts);
        changes |= run.atts != old;
    }
    if (changes) {
        Change(selection, selection.GetFirst(), count, part, selection.GetAnchor(), selection.GetCaret());
    }
    selection.SetTypingAtts(typing);
}

CCmdApplyParaDelta::CCmdApplyParaDelta(const CParaAttsDelta& delta)
    : CEditCmd(Translated(u"Alignment")), m_delta(delta) {}

void CCmdApplyParaDelta::Do(CSelection& selection) {
    DoTo(selection, selection.GetFirst(), selection.GetCount());
}

void CCmdApplyParaDelta::DoTo(CSelection& selection, int first, int count) {
    const Fragment& content = selection.GetLayout().GetStory().GetContent();
    const int end = static_cast<int>(content.text.find(u'\n', static_cast<std::size_t>(first + count))) + 1;
    Fragment part = content.GetPart(first, end - first);
    if (std::ranges::count(part.alignments, m_delta.value) < std::ssize(part.alignments)) {
        std::ranges::fill(part.alignments, m_delta.value);
        Change(selection, first, end - first, part, selection.GetAnchor(), selection.GetCaret());
    }
}

void CCmdFormatLayout::Do(CSelection& selection) {
    DoTo(selection, 0, selection.GetLayout().GetStory().GetLength());
}

CCmdPaste::CCmdPaste() : CCmdInsertText(GetClipboardText()) {}
bool CCmdPaste::CanPaste() {
    return IsClipboardFormatAvailable(CF_UNICODETEXT);
}

// --- Nothing to undo -----------------------------------------------------------------------------------------------
void CCmdCopy::Do(CSelection& selection) {
    if (!selection.empty()) {
        SetClipboardText(selection.GetLayout().GetStory().GetText().Mid(selection.GetFirst(), selection.GetCount()));
    }
}

int CCmdMoveCaret::GetPlace(CSelection& selection) const {
    CLayout& layout = selection.GetLayout();
    const CString text = layout.GetStory().GetText();
    const int caret = selection.GetCaret();
    if (m_way == TextEnd) {
        return m_direction < 0 ? 0 : text.GetLength();
    }
    CColumn& column = *layout.GetColumn();
    column.Compose();
    const std::vector<CLinePart>& lines = column.GetLines();
    const CLinePart& line = column.GetLine(caret);
    if (m_way == Character || m_way == Word) {
        const int direction = line.IsRightToLeft() ? -m_direction : m_direction;
        if (m_way == Character && !m_select && !selection.empty()) { // to the end of what was selected
            return direction < 0 ? selection.GetFirst() : selection.GetFirst() + selection.GetCount();
        }
        return (m_way == Character ? GetNextLetter : GetNextWord)(text.View(), caret, direction);
    }
    if (m_way == LineEnd) {
        return m_direction < 0 ? line.GetRange().first : line.GetRange().GetEnd() - 1;
    }
    const std::ptrdiff_t next = &line - lines.data() + m_direction;
    if (next < 0 || next >= std::ssize(lines)) {
        return m_direction < 0 ? 0 : text.GetLength();
    }
    return lines[static_cast<std::size_t>(next)].GetPlace(line.GetCaretX(caret));
}

void CCmdMoveCaret::Do(CSelection& selection) {
    const int place = GetPlace(selection);
    selection.Set(m_select ? selection.GetAnchor() : place, place);
}

} // namespace Story
