#include "app/document/Effects.h"

#include "app/document/Links.h"
#include "app/document/Media.h"
#include "app/document/Visitor.h"
#include "engine/audioeffects/AudioEffect.h"
#include "engine/description/RenderUsers.h"
#include "engine/effects/EffectParams.h"

#include <atomic>
#include <set>

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_SERIAL(CEffectBase, CObject, 1)
IMPLEMENT_SERIAL(CEffect, CEffectBase, 1)
IMPLEMENT_SERIAL(CEffectGroup, CEffectBase, 1)
IMPLEMENT_SERIAL(CAudioEffect, CEffect, 1)
IMPLEMENT_SERIAL(CAudioEffectGroup, CEffectGroup, 1)
IMPLEMENT_SERIAL(CVideoEffect2, CEffect, 1)
IMPLEMENT_SERIAL(CVideoEffectGroup2, CEffectGroup, 1)
IMPLEMENT_SERIAL(CVideoEffectBase, CObject, 1)
IMPLEMENT_SERIAL(CVideoEffect, CVideoEffectBase, 1)
IMPLEMENT_SERIAL(CVideoEffectGroup, CVideoEffectBase, 1)

namespace {

// Of a row with soloed effects only these.
template<class Describable, class User>
void DescribeChildren(const CEffectGroup& group, User& user) {
    User* const inner = user.BeginComposite();
    if (!inner) {
        return;
    }
    const bool isSoloing = group.GetChild()->GetSoloed() != nullptr;
    for (const CEffectBase* effect = group.GetChild(); effect; effect = effect->GetRightSibling()) {
        const auto* const describable = dynamic_cast<const Describable*>(effect);
        if (describable && (!isSoloing || effect->IsSoloed())) {
            describable->DescribeEffects(inner);
        }
    }
    inner->EndComposite();
}

template<class Group, class User>
void PushStack(const Group& group, User& user) {
    if (!group.IsMuted()) {
        auto* const effects = user.CreateEffectsComposite();
        group.DescribeEffects(effects);
        user.PushEffects(effects);
        user.ReleaseEffectsComposite(effects);
    }
}

std::uint32_t NextKey() {
    static std::atomic<std::uint32_t> last = 0;
    return ++last;
}

std::set<std::uint32_t> leftOut; // keys; of the user-interface thread

void SerializeVersion(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
}

} // namespace

void LeaveOutFrom(const CEffectBase* effect) {
    leftOut.clear();
    if (!effect) {
        return;
    }
    leftOut.insert(effect->GetKey());
    for (const CEffectBase* around = effect; around; around = around->GetParent()) {
        for (const CEffectBase* next = around->GetRightSibling(); next; next = next->GetRightSibling()) {
            leftOut.insert(next->GetKey());
        }
    }
    const CTimeObject* object = effect->GetOwnerObject();
    while (object && (object = object->GetParent())) {
        if (const CMediaObject* const media = object->GetMediaObject()) {
            leftOut.insert(media->GetEffectGroup()->GetKey());
        }
    }
}

// --- CEffectBase -----------------------------------------------------------------------------------------------------
CEffectBase::CEffectBase(CBaseObject* owner) : COwnable(owner), m_key(NextKey()) {}
CEffectBase::CEffectBase(const CEffectBase& other)
    : CBaseObject(other), OCObjectTree(other), CSoloable(other), COwnable(other), m_key(NextKey()) {}

void CEffectBase::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    OCObjectTree::Serialize(archive);
    SerializeSolo(archive);
}

bool CEffectBase::ApplyKeyModes(const CTRange& range) {
    bool moved = GetEnvelope().ApplyKeyModes(range);
    for (CEffectBase* child = GetChild(); child; child = child->GetRightSibling()) {
        moved |= child->ApplyKeyModes(range);
    }
    return moved;
}

void CEffectBase::ClearKeyModes() {
    GetEnvelope().SetKeyModes(KeyMode_Absolute, {});
    for (CEffectBase* child = GetChild(); child; child = child->GetRightSibling()) {
        child->ClearKeyModes();
    }
}

CString CEffectBase::CreateEffectName(const CString& name) const {
    struct NumberCollector : CVisitor {
        explicit NumberCollector(const CString& name) : name(name), numbered(name + u" (") {}
        Visit_Result VisitEffectBase(const CEffectBase* effect) override {
            const CString other = effect->GetStoredName();
            if (other == name) {
                used.MarkUsed(1);
            } else if (other.Left(numbered.GetLength()) == numbered) {
                used.MarkUsed(_wtoi(other.Mid(numbered.GetLength())));
            }
            return Visit_Continue;
        }
        const CString& name;
        const CString numbered;
        IntervalSet used;
    } names(name);
    names.Traverse(this);
    const int number = names.used.FirstFreeFrom(1);
    CString unique;
    unique.Format(u"%s (%d)", name, number);
    return number == 1 ? name : unique;
}

CSoloable* CEffectBase::GetSoloed() const {
    const CEffectBase* effect = GetParent() ? GetParent()->GetChild() : nullptr;
    while (effect && !effect->IsSoloed()) {
        effect = effect->GetRightSibling();
    }
    return const_cast<CEffectBase*>(effect);
}

// --- Effects and groups ----------------------------------------------------------------------------------------------
CEffect::CEffect(CBaseObject* owner, const CKeyframeEnvelope* envelope, const CString& name) : CEffectBase(owner) {
    if (envelope) {
        m_envelope = *envelope;
    }
    m_envelope.SetOwner(this);
    CNamable::SetName(name);
}
CEffect::CEffect(const CEffect& other)
    : CBaseObject(other), CEffectBase(other), CNamable(other), m_envelope(other.m_envelope) {
    m_envelope.SetOwner(this);
}

void CEffect::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffectBase::Serialize(archive);
    SerializeName(archive);
    m_envelope.Serialize(archive);
    m_envelope.SetOwner(this);
}

CEffectGroup::CEffectGroup(const CEffectGroup& other) : CBaseObject(other), CEffectBase(other), CRenamable(other) {
    for (const CEffectBase* child = other.GetChild(); child; child = child->GetRightSibling()) {
        AddEffect(child->Clone());
    }
}

void CEffectGroup::AddEffect(std::unique_ptr<CEffectBase> effect) {
    effect->SetOwner(this);
    AddChild(effect.release());
}

void CEffectGroup::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffectBase::Serialize(archive);
    SerializeName(archive);
    for (CEffectBase* child = GetChild(); child; child = child->GetRightSibling()) {
        child->SetOwner(this);
    }
}

// --- Sound -----------------------------------------------------------------------------------------------------------
void CAudioEffect::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffect::Serialize(archive);
}
void CAudioEffect::DescribeEffects(CAudioEffectUser* user) const {
    CAudioEffectEnvelope params;
    FillEngineEnvelope(GetEnvelope(), params);
    if (!IsMuted() && params.GetDefaultParams()) {
        user->AddEffect(&params, GetKey());
    }
}

CAudioEffectGroup::CAudioEffectGroup(CBaseObject* owner) : CEffectGroup(owner), m_mix(this) {}
CAudioEffectGroup::CAudioEffectGroup(const CAudioEffectGroup& other)
    : CBaseObject(other), CEffectGroup(other), CAudioEffectBase(other), m_mix(other.m_mix) {
    m_mix.SetOwner(this);
}
void CAudioEffectGroup::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffectGroup::Serialize(archive);
    m_mix.Serialize(archive);
}
void CAudioEffectGroup::DescribeEffects(CAudioEffectUser* user) const {
    if (!IsMuted() && GetChild()) {
        user->PushMixEnvelope(&m_mix.GetFunction());
        DescribeChildren<CAudioEffectBase>(*this, *user);
        user->PopMixEnvelope();
    }
}
void CAudioEffectGroup::PushEffects(CAudioRenderUser* user) const {
    PushStack(*this, *user);
}
void CAudioEffectGroup::PopEffects(CAudioRenderUser* user) const {
    if (!IsMuted()) {
        user->PopEffects();
    }
}

// --- Picture ---------------------------------------------------------------------------------------------------------
CVideoEffect2::CVideoEffect2(const CVideoEffect& old)
    : CVideoEffect2(old.GetOwner(), &old.GetEnvelope(), old.GetStoredName()) {
    SetMuted(old.IsMuted());
    SetSoloed(old.IsSoloed());
}
void CVideoEffect2::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffect::Serialize(archive);
}
void CVideoEffect2::DescribeEffects(CVideoEffectUser* user) const {
    CParamsEnvelope<CEffectParams, CEffectOp> params;
    FillEngineEnvelope(GetEnvelope(), params);
    if (!IsMuted() && !leftOut.contains(GetKey()) && params.GetDefaultParams()) {
        user->PushScale(GetEnvelope().GetSpatialScale());
        user->AddEffect(&params, GetKey(), nullptr);
        user->PopScale();
    }
}

CVideoEffectGroup2::CVideoEffectGroup2(CBaseObject* owner) : CEffectGroup(owner), m_opacity(this) {}
CVideoEffectGroup2::CVideoEffectGroup2(const CVideoEffectGroup2& other)
    : CBaseObject(other), CEffectGroup(other), CVideoEffectBase2(other), m_opacity(other.m_opacity) {
    m_opacity.SetOwner(this);
}
CVideoEffectGroup2::CVideoEffectGroup2(const CVideoEffectGroup& old)
    : CEffectGroup(old.GetOwner()), m_opacity(old.GetEnvelope()) {
    m_opacity.SetOwner(this);
    SetMuted(old.IsMuted());
    SetSoloed(old.IsSoloed());
    SetName(old.GetName());
    for (const CVideoEffectBase* child = old.GetChild(); child; child = child->GetRightSibling()) {
        if (const auto* const effect = dynamic_cast<const CVideoEffect*>(child)) {
            AddEffect(std::make_unique<CVideoEffect2>(*effect));
        } else if (const auto* const group = dynamic_cast<const CVideoEffectGroup*>(child)) {
            AddEffect(std::make_unique<CVideoEffectGroup2>(*group));
        }
    }
}
void CVideoEffectGroup2::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CEffectGroup::Serialize(archive);
    m_opacity.Serialize(archive);
}
void CVideoEffectGroup2::DescribeEffects(CVideoEffectUser* user) const {
    if (!IsMuted() && GetChild() && !leftOut.contains(GetKey())) {
        user->PushOpacityEnvelope(&m_opacity.GetFunction());
        DescribeChildren<CVideoEffectBase2>(*this, *user);
        user->PopOpacityEnvelope();
    }
}
void CVideoEffectGroup2::PushEffects(CVideoRenderUser* user) const {
    PushStack(*this, *user);
}
void CVideoEffectGroup2::PopEffects(CVideoRenderUser* user) const {
    if (!IsMuted()) {
        user->PopEffects();
    }
}

// --- As the oldest films store them ----------------------------------------------------------------------------------
void CVideoEffectBase::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    OCObjectTree::Serialize(archive);
    SerializeSolo(archive);
}
void CVideoEffect::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CVideoEffectBase::Serialize(archive);
    SerializeName(archive);
    m_envelope.Serialize(archive);
}
void CVideoEffectGroup::Serialize(CArchive& archive) {
    SerializeVersion(archive);
    CVideoEffectBase::Serialize(archive);
    SerializeName(archive);
    m_opacity.Serialize(archive);
}

} // namespace Timeline
