#pragma once

// Runs one recording dialog's devices and recordings. It tells the dialog's window what has happened, and all of it is
// called on that window's thread:
//
//   Open          what the devices deliver can be seen and heard
//   GetReady      a file is open, and waits                          Stopped -> Ready
//   Record        it is being filled                                 Ready -> Recording
//   Stop          the rest is written; WM_CAPTURE_STOPPED comes      Recording -> WaitingForEOS -> Stopped
//
// Nothing that was recorded is lost: a file stays as far as it came, whatever ended it.

#include "engine/capture/Capturer.h"
#include "platform/base/Messages.h"

#include <thread>

namespace OrvanAV {

enum CaptureMessage : UINT {
    // A file is finished. wParam: the exporter's result. lParam: 1 when the recording goes on in another: call
    // GetReady.
    WM_CAPTURE_STOPPED = 0x8323,
    WM_CAPTURE_PREVIEW_ABORT = 0x8326, // a device has gone or failed: see GetReason. A recording is being stopped
    WM_CAPTURE_DEVICE_CHANGE,          // the lists of devices are there, or have changed. Before, they are empty
};

class CCaptureManager : private CaptureObserver, private WindowProcedure {
public:
    enum State { Stopped, Ready, Recording, WaitingForEOS };

    explicit CCaptureManager(HWND dialog); // also looks for devices, which can take a second
    ~CCaptureManager();                    // stops and finishes a recording

    const std::vector<CaptureDevice>& GetDevices(CaptureKind kind) const { return m_devices[int(kind)]; }

    // --- False: see GetReason ---
    bool Open(const CaptureSettings& settings);
    bool GetReady(CExportOptions::FileType type, const CString& path,
                  RecordingQuality quality = RecordingQuality::Usual);
    void Close();
    bool IsOpen() const { return m_isOpen; }

    void Record(bool isSplitByShot = false); // with a new file for each shot
    void Stop();
    State GetState() const { return m_state; }
    const CCapturer& GetCapturer() const { return m_capturer; }
    CString GetReason() const { return m_capturer.GetReason(); }
    void SetAudible(bool isAudible) { m_capturer.SetAudible(isAudible); }

private:
    void Search();
    void SetState(State state);
    void NotifyDoneExport(HRESULT result) override;
    void NotifyDeviceLost() override;
    LRESULT WindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnDoneExport(HRESULT result);
    void OnDeviceLost();
    void OnDeviceChange();

    const HWND m_dialog;
    const HWND m_window; // that the other threads post to
    CCapturer m_capturer;
    State m_state = Stopped;
    bool m_isOpen = false;
    std::array<std::vector<CaptureDevice>, 2> m_devices;
    std::jthread m_search;
};

} // namespace OrvanAV
