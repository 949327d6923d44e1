#pragma once

// Records a voice while the film plays. Each recording becomes a clip where it was spoken; see CapturedMediaImport.h.
// The dialog stands beside the main window; there is at most one.
//
// People speak piece by piece: Record goes on where the last piece ended, or covers as much as is spoken over it from
// where they have gone back to. Again puts a new one in the place of the last, also while that is still being spoken.
// Who pauses the film, or goes elsewhere in it, ends the piece.

#include "app/capture/CaptureDialog.h"
#include "app/capture/CapturedMediaImport.h"
#include "app/document/Hints.h"

class CNarrationDlg : public CCaptureDialog, private CHintObjectNotify {
public:
    static void Open();      // or comes to the front
    static void FinishAny(); // recording
    static void CloseAny();  // which finishes it first
    bool PreTranslateMessage(MSG* message) override;

private:
    CNarrationDlg();

    OrvanAV::CExportOptions::FileType GetFileType() const override { return OrvanAV::CExportOptions::Wav; }
    CString GetReadyText() const override;
    CString GetRecordingText(const CString& path) const override;
    void ShowState() override;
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
    void OnAgain();
    DECLARE_MESSAGE_MAP()

    bool IsFilmMuted() const;
    static bool IsAtEnd(OrvanAV::CTPos position); // of the film: nothing will move
    void EndAtJump(OrvanAV::CTPos now);

    static CNarrationDlg* s_open;
    NarrationPlace m_place;
    DWORD m_playTime = 0; // when the film was told to play
    struct {
        OrvanAV::CTPos position = {}; // of the film
        DWORD time = 0;
    } m_lastSeen;
    bool m_isFilmOver = false;
    int m_ticksSpokenAfter = 0;                // that
    std::optional<NarrationPiece> m_lastPiece; // in this film
    std::optional<NarrationPiece> m_replaced;  // the one whose place the next one takes
    bool m_isAgain = false;                    // it is spoken anew as soon as it is saved
    bool m_isElsewhere = false;                // the user has gone to another place, which ends the piece
    bool m_isClosing = false;
};
