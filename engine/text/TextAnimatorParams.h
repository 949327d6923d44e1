#pragma once

// Titles that come and go piece by piece. An animator says where each piece is on its way (GetPose); one that needs
// more than a transform and an opacity makes a renderer of its own.

#include "engine/text/AnimatorParams.h"

namespace OrvanAV {

class CGDIContext;
class CTextRenderer;

namespace Animators {

// A piece of a title that moves as one. All places are in story units.
struct TextPiece {
    O2DDblRect box;  // around its letters, at rest
    double progress; // its own: the pieces follow each other
    CRect textBox, frame;
};

struct TextPose {
    O2DLtPlanar transform; // from its place of rest
    double opacity = 1;
};

class CTextAnimatorParams : public CAnimatorParams {
public:
    enum TextUnit : std::int32_t { Unit_Character, Unit_Word, Unit_Line, Unit_All };
    enum SpinDirection : std::int32_t { Spin_AntiClockwise, Spin_Clockwise };

    TextUnit GetUnit() const { return m_unit; } // what a piece is
    void SetUnit(TextUnit unit) { m_unit = unit; }
    bool IsRandom() const { return m_random; } // the order of the pieces; else they come as they are read
    void SetRandom(bool random) { m_random = random; }
    std::uint32_t GetSeed() const { return m_seed; } // of all that is left to chance
    void Randomize();

    // False for what goes on for as long as the title shows.
    virtual bool IsInOrOutAnimation() const { return true; }
    virtual TextPose GetPose(const TextPiece& /*piece*/) const { return {}; } // at rest
    // The rectangles are in story units. The renderer needs this set for as long as it lives.
    virtual std::unique_ptr<CTextRenderer> CreateRenderer(CGDIContext& context, const CRect& frame,
                                                          const CRect& textBox, const O2DLtPlanar& textTransform) const;

    bool CanAnimate(const CSourceParams& source) const override;
    bool IsUsingProgress() const override { return true; }
    CParamsTarget* CreateTarget() const override { return nullptr; } // it joins the operation of its title
    bool SetIntoTarget(CParamsTarget* target) const override;
    // A clone of the nearer set. Classes with numbers put theirs into it.
    CTextAnimatorParams* TweenParams(double progress, const CParams* other) const override;
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override; // with unit, order and seed

private:
    TextUnit m_unit = Unit_Character;
    bool m_random = false;
    std::uint32_t m_seed = 0;
};

} // namespace Animators
} // namespace OrvanAV
