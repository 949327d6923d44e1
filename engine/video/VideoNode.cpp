#include "engine/video/VideoNode.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

// --- Trees ---------------------------------------------------------------------------------------------------------
CVideoNode* InsertAbove(CVideoNode* node, CVideoNode* newParent) {
    if (!newParent) {
        return node;
    }
    if (node->GetParent()) {
        node->InsertLsibling(newParent);
    }
    newParent->AddChild(node);
    return newParent;
}

CVideoNode* InsertTransformAbove(CVideoNode* node, const O2DLtPlanar& transform, ResampleOption::Type quality) {
    return transform.IsIdentity() ? node : InsertAbove(node, new CTransformNode({transform, quality, {}}));
}

void CLinCombNode::AddInput(CVideoNode* node, double weight) {
    AddChild(node);
    m_weights.push_back(weight);
}

CBlendNode::CBlendNode(const CompositorState& compositor, int compositorValue)
    : m_mode(LayerBlend_Normal), m_opacity(255), m_isCompositorLayer(true) {
    if (compositor.params->IsBlender(m_mode)) {
        m_opacity = static_cast<BYTE>(std::clamp(std::lround(compositor.progress * 255), 0l, 255l));
        return;
    }
    m_compositor = compositor.params;
    m_compositorOp = compositor.op;
    m_progress = compositor.progress;
    m_compositorValue = compositorValue;
}

CBlendNode::~CBlendNode() = default;

void CBlendNode::AddLayer(CTPos timeOffset, CVideoNode* node) {
    m_timeOffsets.push_back(timeOffset);
    AddChild(node);
}

std::unique_ptr<CEffectNode> CBlendNode::SetEffects(std::unique_ptr<CEffectNode> effects) {
    return std::exchange(m_effects, std::move(effects));
}

void CBlendNode::AppendTransform(const O2DLtPlanar& transform) {
    m_placement.transform += transform;
    m_placement.clip.Transform(transform);
}

CFileSourceNode::CFileSourceNode(const MediaSource& source, std::vector<CVideoStreamInfo> formats,
                                 const CVideoStreamInfo& reference, Field field, DeInterlaceMethod deInterlace,
                                 int shiftMode, const Placement& placement)
    : m_source(source), m_formats(std::move(formats)), m_reference(reference), m_field(field),
      m_deInterlace(deInterlace), m_shiftMode(shiftMode), m_sourceFields(reference.GetInterlacingType()),
      m_placement(placement) {
    m_source.format = m_formats.front();
}

// --- Texts for people ----------------------------------------------------------------------------------------------
static CString Describe(const O2DLtPlanar& transform) {
    const Kernel::CMatrix m = transform.GetMatrix();
    CString text;
    text.Format(u"(%.2lf, %.2lf, %.2lf | %.2lf, %.2lf, %.2lf | %.2lf, %.2lf, %.2lf)", m.M11, m.M12, m.M13, m.M21, m.M22,
                m.M23, m.M31, m.M32, m.M33);
    return text;
}

void CVideoNode::DumpTree(CString& text, int depth) const {
    for (int i = 0; i < depth; ++i) {
        text += u"| ";
    }
    text += u"- " + Describe() + u"\n";
    for (const CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        child->DumpTree(text, depth + 1);
    }
}

CString CWeaveNode::Describe() const {
    CString text;
    text.Format(u"Weave: interlacing=%d", m_interlacing);
    return text;
}

CString CKillNode::Describe() const {
    CString text;
    text.Format(u"Kill: m_kill=%d", m_kill);
    return text;
}

CString CTransformNode::Describe() const {
    return u"Transform: " + OrvanAV::Describe(m_placement.transform);
}

CString CLinCombNode::Describe() const {
    CString text = u"LinComb: coeffs={";
    for (std::size_t i = 0; i < m_weights.size(); ++i) {
        text.AppendFormat(i == 0 ? u"%.2lf" : u", %.2lf", m_weights[i]);
    }
    return text + u"}";
}

CString CBlendNode::Describe() const {
    CString text;
    text.Format(u"Blend: FX=%d, Killpos=%s, vkill=%d, opacity=%u, m_lt1=%s, m_lt2=%s", m_effects ? 1 : 0,
                IsKilledAfterEffects() ? u"PostFX" : u"None", m_kill, m_opacity,
                OrvanAV::Describe(m_layerPlacement.transform), OrvanAV::Describe(m_placement.transform));
    return text;
}

// Which field comes first, 2 without fields; 3 and 4 are single ones.
static int NumberOf(InterlaceType fields) {
    return fields == Interlace_TopOnly || fields == Interlace_BottomOnly ? int{fields} : int{GetFirstField(fields)};
}

CString CFileSourceNode::Describe() const {
    CString text;
    text.Format(u"File: %s, frame %ld, field %d, ix=(%d, %d), lt=%s", m_source.fileName, m_source.frame, m_field,
                NumberOf(m_sourceFields), NumberOf(m_wantedFields), OrvanAV::Describe(m_placement.transform));
    return text;
}

// --- What shows ----------------------------------------------------------------------------------------------------
static bool HasInverse(const O2DLtPlanar& transform) {
    O2DLtPlanar inverse;
    return transform.GetInverse(inverse);
}

bool CVideoNode::IsVisible() const {
    for (const CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        if (child->IsVisible()) {
            return true;
        }
    }
    return false;
}

bool CVideoNode::HasFields() const {
    for (const CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        if (child->HasFields()) {
            return true;
        }
    }
    return false;
}

bool CTransformNode::IsVisible() const {
    return HasInverse(m_placement.transform) && GetChild()->IsVisible();
}

bool CFileSourceNode::IsVisible() const {
    return HasInverse(m_placement.transform);
}

bool CProcSourceNode::IsVisible() const {
    return HasInverse(m_placement.transform);
}

bool CBlendNode::IsVisible() const {
    if (GetBackground()->IsVisible() || (m_effects && m_effects->IsDrawing())) {
        return true;
    }
    const bool isDrawn =
        HasInverse(m_placement.transform) && HasInverse(m_layerPlacement.transform) && (m_compositor || m_opacity != 0);
    for (const CVideoNode* layer = isDrawn ? GetLayer() : nullptr; layer; layer = layer->GetRightSibling()) {
        if (layer->IsVisible()) {
            return true;
        }
    }
    return false;
}

// --- Coverage ------------------------------------------------------------------------------------------------------
static bool Contains(const O2DDblRect& outer, const O2DDblRect& inner) {
    return inner.IsRectEmpty() || (outer.left <= inner.left && outer.right >= inner.right && outer.top <= inner.top &&
                                   outer.bottom >= inner.bottom);
}

static O2DDblRect Intersection(const O2DDblRect& a, const O2DDblRect& b) {
    const O2DDblRect both(std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                          std::min(a.bottom, b.bottom));
    return both.IsRectEmpty() ? O2DDblRect() : both;
}

static O2DDblRect Union(const O2DDblRect& a, const O2DDblRect& b) {
    return a.IsRectEmpty()   ? b
           : b.IsRectEmpty() ? a
                             : O2DDblRect(std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
                                          std::max(a.bottom, b.bottom));
}

// All of a picture's pixels, also when an edge lies a rounding error beside them.
constexpr double Tolerance = 0.01;
bool Coverage::Hides(const Coverage& below) const {
    O2DDblRect whole(std::ceil(opaque.left - Tolerance), std::ceil(opaque.top - Tolerance),
                     std::floor(opaque.right + Tolerance), std::floor(opaque.bottom + Tolerance));
    O2DDblRect touched = below.extent;
    touched.Inflate(-Tolerance, -Tolerance);
    return Contains(whole, touched.IsRectEmpty() ? O2DDblRect() : O2DDblRect(touched.RoundOut()));
}

// False where perspective could bend it out of sight.
bool Coverage::Place(const Placement& placement) {
    if (!placement.transform.IsAffine()) {
        return false;
    }
    O2DPolyDblPolygon corners(extent);
    corners.Transform(placement.transform);
    extent = extent.IsRectEmpty() ? O2DDblRect() : corners.GetBBox();
    if (placement.transform.IsScaleOrTranslate()) {
        opaque = placement.transform.ApplyTo(opaque);
        opaque.NormalizeRect();
    } else {
        opaque = {};
    }
    if (!placement.clip.IsEmpty()) {
        const O2DDblRect clip = placement.clip.GetBBox();
        opaque = placement.clip == O2DPolyDblPolygon(clip) ? Intersection(opaque, clip) : O2DDblRect();
        extent = Intersection(extent, clip);
    }
    return true;
}

void Coverage::Scale(double vertically) {
    for (O2DDblRect* const rect : {&opaque, &extent}) {
        rect->top *= vertically;
        rect->bottom *= vertically;
    }
}

bool CVideoNode::GetCoverage(Coverage&) const {
    return false;
}

bool CNullNode::GetCoverage(Coverage& coverage) const {
    coverage = {};
    return true;
}

bool CWeaveNode::GetCoverage(Coverage& coverage) const {
    Coverage second;
    if (!GetChild()->GetCoverage(coverage) || !GetChild()->GetRightSibling()->GetCoverage(second)) {
        return false;
    }
    coverage = {Intersection(coverage.opaque, second.opaque), Union(coverage.extent, second.extent)};
    coverage.Scale(2);
    return true;
}

bool CKillNode::GetCoverage(Coverage& coverage) const {
    if (!GetChild()->GetCoverage(coverage)) {
        return false;
    }
    coverage.Scale(m_kill == WholeFrame ? 1 : 0.5);
    return true;
}

bool CTransformNode::GetCoverage(Coverage& coverage) const {
    return GetChild()->GetCoverage(coverage) && coverage.Place(m_placement);
}

bool CLinCombNode::GetCoverage(Coverage& coverage) const {
    coverage = {};
    double sum = 0;
    std::size_t index = 0;
    for (const CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        Coverage next;
        if (!child->GetCoverage(next)) {
            return false;
        }
        coverage.opaque = index == 0 ? next.opaque : Intersection(coverage.opaque, next.opaque);
        coverage.extent = Union(coverage.extent, next.extent);
        sum += m_weights[index++];
    }
    return std::fabs(sum - 1) < 0.001;
}

bool CFileSourceNode::GetCoverage(Coverage& coverage) const {
    const CDIBFormat& format = m_reference.GetDIBFormat();
    const double width = format.GetWidth(), height = std::abs(format.GetHeight());
    const O2DDblRect& crop = m_source.crop;
    coverage.extent = {width * crop.left, height * crop.top, width * crop.right, height * crop.bottom};
    coverage.opaque = IsDrawnWithAlpha(format.GetPixelFormat()) ? O2DDblRect() : coverage.extent;
    coverage.Scale(GetSingleField(m_wantedFields) == WholeFrame ? 1 : 0.5);
    return coverage.Place(m_placement);
}

bool CBlendNode::GetCoverage(Coverage& coverage) const {
    Coverage layer;
    if (m_mode != LayerBlend_Normal || m_compositor || !GetBackground()->GetCoverage(coverage) ||
        !GetLayerCoverage(layer)) {
        return false;
    }
    coverage.extent = Union(coverage.extent, layer.extent);
    if (m_opacity == 255 && !Contains(coverage.opaque, layer.opaque)) {
        coverage.opaque = layer.opaque;
    }
    return true;
}

bool CBlendNode::GetLayerCoverage(Coverage& coverage) const {
    if (!GetLayer()) {
        coverage = {};
        return true;
    }
    if ((m_effects && m_effects->IsTemporal()) || !GetLayer()->GetCoverage(coverage)) {
        return false;
    }
    if (m_effects && !m_effects->IsIdentity()) {
        if (m_effects->ChangesOpacity()) {
            coverage.opaque = {};
        }
        coverage.extent = Union(coverage.extent, m_effects->GetAffectedRect(coverage.extent.RoundOut()));
    }
    if (!coverage.Place(m_layerPlacement)) {
        return false;
    }
    coverage.Scale(IsKilledAfterEffects() ? 0.5 : 1);
    return coverage.Place(m_placement);
}

} // namespace OrvanAV
