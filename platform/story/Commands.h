#pragma once

// What the user does to a text. Do() works on a selection at once; the command may then go onto a stack of commands to
// be undone. One command can be done to several selections, each time as a step of its own.

#include "platform/common/Cmd.h"
#include "platform/story/Story.h"

namespace Story {

class CCmd : public OCCmd {
public:
    virtual void Do(CSelection& selection) = 0;
};
using CCmdWithSelection = CCmd;

// --- Changes of the text -------------------------------------------------------------------------------------------
class CEditCmd : public CCmd {
public:
    void Undo() override;
    void Redo() override;
    CString GetDescription(int) const override { return m_description; }
    bool IsEdit() const override { return !m_edits.empty(); } // else there was nothing to change

protected:
    explicit CEditCmd(const CString& description) : m_description(description) {}
    // Puts a piece in the place of another; the selection comes to lie between the two places.
    void Change(CSelection& selection, int first, int count, const Fragment& with, int anchor, int caret);

    struct Edit {
        Kernel::CPtr<CSelection> selection;
        int first, count;  // of what stands in the text now
        Fragment other;    // what would take its place
        int anchor, caret; // of the selection that goes with the other
        CGlyphAtts typing;

        void Exchange();
    };
    std::vector<Edit> m_edits;
    std::size_t m_done = 0; // the others are undone

private:
    const CString m_description;
};

class CCmdInsertText : public CEditCmd { // replaces what is selected
public:
    explicit CCmdInsertText(const CString& text, bool typed = false);
    void Do(CSelection& selection) override;
    // Words that are typed are one step each.
    bool CanMerge(OCCmd* next) const override;
    void Merge(OCCmd* next) override;

private:
    CString m_text;
    const bool m_typed;
};

class CCmdDeleteText
    : public CEditCmd { // what is selected, or else the character after the caret (1) or before it (-1)
public:
    explicit CCmdDeleteText(int direction, bool wholeWord = false);
    void Do(CSelection& selection) override;

private:
    const int m_direction;
    const bool m_wholeWord;
};

class CCmdApplyGlyphDelta : public CEditCmd { // without a selection it changes what is typed next
public:
    explicit CCmdApplyGlyphDelta(const CGlyphAttsDelta& delta);
    void Do(CSelection& selection) override;

private:
    const CGlyphAttsDelta m_delta;
};

class CCmdApplyParaDelta : public CEditCmd { // all paragraphs that the selection touches
public:
    explicit CCmdApplyParaDelta(const CParaAttsDelta& delta);
    void Do(CSelection& selection) override;

protected:
    void DoTo(CSelection& selection, int first, int count);

private:
    const CParaAttsDelta m_delta;
};

class CCmdFormatLayout : public CCmdApplyParaDelta { // all paragraphs
public:
    explicit CCmdFormatLayout(int alignment) : CCmdApplyParaDelta({ParaInt::Alignment, alignment}) {}
    void Do(CSelection& selection) override;
};

class CCmdPaste : public CCmdInsertText { // the text on the clipboard
public:
    CCmdPaste();
    static bool CanPaste();
};

// --- Nothing to undo -----------------------------------------------------------------------------------------------
class CSelectCmd : public CCmd {
public:
    bool IsEdit() const override { return false; }
    bool IsSelectOnly() const override { return true; }
    void Undo() override {}
    void Redo() override {}
    CString GetDescription(int) const override { return {}; }
};

class CCmdCopy : public CSelectCmd { // onto the clipboard
public:
    void Do(CSelection& selection) override;
};

class CCmdMoveCaret : public CSelectCmd {
public:
    enum Way { Character, Word, Line, LineEnd, TextEnd };
    CCmdMoveCaret(Way way, int direction, bool select) : m_way(way), m_direction(direction), m_select(select) {}
    void Do(CSelection& selection) override;

private:
    int GetPlace(CSelection& selection) const;

    const Way m_way;
    const int m_direction; // -1 towards the beginning; by letters and words: to the left
    const bool m_select;
};

} // namespace Story
