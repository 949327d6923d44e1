#pragma once

// The folders that can be opened below an object, one for each type of attribute. A folder has no height of its own:
// its header is a column beside the rows in it, with buttons that hide and pin them.

#include "app/timeline/SubController.h"

namespace TimelineUI {

class AttributeController : public SubController {
public:
    AttributeType GetType() const { return m_type; }
    virtual bool IsEmpty() const { return !GetChild(); } // then it closes by itself
    virtual bool IsSelectable() const { return true; }   // false: what is selected in it is seen without it, too
    bool IsPinned() const;
    void SetPinned(bool pinned);

    int GetDefaultRowHeight() const override { return 0; }
    int GetChildIndent() const override;

protected:
    AttributeController(ObjectController& owner, AttributeType type) : SubController(owner), m_type(type) {}
    bool IsRowGroup() const override { return true; }
    std::unique_ptr<Header> CreateHeader() override;

private:
    const AttributeType m_type;
};

class EnvelopesController : public AttributeController {
public:
    explicit EnvelopesController(ObjectController& owner) : AttributeController(owner, AttributeType::Envelopes) {}
    bool IsEmpty() const override { return false; }
    void AcceptPaster(Timeline::CVisitor& paster) override;
    void Synchronise() override;
};

class EffectAttributeController : public AttributeController {
public:
    explicit EffectAttributeController(ObjectController& owner) : AttributeController(owner, AttributeType::Effects) {}
    bool IsEmpty() const override { return !GetChild()->GetChild(); }
    void Synchronise() override;
};

class TransitionController : public AttributeController {
public:
    explicit TransitionController(ObjectController& clip) : AttributeController(clip, AttributeType::Transitions) {}
    bool IsSelectable() const override { return false; }
    void Synchronise() override;
};

// Around the one row that stands for the clip itself.
class SourceAttributeControllerWrapper : public AttributeController {
public:
    explicit SourceAttributeControllerWrapper(ObjectController& clip)
        : AttributeController(clip, AttributeType::ClipRows) {}
    bool IsSelectable() const override { return false; }

protected:
    void OnInserted() override;
};

class DrawObjectsController : public AttributeController {
public:
    explicit DrawObjectsController(ObjectController& title) : AttributeController(title, AttributeType::DrawObjects) {}
    bool IsSelectedBy(const Selection& selection) const override; // by an animation of one of them
    void Synchronise() override;
};

} // namespace TimelineUI
