#include "app/timeline/SubController.h"

#include "app/document/SelectionCreators.h"
#include "app/timeline/EnvelopeStrip.h"
#include "app/timeline/FileSourceStrip.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/SubHeader.h"
#include "app/timeline/Texts.h"
#include "ui/program/Program.h"

namespace TimelineUI {

using namespace Timeline;

namespace {

template<class Creator, class Object>
bool IsAmong(const Selection& selection, const Object& object) {
    PtrSelection<Object> objects;
    Creator creator(objects);
    if (!selection.HoldsTimeObjects()) { // there may be thousands of those
        selection.Traverse(creator);
    }
    return objects.Contains(&object);
}

} // namespace

int SubController::GetImageIndex(bool muted) const {
    return m_owner.GetImageIndex(muted);
}
bool SubController::IsClipRow() const {
    return m_owner.IsClipRow();
}
std::unique_ptr<Header> SubController::CreateHeader() {
    return std::make_unique<SubHeader>(*this, false);
}
std::unique_ptr<Strip> SubController::CreateStrip() {
    return std::make_unique<SubStrip>(*this);
}

// --- Envelopes -------------------------------------------------------------------------------------------------------
CString EnvelopeController::GetName() const {
    return m_envelope.GetName();
}
CMutable* EnvelopeController::GetMutable() const {
    return &m_envelope;
}
std::unique_ptr<Selection> EnvelopeController::CreateSelection() const {
    return SelectionOf(m_envelope);
}
bool EnvelopeController::IsSelectedBy(const Selection& selection) const {
    return IsAmong<EnvelopeSelectionCreator>(selection, m_envelope);
}
void EnvelopeController::AcceptPaster(CVisitor& paster) {
    m_envelope.Accept(paster);
}
bool EnvelopeController::IsCurve() const {
    return dynamic_cast<const CNodeEnvelope*>(&m_envelope) != nullptr;
}
std::unique_ptr<Strip> EnvelopeController::CreateStrip() {
    return IsCurve() ? std::make_unique<NodeEnvelopeStrip>(*this) : std::make_unique<EnvelopeStrip>(*this);
}

// --- Effects ---------------------------------------------------------------------------------------------------------
std::unique_ptr<Controller> EffectBaseController::Create(ObjectController& owner, CEffectBase& effect) {
    if (auto* const group = dynamic_cast<CEffectGroup*>(&effect)) {
        return std::make_unique<EffectGroupController>(owner, *group);
    }
    return std::make_unique<EffectController>(owner, static_cast<CEffect&>(effect));
}
CEnvelope* EffectBaseController::GetEnvelope() const {
    return &m_effect.GetEnvelope();
}
CString EffectBaseController::GetName() const {
    return m_effect.GetName();
}
CSoloable* EffectBaseController::GetSoloable() const {
    return &m_effect;
}
std::unique_ptr<Selection> EffectBaseController::CreateSelection() const {
    return SelectionOf(m_effect);
}
bool EffectBaseController::IsSelectedBy(const Selection& selection) const {
    return IsAmong<EffectBaseSelectionCreator>(selection, m_effect);
}
void EffectBaseController::AcceptPaster(CVisitor& paster) {
    m_effect.Accept(paster);
}
std::unique_ptr<Header> EffectBaseController::CreateHeader() {
    return std::make_unique<SubHeader>(*this, true);
}

EffectController::EffectController(ObjectController& owner, CEffect& effect) : EffectBaseController(owner, effect) {}
std::unique_ptr<Strip> EffectController::CreateStrip() {
    return std::make_unique<EnvelopeStrip>(*this);
}

EffectGroupController::EffectGroupController(ObjectController& owner, CEffectGroup& group)
    : EffectBaseController(owner, group) {
    SetNoOwnRow(!group.GetParent()); // that one is all effects of the object
}
CRenamable* EffectGroupController::GetRenamable() const {
    return &static_cast<CEffectGroup&>(GetEffect());
}
void EffectGroupController::Synchronise() {
    SynchroniseChildren(GetChildren(GetEffect()), [&](CEffectBase& effect) { return Create(GetOwner(), effect); });
    EffectBaseController::Synchronise();
}
std::unique_ptr<Strip> EffectGroupController::CreateStrip() {
    return std::make_unique<EffectGroupStrip>(*this);
}

// --- Transitions -----------------------------------------------------------------------------------------------------
CEnvelope* TransitionKeyframeController::GetEnvelope() const {
    return m_transition.GetEnvelope();
}
CString TransitionKeyframeController::GetName() const {
    return m_transition.GetName();
}
std::unique_ptr<Selection> TransitionKeyframeController::CreateSelection() const {
    return std::make_unique<TransitionSelection>(m_transition);
}
bool TransitionKeyframeController::IsSelectedBy(const Selection& selection) const {
    const auto* const transitions = dynamic_cast<const TransitionSelection*>(&selection);
    return transitions && transitions->Contains(&m_transition);
}
void TransitionKeyframeController::AcceptPaster(CVisitor& paster) {
    m_transition.Accept(paster);
}
std::unique_ptr<Strip> TransitionKeyframeController::CreateStrip() {
    return std::make_unique<TransitionKeyframeStrip>(*this);
}

// --- Clips -----------------------------------------------------------------------------------------------------------
std::unique_ptr<Selection> SourceAttributeController::CreateSelection() const {
    return GetOwner().CreateSelection();
}
bool SourceAttributeController::IsSelectedBy(const Selection& selection) const {
    return GetOwner().IsSelectedBy(selection);
}

CString FileSourceAttributeController::GetName() const {
    return LoadResourceString(IDS_IN_OUT_POINTS);
}
std::unique_ptr<Strip> FileSourceAttributeController::CreateStrip() {
    return std::make_unique<FileSourceStrip>(*this);
}

VideoProcSourceAttributeController::VideoProcSourceAttributeController(ObjectController& clip, CProcSource& source)
    : SourceAttributeController(clip), m_source(source) {
    SetMinimised(true);
}
CString VideoProcSourceAttributeController::GetName() const {
    return LoadResourceString(IDS_CLIP_KEYFRAMES);
}
CEnvelope* VideoProcSourceAttributeController::GetEnvelope() const {
    return &m_source.GetParamsEnvelope();
}
std::unique_ptr<Strip> VideoProcSourceAttributeController::CreateStrip() {
    return std::make_unique<ProcSourceStrip>(*this);
}

} // namespace TimelineUI
