#pragma once

#include "platform/story/Story.h"

namespace Story {

// Walks through a laid-out text. Each function walks on downwards; override what is to happen on the way.
class CVisitorLayout {
public:
    virtual ~CVisitorLayout() = default;
    virtual void VisitStory(CStory& story);
    virtual void VisitColumn(CColumn& column);
    virtual void VisitLine(const CLinePart& line, const GlyphRange& range); // in runs of letters that look the same
    virtual void VisitRun(const CLinePart&, const GlyphRange&, const CGlyphAtts&) {}
    virtual void VisitSelection(CSelection& selection); // only what is selected

private:
    const CStory* m_story = nullptr;
};

// Knows what is selected: no run is partly so.
class CVRenderer : public CObject, public CVisitorLayout {
public:
    void SetSelection(const CSelection* selection) { m_selection = selection; } // null for none
    bool IsSelected(int place) const;
    void VisitLine(const CLinePart& line, const GlyphRange& range) override;
    void Serialize(CArchive&) override {}

private:
    const CSelection* m_selection = nullptr;
};

} // namespace Story
