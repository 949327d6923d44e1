#pragma once

// Edits shadows, glows and bevels, of a clip or of letters: a list of all effects, the settings of one, and a sample.

#include "platform/raster/LayerEffects.h"
#include "platform/windows/ListCtrl.h"
#include "ui/fills/DialogWithHelp.h"

class LayerEffectPage;

class KVLayerEffectsDlgNotify {
public:
    virtual void OnLayerEffectsChanged(const CLayerEffects& effects) = 0;

protected:
    ~KVLayerEffectsDlgNotify() = default;
};

// A shape with effects, before squares.
class CLayerEffectsPreview : public CWnd {
public:
    explicit CLayerEffectsPreview(const CLayerEffects& effects) : m_effects(effects) {}

private:
    void OnPaint();
    bool OnEraseBkgnd(CDC*) { return true; }
    DECLARE_MESSAGE_MAP()

    const CLayerEffects& m_effects;
};

class KVLayerEffectsDlg : public DialogWithHelp {
public:
    // The effects are changed while the user works, and stay so after Cancel: give it a copy.
    explicit KVLayerEffectsDlg(CLayerEffects& effects, KVLayerEffectsDlgNotify* sink = nullptr);
    ~KVLayerEffectsDlg() override;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnListChanged(NMHDR* header, LRESULT*);
    DECLARE_MESSAGE_MAP()

    CLayerEffect& GetEffect(int row) const;
    void ShowPage(int row);
    void OnEffectsChanged();

    CLayerEffects& m_effects;
    KVLayerEffectsDlgNotify* const m_sink;
    CListCtrl m_list;
    CLayerEffectsPreview m_preview{m_effects};
    std::unique_ptr<LayerEffectPage> m_page; // null while the list is filled
    int m_row = -1;                          // of the page
};
