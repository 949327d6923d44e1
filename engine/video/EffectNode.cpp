#include "engine/video/EffectNode.h"

#include "engine/video/RenderHelpers.h"

namespace OrvanAV {

// Whether one of the children, or all of them, are something.
template<class F>
static bool HasChild(const CEffectNode& node, F is) {
    for (const CEffectNode* child = node.GetChild(); child; child = child->GetRightSibling()) {
        if (is(*child)) {
            return true;
        }
    }
    return false;
}

bool CEffectNode::IsIdentity() const {
    return m_alpha == 0 || !HasChild(*this, [](const CEffectNode& child) { return !child.IsIdentity(); });
}
bool CEffectNode::IsFieldSeparable() const {
    return !HasChild(*this, [](const CEffectNode& child) { return !child.IsFieldSeparable(); });
}
bool CEffectNode::IsDrawing() const {
    return HasChild(*this, [](const CEffectNode& child) { return child.IsDrawing(); });
}
bool CEffectNode::ChangesOpacity() const {
    return m_alpha != 0 && HasChild(*this, [](const CEffectNode& child) { return child.ChangesOpacity(); });
}
bool CEffectNode::IsTemporal() const {
    return HasChild(*this, [](const CEffectNode& child) { return child.IsTemporal(); });
}

int CEffectNode::GetEffectCount() const {
    int count = 0;
    for (const CEffectNode* child = GetChild(); child; child = child->GetRightSibling()) {
        count += child->GetEffectCount();
    }
    return count;
}

bool CEffectNode::IsEqual(const CEffectNode& other) const {
    const CEffectNode* mine = GetChild();
    const CEffectNode* others = other.GetChild();
    while (mine && others && mine->IsEqual(*others)) {
        mine = mine->GetRightSibling();
        others = others->GetRightSibling();
    }
    return m_alpha == other.m_alpha && !mine && !others;
}

CRect CEffectNode::GetAffectedRect(const CRect& rect) const {
    CRect affected = rect;
    for (const CEffectNode* child = IsIdentity() ? nullptr : GetChild(); child; child = child->GetRightSibling()) {
        affected = child->GetAffectedRect(affected);
    }
    return affected | rect;
}

// --- Transforms ----------------------------------------------------------------------------------------------------
// What one effect leaves out the others are not offered. It ends with what all accept, or with nothing when they cannot
// agree.
O2DLtPlanar CEffectNode::GetAcceptedTransform(const O2DLtPlanar& offered) const {
    O2DLtPlanar accepted = offered;
    for (int walk = 0; walk < 10; ++walk) {
        const O2DLtPlanar before = accepted;
        for (const CEffectNode* child = GetChild(); child; child = child->GetRightSibling()) {
            accepted = child->GetAcceptedTransform(accepted);
        }
        if (accepted.IsAlmostEqual(before, 1e-6)) {
            return before;
        }
    }
    return {};
}

void CEffectNode::ApplyTransform(const O2DLtPlanar& accepted) {
    for (CEffectNode* child = GetChild(); child; child = child->GetRightSibling()) {
        child->ApplyTransform(accepted);
    }
}

// --- Simplifying ---------------------------------------------------------------------------------------------------
void CEffectNode::Simplify() {
    PushDownAlpha();
    Flatten();
    MergeAdjacent();
    RemoveIdentities();
}

void CEffectNode::PushDownAlpha() {
    if (GetChildCount() == 1 && GetChild()->AbsorbAlpha(m_alpha)) {
        m_alpha = 255;
    }
    for (CEffectNode* child = GetChild(); child; child = child->GetRightSibling()) {
        child->PushDownAlpha();
    }
}

bool CEffectNode::AbsorbAlpha(BYTE alpha) {
    m_alpha = Div255(m_alpha * alpha);
    return true;
}

void CEffectNode::Flatten() {
    for (CEffectNode* child = GetChild(); child;) {
        CEffectNode* const next = child->GetRightSibling();
        child->Flatten();
        if (child->IsDissolvable()) {
            while (CEffectNode* const inner = child->GetChild()) {
                inner->Detach(); // a node takes none of its own as a sibling
                child->InsertLsibling(inner);
            }
            delete child;
        }
        child = next;
    }
}

void CEffectNode::MergeAdjacent() {
    for (CEffectNode* child = GetChild(); child; child = child->GetRightSibling()) {
        child->MergeAdjacent();
        while (child->GetRightSibling() && child->MergeWith(*child->GetRightSibling())) {
            delete child->GetRightSibling();
        }
    }
}

void CEffectNode::RemoveIdentities() {
    for (CEffectNode* child = GetChild(); child;) {
        CEffectNode* const next = child->GetRightSibling();
        if (child->IsIdentity()) {
            delete child;
        }
        child = next;
    }
}

// --- One effect ----------------------------------------------------------------------------------------------------
// A set that was made from another one knows neither its time nor the transform that it had taken over.
static CEffectParams* Continuing(CEffectParams* made, const CEffectParams& from) {
    static_cast<CVideoParams&>(*made) = from;
    made->SetObjectTime(from.GetObjectTime());
    return made;
}

bool CEffectLeaf::IsIdentity() const {
    return m_alpha == 0 || !m_params || m_params->IsIdentity();
}
bool CEffectLeaf::IsFieldSeparable() const {
    return !m_params || !m_params->UsesVerticalCoherence();
}
bool CEffectLeaf::IsDrawing() const {
    return m_params && m_params->IsDrawing();
}
bool CEffectLeaf::ChangesOpacity() const {
    return m_alpha != 0 && m_params && m_params->ChangesOpacity();
}
bool CEffectLeaf::IsTemporal() const {
    return m_params && m_params->IsTemporal();
}

bool CEffectLeaf::IsEqual(const CEffectNode& other) const {
    const auto* const leaf = dynamic_cast<const CEffectLeaf*>(&other);
    return leaf && leaf->m_alpha == m_alpha && !leaf->m_params == !m_params &&
           (!m_params || *leaf->m_params == *m_params);
}

CRect CEffectLeaf::GetAffectedRect(const CRect& rect) const {
    return IsIdentity() ? rect : rect | m_params->GetAffectedRect(rect);
}

O2DLtPlanar CEffectLeaf::GetAcceptedTransform(const O2DLtPlanar& offered) const {
    if (!m_params) {
        return offered;
    }
    const Kernel::CPtr<CParams> tried(m_params->Clone());
    O2DLtPlanar accepted;
    return static_cast<CEffectParams*>(tried.Get())->DoTransform(offered, accepted) ? accepted : O2DLtPlanar();
}

void CEffectLeaf::ApplyTransform(const O2DLtPlanar& accepted) {
    if (m_params) {
        m_params = Continuing(static_cast<CEffectParams*>(m_params->Clone()), *m_params); // others may hold the set
        O2DLtPlanar taken;
        m_params->DoTransform(accepted, taken);
    }
}

bool CEffectLeaf::AbsorbAlpha(BYTE alpha) {
    const Kernel::CPtr<CEffectParams> mixed = m_params ? m_params->Mix(alpha / 255.0) : nullptr;
    if (mixed) {
        m_params = Continuing(mixed, *m_params);
    }
    return mixed;
}

bool CEffectLeaf::MergeWith(const CEffectNode& next) {
    const auto* const leaf = dynamic_cast<const CEffectLeaf*>(&next);
    const Kernel::CPtr<CEffectParams> merged =
        leaf && leaf->m_params && m_params ? m_params->Merge(leaf->m_params) : nullptr;
    if (merged) {
        m_params = merged;
    }
    return merged;
}

} // namespace OrvanAV
