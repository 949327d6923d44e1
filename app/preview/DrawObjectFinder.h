#pragma once

// What is seen at a point of the picture. Points are in project coordinates, times on the timeline.

#include "app/document/Selections.h"
#include "platform/geometry/Transforms.h"

// Finds the uppermost text of a title, by Traverse of the video master. Given one that is selected and lies there too,
// it finds the next one below, and after the last the first again. A title under an opaque clip is left out, unless it
// is being worked on.
class CDrawObjectFinder : public Timeline::CVisitor {
public:
    // The title that is being worked on is scrolled by hand, not by the time: it has a point of its own.
    CDrawObjectFinder(const O2DDblPoint& point, OrvanAV::CTPos position, DrawObjectSelection& result,
                      const Timeline::CDrawSource* currentTitle, const O2DDblPoint& titlePoint,
                      const Timeline::CDrawObject* selected);

    using CVisitor::VisitDrawObject;
    using CVisitor::VisitDrawSource;
    using CVisitor::VisitVideoSource;
    Timeline::Visit_Result VisitVideoSource(Timeline::CVideoSource* clip) override;
    Timeline::Visit_Result VisitDrawSource(Timeline::CDrawSource* title) override;
    Timeline::Visit_Result VisitDrawObject(Timeline::CDrawObject* object) override;

private:
    bool Hits(const Timeline::CDrawObject& object) const;

    const O2DDblPoint m_point, m_titlePoint;
    const OrvanAV::CTPos m_position;
    DrawObjectSelection& m_result;
    const Timeline::CDrawSource* const m_currentTitle;
    const Timeline::CDrawObject* m_start = nullptr;       // until it has been passed
    const Timeline::CTimeObject* m_hidingTrack = nullptr; // has an opaque clip there: those below cannot be seen
    O2DLtTranslate m_titleOffset;                         // of the title that is being visited
};

// The clips that can be seen there and are no titles, from the top down.
std::vector<Timeline::CVideoSource*> FindClipsAt(Timeline::CTimeObject& master, const O2DDblPoint& point,
                                                 OrvanAV::CTPos position);
