#include "platform/story/Story.h"

#include "platform/story/Lock.h"

namespace Story {

CStory::CStory(CRoot& root) : m_root(root), m_content{u"\n", {{1, root.GetStyleSheet()}}, {Left}}, m_layout(*this) {
    Changed();
}

void CStory::Changed() {
    static std::atomic<std::uint64_t> last = 0;
    m_revision = ++last;
    m_layout.GetColumn()->Uncompose();
}

CString CStory::GetText() const {
    const CSingleLock lock(&GetLock(), true);
    return CString(m_content.text.c_str(), GetLength());
}

Fragment CStory::Exchange(int first, int count, const Fragment& with) {
    const CSingleLock lock(&GetLock(), true);
    Fragment old = m_content.GetPart(first, count);
    m_content.Replace(first, count, with);
    Changed();
    return old;
}

void CStory::Replace(int first, int count, const CString& text, const CGlyphAtts* atts) {
    const CSingleLock lock(&GetLock(), true);
    Fragment with{std::u16string(text.View()), {}, {}};
    with.runs.push_back({with.GetLength(), atts ? *atts : m_content.GetAtts(first > 0 ? first - 1 : 0)});
    with.alignments.assign(static_cast<std::size_t>(with.GetParagraph(with.GetLength())),
                           m_content.alignments[static_cast<std::size_t>(m_content.GetParagraph(first))]);
    Exchange(first, count, with);
}

void CStory::Apply(int first, int count, const CGlyphAttsDelta& delta) {
    const CSingleLock lock(&GetLock(), true);
    Fragment part = m_content.GetPart(first, count);
    for (GlyphRun& run : part.runs) {
        delta.ApplyTo(run.atts);
    }
    Exchange(first, count, part);
}

void CStory::Apply(int first, int count, const CParaAttsDelta& delta) {
    const CSingleLock lock(&GetLock(), true);
    for (int i = m_content.GetParagraph(first); i <= m_content.GetParagraph(std::min(first + count, GetLength()));
         ++i) {
        m_content.alignments[static_cast<std::size_t>(i)] = delta.value;
    }
    Changed();
}

void CStory::SetContent(const Fragment& content) {
    Exchange(0, m_content.GetLength(), content);
}
void CStory::CopyFrom(const CStory& other) {
    const CSingleLock lock(&GetLock(), true);
    SetContent(other.m_content);
    if (m_root.GetUnit().GetUnitsPerInch() == other.m_root.GetUnit().GetUnitsPerInch()) {
        m_revision = other.m_revision;
        m_layout.GetColumn()->CopyLines(*other.m_layout.GetColumn());
    }
}

} // namespace Story
