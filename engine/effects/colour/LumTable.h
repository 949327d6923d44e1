#pragma once

// Effects that give each pixel the colour that a table has for its luminance.

#include "engine/effects/EffectSettings.h"
#include "engine/effects/RowOps.h"
#include "engine/effects/colour/ColourMapParams.h"
#include "platform/kernel/Gradient.h"

namespace OrvanAV::Effects {

class CLumTableParams : public CColourMapParams {
public:
    CParams* TweenParams(double progress, const CParams* other) const override; // to another class of the family
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    CEffectParams* Merge(const CEffectParams* next) const override;
    void MapColours(ColourList& colours) const override;

    ColourList GetLumTable() const;

protected:
    virtual void MakeLumTable(ColourList& table) const = 0;
};

class CLumTableOp : public CRowOp {
public:
    CLumTableOp(); // makes pictures grey
    void Set(const CLumTableParams& params) { SetTable(params.GetLumTable()); }
    void SetTable(const ColourList& table);

protected:
    void MapRow(DWORD* pixels, int count) const override;

    std::array<DWORD, 256> m_pixels; // the table's colours as pixels, with an alpha of 0
};

// What merging and tweening make of the others.
class CLumTableExplicitParams : public CLumTableParams {
public:
    CLumTableExplicitParams();
    explicit CLumTableExplicitParams(const ColourList& table) : m_table(table) {}

    CLumTableExplicitParams* Clone() const override { return new CLumTableExplicitParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    void MakeLumTable(ColourList& table) const override { table = m_table; }

    ColourList m_table;
};

// One hue from black to white.
class CColourizeParams : public WithSettings<CColourizeParams, CLumTableParams> {
    SETTING(double, Hue, 0, 0, 360)
    SETTING(double, Saturation, 0.35, 0, 1)
    SETTING(double, LuminanceOffset, 0, -1, 1)
    STORED(m_Hue, m_Saturation, m_LuminanceOffset)
    CEffectParams* Merge(const CEffectParams*) const override { return nullptr; }
    void Serialize(CArchive& archive) override;

private:
    void MakeLumTable(ColourList& table) const override;
};

// The colours of a gradient from dark to light. Between two keys only its ends count.
class CGradientMapParams : public CLumTableParams {
public:
    CGradientMapParams() : m_gradient(new Kernel::CGradientSolid) {}
    CGradientMapParams(const CGradientMapParams& other) : CLumTableParams(other) { SetGradient(other.GetGradient()); }

    const Kernel::CGradient* GetGradient() const { return m_gradient.get(); } // null stands for greys
    void SetGradient(const Kernel::CGradient* gradient) { m_gradient.reset(gradient ? gradient->Clone() : nullptr); }
    DWORD GetColourAt(double position) const;

    CGradientMapParams* Clone() const override { return new CGradientMapParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    void MakeLumTable(ColourList& table) const override;

    std::unique_ptr<const Kernel::CGradient> m_gradient; // not shared: equal effects are then stored alike
};

// Black up to the threshold, white above.
class CThresholdParams : public WithSettings<CThresholdParams, CLumTableParams> {
    SETTING(double, Threshold, 0.5, 0, 1)
    STORED(m_Threshold)
    CEffectParams* Merge(const CEffectParams* next) const override;

private:
    void MakeLumTable(ColourList& table) const override;
};

} // namespace OrvanAV::Effects
