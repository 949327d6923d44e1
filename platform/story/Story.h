#pragma once

// Texts with attributes, laid out as titles are: a new line only where a paragraph ends.
//
// What changes a text here happens silently. Commands.h changes it for the user: with undo, and listeners hear of it.
// Whoever reaches a text that other threads read holds Story::GetLock(); the changing calls take it themselves.

#include "platform/story/Layout.h"
#include "platform/story/Root.h"

namespace Story {

class CStory : public Kernel::CRefCount {
public:
    explicit CStory(CRoot& root); // empty, looking as the root's style sheet says. The root must outlive it.

    CRoot& GetRoot() const { return m_root; }
    CLayout* GetFirstLayout() { return &m_layout; }
    CString GetText() const; // paragraphs have "\n" between them
    int GetLength() const { return m_content.GetLength() - 1; }
    bool IsClientEmpty() const { return GetLength() == 0; }
    const Fragment& GetContent() const { return m_content; } // with the last paragraph's mark
    // Another number after each change, which no other text has unless it is a copy of this one; never 0.
    std::uint64_t GetRevision() const { return m_revision; }

    // New text looks like `atts`, or else as what it stands behind.
    void Replace(int first, int count, const CString& text, const CGlyphAtts* atts = nullptr);
    void Apply(int first, int count, const CGlyphAttsDelta& delta); // may reach over the last mark
    void Apply(int first, int count, const CParaAttsDelta& delta);  // to all paragraphs that it touches
    void CopyFrom(const CStory& other);
    void SetContent(const Fragment& content); // ends with a mark
    // Puts a piece in the place of another, and answers that one: the same again with it undoes the change.
    Fragment Exchange(int first, int count, const Fragment& with);

private:
    void Changed();

    CRoot& m_root;
    Fragment m_content;
    std::uint64_t m_revision = 0;
    CLayout m_layout;
};

} // namespace Story
