#pragma once

#include "discdesigner/templates/DocSize.h"
#include "discdesigner/templates/MenuUnits.h"
#include "discdesigner/templates/XmlItems.h"
#include "engine/foundation/TimeBase.h"
#include "platform/base/Wait.h"
#include "platform/drawing/LtBitmap.h"

// Pictures of the film, for the chapters of a menu. Threads that draw call it.
class PosterFrames {
public:
    virtual ~PosterFrames() = default;
    // Null when there is none. While it is still being made, `pending` is set and the answer is a sign of that.
    virtual Kernel::CPtr<OrvanGDI::CLtBitmap> GetPosterFrame(const OrvanAV::CTPos& time, const CSize& size,
                                                             bool& pending) = 0;
    // Of what has played from there for a while. One that is late is left out: the last one stays. Null before the
    // first.
    virtual Kernel::CPtr<OrvanGDI::CLtBitmap> GetPlayingFrame(const OrvanAV::CTPos& begin, const OrvanAV::CTDur& played,
                                                              const CSize& size) {
        bool pending = false;
        return GetPosterFrame(begin + played, size, pending);
    }
    // None of those is left out: whoever asks waits.
    virtual void SetPatient(bool /*isPatient*/) {}
    virtual std::size_t CountAwaited() { return 0; } // pictures that were asked for and have not arrived
    bool IsComplete() { return CountAwaited() == 0; }
};

// How a page becomes a picture.
struct RendererInfo {
    CRect logicalRect;                    // what is seen of the page, in its units
    CSize size;                           // of the picture in pixels
    DocSize layoutDocSize;                // the format that the page is laid out for
    PosterFrames* posterFrames = nullptr; // null: chapters have no pictures
    bool emptyPlaces = false;             // shows places without a chapter
    std::vector<XmlButton::Action> hiddenButtons;
    HANDLE stop = nullptr; // signalled when nobody wants the picture any more

    O2DLtGeneral GetLogicalToDevice() const { return O2DLtGeneral::FromTo(logicalRect, CRect(CPoint(), size)); }
    double GetEffectScale() const; // from pixels of the page to those of the picture
    bool Stopped() const { return stop && WaitForSingleObject(stop, 0) == WAIT_OBJECT_0; }
};
