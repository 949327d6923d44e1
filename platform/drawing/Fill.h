#pragma once

// What shapes and letters are filled with, and how much of it shows: a transparency is a fill of greys.

#include "platform/base/Object.h"
#include "platform/common/Interpolater.h"
#include "platform/common/PropHandler.h"
#include "platform/drawing/Colour.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/geometry/Polygon.h"

#include <span>

namespace OrvanGDI {

// Several threads may draw one fill at the same time, as long as nobody changes it.
class CFill : public CObject, public IPropHandler {
    DECLARE_DYNAMIC(CFill)
public:
    // Where the controls of a new fill lie. Map this onto the shape that is to be filled.
    static CRect GetDefaultControlRect() { return {0, 0, 1000, 1000}; }

    virtual CFill* Clone() const = 0; // of the same class; the caller's own
    // Fills the whole bitmap with 8, 24 or 32 bits a pixel. The transform goes from the controls to its pixels.
    virtual void Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const = 0;

    enum Type { Plain = 0, Gradient = 3 };
    virtual int GetType() const { return Plain; }
    virtual bool IsTransparency() const { return false; }
    virtual bool IsNone() const { return false; }
    virtual bool IsSolid() const { return false; }

    virtual void SetShade(int /*tint*/) {} // the tint of all its colours
    virtual int GetShade() const { return 0; }
    const O2DArrayDblPoint& GetControls() const { return m_controls; }
    void SetControls(const O2DArrayDblPoint& controls) { m_controls = controls; }
    void Transform(const O2DLtGeneral& transform); // moves the controls

    // A new fill between two of the same class, else a clone of this one.
    virtual CFill* MakeTween(const CFill& other, const OCInterpolater& at) const;
    virtual bool IsEqual(const CFill& other) const; // false for one of another class
    friend bool operator==(const CFill& a, const CFill& b) { return a.IsEqual(b); }

    void Serialize(CArchive& archive) override;

private:
    O2DArrayDblPoint m_controls;
};

CArchive& operator>>(CArchive& archive, CFill*& fill); // null is allowed

class CFillNone : public CFill {
    DECLARE_SERIAL(CFillNone)
public:
    CFillNone* Clone() const override { return new CFillNone(*this); }
    void Draw(Kernel::CBaseBitmap&, const O2DLtGeneral&) const override {}
    bool IsNone() const override { return true; }
};

class CFillSolid : public CFill {
    DECLARE_SERIAL(CFillSolid)
public:
    CFillSolid() = default;
    explicit CFillSolid(const CColour& colour) : m_colour(colour) {}
    explicit CFillSolid(COLORREF colour, const char16_t* name = nullptr) : m_colour(CRGBColour(colour, name)) {}

    const CColour& GetLastColour() const { return m_colour; }
    void SetColour(const CColour& colour) { m_colour = colour; }

    CFillSolid* Clone() const override { return new CFillSolid(*this); }
    void Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const override;
    bool IsSolid() const override { return true; }
    void SetShade(int tint) override { m_colour.SetTint(tint); }
    int GetShade() const override { return m_colour.GetTint(); }
    CFill* MakeTween(const CFill& other, const OCInterpolater& at) const override;
    bool IsEqual(const CFill& other) const override;
    void Serialize(CArchive& archive) override;

private:
    CColour m_colour;
};

// Colours along a way that the controls set.
class CFillGradient : public CFill {
    DECLARE_DYNAMIC(CFillGradient)
public:
    void Add(const CColourIntPair& pair) { m_pairs.Add(pair); }
    void SetColourIntPairs(const ColourIntPairs& pairs) { m_pairs = pairs; }
    const ColourIntPairs& GetColourIntPairs() const { return m_pairs; }
    void SetSmoothDraw(bool smooth) { m_smooth = smooth; } // else in steps from colour to colour
    void SetRepeat(bool repeat) { m_repeat = repeat; }     // begins again behind its end

    CFillGradient* Clone() const override = 0;
    void Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const override;
    int GetType() const override { return Gradient; }
    void SetShade(int tint) override;
    int GetShade() const override { return m_pairs.empty() ? 0 : m_pairs[0].GetColour().GetTint(); }
    CFill* MakeTween(const CFill& other, const OCInterpolater& at) const override;
    bool IsEqual(const CFill& other) const override;
    void Serialize(CArchive& archive) override;

protected:
    explicit CFillGradient(const O2DArrayDblPoint& controls) { SetControls(controls); }
    // From a plane where the first control is the origin and the second lies at (1, 0) to that of the controls.
    virtual O2DLtGeneral GetPlane() const;
    // 0 to 1 along the colours, for places on that plane that lie one step after the other.
    virtual void GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const = 0;

private:
    std::vector<DWORD> GetPixels(int count) const; // from the beginning to the end

    ColourIntPairs m_pairs;
    bool m_smooth = true;
    bool m_repeat = false;
};

class CFillLinear : public CFillGradient { // controls: start, end
    DECLARE_SERIAL(CFillLinear)
public:
    CFillLinear() : CFillGradient({{0, 0}, {1000, 0}}) {}
    CFillLinear* Clone() const override { return new CFillLinear(*this); }

protected:
    void GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const override;
};

class CFillEllipse : public CFillGradient { // controls: centre, and a point on each axis
    DECLARE_SERIAL(CFillEllipse)
public:
    CFillEllipse() : CFillGradient({{500, 500}, {1000, 500}, {500, 1000}}) {}
    CFillEllipse* Clone() const override { return new CFillEllipse(*this); }

protected:
    O2DLtGeneral GetPlane() const override;
    void GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const override;
};

class CFillRadial : public CFillEllipse { // a circle through the second control
    DECLARE_SERIAL(CFillRadial)
public:
    CFillRadial* Clone() const override { return new CFillRadial(*this); }

protected:
    O2DLtGeneral GetPlane() const override { return CFillGradient::GetPlane(); }
};

class CFillConical : public CFillGradient { // controls: centre, and a point where the colours begin
    DECLARE_SERIAL(CFillConical)
public:
    CFillConical() : CFillGradient({{500, 500}, {1000, 500}}) {}
    CFillConical* Clone() const override { return new CFillConical(*this); }

protected:
    void GetPositions(O2DDblPoint first, O2DDblPoint step, std::span<float> positions) const override;
};

// A picture, repeated on all sides.
class CFillBitmap : public CFill { // controls: the top left, top right and bottom left of one picture
    DECLARE_SERIAL(CFillBitmap)
public:
    CFillBitmap() { SetControlsForNonTiling(GetDefaultControlRect()); }
    void SetBitmapForFill(const Kernel::CPtr<CLtBitmap>& bitmap) { m_bitmap = bitmap; }
    CLtBitmap* GetBitmapForFill() const { return m_bitmap; }
    void SetControlsForNonTiling(const CRect& rect); // one picture fills the rectangle

    CFillBitmap* Clone() const override { return new CFillBitmap(*this); }
    void Draw(Kernel::CBaseBitmap& bitmap, const O2DLtGeneral& transform) const override;
    bool IsEqual(const CFill& other) const override;
    void Serialize(CArchive& archive) override;

private:
    Kernel::CPtr<CLtBitmap> m_bitmap;
};

// --- Transparencies ------------------------------------------------------------------------------------------------
class CTransparencyNone : public CFillNone { // opaque
    DECLARE_SERIAL(CTransparencyNone)
public:
    CTransparencyNone* Clone() const override { return new CTransparencyNone(*this); }
    bool IsTransparency() const override { return true; }
};

class CTransparencyFlat : public CFillSolid {
    DECLARE_SERIAL(CTransparencyFlat)
public:
    explicit CTransparencyFlat(BYTE level = 255) : CFillSolid(CMonoColour(level)) {}
    BYTE GetLevel() const { return GetRValue(GetLastColour().GetRGB()); } // 255 is opaque
    CTransparencyFlat* Clone() const override { return new CTransparencyFlat(*this); }
    bool IsTransparency() const override { return true; }
};

class CTransparencyLinear : public CFillLinear {
    DECLARE_SERIAL(CTransparencyLinear)
public:
    CTransparencyLinear* Clone() const override { return new CTransparencyLinear(*this); }
    bool IsTransparency() const override { return true; }
};

class CTransparencyEllipse : public CFillEllipse {
    DECLARE_SERIAL(CTransparencyEllipse)
public:
    CTransparencyEllipse* Clone() const override { return new CTransparencyEllipse(*this); }
    bool IsTransparency() const override { return true; }
};

class CTransparencyConical : public CFillConical {
    DECLARE_SERIAL(CTransparencyConical)
public:
    CTransparencyConical* Clone() const override { return new CTransparencyConical(*this); }
    bool IsTransparency() const override { return true; }
};

} // namespace OrvanGDI
