#pragma once

// Controllers of the rows that show what belongs to an object: its envelopes, effects and transitions, the whole file
// of a clip. They stand in the folders of AttributeController.h. How high they are is forgotten when they close.

#include "app/timeline/Controller.h"

namespace Timeline {
class CEffect;
class CEffectBase;
class CEffectGroup;
class CProcSource;
class CTransition;
} // namespace Timeline

namespace TimelineUI {

class ObjectController;

class SubController : public Controller {
public:
    ObjectController& GetOwner() const { return m_owner; }
    virtual Timeline::CEnvelope* GetEnvelope() const { return nullptr; } // whose keys the row shows

    int GetImageIndex(bool muted) const override;
    bool IsClipRow() const override;
    bool IsCollapsed() const override { return m_collapsed; }
    void SetCollapsed(bool collapsed) override { m_collapsed = collapsed; }
    bool IsMinimised() const override { return m_minimised; }
    void SetMinimised(bool minimised) override { m_minimised = minimised; }
    int GetRowHeight() const override { return m_rowHeight ? m_rowHeight : GetDefaultRowHeight(); }
    void SetRowHeight(int height) override { m_rowHeight = height; }
    int GetDefaultRowHeight() const override { return MinimisedHeight; }

protected:
    explicit SubController(ObjectController& owner, const void* subject = nullptr)
        : Controller(subject), m_owner(owner) {}

    virtual bool IsRowGroup() const { return false; }
    ColourOffsets GetColourOffsets() const override { return IsRowGroup() ? GroupColours : ClipColours; }
    std::unique_ptr<Header> CreateHeader() override;
    std::unique_ptr<Strip> CreateStrip() override;

private:
    ObjectController& m_owner;
    bool m_collapsed = false;
    bool m_minimised = false;
    int m_rowHeight = 0; // until the user sets one
};

// --- Envelopes: opacity, volume, motion ------------------------------------------------------------------------------
class EnvelopeController : public SubController {
public:
    EnvelopeController(ObjectController& owner, Timeline::CEnvelope& envelope)
        : SubController(owner, &envelope), m_envelope(envelope) {}

    Timeline::CEnvelope* GetEnvelope() const override { return &m_envelope; }
    CString GetName() const override;
    Timeline::CMutable* GetMutable() const override;
    CString GetMenuName() const override { return u"Envelope"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    bool IsSelectedBy(const Selection& selection) const override;
    void AcceptPaster(Timeline::CVisitor& paster) override;
    int GetDefaultRowHeight() const override { return IsCurve() ? 48 : MinimisedHeight; }

protected:
    std::unique_ptr<Strip> CreateStrip() override;

private:
    bool IsCurve() const; // of numbers; otherwise of sets of parameters

    Timeline::CEnvelope& m_envelope;
};

// --- Effects ---------------------------------------------------------------------------------------------------------
class EffectBaseController : public SubController {
public:
    static std::unique_ptr<Controller> Create(ObjectController& owner, Timeline::CEffectBase& effect); // of its kind

    Timeline::CEffectBase& GetEffect() const { return m_effect; }
    Timeline::CEnvelope* GetEnvelope() const override;
    CString GetName() const override;
    Timeline::CSoloable* GetSoloable() const override;
    std::unique_ptr<Selection> CreateSelection() const override;
    bool IsSelectedBy(const Selection& selection) const override;
    void AcceptPaster(Timeline::CVisitor& paster) override;

protected:
    EffectBaseController(ObjectController& owner, Timeline::CEffectBase& effect)
        : SubController(owner, &effect), m_effect(effect) {}
    std::unique_ptr<Header> CreateHeader() override;

private:
    Timeline::CEffectBase& m_effect;
};

class EffectController : public EffectBaseController {
public:
    EffectController(ObjectController& owner, Timeline::CEffect& effect);
    CString GetMenuName() const override { return u"Effect"; }

protected:
    std::unique_ptr<Strip> CreateStrip() override;
};

class EffectGroupController : public EffectBaseController {
public:
    EffectGroupController(ObjectController& owner, Timeline::CEffectGroup& group);
    CString GetMenuName() const override { return u"EffectGroup"; }
    Timeline::CRenamable* GetRenamable() const override;
    void Synchronise() override;

protected:
    bool IsRowGroup() const override { return true; }
    std::unique_ptr<Strip> CreateStrip() override;
};

// --- The settings of a transition over its time ----------------------------------------------------------------------
class TransitionKeyframeController : public SubController {
public:
    TransitionKeyframeController(ObjectController& owner, Timeline::CTransition& transition)
        : SubController(owner, &transition), m_transition(transition) {}

    Timeline::CTransition& GetTransition() const { return m_transition; }
    Timeline::CEnvelope* GetEnvelope() const override;
    CString GetName() const override;
    CString GetMenuName() const override { return u"Transition"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    bool IsSelectedBy(const Selection& selection) const override;
    void AcceptPaster(Timeline::CVisitor& paster) override;

protected:
    std::unique_ptr<Strip> CreateStrip() override;

private:
    Timeline::CTransition& m_transition;
};

// --- Rows that stand for the clip itself -----------------------------------------------------------------------------
class SourceAttributeController : public SubController {
public:
    CString GetMenuName() const override { return u"Source"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    bool IsSelectedBy(const Selection& selection) const override;

protected:
    using SubController::SubController;
};

// The whole file, and what the clip uses of it.
class FileSourceAttributeController : public SourceAttributeController {
public:
    explicit FileSourceAttributeController(ObjectController& clip) : SourceAttributeController(clip) {}
    CString GetName() const override;
    int GetDefaultRowHeight() const override { return 48; }

protected:
    std::unique_ptr<Strip> CreateStrip() override;
};

// The settings of a colour or a shape.
class VideoProcSourceAttributeController : public SourceAttributeController {
public:
    VideoProcSourceAttributeController(ObjectController& clip, Timeline::CProcSource& source);
    CString GetName() const override;
    Timeline::CEnvelope* GetEnvelope() const override;

protected:
    std::unique_ptr<Strip> CreateStrip() override;

private:
    Timeline::CProcSource& m_source;
};

} // namespace TimelineUI
