#pragma once

// The settings of all transitions but the cross-fade, so that films keep them. None of them is drawn yet: the picture
// changes half way. A is the picture that goes, B the one that comes. Angles are in radians.

#include "engine/parameters/Settings.h"
#include "engine/transitions/CompositorParams.h"

namespace OrvanAV::Compositors {

using Count = std::int32_t;
enum class Turn : std::int32_t { AntiClockwise, Clockwise };
enum class WipeDirection : std::int32_t { Down, Up, Right, Left };
enum class MoveDirection : std::int32_t { Up, Down, Left, Right };
enum class Alignment : std::int32_t { Centre, TopLeft, TopRight, BottomLeft, BottomRight };
enum class Edge : std::int32_t { Left, Top, Right, Bottom };

// --- Wipes. The feather is the soft part of the edge, in hundredths of its way ---------------------------------------
// A straight edge moves in the direction of the angle.
class CLinearWipeParams : public WithSettings<CLinearWipeParams, CCompositorParams> {
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Angle, m_Feather)
};

class CClockWipeParams : public WithSettings<CClockWipeParams, CCompositorParams> {
    SWITCH(Clockwise, true)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Clockwise, m_Feather)
};

// B grows in the middle of each cell; reversed, A shrinks.
class CIrisParams : public WithSettings<CIrisParams, CCompositorParams> {
public:
    enum Shape : std::int32_t { Rectangle, Ellipse };
    SETTING(Shape, Shape, Ellipse, Rectangle, Ellipse)
    SWITCH(Constrain, false) // to a square or a circle
    SETTING(Count, RepeatX, 1, 1, 10)
    SETTING(Count, RepeatY, 1, 1, 10)
    SWITCH(Reverse, false)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Shape, m_Constrain, m_RepeatX, m_RepeatY, m_Reverse, m_Feather)
};

// Strips across the angle, each wiped by itself.
class CBlindsParams : public WithSettings<CBlindsParams, CCompositorParams> {
    SETTING(double, BlindCount, 10, 0, 50)
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_BlindCount, m_Angle, m_Feather)
};

// Strips along the angle, wiped from either end in turn.
class CBandsParams : public WithSettings<CBandsParams, CCompositorParams> {
    SETTING(double, BandCount, 10, 0, 50)
    SETTING(double, Angle, 0)
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_BandCount, m_Angle, m_Feather)
};

// --- Wipes by blocks -------------------------------------------------------------------------------------------------
class CRectangleWipeParams : public WithSettings<CRectangleWipeParams, CCompositorParams> {
    SETTING(double, Feather, 0, 0, 100)
    STORED(m_Feather)
};

class CBlockWipeParams : public WithSettings<CBlockWipeParams, CRectangleWipeParams> {
    SETTING(Count, Rows, 10, 1, 100)
    SETTING(Count, Columns, 10, 1, 100)
    STORED(m_Rows, m_Columns)
};

class CRandomBlocksParams : public WithSettings<CRandomBlocksParams, CBlockWipeParams> {};

class CSpiralBlocksParams : public WithSettings<CSpiralBlocksParams, CBlockWipeParams> {
public:
    enum Direction : std::int32_t { AntiClockwiseIn, AntiClockwiseOut, ClockwiseIn, ClockwiseOut };
    SETTING(Direction, Direction, ClockwiseIn, AntiClockwiseIn, ClockwiseOut)
    STORED(m_Direction)
};

class CZigZagBlocksParams : public WithSettings<CZigZagBlocksParams, CBlockWipeParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    STORED(m_Direction)
};

class CCheckerBoardParams : public WithSettings<CCheckerBoardParams, CBlockWipeParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    STORED(m_Direction)
};

// --- Fades -----------------------------------------------------------------------------------------------------------
class CBlurFadeParams : public WithSettings<CBlurFadeParams, CCompositorParams> {
    SETTING(double, Sigma, 10, 0, 100) // half way
    STORED(m_Sigma)
};

class CColourFadeParams : public WithSettings<CColourFadeParams, CCompositorParams> {
    SETTING(std::uint32_t, Colour, 0xFF000000) // 0xAARRGGBB; the alpha is how far A fades to it
    STORED(m_Colour)
};

// An effect grows on A and wanes on B, while they fade into each other over a part of the time.
class CCrossEffectParams : public WithSettings<CCrossEffectParams, CCompositorParams> {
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
};

// --- Moves. B comes over A; reversed, A leaves from over B -----------------------------------------------------------
class CPushParams : public WithSettings<CPushParams, CCompositorParams> {
    SETTING(MoveDirection, Direction, MoveDirection::Right, MoveDirection::Up, MoveDirection::Right)
    STORED(m_Direction)
};

class CSlideParams : public WithSettings<CSlideParams, CCompositorParams> {
    SETTING(double, Angle, 0)
    SWITCH(Reverse, false)
    STORED(m_Angle, m_Reverse)
};

class CSqueezeParams : public WithSettings<CSqueezeParams, CCompositorParams> {
    SETTING(MoveDirection, Direction, MoveDirection::Right, MoveDirection::Up, MoveDirection::Right)
    SWITCH(SqueezeA, true) // else it lies still
    STORED(m_Direction, m_SqueezeA)
};

class CSpinParams : public WithSettings<CSpinParams, CCompositorParams> {
    SETTING(Alignment, Alignment, Alignment::Centre, Alignment::Centre, Alignment::BottomRight)
    SETTING(double, Revolutions, 1, 0, 20)
    SETTING(Turn, Direction, Turn::Clockwise, Turn::AntiClockwise, Turn::Clockwise)
    SWITCH(Reverse, false)
    STORED(m_Alignment, m_Revolutions, m_Direction, m_Reverse)
};

class CSpiralParams : public WithSettings<CSpiralParams, CCompositorParams> {
    SETTING(Edge, Alignment, Edge::Left, Edge::Left, Edge::Bottom)
    SETTING(Turn, Direction, Turn::Clockwise, Turn::AntiClockwise, Turn::Clockwise)
    SETTING(double, Revolutions, 1, 0, 20)
    SETTING(double, InitialScale, 0, 0, 1)
    SWITCH(Reverse, false)
    STORED(m_Alignment, m_Direction, m_Revolutions, m_InitialScale, m_Reverse)
};

// --- Moves in space --------------------------------------------------------------------------------------------------
class C3DParams : public WithSettings<C3DParams, CCompositorParams> {
    SETTING(double, Perspective, 45, 10, 90) // the angle of view, in degrees
    STORED(m_Perspective)
};

class CPageRollParams : public WithSettings<CPageRollParams, C3DParams> {
    SETTING(double, Angle, 0)
    SETTING(double, Radius, 0.1, 0.001, 0.3) // of the frame's width
    SWITCH(PagePeel, false)                  // the page folds back flat
    SWITCH(Reverse, false)
    STORED(m_Angle, m_Radius, m_PagePeel, m_Reverse)
};

// The pictures are lit cards.
class C3DRectParams : public WithSettings<C3DRectParams, C3DParams> {
    SETTING(double, Specular, 0.5, 0, 1)
    SETTING(double, Ambient, 0.5, 0, 1)
    STORED(m_Specular, m_Ambient)
};

class C3DBlindsParams : public WithSettings<C3DBlindsParams, C3DRectParams> {
    SETTING(WipeDirection, Direction, WipeDirection::Down, WipeDirection::Down, WipeDirection::Left)
    SETTING(Count, BlindCount, 8, 1, 50)
    SETTING(Count, Spins, 0, 0, 10) // whole ones, beside the half turn
    SETTING(double, Stagger, 0.5, 0, 1)
    STORED(m_Direction, m_BlindCount, m_Spins, m_Stagger)
};

class C3DSwapParams : public WithSettings<C3DSwapParams, C3DRectParams> {};
class CFlipParams : public WithSettings<CFlipParams, C3DRectParams> {};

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
};

} // namespace OrvanAV::Compositors
