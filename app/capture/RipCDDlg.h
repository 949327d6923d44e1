#pragma once

// Plays an audio CD, and saves the chosen tracks as files for the film.

#include "app/capture/KVCapturedMediaList.h"
#include "engine/capture/CDControl.h"
#include "platform/windows/Dialog.h"
#include "platform/windows/ListCtrl.h"

#include <optional>

class CRipCDDlg : public CDialog, private OrvanAV::CCDControlEvents {
public:
    explicit CRipCDDlg(CWnd* parent);

    const std::vector<CString>& GetCapturedFiles() const { return m_files; }

private:
    void OnDrivesChanged() override;
    void OnMediaChanged() override;
    void OnStopped() override { ShowState(); }
    void OnTrackCaptured(const CString& path) override;

    void DoDataExchange(CDataExchange* exchange) override;
    bool OnInitDialog() override;
    void OnOK() override { OnRip(); } // Enter
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    void OnDrive();
    void OnPlay();
    void OnRip();
    void OnBrowse();
    DECLARE_MESSAGE_MAP()

    bool IsRipping() const { return m_rippedRow >= 0; }
    int FindCheckedRow() const; // -1: none
    void RipNext();
    void ShowState();
    CString GetStateText() const;
    const AudioDisc::Track& GetTrack(int row) const;

    CKVCapturedMediaList m_media;
    std::optional<OrvanAV::CCDControl> m_disc; // as long as there is a window
    CComboBox m_drives, m_fileTypes;
    CListCtrl m_tracks;
    CProgressCtrl m_progress;
    std::vector<CString> m_files;
    int m_rippedRow = -1; // of the track that is being saved
};
