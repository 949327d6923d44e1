#pragma once

// A title that is drawn over the film by itself: at rest, so that it can be worked on wherever the caret stands in it,
// and scrolled as the user likes. Only while its animations are being edited does it show them.

#include "app/document/PosterImage.h"

class CToolOwner;
namespace Timeline {
class CDrawObject;
class CDrawSource;
} // namespace Timeline

class SourcePoster {
public:
    explicit SourcePoster(CToolOwner& window) : m_window(window) {}

    void SetSource(Timeline::CDrawSource& title, Timeline::CDrawObject* leftOut);
    void Refresh(); // after the title, the caret or the view has changed
    void Draw(CDC& dc);
    bool OnPosterNotify(LPARAM cookie) { return m_image.OnPosterNotify(cookie); }

private:
    CToolOwner& m_window;
    PosterImage m_image{1};
    Timeline::CDrawSource* m_title = nullptr;
    Timeline::CDrawObject* m_leftOut = nullptr;
    CRect m_target; // the film's frame in the window
};
