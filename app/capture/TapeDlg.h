#pragma once

// Dialogs for camcorders with tapes: what is on a tape becomes files, and a file goes on a tape. Both wind and play it.

#include "app/capture/CaptureView.h"
#include "engine/capture/TapePrinter.h"
#include "engine/capture/TapeRecorder.h"
#include "platform/windows/Dialog.h"

class CTapeDlg : public CDialog {
public:
    enum Control : UINT { ViewId = 1001, RewindId, PlayId, PauseId, StopId, WindId, TapeTimeId, StartId, StatusId };

protected:
    using CDialog::CDialog;
    virtual Camcorder& GetDeck() = 0;
    virtual void OnTick() = 0; // 25 times a second

    void SetText(UINT id, const CString& text); // without flicker
    bool OnInitDialog() override;
    void OnTimer(UINT_PTR id);
    void OnDeck(UINT id);
    DECLARE_MESSAGE_MAP()
};

class CTapeCaptureDlg : public CTapeDlg {
public:
    // Into this folder, named by the prefix and a number.
    CTapeCaptureDlg(TapeKind kind, std::unique_ptr<Camcorder> deck, const CString& folder, const CString& prefix,
                    CWnd* parent);
    const std::vector<CString>& GetCapturedFiles() const { return m_files; }

private:
    Camcorder& GetDeck() override { return m_recorder.GetDeck(); }
    void OnTick() override;
    bool OnInitDialog() override;
    void OnOK() override { OnRecord(); } // Enter
    void OnCancel() override;
    void OnRecord();
    void OnSplit();
    void TakeFiles();
    DECLARE_MESSAGE_MAP()

    const TapeKind m_kind;
    const CString m_folder, m_prefix;
    OrvanAV::CTapeRecorder m_recorder;
    CCaptureView m_view;
    std::vector<CString> m_files;
    bool m_isRecording = false;
};

class CTapeWriteDlg : public CTapeDlg {
public:
    CTapeWriteDlg(TapeKind kind, std::unique_ptr<Camcorder> deck, const CString& path, CWnd* parent);

private:
    Camcorder& GetDeck() override { return m_printer.GetDeck(); }
    void OnTick() override;
    bool OnInitDialog() override;
    void OnOK() override { OnWrite(); } // Enter
    void OnCancel() override;
    void OnWrite();
    void ShowState();
    DECLARE_MESSAGE_MAP()

    const CString m_path;
    OrvanAV::CTapePrinter m_printer;
    bool m_isWriting = false;
    bool m_isDone = false;
};

// Asks for a camcorder until there is one. Null: the user has given up.
std::unique_ptr<Camcorder> WaitForCamcorder(TapeKind kind);
// IDCANCEL when the user has given up waiting for the camcorder.
int ExportFileToCamcorder(const CString& path, bool isDv);
