#pragma once

// Records a camera, a microphone, or both together. It lists the recordings; those that are in the list when it closes
// are for the film.

#include "app/capture/CaptureDialog.h"
#include "app/capture/CaptureView.h"

class CCaptureVideoDialog : public CCaptureDialog {
public:
    explicit CCaptureVideoDialog(CWnd* parent);

private:
    OrvanAV::CExportOptions::FileType GetFileType() const override;
    OrvanAV::RecordingQuality GetQuality() const override;
    bool IsSplitByShot() const override;
    UINT GetDeviceAdvice() const override;
    CaptureSettings GetSettings() const override;
    void ListDevices() override;
    void OnOpenDevices() override;
    void OnSaveCapturedMedia(const CString& path) override;
    void OnTick() override;
    void ShowState() override;
    CString GetRecordingText(const CString& path) const override;

    bool OnInitDialog() override;
    void OnCancel() override;
    void OnCamera();
    void OnPicture(); // its size, the input or the standard
    void OnCameraSettings();
    void OnSides();
    void OnLine();
    void OnHear();
    void OnBrowse();
    void OnDelete();
    void OnTape();
    void OnOption();
    DECLARE_MESSAGE_MAP()

    const CaptureDevice* GetCamera() const; // null: none
    void ListPictures();
    void ListFileTypes();

    CCaptureView m_view;
};
