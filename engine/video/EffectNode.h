#pragma once

// The effects of one layer at one moment, ready to be made into commands. What comes in goes through the children of a
// node, the first one first; the node blends the result over what came in.

#include "engine/effects/EffectParams.h"
#include "platform/common/Tree.h"

#include <map>
#include <set>

namespace OrvanAV {

namespace Cmd {
class CPin;
}
class CVideoCmdBuilder;

class CEffectNode : public OCTree<CEffectNode> {
public:
    // An input pin that wants a frame of the layer. A null one: the frame is the result. Cacheable frames will be
    // wanted for the next results too.
    struct Need {
        Cmd::CPin* pin;
        bool cacheable;
    };
    // By the distance of the frame, in frames, from the one that is made.
    using Needs = std::map<CTPos, std::vector<Need>>;

    explicit CEffectNode(BYTE alpha) : m_alpha(alpha) {}

    virtual bool IsIdentity() const;
    virtual bool IsFieldSeparable() const; // works as well on single fields
    virtual bool IsDrawing() const;
    virtual bool ChangesOpacity() const;
    virtual bool IsTemporal() const;
    virtual int GetEffectCount() const;
    virtual bool IsEqual(const CEffectNode& other) const;
    virtual CRect GetAffectedRect(const CRect& rect) const;
    // From the frames at which the result is wanted to those of the layer that it takes.
    virtual void GetRequiredTimes(std::set<CTPos>& offsets) const;

    // The effects may take a part of a transform that follows them upon themselves: says which, then does it.
    virtual O2DLtPlanar GetAcceptedTransform(const O2DLtPlanar& offered) const;
    virtual void ApplyTransform(const O2DLtPlanar& accepted);

    void Simplify();
    virtual bool AbsorbAlpha(BYTE alpha);
    virtual bool IsDissolvable() const { return m_alpha == 255; }
    virtual bool MergeWith(const CEffectNode& /*next*/) { return false; }

    // Makes what the output needs, and adds what that needs itself.
    virtual void BuildCmds(CVideoCmdBuilder& builder, const Need& output, CTPos offset, Needs& inputs);

protected:
    BYTE m_alpha;

private:
    void PushDownAlpha();
    void Flatten();
    void MergeAdjacent();
    void RemoveIdentities();
};

// One effect.
class CEffectLeaf : public CEffectNode {
public:
    CEffectLeaf(CEffectParams* params, CEffectOp* op, BYTE alpha) : CEffectNode(alpha), m_params(params), m_op(op) {}

    bool IsIdentity() const override;
    bool IsFieldSeparable() const override;
    bool IsDrawing() const override;
    bool ChangesOpacity() const override;
    bool IsTemporal() const override;
    int GetEffectCount() const override { return 1; }
    bool IsEqual(const CEffectNode& other) const override;
    CRect GetAffectedRect(const CRect& rect) const override;
    void GetRequiredTimes(std::set<CTPos>& offsets) const override;
    O2DLtPlanar GetAcceptedTransform(const O2DLtPlanar& offered) const override;
    void ApplyTransform(const O2DLtPlanar& accepted) override;
    bool AbsorbAlpha(BYTE alpha) override;
    bool IsDissolvable() const override { return IsIdentity(); }
    bool MergeWith(const CEffectNode& next) override;
    void BuildCmds(CVideoCmdBuilder& builder, const Need& output, CTPos offset, Needs& inputs) override;

private:
    Kernel::CPtr<CEffectParams> m_params; // may be null
    Kernel::CPtr<CEffectOp> m_op;         // may be null
};

} // namespace OrvanAV
