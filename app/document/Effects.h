#pragma once

// The effects of an object: a tree of groups and effects, applied from the first to the last. A group can be mixed with
// what came into it.

#include "app/document/EnvelopeKinds.h"

namespace OrvanAV {
class CAudioEffectUser;
class CVideoEffectUser;
} // namespace OrvanAV

namespace Timeline {

class CEffectBase : public OCObjectTree<CEffectBase>, public CSoloable, public COwnable {
    DECLARE_SERIAL(CEffectBase)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    virtual std::unique_ptr<CEffectBase> Clone() const = 0;
    virtual CEnvelope& GetEnvelope() = 0; // the settings of an effect, the strength of a group
    virtual CString GetName() const = 0;
    virtual CString GetStoredName() const = 0; // see CNamable
    virtual void SetName(const CString& name) = 0;
    virtual bool IsAudio() const = 0;
    virtual bool ApplyKeyModes(const OrvanAV::CTRange& range); // as CEnvelope, also below
    virtual void ClearKeyModes();

    // The name, with a number behind it when an effect here or below has it already.
    CString CreateEffectName(const CString& name) const;
    std::uint32_t GetKey() const { return m_key; } // tells the renderer one effect from all others; never 0

    CSoloable* GetSoloed() const override;
    bool CanSolo() const override { return GetLeftSibling() || GetRightSibling(); }

protected:
    explicit CEffectBase(CBaseObject* owner = nullptr);
    CEffectBase(const CEffectBase& other);

private:
    const std::uint32_t m_key;
};

// The film is described without this effect and all that come after it, on its clip, track and groups, so that the
// preview shows the picture that the effect gets. Null: with all.
void LeaveOutFrom(const CEffectBase* effect);

class CEffect : public CEffectBase, public CNamable {
    DECLARE_SERIAL(CEffect)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    CKeyframeEnvelope& GetEnvelope() override { return m_envelope; }
    const CKeyframeEnvelope& GetEnvelope() const { return m_envelope; }
    CString GetName() const override { return CNamable::GetName(); }
    CString GetStoredName() const override { return CNamable::GetStoredName(); }
    void SetName(const CString& name) override { CNamable::SetName(name); }
    void AddChild(CEffectBase*) override {} // an effect has none
    void Add1stChild(CEffectBase*) override {}

protected:
    CEffect(CBaseObject* owner, const CKeyframeEnvelope* envelope, const CString& name); // keeps a copy
    CEffect(const CEffect& other);

private:
    CKeyframeEnvelope m_envelope;
};

class CEffectGroup : public CEffectBase, public CRenamable {
    DECLARE_SERIAL(CEffectGroup)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    virtual CNodeEnvelope& GetGroupEnvelope() = 0;
    const CNodeEnvelope& GetGroupEnvelope() const { return const_cast<CEffectGroup*>(this)->GetGroupEnvelope(); }
    CEnvelope& GetEnvelope() override { return GetGroupEnvelope(); }
    CString GetName() const override { return CRenamable::GetName(); }
    CString GetStoredName() const override { return CRenamable::GetStoredName(); }
    void SetName(const CString& name) override { CRenamable::SetName(name); }
    void AddEffect(std::unique_ptr<CEffectBase> effect); // as the last one, owned by this group

protected:
    explicit CEffectGroup(CBaseObject* owner) : CEffectBase(owner) {}
    CEffectGroup(const CEffectGroup& other); // with all below it
};

// --- Sound -----------------------------------------------------------------------------------------------------------
class CAudioEffectBase {
public:
    virtual ~CAudioEffectBase() = default;
    virtual void DescribeEffects(OrvanAV::CAudioEffectUser* user) const = 0;
};

class CAudioEffect : public CEffect, public CAudioEffectBase {
    DECLARE_SERIAL(CAudioEffect)
    DECLARE_VISITED()
public:
    explicit CAudioEffect(CBaseObject* owner = nullptr, const CKeyframeEnvelope* envelope = nullptr,
                          const CString& name = {})
        : CEffect(owner, envelope, name) {}
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CEffectBase> Clone() const override { return std::make_unique<CAudioEffect>(*this); }
    bool IsAudio() const override { return true; }
    void DescribeEffects(OrvanAV::CAudioEffectUser* user) const override;
};

class CAudioEffectGroup : public CEffectGroup, public CAudioEffectBase {
    DECLARE_SERIAL(CAudioEffectGroup)
    DECLARE_VISITED()
public:
    explicit CAudioEffectGroup(CBaseObject* owner = nullptr);
    CAudioEffectGroup(const CAudioEffectGroup& other);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CEffectBase> Clone() const override { return std::make_unique<CAudioEffectGroup>(*this); }
    CNodeEnvelope& GetGroupEnvelope() override { return m_mix; }
    bool IsAudio() const override { return true; }
    void DescribeEffects(OrvanAV::CAudioEffectUser* user) const override;
    void PushEffects(OrvanAV::CAudioRenderUser* user) const;
    void PopEffects(OrvanAV::CAudioRenderUser* user) const;

private:
    CMixEnvelope m_mix;
};

// --- Picture ---------------------------------------------------------------------------------------------------------
class CVideoEffect;
class CVideoEffectGroup;

class CVideoEffectBase2 {
public:
    virtual ~CVideoEffectBase2() = default;
    virtual void DescribeEffects(OrvanAV::CVideoEffectUser* user) const = 0;
};

class CVideoEffect2 : public CEffect, public CVideoEffectBase2 {
    DECLARE_SERIAL(CVideoEffect2)
    DECLARE_VISITED()
public:
    explicit CVideoEffect2(CBaseObject* owner = nullptr, const CKeyframeEnvelope* envelope = nullptr,
                           const CString& name = {})
        : CEffect(owner, envelope, name) {}
    explicit CVideoEffect2(const CVideoEffect& old);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CEffectBase> Clone() const override { return std::make_unique<CVideoEffect2>(*this); }
    bool IsAudio() const override { return false; }
    void DescribeEffects(OrvanAV::CVideoEffectUser* user) const override;
};

class CVideoEffectGroup2 : public CEffectGroup, public CVideoEffectBase2 {
    DECLARE_SERIAL(CVideoEffectGroup2)
    DECLARE_VISITED()
public:
    explicit CVideoEffectGroup2(CBaseObject* owner = nullptr);
    CVideoEffectGroup2(const CVideoEffectGroup2& other);
    explicit CVideoEffectGroup2(const CVideoEffectGroup& old); // with all below it
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CEffectBase> Clone() const override { return std::make_unique<CVideoEffectGroup2>(*this); }
    CNodeEnvelope& GetGroupEnvelope() override { return m_opacity; }
    bool IsAudio() const override { return false; }
    void DescribeEffects(OrvanAV::CVideoEffectUser* user) const override;
    void PushEffects(OrvanAV::CVideoRenderUser* user) const;
    void PopEffects(OrvanAV::CVideoRenderUser* user) const;

private:
    COpacityEnvelope m_opacity;
};

// --- As the oldest films store them; they are turned into the classes above at once ----------------------------------
class CVideoEffectBase : public OCObjectTree<CVideoEffectBase>, public CSoloable, public COwnable {
    DECLARE_SERIAL(CVideoEffectBase)
public:
    void Serialize(CArchive& archive) override;

protected:
    CVideoEffectBase() = default;
};

class CVideoEffect : public CVideoEffectBase, public CNamable {
    DECLARE_SERIAL(CVideoEffect)
public:
    void Serialize(CArchive& archive) override;
    const CKeyframeEnvelope& GetEnvelope() const { return m_envelope; }

private:
    CKeyframeEnvelope m_envelope;
};

class CVideoEffectGroup : public CVideoEffectBase, public CRenamable {
    DECLARE_SERIAL(CVideoEffectGroup)
public:
    void Serialize(CArchive& archive) override;
    const COpacityEnvelope& GetEnvelope() const { return m_opacity; }

private:
    COpacityEnvelope m_opacity;
};

} // namespace Timeline
