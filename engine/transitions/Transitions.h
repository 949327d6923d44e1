#pragma once

// All transitions but the cross-fade. A is the picture that goes, B the one that comes. Angles are in radians,
// clockwise from the right.

#include "engine/parameters/Settings.h"
#include "engine/transitions/Stage.h"

namespace OrvanAV::Compositors {

using Count = std::int32_t;
enum class Turn : std::int32_t { AntiClockwise, Clockwise };
enum class WipeDirection : std::int32_t { Down, Up, Right, Left };
enum class MoveDirection : std::int32_t { Up, Down, Left, Right };
enum class Alignment : std::int32_t { Centre, TopLeft, TopRight, BottomLeft, BottomRight };
enum class Edge : std::int32_t { Left, Top, Right, Bottom };

// --- Wipes. The feather is the soft part of the edge, in hundredths of its way ---------------------------------------
// A straight edge moves in the direction of the angle.
class CLinearWipeParams : public WithSettings<CLinearWipeParams, CDrawnParams> {
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Angle, m_Feather)
    Image Draw(const Stage& stage) const override;
};

class CClockWipeParams : public WithSettings<CClockWipeParams, CDrawnParams> {
    SWITCH(Clockwise, true)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Clockwise, m_Feather)
    Image Draw(const Stage& stage) const override;
};

// B grows in the middle of each cell; reversed, A shrinks.
class CIrisParams : public WithSettings<CIrisParams, CDrawnParams> {
public:
    enum Shape : std::int32_t { Rectangle, Ellipse };
    SETTING(Shape, Shape, Ellipse, Rectangle, Ellipse)
    SWITCH(Constrain, false) // to a square or a circle
    SETTING(Count, RepeatX, 1, 1, 10)
    SETTING(Count, RepeatY, 1, 1, 10)
    SWITCH(Reverse, false)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Shape, m_Constrain, m_RepeatX, m_RepeatY, m_Reverse, m_Feather)
    Image Draw(const Stage& stage) const override;
};

// Strips across the angle, each wiped by itself.
class CBlindsParams : public WithSettings<CBlindsParams, CDrawnParams> {
    SETTING(double, BlindCount, 10, 0, 50)
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_BlindCount, m_Angle, m_Feather)
    Image Draw(const Stage& stage) const override;
};

// Strips along the angle, wiped from either end in turn.
class CBandsParams : public WithSettings<CBandsParams, CDrawnParams> {
    SETTING(double, BandCount, 10, 0, 50)
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_BandCount, m_Angle, m_Feather)
    Image Draw(const Stage& stage) const override;
};

// --- Block wipes -----------------------------------------------------------------------------------------------------
class CRectangleWipeParams : public WithSettings<CRectangleWipeParams, CDrawnParams> {
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Feather)
};

class CBlockWipeParams : public WithSettings<CBlockWipeParams, CRectangleWipeParams> {
    SETTING(Count, Rows, 10, 1, 100)
    SETTING(Count, Columns, 10, 1, 100)
    STORED(m_Rows, m_Columns)
};

class CRandomBlocksParams : public WithSettings<CRandomBlocksParams, CBlockWipeParams> {
public:
    Image Draw(const Stage& stage) const override;
};

class CSpiralBlocksParams : public WithSettings<CSpiralBlocksParams, CBlockWipeParams> {
public:
    enum Direction : std::int32_t { AntiClockwiseIn, AntiClockwiseOut, ClockwiseIn, ClockwiseOut };
    SETTING(Direction, Direction, ClockwiseIn, AntiClockwiseIn, ClockwiseOut)
    STORED(m_Direction)
    Image Draw(const Stage& stage) const override;
};

class CZigZagBlocksParams : public WithSettings<CZigZagBlocksParams, CBlockWipeParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    STORED(m_Direction)
    Image Draw(const Stage& stage) const override;
};

// Wipes all white cells of a chess board, then all black ones.
class CCheckerBoardParams : public WithSettings<CCheckerBoardParams, CBlockWipeParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    STORED(m_Direction)
    Image Draw(const Stage& stage) const override;
};

// --- Fades -----------------------------------------------------------------------------------------------------------
class CBlurFadeParams : public WithSettings<CBlurFadeParams, CDrawnParams> {
    SETTING(double, Sigma, 10, 0, 100) // half way
    STORED(m_Sigma)
    Image Draw(const Stage& stage) const override;
};

class CColourFadeParams : public WithSettings<CColourFadeParams, CDrawnParams> {
    SETTING(std::uint32_t, Colour, 0xFF000000) // 0xAARRGGBB; the alpha is how far A fades to it
    STORED(m_Colour)
    Image Draw(const Stage& stage) const override;
};

// --- Moves. B comes over A; reversed, A leaves from over B -----------------------------------------------------------
class CPushParams : public WithSettings<CPushParams, CDrawnParams> {
    SETTING(MoveDirection, Direction, MoveDirection::Right, MoveDirection::Up, MoveDirection::Right)
    STORED(m_Direction)
    Image Draw(const Stage& stage) const override;
};

class CSlideParams : public WithSettings<CSlideParams, CDrawnParams> {
    SETTING(double, Angle, 0)
    SWITCH(Reverse, false)
    STORED(m_Angle, m_Reverse)
    Image Draw(const Stage& stage) const override;
};

class CSqueezeParams : public WithSettings<CSqueezeParams, CDrawnParams> {
    SETTING(MoveDirection, Direction, MoveDirection::Right, MoveDirection::Up, MoveDirection::Right)
    SWITCH(SqueezeA, true) // else it lies still
    STORED(m_Direction, m_SqueezeA)
    Image Draw(const Stage& stage) const override;
};

class CSpinParams : public WithSettings<CSpinParams, CDrawnParams> {
    SETTING(Alignment, Alignment, Alignment::Centre, Alignment::Centre, Alignment::BottomRight)
    SETTING(double, Revolutions, 1, 0, 20)
    SETTING(Turn, Direction, Turn::Clockwise, Turn::AntiClockwise, Turn::Clockwise)
    SWITCH(Reverse, false)
    STORED(m_Alignment, m_Revolutions, m_Direction, m_Reverse)
    Image Draw(const Stage& stage) const override;
};

class CSpiralParams : public WithSettings<CSpiralParams, CDrawnParams> {
    SETTING(Edge, Alignment, Edge::Left, Edge::Left, Edge::Bottom)
    SETTING(Turn, Direction, Turn::Clockwise, Turn::AntiClockwise, Turn::Clockwise)
    SETTING(double, Revolutions, 1, 0, 20)
    SETTING(double, InitialScale, 0, 0, 1)
    SWITCH(Reverse, false)
    STORED(m_Alignment, m_Direction, m_Revolutions, m_InitialScale, m_Reverse)
    Image Draw(const Stage& stage) const override;
};

// An effect grows on A and wanes on B, while they fade into each other over a part of the time.
class CCrossEffectParams : public WithSettings<CCrossEffectParams, CDrawnParams> {
public:
    enum Clips : std::int32_t { OnlyA, OnlyB, Both };
    SETTING(Clips, ApplyTo, Both, OnlyA, Both)
    SETTING(double, FadeExtent, 0.5, 0, 1)
    STORED(m_ApplyTo, m_FadeExtent)
};

class CCrossZoomParams : public WithSettings<CCrossZoomParams, CCrossEffectParams> {
    SETTING(Alignment, AlignmentSrc, Alignment::Centre, Alignment::Centre, Alignment::BottomRight) // of B
    SETTING(Alignment, AlignmentDst, Alignment::Centre, Alignment::Centre, Alignment::BottomRight) // of A
    SETTING(double, InitialScale, 10, 1, 100)
    STORED(m_AlignmentSrc, m_AlignmentDst, m_InitialScale)
    Image Draw(const Stage& stage) const override;
};

// --- Space moves -----------------------------------------------------------------------------------------------------
class C3DParams : public WithSettings<C3DParams, CDrawnParams> {
    SETTING(double, Perspective, 45, 10, 90) // the angle of view, in degrees
    STORED(m_Perspective)
    double GetEyeDistance(const Stage& stage) const;
};

class CPageRollParams : public WithSettings<CPageRollParams, C3DParams> {
    SETTING(double, Angle, 0)
    SETTING(double, Radius, 0.1, 0.001, 0.3) // of the frame's width
    SWITCH(PagePeel, false)                  // the page folds back flat
    SWITCH(Reverse, false)
    STORED(m_Angle, m_Radius, m_PagePeel, m_Reverse)
    Image Draw(const Stage& stage) const override;
};

// The pictures are lit cards.
class C3DRectParams : public WithSettings<C3DRectParams, C3DParams> {
    SETTING(double, Specular, 0.5, 0, 1)
    SETTING(double, Ambient, 0.5, 0, 1)
    STORED(m_Specular, m_Ambient)
};

// Slats turn over, one after the other; B is on their backs.
class C3DBlindsParams : public WithSettings<C3DBlindsParams, C3DRectParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    SETTING(Count, BlindCount, 8, 1, 50)
    SETTING(Count, Spins, 0, 0, 10) // whole ones, beside the half turn
    SETTING(double, Stagger, 0.5, 0, 1)
    STORED(m_Direction, m_BlindCount, m_Spins, m_Stagger)
    Image Draw(const Stage& stage) const override;
};

// The pictures circle round each other.
class C3DSwapParams : public WithSettings<C3DSwapParams, C3DRectParams> {
public:
    Image Draw(const Stage& stage) const override;
};

// B is on the back of A.
class CFlipParams : public WithSettings<CFlipParams, C3DRectParams> {
public:
    Image Draw(const Stage& stage) const override;
};

// B tumbles in from afar, or A away.
class CFlyInOutParams : public WithSettings<CFlyInOutParams, C3DRectParams> {
public:
    enum Direction : std::int32_t { In, Out };
    SETTING(Direction, Direction, In, In, Out)
    SETTING(double, PositionX, 0, -1, 1) // at the far end
    SETTING(double, PositionY, 0, -1, 1)
    SETTING(double, PositionZ, 1, 0, 1)
    SETTING(double, RotationsX, 1, -10, 10) // turns
    SETTING(double, RotationsY, 1, -10, 10)
    SETTING(double, RotationsZ, 0, -10, 10)
    STORED(m_Direction, m_PositionX, m_PositionY, m_PositionZ, m_RotationsX, m_RotationsY, m_RotationsZ)
    Image Draw(const Stage& stage) const override;
};

} // namespace OrvanAV::Compositors
