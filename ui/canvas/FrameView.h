#pragma once

// How the film's picture lies in the area that shows it: as large as it fits, or zoomed, with a part of it in view.

#include "platform/geometry/Transforms.h"

class FrameView {
public:
    void SetArea(const CSize& area) { m_area = area; }
    // Pixels of this aspect are drawn so much wider than high.
    void SetFrame(const CSize& frame, double pixelAspect) { m_frame = frame, m_pixelAspect = pixelAspect; }

    double GetZoom() const { return m_zoom; }      // window pixels for a pixel of the frame
    void ZoomTo(double zoom, const CPoint& fixed); // the picture stays in place at this point
    static double GetNextZoom(double zoom);        // the whole sizes and the whole fractions, and no further
    static double GetPreviousZoom(double zoom);
    // The margin stays free on each side. Whole factors enlarge a picture without blurring it.
    void Fit(int margin = 0, bool wholeFactors = true);

    // The offset of a picture that is larger than the area: 0 or less.
    const CPoint& GetScroll() const { return m_scroll; }
    void SetScroll(const CPoint& offset);

    CRect GetVisibleRect() const; // of the area: what the picture covers
    bool IsWholeFrameVisible() const { return GetVisibleRect().Size() == GetImageSize(); }
    O2DLtGeneral GetTransform() const; // from the frame to the area

private:
    CSize GetImageSize() const;

    CSize m_area;
    CSize m_frame{1, 1};
    double m_pixelAspect = 1;
    double m_zoom = 1;
    CPoint m_scroll;
};
