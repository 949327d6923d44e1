#pragma once

// All animators but zoom and fade, which every title knows. They are described as they come in; going out, they run
// backwards. Angles are in radians, clockwise from the right; radii and the distance of a smear in pixels of the film.

#include "engine/parameters/Settings.h"
#include "engine/text/TextAnimatorParams.h"

#include <numbers>

namespace OrvanAV::Animators {

template<class Self>
using Animator = WithSettings<Self, CTextAnimatorParams>;

enum class Direction : std::int32_t { Left = 1, Right, Up, Down };

// From anywhere outside the frame.
class CTextFlyParams : public Animator<CTextFlyParams> {
public:
    TextPose GetPose(const TextPiece& piece) const override;
};

// Drops in and swings out.
class CTextSpringParams : public Animator<CTextSpringParams> {
public:
    TextPose GetPose(const TextPiece& piece) const override;
};

// Gathers from all sides, turning.
class CTextExplodeParams : public Animator<CTextExplodeParams> {
public:
    TextPose GetPose(const TextPiece& piece) const override;
};

// Each letter is there all at once.
class CTextTypeParams : public Animator<CTextTypeParams> {
public:
    Timing GetTiming() const override { return {Unit_Character, false}; }
    TextPose GetPose(const TextPiece&) const override { return {}; }
};

// Grows up from its baseline.
class CTextPopUpParams : public Animator<CTextPopUpParams> {
public:
    TextPose GetPose(const TextPiece& piece) const override;
};

class CTextSlideParams : public Animator<CTextSlideParams> {
    SETTING(Direction, Direction, Direction::Left, Direction::Left, Direction::Down)
    SWITCH(RollChars, false)
    STORED(m_Direction, m_RollChars)
    TextPose GetPose(const TextPiece& piece) const override;
};

class CTextSpinParams : public Animator<CTextSpinParams> {
    SETTING(double, Revolutions, 1, 0, 20)
    SETTING(SpinDirection, Direction, Spin_Clockwise, Spin_AntiClockwise, Spin_Clockwise)
    STORED(m_Revolutions, m_Direction)
    TextPose GetPose(const TextPiece& piece) const override;
};

class CTextSpiralParams : public Animator<CTextSpiralParams> {
    SETTING(double, Revolutions, 1, 0, 10)
    SETTING(SpinDirection, Direction, Spin_Clockwise, Spin_AntiClockwise, Spin_Clockwise)
    SETTING(double, Distance, 0.25, 0.001, 0.5) // of the frame
    STORED(m_Revolutions, m_Direction, m_Distance)
    TextPose GetPose(const TextPiece& piece) const override;
};

class CTextRainParams : public Animator<CTextRainParams> {
    SETTING(Direction, Direction, Direction::Down, Direction::Up, Direction::Down)
    SETTING(double, Density, 0.5, 0, 1) // the share of the letters that fall at one time
    SWITCH(RollChars, false)
    STORED(m_Direction, m_Density, m_RollChars)
    Timing GetTiming() const override { return {Unit_Character, true, GetDensity()}; }
    TextPose GetPose(const TextPiece& piece) const override;
};

// Opens from a line.
class CTextBlindsParams : public Animator<CTextBlindsParams> {
public:
    enum Orientation : std::int32_t { Horizontal, Vertical };
    SETTING(Orientation, Orientation, Horizontal, Horizontal, Vertical)
    STORED(m_Orientation)
    TextPose GetPose(const TextPiece& piece) const override;
};

// Faint copies grow to its size, one after the other.
class CTextGhostParams : public Animator<CTextGhostParams> {
    SETTING(std::int32_t, Steps, 3, 1, 10)
    SETTING(double, Overlap, 0.5, 0, 1)
    SETTING(double, Scale, 0.5, 0.1, 1)
    STORED(m_Steps, m_Overlap, m_Scale)
    std::vector<TextPose> GetPoses(const TextPiece& piece) const override;
};

class CTextBlurParams : public Animator<CTextBlurParams> {
    SETTING(double, Radius, 20, 0, 100)
    STORED(m_Radius)
    std::unique_ptr<CLayerEffects> GetEffects(const CLayerEffects* own, double progress) const override;
};

class CTextMotionBlurParams : public Animator<CTextMotionBlurParams> {
    SETTING(double, Distance, 20, 0, 100)
    SETTING(double, Angle, 0)
    STORED(m_Distance, m_Angle)
    std::vector<TextPose> GetPoses(const TextPiece& piece) const override;
};

class CTextGlowParams : public Animator<CTextGlowParams> {
    SETTING(std::int32_t, Colour, 0xFFFFFF, 0, 0xFFFFFF) // 0xRRGGBB
    SETTING(double, Intensity, 50, 0, 100)
    SETTING(double, Radius, 20, 0, 100)
    STORED(m_Colour, m_Intensity, m_Radius)
    TextPose GetPose(const TextPiece& piece) const override;
    std::unique_ptr<CLayerEffects> GetEffects(const CLayerEffects* own, double progress) const override;
};

// --- The whole text crosses the frame, for as long as it shows -------------------------------------------------------
class CTextScrollParams : public Animator<CTextScrollParams> {
public:
    bool IsInOrOutAnimation() const override { return false; }
    SETTING(Direction, Direction, Direction::Up, Direction::Left, Direction::Down)
    STORED(m_Direction)
    Timing GetTiming() const override { return {Unit_All, false}; }
    TextPose GetPose(const TextPiece& piece) const override;
};

// Upwards, on a plane that leans back.
class CTextScrollPerspectiveParams : public Animator<CTextScrollPerspectiveParams> {
    static constexpr double Degree = std::numbers::pi / 180;

public:
    bool IsInOrOutAnimation() const override { return false; }
    SETTING(double, Slope, 45 * Degree, 0, 90 * Degree)
    SETTING(double, Perspective, 45 * Degree, 5 * Degree, 85 * Degree)
    STORED(m_Slope, m_Perspective)
    Timing GetTiming() const override { return {Unit_Line, false}; }
    TextPose GetPose(const TextPiece& piece) const override;
};

} // namespace OrvanAV::Animators
