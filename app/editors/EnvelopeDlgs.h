#pragma once

// The page "Properties" of a selected envelope, effect or group of effects.
//
//   Name:
//   [Add to Gallery] [Gallery...]
//   [Mute] [Solo]
//   what derived dialogs add

#include "app/editors/EditorButton.h"
#include "app/properties/PropDlg.h"
#include "ui/rows/PropSection.h"

namespace Timeline {
class CEffectBase;
class CEnvelope;
class CMutable;
class CSoloable;
} // namespace Timeline

class BaseEnvelopeDlg : public PropDlg {
    DECLARE_DYNAMIC(BaseEnvelopeDlg)
protected:
    BaseEnvelopeDlg(UINT headingId, int helpTopic);

    virtual Timeline::CEnvelope* GetEnvelope() const = 0; // that "Add to Gallery" keeps; may be null
    virtual CString GetName() const = 0;                  // empty: the heading is that of its kind
    virtual bool IsVideo() const { return true; }
    virtual Timeline::CMutable* GetMutable() const;
    virtual Timeline::CSoloable* GetSoloable() const { return nullptr; }
    virtual bool ShowsGalleryButton() const { return true; }
    virtual bool CanUseGallery() const { return true; }
    virtual void OnGallery() {}

    CString NameWithKind(const CString& name) const; // "Opacity Envelope"
    void UpdateControls() override;

    CPropSection m_section;

    DECLARE_MESSAGE_MAP()

private:
    bool CanAddToLibrary(bool&) const override { return true; }
    void AddToLibrary() override;
    void OnMute();
    void OnSolo();

    const UINT m_headingId;
    CHorzContainer m_stateRow;
    EditorButton m_gallery, m_mute, m_solo;
};

class EnvelopeDlg : public BaseEnvelopeDlg {
    DECLARE_DYNAMIC(EnvelopeDlg)
public:
    EnvelopeDlg();
    void SetEnvelope(Timeline::CEnvelope& envelope) { m_envelope = &envelope; }
    void MergeFrom(PropDlg& other) override { m_envelope = static_cast<EnvelopeDlg&>(other).m_envelope; }

private:
    Timeline::CEnvelope* GetEnvelope() const override { return m_envelope; }
    CString GetName() const override;
    bool IsVideo() const override;
    Timeline::CMutable* GetMutable() const override;
    bool CanUseGallery() const override;
    void OnGallery() override;

    Timeline::CEnvelope* m_envelope = nullptr;
};

class BaseEffectDlg : public BaseEnvelopeDlg {
    DECLARE_DYNAMIC(BaseEffectDlg)
public:
    void SetEffect(Timeline::CEffectBase& effect) { m_effect = &effect; }
    void MergeFrom(PropDlg& other) override { m_effect = static_cast<BaseEffectDlg&>(other).m_effect; }

protected:
    explicit BaseEffectDlg(UINT headingId) : BaseEnvelopeDlg(headingId, 91) {}
    Timeline::CEnvelope* GetEnvelope() const override;
    bool IsVideo() const override;
    Timeline::CSoloable* GetSoloable() const override;

    Timeline::CEffectBase* m_effect = nullptr;
};

class EffectDlg : public BaseEffectDlg {
    DECLARE_DYNAMIC(EffectDlg)
public:
    EffectDlg();

private:
    CString GetName() const override;
    bool CanUseGallery() const override;
    void OnGallery() override;
};

class EffectGroupDlg : public BaseEffectDlg {
    DECLARE_DYNAMIC(EffectGroupDlg)
public:
    EffectGroupDlg();
    void GetContextCommands(std::vector<UINT>& commands) const override;

private:
    CString GetName() const override;
    bool ShowsGalleryButton() const override { return false; }
};
