#pragma once

// Where an object of the film is in the picture at one time, in project coordinates: pixels of the film's frame, made
// square. It moves by its own motion, and with the title, track and groups that it is in.

#include "app/document/EnvelopeKinds.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/parameters/MotionParams.h"
#include "platform/geometry/DblQuad.h"

namespace Timeline {
class CDrawSource;
class CKeyframeEnvelope;
class CTimeObject;
class CVideoObject;
} // namespace Timeline

class VideoObjectGeometry {
public:
    VideoObjectGeometry(const Timeline::CVideoObject& object, OrvanAV::CTPos position); // in its own time
    static VideoObjectGeometry At(const Timeline::CVideoObject& object, OrvanAV::CTPos timelineTime);
    static VideoObjectGeometry AtCaret(const Timeline::CVideoObject& object);

    OrvanAV::CTPos GetPosition() const { return m_position; }
    const OrvanAV::CDIBFormat& GetFormat() const { return m_format; }
    O2DDblRect GetFrameRect() const;
    bool IsShown() const;  // its clip lasts over this time, and nothing is muted or soloed that would hide it
    bool IsOpaque() const; // nothing shows through its picture; false when that is not certain

    // --- Its place ---
    O2DDblRect GetBounds() const;                           // before any motion
    Kernel::CPtr<OrvanAV::CMotionParams> GetMotion() const; // its own; a copy
    O2DLtPlanar GetOwnTransform() const;
    O2DLtPlanar GetTransform() const; // with that of all around it
    O2DDblQuad GetOutline() const;    // the bounds in the picture
    O2DDblPoint GetCentre() const;    // that it turns about, in the picture

    // The own transform that it needs for a change in the picture.
    O2DLtPlanar GetNewOwnTransform(const O2DLtBase& change) const;
    // The same as a motion, with a new centre in the picture. Null when the change would leave nothing of it.
    Kernel::CPtr<OrvanAV::CMotionParams> GetNewMotion(const O2DLtBase& change, const O2DDblPoint& centre) const;

    // --- Of a title that rolls or crawls, or of an object in it ---
    CRect GetContentRect(const Timeline::CDrawSource& title) const;               // around all its texts
    CRect GetCanvasRect() const;                                                  // all that passes through the frame
    O2DLtTranslate GetFrameOffset() const;                                        // how far it has come
    void SetFrameOffset(const O2DLtTranslate& offset) { m_frameOffset = offset; } // counts in GetTransform only then

private:
    O2DLtPlanar GetMotionTransform(const Timeline::CVideoObject& object) const;
    OrvanAV::CTPos GetTimeOf(const Timeline::CTimeObject& other) const;
    const Timeline::CDrawSource* GetTitle() const; // that it is, or is in; or null

    const Timeline::CVideoObject& m_object;
    OrvanAV::CDIBFormat m_format;
    OrvanAV::CTPos m_position;
    O2DLtTranslate m_frameOffset;
};
