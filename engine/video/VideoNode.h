#pragma once

// One frame of a film, first as a tree of nodes: files and made pictures at its ends, above them transforms, fields and
// layers. The tree is built from the description of the film, simplified (Optimise), and then builds the commands that
// make the picture. A tree is used for one frame, on one thread.
//
// A node's picture has its own coordinates, and a placement says how it gets into those of the node above. Below a
// CKillNode and inside a CWeaveNode these are the coordinates of one field: every other line, half as high.

#include "engine/effects/SourceParams.h"
#include "engine/text/AnimatorParams.h"
#include "engine/transitions/CompositorParams.h"
#include "engine/video/EffectNode.h"
#include "engine/video/MediaSource.h"
#include "engine/video/Placement.h"
#include "engine/video/RenderHelpers.h"
#include "platform/common/Tree.h"
#include "platform/media/DecodedPicture.h"

namespace OrvanAV {

class CVideoCmdBuilder;
namespace Cmd {
class CCmd;
}

// Where a node is known to hide all that lies below it, and where it may show anything at all.
struct Coverage {
    O2DDblRect opaque;
    O2DDblRect extent;

    bool Hides(const Coverage& below) const;
    bool Place(const Placement& placement); // false when it cannot be told
    void Scale(double vertically);
};

class CVideoNode : public OCTree<CVideoNode> {
public:
    CVideoNode() = default;
    CVideoNode(const CVideoNode&) = delete;
    CVideoNode& operator=(const CVideoNode&) = delete;

    virtual void BuildCommands(CVideoCmdBuilder& builder) = 0;
    // Makes the tree cheaper without changing its picture. Where two resamplings become one, the better quality stays
    // if asked for, else the faster one.
    void Optimise(bool useMax);
    void DumpTree(CString& text, int depth = 0) const;
    virtual CString Describe() const { return {}; }

    virtual bool IsNull() const { return false; } // shows nothing
    virtual bool IsVisible() const;
    virtual bool GetCoverage(Coverage& coverage) const; // in the coordinates above; false when it cannot be told
    virtual bool HasFields() const;                     // after Optimise: its lines may show two instants

    // --- The steps of Optimise, each for the whole tree below ------------------------------------------------------
    virtual void PushKills(); // removed fields are never made
    virtual void PushTransforms(bool useMax);
    virtual bool MergeWeaves(); // two fields with the same history become one frame
    virtual void FoldOpacity();
    virtual void CullInvisible();
    virtual void RemovePassThroughs();
    virtual void ChooseSourceFormats(bool useMax); // a smaller variant of a file, when that is enough
    virtual void AdjustSourceFields();
    virtual void SimplifyEffects();
    virtual void FoldLayerTransforms();
    virtual void ApplyNativeFormat() {} // a single file goes through as it was decoded

    // --- What the steps ask of the nodes below; false: the node leaves that to the one above -----------------------
    virtual bool AbsorbKill(Field /*field*/) { return false; }
    virtual bool AbsorbTransform(Placement& /*placement*/, bool /*useMax*/) { return false; }    // keeps what it left
    virtual bool ExtractTransform(Placement& /*placement*/, bool /*withClip*/) { return false; } // gives its own away
    virtual bool MergeFieldPair(CVideoNode& /*other*/) { return false; } // this and the other field become the frame
    virtual bool AddEffect(std::unique_ptr<CEffectNode>& /*effects*/) { return false; } // takes them over
    virtual BYTE TakeOpacity() { return 255; }
    virtual bool AllowNativeFormat(bool /*accepted*/) { return false; }
    virtual bool IsPassThrough() const { return false; }
    virtual CVideoNode* GetReplacement(); // a child that can stand in its place, or null
};

// Each puts something above a node and answers what is now on top.
CVideoNode* InsertAbove(CVideoNode* node, CVideoNode* newParent); // which may be null
CVideoNode* InsertTransformAbove(CVideoNode* node, const O2DLtPlanar& transform, ResampleOption::Type quality);

class CNullNode : public CVideoNode {
public:
    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override { return u"Null"; }
    bool IsNull() const override { return true; }
    bool IsVisible() const override { return false; }
    bool GetCoverage(Coverage& coverage) const override;
    bool AbsorbKill(Field) override { return true; }
    bool AbsorbTransform(Placement&, bool) override { return true; }
    bool MergeFieldPair(CVideoNode& other) override { return other.IsNull(); }
};

// A frame of two fields, the children, in the order of their time.
class CWeaveNode : public CVideoNode {
public:
    explicit CWeaveNode(InterlaceType interlacing) : m_interlacing(interlacing) {}

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool GetCoverage(Coverage& coverage) const override;
    bool HasFields() const override { return true; }
    bool MergeWeaves() override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;

private:
    const InterlaceType m_interlacing;
};

// One field of a frame: the other one is removed.
class CKillNode : public CVideoNode {
public:
    explicit CKillNode(Field killedField) : m_kill(killedField) {}

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool GetCoverage(Coverage& coverage) const override;
    void PushKills() override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool MergeFieldPair(CVideoNode& other) override;
    bool IsPassThrough() const override { return m_kill == WholeFrame; }

private:
    Field m_kill;
};

class CTransformNode : public CVideoNode {
public:
    explicit CTransformNode(const Placement& placement) : m_placement(placement) {}

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool IsVisible() const override;
    bool GetCoverage(Coverage& coverage) const override;
    void PushTransforms(bool useMax) override;
    bool AbsorbKill(Field field) override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool ExtractTransform(Placement& placement, bool withClip) override;
    bool MergeFieldPair(CVideoNode& other) override;
    bool IsPassThrough() const override { return m_placement.IsIdentity(); }

private:
    void PushDown(bool useMax);

    Placement m_placement;
};

// The format in which the finished frame is wanted. Stands at the top.
class CFormatNode : public CVideoNode {
public:
    enum Origin { AnyOrigin = -1, BottomUp = 0, TopDown = 1 };

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override { return u"Format"; }
    void ApplyNativeFormat() override;

    std::vector<PixelFormat> m_formats; // the best one first
    Origin m_origin = AnyOrigin;
    PictureFormat m_encoder; // if only that takes the frame
};

// Pictures added up, each with a weight: frames blended for another frame rate.
class CLinCombNode : public CVideoNode {
public:
    void AddInput(CVideoNode* node, double weight);

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool GetCoverage(Coverage& coverage) const override;
    bool AbsorbKill(Field field) override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool MergeFieldPair(CVideoNode& other) override;
    bool IsPassThrough() const override { return m_weights.size() == 1; }

private:
    std::vector<double> m_weights; // one for each child
};

// A transition as it stands at one moment.
struct CompositorState {
    double progress = 0;
    Kernel::CPtr<CCompositorOp> op; // may be null
    Kernel::CPtr<CCompositorParams> params;
};

// Layers over a background. The first child is the background, the second the layer; further ones show the layer at
// other times, for effects that look at them. A layer goes through: the effects; its own placement and the removal of a
// field, if one is removed after the effects; the placement of the blend; the blend or the transition.
class CBlendNode : public CVideoNode {
public:
    CBlendNode(BYTE opacity, LayerBlend mode) : m_mode(mode), m_opacity(opacity) {}
    // A transition that only blends becomes a plain blend.
    CBlendNode(const CompositorState& compositor, int compositorValue);
    ~CBlendNode() override;

    void AddLayer(CTPos timeOffset, CVideoNode* node); // in frames from the one that is made
    std::unique_ptr<CEffectNode> SetEffects(std::unique_ptr<CEffectNode> effects); // the former ones
    void SetTransform(const O2DLtPlanar& transform) { m_placement.transform = transform; }
    void AppendTransform(const O2DLtPlanar& transform);
    void SetQuality(ResampleOption::Type quality) { m_placement.quality = quality; }
    void SetClip(const O2DPolyDblPolygon& clip) { m_placement.clip = clip; }
    void SetFormat(const CDIBFormat& format) { m_format = format; }
    bool IsCompositorLayer() const { return m_isCompositorLayer; }
    void SetCompositorLayer(bool isCompositorLayer) { m_isCompositorLayer = isCompositorLayer; }

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool IsVisible() const override;
    bool GetCoverage(Coverage& coverage) const override;
    void FoldOpacity() override;
    void CullInvisible() override;
    void SimplifyEffects() override;
    void FoldLayerTransforms() override;
    bool AbsorbKill(Field field) override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool MergeFieldPair(CVideoNode& other) override;
    bool AddEffect(std::unique_ptr<CEffectNode>& effects) override;
    BYTE TakeOpacity() override;
    CVideoNode* GetReplacement() override;

private:
    CVideoNode* GetBackground() { return GetChild(); }
    const CVideoNode* GetBackground() const { return GetChild(); }
    const CVideoNode* GetLayer() const { return GetChild() ? GetChild()->GetRightSibling() : nullptr; }
    CVideoNode* GetLayer() { return GetChild() ? GetChild()->GetRightSibling() : nullptr; }
    bool GetLayerCoverage(Coverage& coverage) const;
    bool IsKilledAfterEffects() const { return m_kill != WholeFrame; }
    bool IsCutByBlend() const; // what is cut from a layer leaves the background as it is
    bool IsAdding() const;     // where the background, or the layer, is empty, the other one shows
    bool HidesBackground() const;
    void PushLayerPlacement(bool useMax);
    void BuildLayer(CVideoCmdBuilder& builder, const Placement& outer);
    Cmd::CCmd* CreateTransition(Placement& outer) const;
    Cmd::CCmd* CreateBlend(Placement& outer) const;
    bool Covers() const;        // nothing of the background shows
    bool IsTransparent() const; // nothing of the layer shows

    std::unique_ptr<CEffectNode> m_effects; // may be null
    Placement m_placement;                  // of the layers, in the blend
    Placement m_layerPlacement;             // before that; its quality is that of the blend
    Field m_kill = WholeFrame;              // the field removed from the layers after their effects
    LayerBlend m_mode;
    BYTE m_opacity;
    CDIBFormat m_format;
    int m_compositorValue = 1;
    Kernel::CPtr<CCompositorParams> m_compositor; // null: a plain blend
    Kernel::CPtr<CCompositorOp> m_compositorOp;
    double m_progress = 0;
    bool m_isCompositorLayer = false;
    std::vector<CTPos> m_timeOffsets; // of the layers; empty: only the first one counts
};

// A frame of a file. The placement refers to the pictures of the reference format.
class CFileSourceNode : public CVideoNode {
public:
    // The formats are the ways in which the file can be read.
    CFileSourceNode(const MediaSource& source, std::vector<CVideoStreamInfo> formats, const CVideoStreamInfo& reference,
                    Field field, DeInterlaceMethod deInterlace, int shiftMode, const Placement& placement);

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override;
    bool IsVisible() const override;
    bool GetCoverage(Coverage& coverage) const override;
    bool HasFields() const override { return m_sourceFields != Interlace_None; }
    void ChooseSourceFormats(bool useMax) override;
    void AdjustSourceFields() override;
    bool AbsorbKill(Field field) override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool ExtractTransform(Placement& placement, bool withClip) override;
    bool MergeFieldPair(CVideoNode& other) override;
    bool AllowNativeFormat(bool accepted) override;

private:
    MediaSource m_source; // with the chosen format
    std::vector<CVideoStreamInfo> m_formats;
    CVideoStreamInfo m_reference;
    Field m_field;
    DeInterlaceMethod m_deInterlace;
    int m_shiftMode;
    InterlaceType m_sourceFields;
    InterlaceType m_wantedFields = Interlace_None;
    Placement m_placement;
};

// A picture made from settings.
class CProcSourceNode : public CVideoNode {
public:
    CProcSourceNode(CSourceParams* params, CAnimatorParams* animator, const CDIBFormat& format)
        : m_params(params), m_animator(animator), m_format(format) {}

    void BuildCommands(CVideoCmdBuilder& builder) override;
    CString Describe() const override { return u"Proc source"; }
    bool IsVisible() const override;
    bool AbsorbKill(Field field) override;
    bool AbsorbTransform(Placement& placement, bool useMax) override;
    bool ExtractTransform(Placement& placement, bool withClip) override;
    bool MergeFieldPair(CVideoNode& other) override;

private:
    void PassTransformToParams();
    bool ShowsTheSame(const CProcSourceNode& other) const;

    Kernel::CPtr<CSourceParams> m_params;
    Kernel::CPtr<CAnimatorParams> m_animator; // may be null
    CDIBFormat m_format;
    Field m_wantedField = WholeFrame;
    Placement m_placement;
};

} // namespace OrvanAV
