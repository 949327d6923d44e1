// The steps that make the tree of a frame cheaper. None of them changes its picture.

#include "engine/foundation/Rounding.h"
#include "engine/video/VideoNode.h"

#include <cmath>

namespace OrvanAV {

void CVideoNode::Optimise(bool useMax) {
    PushKills();
    PushTransforms(useMax);
    MergeWeaves();
    FoldOpacity();
    CullInvisible();
    RemovePassThroughs();
    ChooseSourceFormats(useMax);
    AdjustSourceFields();
    SimplifyEffects();
    FoldLayerTransforms();
    ApplyNativeFormat();
}

// --- Walking and editing -------------------------------------------------------------------------------------------
// Calls what(child) for every child; it may put another node in the child's place.
template<class F>
static void ForEachChild(CVideoNode& node, F what) {
    for (CVideoNode* child = node.GetChild(); child;) {
        CVideoNode* const next = child->GetRightSibling();
        what(*child);
        child = next;
    }
}

// Every child of a blend but its background.
template<class F>
static void ForEachLayer(CBlendNode& blend, F what) {
    ForEachChild(blend, [&](CVideoNode& child) {
        if (child.GetLeftSibling()) {
            what(child);
        }
    });
}

static void Replace(CVideoNode& old, CVideoNode* node) {
    node->Detach(); // it may stand below the old one
    old.InsertLsibling(node);
    delete &old;
}

static void PushKillInto(CVideoNode& node, Field field) {
    if (!node.AbsorbKill(field)) {
        InsertAbove(&node, new CKillNode(field));
    }
}

static void PushTransformInto(CVideoNode& node, Placement placement, bool useMax) {
    if (!node.AbsorbTransform(placement, useMax) && !placement.IsIdentity()) {
        InsertAbove(&node, new CTransformNode(placement));
    }
}

// --- Placements of fields ------------------------------------------------------------------------------------------
// A field can be moved by whole lines only, and not be scaled.
static bool MovesWholeLines(const O2DLtPlanar& transform) {
    const double lines = transform.GetM23();
    return transform.IsScaleOrTranslate() && std::fabs(transform.GetM22() - 1) <= 1e-4 &&
           std::fabs(lines - std::round(lines)) <= 1e-4;
}

static void SetLines(Placement& placement, double lines, double clipScale) {
    Kernel::CMatrix matrix = placement.transform.GetMatrix();
    matrix.M23 = lines;
    placement.transform = matrix;
    placement.clip.Transform(O2DLtScale(1, clipScale));
}

// The placement of a field, for the frame that the field belongs to.
static bool FieldToFrame(Placement& placement) {
    const bool isPossible = MovesWholeLines(placement.transform);
    if (isPossible) {
        SetLines(placement, 2 * std::round(placement.transform.GetM23()), 2);
    }
    return isPossible;
}

// The placement of a frame of which a field is removed, for what is left. Moved by an odd number of lines, the frame
// shows its other field there.
static bool FrameToField(Placement& placement, Field& kill) {
    if (kill == WholeFrame) {
        return true;
    }
    const bool isPossible = MovesWholeLines(placement.transform);
    if (isPossible) {
        const std::int64_t lines = RoundNearest(placement.transform.GetM23());
        SetLines(placement, static_cast<double>((lines + kill) >> 1), 0.5);
        kill = lines % 2 == 0 ? kill : OtherField(kill);
    }
    return isPossible;
}

// Whether effects made for a frame can be applied to one of its fields, or the other way round; then they are set so.
static bool ScaleEffects(CEffectNode* effects, double vertically) {
    const O2DLtPlanar scale = O2DLtScale(1, vertically);
    const bool isPossible = !effects || effects->IsIdentity() ||
                            (effects->IsFieldSeparable() && !effects->IsTemporal() &&
                             effects->GetAcceptedTransform(scale).IsAlmostEqual(scale, 1e-6));
    if (effects && isPossible) {
        effects->ApplyTransform(scale);
    }
    return isPossible;
}

// --- Removed fields ------------------------------------------------------------------------------------------------
void CVideoNode::PushKills() {
    ForEachChild(*this, [](CVideoNode& child) { child.PushKills(); });
}

void CKillNode::PushKills() {
    if (m_kill != WholeFrame) {
        PushKillInto(*GetChild(), std::exchange(m_kill, WholeFrame));
    } else {
        CVideoNode::PushKills();
    }
}

bool CTransformNode::AbsorbKill(Field field) {
    if (!FrameToField(m_placement, field)) {
        return false;
    }
    PushKillInto(*GetChild(), field);
    return true;
}

bool CLinCombNode::AbsorbKill(Field field) {
    ForEachChild(*this, [=](CVideoNode& child) { PushKillInto(child, field); });
    return true;
}

bool CFileSourceNode::AbsorbKill(Field field) {
    if (m_wantedFields != Interlace_None || !FrameToField(m_placement, field)) {
        return false;
    }
    m_wantedFields = OnlyField(OtherField(field));
    return true;
}

bool CProcSourceNode::AbsorbKill(Field field) {
    if (m_wantedField != WholeFrame || !FrameToField(m_placement, field)) {
        return false;
    }
    m_wantedField = OtherField(field);
    return true;
}

bool CBlendNode::AbsorbKill(Field field) {
    m_placement.transform.Normalize();
    const O2DLtPlanar& transform = m_placement.transform;
    const bool isStill = transform.IsScaleOrTranslate() && std::fabs(transform.GetM22() - 1) <= 1e-6 &&
                         std::fabs(transform.GetM23()) <= 1e-6;
    if (m_kill != WholeFrame || (m_compositor && m_compositor->UsesVerticalCoherence()) ||
        (m_placement.quality > ResampleOption::Linear && !isStill)) {
        return false;
    }
    PushKillInto(*GetBackground(), field);

    // What moves the layer by parts of a line comes before its field is removed, the rest after.
    Placement shift{{}, m_placement.quality, m_placement.clip};
    Placement rest{{}, m_placement.quality, {}};
    m_kill = field;
    if (SplitPlanarVertical(transform, rest.transform, shift.transform) && FrameToField(shift, m_kill)) {
        m_layerPlacement.Append(rest, true);
        m_placement = shift;
    } else {
        m_layerPlacement.Append(m_placement, true);
        m_placement = {{}, m_placement.quality, {}};
    }
    if (m_layerPlacement.transform.IsIdentity() && ScaleEffects(m_effects.get(), 0.5)) {
        ForEachLayer(*this, [this](CVideoNode& layer) { PushKillInto(layer, m_kill); });
        m_layerPlacement.clip.Transform(O2DLtScale(1, 0.5));
        m_kill = WholeFrame;
    }
    return true;
}

// --- Transforms ----------------------------------------------------------------------------------------------------
void CVideoNode::PushTransforms(bool useMax) {
    ForEachChild(*this, [=](CVideoNode& child) { child.PushTransforms(useMax); });
}

// What the child does not take stays here: a new node for it would be pushed at again, and again.
void CTransformNode::PushDown(bool useMax) {
    Placement placement = std::exchange(m_placement, {{}, m_placement.quality, {}});
    if (!GetChild()->AbsorbTransform(placement, useMax)) {
        m_placement = placement;
    }
}

void CTransformNode::PushTransforms(bool useMax) {
    PushDown(useMax);
    CVideoNode::PushTransforms(useMax);
}

bool CTransformNode::AbsorbTransform(Placement& placement, bool useMax) {
    m_placement.Append(placement, useMax);
    PushDown(useMax);
    return true;
}

bool CFileSourceNode::AbsorbTransform(Placement& placement, bool useMax) {
    m_placement.Append(placement, useMax);
    return true;
}

bool CProcSourceNode::AbsorbTransform(Placement& placement, bool useMax) {
    m_placement.Append(placement, useMax);
    m_placement.quality = placement.quality;
    return true;
}

bool CLinCombNode::AbsorbTransform(Placement& placement, bool useMax) {
    ForEachChild(*this, [&](CVideoNode& child) { PushTransformInto(child, placement, useMax); });
    return true;
}

bool CKillNode::AbsorbTransform(Placement& placement, bool useMax) {
    Placement ofFrame = placement;
    if (m_kill != WholeFrame && !FieldToFrame(ofFrame)) {
        return false;
    }
    PushTransformInto(*GetChild(), ofFrame, useMax);
    return true;
}

bool CWeaveNode::AbsorbTransform(Placement& placement, bool useMax) {
    if (!MovesWholeLines(placement.transform) || std::fabs(placement.transform.GetM23()) > 1e-4) {
        return false;
    }
    Placement ofField = placement;
    SetLines(ofField, 0, 0.5);
    ForEachChild(*this, [&](CVideoNode& child) { PushTransformInto(child, ofField, useMax); });
    return true;
}

bool CBlendNode::AbsorbTransform(Placement& placement, bool useMax) {
    Placement own = placement; // what this node takes
    if (m_compositor && !placement.IsIdentity()) {
        // The shapes of a transition move with its pictures, as far as it can do that itself.
        const Kernel::CPtr<CCompositorParams> moved(static_cast<CCompositorParams*>(m_compositor->Clone()));
        O2DLtPlanar back;
        own.transform.SetToIdentity();
        if (!placement.clip.IsEmpty() || !moved->DoTransform(placement.transform, own.transform) ||
            !own.transform.GetInverse(back)) {
            return false;
        }
        m_compositor = moved;
        placement.transform = back + placement.transform;
    }
    PushTransformInto(*GetBackground(), own, useMax);
    m_placement.Append(own, useMax);
    if (!IsKilledAfterEffects() || FieldToFrame(m_placement)) {
        m_layerPlacement.Append(m_placement, useMax);
        m_placement = {{}, m_placement.quality, {}};
        PushLayerPlacement(useMax);
    }
    return !m_compositor || placement.transform.IsIdentity();
}

// From behind the effects of the layer to before them, as far as they can follow.
void CBlendNode::PushLayerPlacement(bool useMax) {
    Placement pushed{m_layerPlacement.transform, m_placement.quality, {}};
    O2DLtPlanar back;
    if (m_effects) {
        pushed.transform =
            m_layerPlacement.clip.IsEmpty() ? m_effects->GetAcceptedTransform(pushed.transform) : O2DLtPlanar();
        if (pushed.transform.IsIdentity() || !pushed.transform.GetInverse(back)) {
            return;
        }
        m_effects->ApplyTransform(pushed.transform);
        m_layerPlacement.transform = back + m_layerPlacement.transform;
    } else {
        m_layerPlacement.transform.SetToIdentity();
        std::swap(pushed.clip, m_layerPlacement.clip);
    }
    ForEachLayer(*this, [&](CVideoNode& layer) { PushTransformInto(layer, pushed, useMax); });
}

// --- Two fields become one frame -----------------------------------------------------------------------------------
bool CVideoNode::MergeWeaves() {
    for (CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        if (child->MergeWeaves()) {
            return true;
        }
    }
    return false;
}

bool CWeaveNode::MergeWeaves() {
    CVideoNode* const frame = GetChild();
    CVideoNode* const other = frame->GetRightSibling();
    if (frame->GetChildCount() != other->GetChildCount() || !frame->MergeFieldPair(*other)) {
        return true;
    }
    for (int i = frame->GetChildCount(); i > 0; --i) {
        auto* const weave = new CWeaveNode(m_interlacing);
        weave->AddChild(frame->GetChild());
        weave->AddChild(other->GetChild());
        frame->AddChild(weave);
    }
    Replace(*this, frame); // which ends this node
    ForEachChild(*frame, [](CVideoNode& weave) { weave.MergeWeaves(); });
    return true;
}

bool CKillNode::MergeFieldPair(CVideoNode& other) {
    const auto* const kill = dynamic_cast<const CKillNode*>(&other);
    return kill && m_kill == WholeFrame && kill->m_kill == WholeFrame;
}

static bool IsAlmostEqual(double a, double b) {
    return std::fabs(a - b) <= 1e-4;
}

bool CLinCombNode::MergeFieldPair(CVideoNode& other) {
    const auto* const sum = dynamic_cast<const CLinCombNode*>(&other);
    return sum &&
           std::equal(m_weights.begin(), m_weights.end(), sum->m_weights.begin(), sum->m_weights.end(), IsAlmostEqual);
}

static bool IsEqual(const Placement& a, const Placement& b) {
    return a.transform.IsAlmostEqual(b.transform, 1e-6) && a.clip == b.clip;
}

bool CTransformNode::MergeFieldPair(CVideoNode& other) {
    const auto* const transform = dynamic_cast<const CTransformNode*>(&other);
    return transform && IsEqual(m_placement, transform->m_placement) && FieldToFrame(m_placement);
}

bool CFileSourceNode::MergeFieldPair(CVideoNode& other) {
    const auto* const file = dynamic_cast<const CFileSourceNode*>(&other);
    const Field wanted = GetSingleField(m_wantedFields);
    if (!file || !(m_source == file->m_source) || wanted == WholeFrame ||
        GetSingleField(file->m_wantedFields) != OtherField(wanted) || !IsEqual(m_placement, file->m_placement)) {
        return false;
    }
    InterlaceType fields = Interlace_None;
    if (m_sourceFields != Interlace_None) {
        if (m_field == wanted && file->m_field == OtherField(wanted)) {
            fields = m_sourceFields; // as it lies in the file
        } else if (m_field == OtherField(wanted) && file->m_field == wanted) {
            fields = m_sourceFields == Interlace_BottomFirst ? Interlace_TopFirst
                                                             : Interlace_BottomFirst; // with its fields exchanged
        } else {
            return false;
        }
    }
    if (!FieldToFrame(m_placement)) {
        return false;
    }
    m_wantedFields = fields;
    m_field = WholeFrame;
    return true;
}

// Titles move between two fields by their source transform and by their animator.
bool CProcSourceNode::ShowsTheSame(const CProcSourceNode& other) const {
    const CAnimatorParams *const a = m_animator, *const b = other.m_animator;
    return m_format == other.m_format && *m_params == *other.m_params &&
           m_params->GetSourceTransform().IsAlmostEqual(other.m_params->GetSourceTransform(), 1e-6) &&
           (a && b ? *a == *b && std::fabs(a->GetProgress() - b->GetProgress()) <= 1e-6 : a == b);
}

bool CProcSourceNode::MergeFieldPair(CVideoNode& other) {
    const auto* const source = dynamic_cast<const CProcSourceNode*>(&other);
    if (!source || m_wantedField == WholeFrame || source->m_wantedField != OtherField(m_wantedField) ||
        !ShowsTheSame(*source) || !IsEqual(m_placement, source->m_placement) || !FieldToFrame(m_placement)) {
        return false;
    }
    m_wantedField = WholeFrame;
    return true;
}

bool CBlendNode::MergeFieldPair(CVideoNode& other) {
    const auto* const blend = dynamic_cast<const CBlendNode*>(&other);
    if (!blend || IsKilledAfterEffects() || blend->IsKilledAfterEffects() || m_opacity != blend->m_opacity ||
        m_mode != blend->m_mode || m_timeOffsets != blend->m_timeOffsets || !IsEqual(m_placement, blend->m_placement) ||
        !IsEqual(m_layerPlacement, blend->m_layerPlacement) || !m_compositor != !blend->m_compositor ||
        !m_effects != !blend->m_effects) {
        return false;
    }
    if (m_compositor && (m_compositor->UsesVerticalCoherence() || std::fabs(m_progress - blend->m_progress) > 1e-6 ||
                         !(*m_compositor == *blend->m_compositor))) {
        return false;
    }
    Placement placement = m_placement, layerPlacement = m_layerPlacement;
    if (!FieldToFrame(placement) || !FieldToFrame(layerPlacement) ||
        (m_effects && !(m_effects->IsEqual(*blend->m_effects) && ScaleEffects(m_effects.get(), 2)))) {
        return false;
    }
    m_placement = placement;
    m_layerPlacement = layerPlacement;
    return true;
}

// --- Opacity -------------------------------------------------------------------------------------------------------
void CVideoNode::FoldOpacity() {
    ForEachChild(*this, [](CVideoNode& child) { child.FoldOpacity(); });
}

void CBlendNode::FoldOpacity() {
    CVideoNode::FoldOpacity();
    if (GetLayer() && !m_compositor && m_mode == LayerBlend_Normal && !m_effects) {
        m_opacity = Div255(m_opacity * GetLayer()->TakeOpacity());
    }
}

BYTE CBlendNode::TakeOpacity() {
    const bool isAlone = !m_compositor && m_mode == LayerBlend_Normal && GetBackground()->IsNull();
    return isAlone ? std::exchange(m_opacity, BYTE{255}) : BYTE{255};
}

// --- What nobody sees ----------------------------------------------------------------------------------------------
void CVideoNode::CullInvisible() {
    ForEachChild(*this, [](CVideoNode& child) {
        child.CullInvisible();
        if (!child.IsVisible()) {
            Replace(child, new CNullNode);
        }
    });
}

void CBlendNode::CullInvisible() {
    CVideoNode::CullInvisible();
    if (!GetBackground()->IsNull() && (Covers() || HidesBackground())) {
        Replace(*GetBackground(), new CNullNode);
    }
    if (IsTransparent()) {
        ForEachLayer(*this, [](CVideoNode& layer) { Replace(layer, new CNullNode); });
    }
}

bool CBlendNode::HidesBackground() const {
    Coverage layer, background;
    return m_mode == LayerBlend_Normal && !m_compositor && m_opacity == 255 && GetLayerCoverage(layer) &&
           GetBackground()->GetCoverage(background) && layer.Hides(background);
}

bool CBlendNode::Covers() const {
    if (m_effects && m_effects->IsTemporal()) {
        return false;
    }
    if (m_compositor) {
        return m_progress >= 1;
    }
    if (m_opacity == 255 && GetBackground()->IsNull() && IsAdding()) {
        return true;
    }
    return m_placement.clip.IsEmpty() && m_layerPlacement.clip.IsEmpty() &&
           (m_mode == LayerBlend_Replace || (m_mode == LayerBlend_CrossFade && m_opacity == 255));
}

bool CBlendNode::IsTransparent() const {
    if (m_effects && m_effects->IsTemporal()) {
        return false;
    }
    if (m_compositor) {
        return m_progress <= 0;
    }
    const bool isDrawing = m_effects && m_effects->IsDrawing();
    return m_opacity == 0 || (GetLayer() && GetLayer()->IsNull() && IsAdding() && !isDrawing);
}

bool CBlendNode::IsCutByBlend() const {
    return m_mode != LayerBlend_CrossFade && m_mode != LayerBlend_Mask && m_mode != LayerBlend_LuminanceMask;
}

bool CBlendNode::IsAdding() const {
    return m_mode == LayerBlend_Normal || (m_mode >= LayerBlend_Multiply && m_mode != LayerBlend_LuminanceMask);
}

void CVideoNode::RemovePassThroughs() {
    ForEachChild(*this, [](CVideoNode& child) {
        child.RemovePassThroughs();
        if (CVideoNode* const replacement = child.GetReplacement()) {
            Replace(child, replacement);
        }
    });
}

CVideoNode* CVideoNode::GetReplacement() {
    return IsPassThrough() && GetChildCount() == 1 ? GetChild() : nullptr;
}

CVideoNode* CBlendNode::GetReplacement() {
    if (!GetLayer() || IsTransparent()) {
        return GetBackground();
    }
    const bool isPlain =
        !m_effects && !IsKilledAfterEffects() && m_placement.IsIdentity() && m_layerPlacement.IsIdentity();
    return isPlain && Covers() ? GetLayer() : nullptr;
}

// --- Files ---------------------------------------------------------------------------------------------------------
void CVideoNode::ChooseSourceFormats(bool useMax) {
    ForEachChild(*this, [=](CVideoNode& child) { child.ChooseSourceFormats(useMax); });
}

// How much larger or smaller a side is than wanted, from 0 on.
static double GetDistance(double wanted, double there) {
    const double ratio = wanted / there;
    return (ratio < 1 ? 1 / ratio : ratio) - 1;
}

void CFileSourceNode::ChooseSourceFormats(bool) {
    if (m_placement.quality > ResampleOption::CubicTaylor || m_formats.size() < 2) {
        return;
    }
    const CVideoStreamInfo& first = m_formats.front();
    const double firstRate = first.GetFrameRate(), rate = m_reference.GetFrameRate();
    const double rateScale = std::fabs(firstRate) <= 1e-6 ? 1 : rate / firstRate;
    const double aspectScale =
        m_reference.GetDIBFormat().GetPixelAspectRatio() / first.GetDIBFormat().GetPixelAspectRatio();
    const double width = m_reference.GetDIBFormat().GetSquareWidth();
    const double height = std::abs(m_reference.GetDIBFormat().GetHeight());
    const O2DLtScale scale = O2DLtGeneral(m_placement.transform).GetScale();
    const InterlaceType referenceFields = m_reference.GetInterlacingType();
    const Field single = GetSingleField(m_wantedFields);

    const CVideoStreamInfo* chosen = nullptr;
    InterlaceType chosenFields = referenceFields;
    double lowestCost = 100;
    for (const CVideoStreamInfo& format : m_formats) {
        const CDIBFormat& dib = format.GetDIBFormat();
        const InterlaceType fields =
            format.GetInterlacingType() == first.GetInterlacingType() ? referenceFields : format.GetInterlacingType();
        if (dib.GetPixelFormat() != m_reference.GetDIBFormat().GetPixelFormat() ||
            std::fabs(format.GetFrameRate() * rateScale - rate) > 1e-6 ||
            (fields != referenceFields && (single != WholeFrame || m_deInterlace != DeInterlace_None))) {
            continue;
        }
        const double cost = (fields == referenceFields  ? 0
                             : fields == Interlace_None ? 0.1
                                                        : 0.5) +
                            GetDistance(width * scale.GetRx(), dib.GetSquareWidth() * aspectScale) +
                            GetDistance(height * scale.GetRy(), std::abs(dib.GetHeight()));
        if (cost < lowestCost) {
            lowestCost = cost;
            chosen = &format;
            chosenFields = fields;
        }
    }
    if (!chosen) {
        return;
    }
    const CDIBFormat& dib = chosen->GetDIBFormat();
    const O2DLtScale toReference(width / (dib.GetSquareWidth() * aspectScale), height / std::abs(dib.GetHeight()));
    m_placement.transform = toReference + m_placement.transform;
    m_source.format = *chosen;
    m_sourceFields = chosenFields;
}

void CVideoNode::AdjustSourceFields() {
    ForEachChild(*this, [](CVideoNode& child) { child.AdjustSourceFields(); });
}

// Lines between those of a field are made by the transform that follows anyway.
void CFileSourceNode::AdjustSourceFields() {
    if (m_sourceFields != Interlace_None && m_wantedFields == Interlace_None && m_field != WholeFrame &&
        m_deInterlace == DeInterlace_FieldInterpolate && !m_placement.transform.IsIdentity() &&
        m_placement.clip.IsEmpty()) {
        m_wantedFields = OnlyField(m_field);
        m_placement.transform = GetFieldPlacement(m_field) + m_placement.transform;
    }
}

void CFormatNode::ApplyNativeFormat() {
    GetChild()->AllowNativeFormat(std::find(m_formats.begin(), m_formats.end(), PixelFormat::Dv) != m_formats.end());
}

bool CFileSourceNode::AllowNativeFormat(bool accepted) {
    m_source.isNative = accepted && m_sourceFields == m_wantedFields && m_placement.IsIdentity();
    return m_source.isNative;
}

// --- Effects -------------------------------------------------------------------------------------------------------
void CVideoNode::SimplifyEffects() {
    ForEachChild(*this, [](CVideoNode& child) { child.SimplifyEffects(); });
}

// The effects of a layer that is nothing but another blend's layer join those of that blend.
void CBlendNode::SimplifyEffects() {
    CVideoNode::SimplifyEffects();
    if (!m_effects) {
        return;
    }
    if (GetLeftSibling() && Covers() && !m_effects->IsTemporal() && !IsKilledAfterEffects() &&
        m_placement.IsIdentity() && m_layerPlacement.IsIdentity() && GetParent()->AddEffect(m_effects)) {
        return;
    }
    m_effects->Simplify();
    if (m_effects->IsIdentity()) {
        m_effects.reset();
    }
}

bool CBlendNode::AddEffect(std::unique_ptr<CEffectNode>& effects) {
    if (m_timeOffsets.size() > 1) {
        return false; // each of the layers has its own
    }
    if (m_effects) {
        auto group = std::make_unique<CEffectNode>(BYTE{255});
        group->AddChild(effects.release());
        group->AddChild(m_effects.release());
        effects = std::move(group);
    }
    m_effects = std::move(effects);
    return true;
}

// --- One transform for a layer -------------------------------------------------------------------------------------
void CVideoNode::FoldLayerTransforms() {
    ForEachChild(*this, [](CVideoNode& child) { child.FoldLayerTransforms(); });
}

// The blend draws the layer through the transform, which would otherwise take a picture of its own.
void CBlendNode::FoldLayerTransforms() {
    CVideoNode::FoldLayerTransforms();
    Placement placement;
    if (m_effects || !GetLayer() || m_timeOffsets.size() > 1 ||
        !GetLayer()->ExtractTransform(placement, IsCutByBlend()) || placement.IsIdentity()) {
        return;
    }
    m_placement.quality = std::min(m_placement.quality, placement.quality);
    placement.Append(m_layerPlacement, false);
    m_layerPlacement = placement;
    Field kill = m_kill;
    if (IsKilledAfterEffects() && FrameToField(placement, kill)) {
        placement.Append(m_placement, false);
        m_placement.transform = placement.transform;
        m_placement.clip = placement.clip;
        m_layerPlacement = {};
        m_kill = kill;
    }
}

bool CTransformNode::ExtractTransform(Placement& placement, bool withClip) {
    if (!withClip && !m_placement.clip.IsEmpty()) {
        return false;
    }
    placement = std::exchange(m_placement, {});
    return true;
}

bool CFileSourceNode::ExtractTransform(Placement& placement, bool withClip) {
    if (!withClip && !m_placement.clip.IsEmpty()) {
        return false;
    }
    placement = std::exchange(m_placement, {});
    return true;
}

bool CProcSourceNode::ExtractTransform(Placement& placement, bool withClip) {
    if (!withClip && !m_placement.clip.IsEmpty()) {
        return false;
    }
    PassTransformToParams();
    placement = m_placement;
    m_placement = {{}, m_placement.quality, {}};
    return true;
}

// Letters and shapes that are drawn larger stay sharp. The settings may be shared: a clone takes the transform.
void CProcSourceNode::PassTransformToParams() {
    Placement ofFrame = m_placement;
    const Field kill = OtherField(m_wantedField);
    if (m_placement.transform.IsIdentity() || (kill != WholeFrame && !FieldToFrame(ofFrame))) {
        return;
    }
    const Kernel::CPtr<CSourceParams> moved(static_cast<CSourceParams*>(m_params->Clone()));
    const O2DLtPlanar offered = m_params->GetTakenTransform() + ofFrame.transform; // a clone has taken nothing yet
    O2DLtPlanar taken, back;
    if (!moved->DoTransform(offered, taken) || !taken.GetInverse(back)) {
        return;
    }
    const O2DLtPlanar rest = back + offered;
    if (kill == WholeFrame || rest.IsIdentity()) {
        m_params = moved;
        m_placement.transform = rest;
    }
}

} // namespace OrvanAV
