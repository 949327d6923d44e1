#include "app/timeline/AttributeController.h"

#include "app/document/Selections.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/SubHeader.h"

namespace TimelineUI {

using namespace Timeline;

bool AttributeController::IsPinned() const {
    return GetOwner().IsAttributePinned(m_type);
}
void AttributeController::SetPinned(bool pinned) {
    GetOwner().SetAttributePinned(m_type, pinned);
}
int AttributeController::GetChildIndent() const {
    return (GetOwner().IsClip() ? 3 : 2) * IndentStep;
}
std::unique_ptr<Header> AttributeController::CreateHeader() {
    return std::make_unique<AttributeHeader>(*this);
}

void EnvelopesController::AcceptPaster(CVisitor& paster) {
    GetOwner().GetMediaObject().GetEnvelopeGroup()->Accept(paster);
}

void EnvelopesController::Synchronise() {
    std::vector<CEnvelope*> envelopes;
    for (int kind = 0; kind < CEnvelopeGroup::SlotCount; ++kind) {
        envelopes.push_back(GetOwner().GetMediaObject().GetEnvelopeGroup()->GetEnvelope(kind));
    }
    std::erase(envelopes, nullptr);
    SynchroniseChildren(
        envelopes, [&](CEnvelope& envelope) { return std::make_unique<EnvelopeController>(GetOwner(), envelope); });
}

void EffectAttributeController::Synchronise() {
    SynchroniseChildren(std::vector<CEffectBase*>{GetOwner().GetMediaObject().GetEffectGroup()},
                        [&](CEffectBase& all) { return EffectBaseController::Create(GetOwner(), all); });
    AttributeController::Synchronise();
}

void TransitionController::Synchronise() {
    const auto& clip = static_cast<const CSource&>(GetOwner().GetTimeObject());
    std::vector transitions{clip.GetInTransition(), clip.GetOutTransition()};
    std::erase_if(transitions, [](const CTransition* transition) { return !transition->GetEnvelope(); });
    SynchroniseChildren(transitions, [&](CTransition& transition) {
        return std::make_unique<TransitionKeyframeController>(GetOwner(), transition);
    });
}

void SourceAttributeControllerWrapper::OnInserted() {
    if (auto* const source = dynamic_cast<CProcSource*>(&GetOwner().GetTimeObject())) {
        InsertChild(std::make_unique<VideoProcSourceAttributeController>(GetOwner(), *source));
    } else {
        InsertChild(std::make_unique<FileSourceAttributeController>(GetOwner()));
    }
}

bool DrawObjectsController::IsSelectedBy(const Selection& selection) const {
    const auto* const animations = dynamic_cast<const AnimationSelection*>(&selection);
    return animations && std::ranges::any_of(*animations, [&](const CAnimation* animation) {
               return GetOwner().GetTimeObject().IsParentOf(animation->GetOwnerObject());
           });
}

void DrawObjectsController::Synchronise() {
    SynchroniseChildren(GetChildren(GetOwner().GetTimeObject()), CreateObjectController);
    AttributeController::Synchronise();
}

} // namespace TimelineUI
