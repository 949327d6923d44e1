#pragma once

// Records a voice while the film plays. Each recording becomes a clip where it was spoken; see CapturedMediaImport.h.
// The dialog stands beside the main window; there is at most one.

#include "app/capture/CaptureDialog.h"
#include "app/document/Hints.h"
#include "engine/foundation/TimeRange.h"

class CNarrationDlg : public CCaptureDialog, private CHintObjectNotify {
public:
    static void Open();     // or comes to the front
    static void CloseAny(); // finishes a recording first

private:
    CNarrationDlg();

    OrvanAV::CExportOptions::FileType GetFileType() const override { return OrvanAV::CExportOptions::Wav; }
    void OnStartCapture() override;
    void OnTick() override;
    void OnSaveCapturedMedia(const CString& path) override;
    void OnStopCapture() override;
    void OnHint(HintObject& hint) override;

    bool OnInitDialog() override;
    void OnCancel() override;
    void OnDestroy();
    void PostNcDestroy() override;
    void OnMute();
    DECLARE_MESSAGE_MAP()

    bool IsFilmMuted() const;

    static CNarrationDlg* s_open;
    OrvanAV::CTPos m_start;    // on the timeline
    DWORD m_playTime = 0;      // when the film was told to play
    bool m_isFilmThere = true; // the one that is narrated
    bool m_isClosing = false;
};
