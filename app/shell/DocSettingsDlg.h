#pragma once

// The formats of a project, as one of the named presets. The user can make an untitled one of any of them, change it,
// and save it under a name.

#include "engine/foundation/StreamInfo.h"
#include "engine/templates/PersistentTemplates.h"
#include "ui/fills/DialogWithHelp.h"

#include <map>

struct Film;

class CDocSettingsDlg : public DialogWithHelp {
public:
    explicit CDocSettingsDlg(Film& film); // which only gets the name of the preset; the caller changes its formats

    const OrvanAV::CVideoStreamInfo& GetVideoSettings() const { return m_video; }
    const OrvanAV::CAudioStreamInfo& GetAudioSettings() const { return m_audio; }

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void EndDialog(int result) override;
    void OnPreset();
    void OnModify();
    void OnSave();
    void OnDelete();
    void OnValueChanged();
    void OnValueLeft();

    // --- Presets ---
    OrvanAV::CMediaTemplates& GetPresets() { return *m_templates.GetMediaTemplates(); }
    OrvanAV::CMediaTemplate* FindPreset(const CString& name);
    OrvanAV::CMediaTemplate* GetListed(int row);
    OrvanAV::CMediaTemplate* FindMatch(const OrvanAV::CMediaTemplate* after); // with just the values that are shown
    OrvanAV::CMediaTemplate* MakeUntitled();                                  // with those values
    void FillList();
    void Select(OrvanAV::CMediaTemplate* preset);
    bool ConfirmTwin();
    bool AskForName();

    // --- Values ---
    void ReadValues();                            // into the preset too, if it is the user's
    std::map<int, CString> GetValueTexts() const; // by their controls
    void ShowValues();
    void UpdateButtons();

    Film& m_film;
    OrvanAV::CPersistentMediaTemplates m_templates;
    OrvanAV::CMediaTemplate* m_preset = nullptr;
    OrvanAV::CVideoStreamInfo m_video;
    OrvanAV::CAudioStreamInfo m_audio;
    CListBox m_list;
    CComboBox m_frameRates, m_interlacings, m_sampleRates;
    bool m_isShowing = false; // the controls change, but not by the user

    DECLARE_MESSAGE_MAP()
};
