#pragma once

// Titles that come and go piece by piece. An animator says how the pieces follow each other (GetTiming), and where each
// is on its way (GetPose).

#include "engine/text/AnimatorParams.h"

#include <array>
#include <vector>

class CLayerEffects;

namespace OrvanAV {

class CGDIContext;
class CTextRenderer;

namespace Animators {

// A piece of a title that moves as one. All places are in story units.
struct TextPiece {
    O2DDblRect box; // around its letters, at rest
    double baseline;
    double progress;              // its own: the pieces follow each other
    std::array<double, 3> chance; // from 0 to 1; the same for as long as the seed is
    CRect textBox, frame;
    double pixel; // of the film

    // Scales or turns it about its own middle.
    O2DLtPlanar InPlace(const O2DLtPlanar& change) const { return About(box.CenterPoint(), change); }
    static O2DLtPlanar About(const O2DDblPoint& fixed, const O2DLtPlanar& change) {
        return O2DLtTranslate(fixed * -1) + change + O2DLtTranslate(fixed);
    }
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

    struct Timing {
        TextUnit unit;
        bool isRandom;
        double together = 0.5; // the share of the pieces that move at one time
    };
    virtual Timing GetTiming() const { return {m_unit, m_random}; }

    // True: pieces of the text come or go one after the other, and are only animated on their way. False: all of the
    // text is animated for as long as the title is shown.
    virtual bool IsInOrOutAnimation() const { return true; }
    virtual TextPose GetPose(const TextPiece& piece) const { return {{}, piece.progress}; }
    virtual std::vector<TextPose> GetPoses(const TextPiece& piece) const { return {GetPose(piece)}; } // of its copies
    // What a piece has in place of its own effects, which may be null. Null leaves them.
    virtual std::unique_ptr<CLayerEffects> GetEffects(const CLayerEffects* own, double progress) const;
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
