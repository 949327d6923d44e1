#pragma once

// How the document tells windows what has changed. A hint has a number and, mostly, a selection of the objects
// concerned. It goes to every view, and from the main view to all who listen.

#include <cstdint>
#include <vector>

class CFrameWnd;
class CKestravaDoc;
class Selection;

enum HintID : int {
    Hint_BeforeSelectionChange = 1,
    Hint_SelectionChanged = 2, // with the new one, or none
    Hint_Selected = 3,         // once all know it
    Hint_BeforeKeyChange = 4,  // of an envelope, while its keys are dragged
    Hint_AfterKeyChange = 5,
    Hint_KeysChanged = 6,
    Hint_BeforeChange = 7, // of the film; then Hint_AfterChange
    Hint_AfterChange = 8,
    Hint_BeforeLinking = 9,
    Hint_AfterLinking = 10,
    Hint_AnimationReplaced = 11,
    Hint_DocumentEmptied = 13, // about to be
    Hint_NewDocument = 14,
    Hint_RowHeight = 15,
    Hint_CaptureEnded = 16,
    Hint_RowsRefreshed = 17,
    Hint_RowsChanged = 18, // objects that have rows were added, removed or replaced
    Hint_KeysAdded = 19,   // or are about to be removed
    Hint_AttributeSelected = 21,
    Hint_BeforePlay = 23,
    Hint_Playing = 24,
    Hint_Paused = 25,
    Hint_CaretMoved = 26,
    Hint_BeforeFormatChange = 27, // of the project
    Hint_FormatChanged = 28,
    Hint_BeforeSettings = 29,
    Hint_AfterSettings = 30,
    Hint_DisplayMode = 31,
    Hint_RenderPosition = 32,
    Hint_MediaAdded = 33,
    Hint_BeforeMarkerChange = 34,
    Hint_AfterMarkerChange = 35,
    Hint_MiningStarted = 36,
    Hint_CustomFilters = 37,
    Hint_MediaFileChanged = 39,
    Hint_PreviewFilesChanged = 40,
    Hint_TextEditingEnded = 41
};

// What happened to the objects of a hint, for those who need not look at all of them again.
enum class HowChanged {
    Any,
    OnlyMoved,  // or became longer
    CameOrWent, // or were muted or soloed
};

class HintObject {
public:
    explicit HintObject(int id, const Selection* selection = nullptr, HowChanged change = HowChanged::Any)
        : m_id(id), m_selection(selection), m_change(change) {}
    virtual ~HintObject() = default;

    int GetID() const { return m_id; }
    const Selection* GetSelection() const { return m_selection; } // only for the time of the hint; may be null
    bool IsAboutSelection() const {
        return m_id == Hint_BeforeSelectionChange || m_id == Hint_SelectionChanged ||
               (m_id >= Hint_BeforeKeyChange && m_id <= Hint_AfterLinking);
    }
    bool WasOnlyMoved() const { return m_change == HowChanged::OnlyMoved; }
    bool CameOrWent() const { return m_change == HowChanged::CameOrWent; }

private:
    const int m_id;
    const Selection* const m_selection;
    const HowChanged m_change;
};

class NewDocumentHint : public HintObject {
public:
    explicit NewDocumentHint(CKestravaDoc& document) : HintObject(Hint_NewDocument), m_document(document) {}
    CKestravaDoc* GetDocument() const { return &m_document; }

private:
    CKestravaDoc& m_document;
};

class CHintObjectNotify;

// All who listen, in the order in which they came.
class CHintManager {
public:
    static CHintManager& Instance();
    void BroadcastHint(HintObject& hint);

private:
    friend class CHintObjectNotify;
    std::vector<CHintObjectNotify*> m_listeners;
};

// The base of panes and windows that want hints, for as long as they live.
class CHintObjectNotify {
public:
    explicit CHintObjectNotify(CFrameWnd* frame);
    virtual ~CHintObjectNotify();
    CHintObjectNotify(const CHintObjectNotify&) = delete;
    CHintObjectNotify& operator=(const CHintObjectNotify&) = delete;

    virtual void OnHint(HintObject& hint) = 0;
    CFrameWnd* GetFrame() const { return m_frame; }

private:
    CFrameWnd* const m_frame;
};
