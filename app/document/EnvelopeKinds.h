#pragma once

// The envelopes that every clip, track and group has, and the groups that hold them: one slot for each kind.

#include "app/document/Envelope.h"
#include "ui/controls/EnvMapper.h"

namespace OrvanAV {
class CAudioRenderUser;
class CVideoRenderUser;
} // namespace OrvanAV

namespace Timeline {

class CVideoObject;

class CVideoEnvelope {
public:
    virtual ~CVideoEnvelope() = default;
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;
    virtual void Push(OrvanAV::CVideoRenderUser*) const {} // nothing while it is muted
    virtual void Pop(OrvanAV::CVideoRenderUser*) const {}
};

class CAudioEnvelope {
public:
    virtual ~CAudioEnvelope() = default;
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;
    virtual void Push(OrvanAV::CAudioRenderUser*) const {}
    virtual void Pop(OrvanAV::CAudioRenderUser*) const {}
};

// One kind of number envelope; the bodies are in EnvelopeKinds.cpp.
#define DECLARE_NODE_ENVELOPE(Class, Medium, Mapper, kind, continuous)                                                 \
    class Class : public CNodeEnvelope, public C##Medium##Envelope {                                                   \
        DECLARE_SERIAL(Class)                                                                                          \
        DECLARE_VISITED()                                                                                              \
    public:                                                                                                            \
        explicit Class(CBaseObject* owner = nullptr);                                                                  \
        std::unique_ptr<CEnvelope> Clone() const override { return std::make_unique<Class>(*this); }                   \
        int GetKind() const override { return kind; }                                                                  \
        bool IsContinuous() const override { return continuous; }                                                      \
        const EnvMapper& GetMapper() const override { return m_mapper; }                                               \
        void Push(OrvanAV::C##Medium##RenderUser* user) const override;                                                \
        void Pop(OrvanAV::C##Medium##RenderUser* user) const override;                                                 \
                                                                                                                       \
    private:                                                                                                           \
        Mapper m_mapper;                                                                                               \
    };
DECLARE_NODE_ENVELOPE(COpacityEnvelope, Video, OpacityEnvMapper, 0, true)
DECLARE_NODE_ENVELOPE(CMuteVideoEnvelope, Video, MuteVideoEnvMapper, 3, false) // 1 shows the picture, 0 hides it
DECLARE_NODE_ENVELOPE(CVolumeEnvelope, Audio, VolumeEnvMapper, 0, true)        // positions of a fader
DECLARE_NODE_ENVELOPE(CPanEnvelope, Audio, InversePanEnvMapper, 1, true)
DECLARE_NODE_ENVELOPE(CMixEnvelope, Audio, MixEnvMapper, 2, true)              // how much of the effects is heard
DECLARE_NODE_ENVELOPE(CMuteAudioEnvelope, Audio, MuteAudioEnvMapper, 3, false) // 0 plays, -1 is silent
#undef DECLARE_NODE_ENVELOPE

class CCropEnvelope : public CKeyframeEnvelope, public CVideoEnvelope {
    DECLARE_SERIAL(CCropEnvelope)
    DECLARE_VISITED()
public:
    explicit CCropEnvelope(CBaseObject* owner = nullptr);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CEnvelope> Clone() const override { return std::make_unique<CCropEnvelope>(*this); }
    int GetKind() const override { return 1; }
    void Push(OrvanAV::CVideoRenderUser* user) const override;
    void Pop(OrvanAV::CVideoRenderUser* user) const override;
};

class CMotionEnvelope : public CKeyframeEnvelope, public CVideoEnvelope {
    DECLARE_SERIAL(CMotionEnvelope)
    DECLARE_VISITED()
public:
    static constexpr int Kind = 2;
    explicit CMotionEnvelope(CBaseObject* owner = nullptr);
    std::unique_ptr<CEnvelope> Clone() const override { return std::make_unique<CMotionEnvelope>(*this); }
    int GetKind() const override { return Kind; }
    void Push(OrvanAV::CVideoRenderUser* user) const override;
    void Pop(OrvanAV::CVideoRenderUser* user) const override;
};

class CEnvelopeGroup : public CObject, public CNamable, public CMutable, public COwnable {
    DECLARE_SERIAL(CEnvelopeGroup)
    DECLARE_VISITED()
public:
    static constexpr int SlotCount = 4;

    void Serialize(CArchive& archive) override;
    virtual bool CanAccept(const CEnvelope& envelope) const = 0; // of this medium, and of a kind that is here?

    CEnvelope* GetEnvelope(int kind) const { return m_envelopes[static_cast<std::size_t>(kind)].get(); } // or null
    void SetEnvelope(std::unique_ptr<CEnvelope> envelope); // in the place of the one of its kind
    void SetEnvelopeCopy(const CEnvelope& envelope) { SetEnvelope(envelope.Clone()); }
    bool HasNonDefault() const;
    bool UpdateRange(const OrvanAV::CTRange& range); // as CMediaObject
    void ResetRange();

protected:
    explicit CEnvelopeGroup(CBaseObject* owner) : COwnable(owner) {}
    CEnvelopeGroup(const CEnvelopeGroup& other);

private:
    std::unique_ptr<CEnvelope> m_envelopes[SlotCount];
};

class CVideoEnvelopeGroup : public CEnvelopeGroup {
    DECLARE_SERIAL(CVideoEnvelopeGroup)
    DECLARE_VISITED()
public:
    explicit CVideoEnvelopeGroup(CBaseObject* owner = nullptr) : CEnvelopeGroup(owner) {}
    bool CanAccept(const CEnvelope& envelope) const override;
    void PushEnvelopes(OrvanAV::CVideoRenderUser* user) const;
    void PopEnvelopes(OrvanAV::CVideoRenderUser* user) const;
};

class CAudioEnvelopeGroup : public CEnvelopeGroup {
    DECLARE_SERIAL(CAudioEnvelopeGroup)
    DECLARE_VISITED()
public:
    explicit CAudioEnvelopeGroup(CBaseObject* owner = nullptr) : CEnvelopeGroup(owner) {}
    bool CanAccept(const CEnvelope& envelope) const override;
    void PushEnvelopes(OrvanAV::CAudioRenderUser* user) const;
    void PopEnvelopes(OrvanAV::CAudioRenderUser* user) const;
};

CKeyframeEnvelope& GetMotionEnvelope(const CVideoObject& object);

} // namespace Timeline
