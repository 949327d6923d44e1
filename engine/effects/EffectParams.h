#pragma once

// Video effects. The settings of an effect are a parameter set; the set makes an operation, which turns frames into
// others.

#include "engine/description/RenderTypes.h"
#include "engine/foundation/BitmapAllocator.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/parameters/ParamsEnvelope.h"

namespace OrvanAV {

class CEffectParams : public CVideoParams {
public:
    void Serialize(CArchive& archive) override;

    // Where in its clip the effect is looked at, for effects that change by themselves. The renderer sets it.
    const CTPos& GetObjectTime() const { return m_objectTime; }
    void SetObjectTime(const CTPos& time) { m_objectTime = time; }

    virtual bool ChangesByItself() const { return false; } // its picture depends on the object time
    virtual bool HasState() const { return false; }        // one operation must see all frames; see CEffectCache
    virtual bool IsIdentity() const { return false; }      // changes nothing, so the renderer leaves it out
    virtual bool ChangesOpacity() const { return IsTemporal() && !IsIdentity(); }
    virtual CEffectParams* Merge(const CEffectParams* /*next*/) const { return nullptr; } // one set for both, or null
    virtual CEffectParams* Mix(double /*weight*/) const { return nullptr; }   // this effect at less than full strength
    virtual CRect GetAffectedRect(const CRect& input) const { return input; } // what may change
    virtual CRect GetRequiredRect(const CRect& output) const { return output; } // what is needed for it
    virtual bool UsesVerticalCoherence() const { return true; } // a pixel depends on the rows above and below
    virtual bool IsLinear() const { return false; }             // each channel goes through a straight line
    virtual bool IsDrawing() const { return false; }            // makes a picture of its own
    virtual bool IsTemporal() const { return false; }           // needs frames at other times
    // Adds the frames that are needed, by their distance in time and their weight.
    virtual void GetRequiredFrames(std::vector<CTPos>& offsets, std::vector<double>& weights) const;

protected:
    CEffectParams() = default;
    CEffectParams(const CEffectParams& other) : CVideoParams(other) {} // at no particular time
    CEffectParams& operator=(const CEffectParams&) = default;

private:
    CTPos m_objectTime;
};

// What an operation works on. All rectangles are in the coordinates of the frames. The operation may shrink the
// requested one to what it has made.
struct INPLACESTRUCT {
    Kernel::CPtr<CBitmap> bitmap; // read and written
    CRect frameRect;              // of the picture that came in
    CRect requestedRect;
    CRect bitmapRect; // where all of the bitmap lies
    CBitmapAllocator* allocator;
};
struct OUTOFPLACESTRUCT {
    Kernel::CPtr<CBitmap> output;
    Kernel::CPtr<CBitmap> input;
    CRect frameRect;
    CRect requestedRect;
    CRect inputBitmapRect;
    CRect outputBitmapRect;
    CBitmapAllocator* allocator;
};

// One of the functions below Apply does the work: the simplest that is enough.
class CEffectOp : public CParamsTarget {
public:
    // The output has what was asked for, as far as the effect has made it.
    CmdResult Apply(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input, CBitmapAllocator* allocator,
                    const CRect& requested);
    virtual bool IsInPlace() const { return true; } // can write over what it reads

protected:
    virtual CmdResult ExecuteInPlace(INPLACESTRUCT& work);
    virtual CmdResult ExecuteOutOfPlace(OUTOFPLACESTRUCT& work);
    virtual CmdResult Execute(CVideoFrame& output, CVideoFrame& input, CBitmapAllocator* allocator, const CRect& rect);
    virtual CmdResult ExecuteBitmaps(CBitmap& /*output*/, CBitmap& /*input*/, CBitmapAllocator*,
                                     const CRect& /*outputRect*/, const CRect& /*inputRect*/) {
        return CmdFailed;
    }
};

extern template class CParamsEnvelope<CEffectParams, CEffectOp>;

} // namespace OrvanAV
