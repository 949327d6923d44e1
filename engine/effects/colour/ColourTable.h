#pragma once

// Effects that put each channel of a pixel through a table.

#include "engine/effects/EffectSettings.h"
#include "engine/effects/colour/ColourMapParams.h"
#include "platform/kernel/Spline.h"

namespace OrvanAV::Effects {

using ChannelTable = std::array<BYTE, 256>;

class CColourTableParams : public CColourMapParams {
public:
    enum Channel : std::int32_t { Blue, Green, Red, All }; // what is set for all comes after a channel's own

    CParams* TweenParams(double progress, const CParams* other) const override; // to another class of the family
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsIdentity() const override;
    CEffectParams* Merge(const CEffectParams* next) const override;
    CEffectParams* Mix(double weight) const override;
    void MapColours(ColourList& colours) const override;

    using Tables = std::array<ChannelTable, 3>;
    Tables MakeColourTables() const;

protected:
    virtual void MakeColourTable(ChannelTable& table, Channel channel) const = 0;
};

// What merging, mixing and tweening make of the others.
class CColourTableExplicitParams : public CColourTableParams {
public:
    CColourTableExplicitParams();
    explicit CColourTableExplicitParams(const Tables& tables) : m_tables(tables) {}

    CColourTableExplicitParams* Clone() const override { return new CColourTableExplicitParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    void MakeColourTable(ChannelTable& table, Channel channel) const override { table = m_tables[channel]; }

    Tables m_tables;
};

// A contrast of -1 leaves only the centre, 1 doubles the distance from it.
class CBrightnessContrastParams : public WithSettings<CBrightnessContrastParams, CColourTableParams> {
    SETTING(double, Brightness, 0, -1, 1)
    SETTING(double, Contrast, 0, -1, 256)
    SETTING(double, Centre, 0.25, 0, 1)
    STORED(m_Brightness, m_Contrast, m_Centre)
    bool IsLinear() const override { return true; }
    CEffectParams* Merge(const CEffectParams* next) const override;

private:
    void MakeColourTable(ChannelTable& table, Channel) const override;
};

class CBrightnessParams : public WithSettings<CBrightnessParams, CColourTableParams> {
    WholeSetting<std::int16_t> m_brightness{0, -255, 255};
    STORED(m_brightness)
    std::int16_t GetBrightness() const { return m_brightness.Get(); } // in steps of a byte
    void SetBrightness(std::int16_t brightness) { m_brightness.Set(brightness); }
    bool IsLinear() const override { return true; }
    CEffectParams* Merge(const CEffectParams* next) const override;

private:
    void MakeColourTable(ChannelTable& table, Channel) const override;
};

class CContrastParams : public WithSettings<CContrastParams, CColourTableParams> {
    SETTING(double, Contrast, 0, -1, 256)
    WholeSetting<BYTE> m_centre{64};
    STORED(m_Contrast, m_centre)
    BYTE GetCentre() const { return m_centre.Get(); }
    void SetCentre(BYTE centre) { m_centre.Set(centre); }
    bool IsLinear() const override { return true; }
    CEffectParams* Merge(const CEffectParams* next) const override;

private:
    void MakeColourTable(ChannelTable& table, Channel) const override;
};

class CInvertParams : public WithSettings<CInvertParams, CColourTableParams> {
    SETTING(double, Opacity, 1, 0, 1)
    STORED(m_Opacity)
    bool IsLinear() const override { return true; }
    CEffectParams* Merge(const CEffectParams* next) const override;
    CEffectParams* Mix(double weight) const override;

private:
    void MakeColourTable(ChannelTable& table, Channel) const override;
};

// Inverts what is brighter than the threshold.
class CSolarizeParams : public WithSettings<CSolarizeParams, CColourTableParams> {
    SETTING(double, Threshold, 0.5, 0, 1)
    SETTING(double, Opacity, 1, 0, 1)
    STORED(m_Threshold, m_Opacity)

private:
    void MakeColourTable(ChannelTable& table, Channel) const override;
};

// Stretches a range of the input to one of the output. A gamma above 1 brightens what lies between.
class CLevelsParams : public WithSettings<CLevelsParams, CColourTableParams> {
    struct Levels {
        RangeSetting input, output;
        Setting<double> gamma{1, 0.001, 1000};

        double Apply(double value) const;
        bool operator==(const Levels&) const = default;
        void Tween(const Levels& from, const Levels& to, double progress);
        void Serialize(CArchive& archive);
    };
    SettingArray<Levels, 4> m_levels;
    STORED(m_levels)

    double GetInputMin(Channel channel) const { return m_levels[channel].input.GetLow(); }
    double GetInputMax(Channel channel) const { return m_levels[channel].input.GetHigh(); }
    double GetOutputMin(Channel channel) const { return m_levels[channel].output.GetLow(); }
    double GetOutputMax(Channel channel) const { return m_levels[channel].output.GetHigh(); }
    double GetGamma(Channel channel) const { return m_levels[channel].gamma.Get(); }
    void SetInputMin(double value, Channel channel) { m_levels[channel].input.SetLow(value); }
    void SetInputMax(double value, Channel channel) { m_levels[channel].input.SetHigh(value); }
    void SetOutputMin(double value, Channel channel) { m_levels[channel].output.SetLow(value); }
    void SetOutputMax(double value, Channel channel) { m_levels[channel].output.SetHigh(value); }
    void SetGamma(double value, Channel channel) { m_levels[channel].gamma.Set(value); }
    bool IsLinear() const override;

private:
    void MakeColourTable(ChannelTable& table, Channel channel) const override;
};

class CCurvesParams : public WithSettings<CCurvesParams, CColourTableParams> {
    struct Curve : Kernel::CSpline {
        void Tween(const Curve& from, const Curve& to, double progress) { TweenSpline(progress, from, to, *this); }
    };
    SettingArray<Curve, 4> m_curves;
    STORED(m_curves)

    const Kernel::CSpline& GetSpline(Channel channel) const { return m_curves[channel]; }
    void SetSpline(Channel channel, const Kernel::CSpline& spline) { m_curves[channel] = {spline}; }
    // The result has a knot wherever one of the two has one.
    static void TweenSpline(double progress, const Kernel::CSpline& from, const Kernel::CSpline& to,
                            Kernel::CSpline& result);

private:
    void MakeColourTable(ChannelTable& table, Channel channel) const override;
};

} // namespace OrvanAV::Effects
