#include "engine/capture/CaptureManager.h"

#include "engine/capture/CaptureLog.h"
#include "platform/base/Translation.h"
#include "platform/base/WindowMessages.h"
#include "platform/devices/SoundConnection.h"

#include <algorithm>
#include <utility>

namespace OrvanAV {

namespace {

enum OwnMessage : UINT { DoneExport = WM_APP, DeviceLost }; // wParam of the first: the exporter's result

void LogDevices(CaptureKind kind, const std::vector<CaptureDevice>& devices) {
    if (!CCaptureLog::Instance().IsLogging()) {
        return;
    }
    for (const CaptureDevice& device : devices) {
        CString line = u"\"" + device.name + u"\"";
        for (const CameraFormat& format : device.formats) {
            CString text;
            text.Format(u", %d x %d at %.4g", format.size.cx, format.size.cy, format.frameRate);
            line += text;
        }
        for (const std::vector<CString>* const choices : {&device.inputs, &device.standards}) {
            for (const CString& choice : *choices) {
                line += u", " + choice;
            }
        }
        CCaptureLog::Instance().Log(line, CCaptureLog::Detail);
        for (const CString& delivered : DescribeDelivery(kind, device.name)) {
            CCaptureLog::Instance().Log(delivered, CCaptureLog::Detail);
        }
    }
}

} // namespace

CCaptureManager::CCaptureManager(HWND dialog) : m_dialog(dialog), m_window(AddWindow(*this)), m_capturer(*this) {
    Search();
    NotifyOfCaptureDevices(m_window);
}

CCaptureManager::~CCaptureManager() {
    NotifyOfCaptureDevices(nullptr);
    m_capturer.Close();
    RemoveWindow(m_window);
}

LRESULT CCaptureManager::WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM) {
    switch (message) {
    case DoneExport:
        OnDoneExport(static_cast<HRESULT>(wParam));
        break;
    case DeviceLost:
        OnDeviceLost();
        break;
    case WM_DEVICECHANGE:
        OnDeviceChange();
        break;
    default:
        break;
    }
    return 0;
}

// --- Devices ---------------------------------------------------------------------------------------------------------
void CCaptureManager::Search() {
    m_search = std::jthread([window = m_window](const std::stop_token& stop) {
        for (bool isNew = true; isNew;) {
            SoundConnection server(stop); // first: it may end while it is asked
            ForgetMicrophones();
            GetCaptureDevices(CaptureKind::Camera);
            GetCaptureDevices(CaptureKind::Microphone);
            PostMessage(window, WM_DEVICECHANGE);
            isNew = server.WaitForNext();
        }
    });
}

bool CCaptureManager::Open(const CaptureSettings& settings) {
    Close();
    m_isOpen = m_capturer.Open(settings);
    CString line;
    line.Format(u"Open \"%s\", \"%s\": %s", settings.camera, settings.microphone,
                m_isOpen ? CString(u"succeeded") : GetReason());
    CCaptureLog::Instance().Log(line, m_isOpen ? CCaptureLog::Detail : CCaptureLog::Event);
    return m_isOpen;
}

void CCaptureManager::Close() {
    m_capturer.Close();
    m_isOpen = false;
}

// A microphone that is pulled out says nothing: the sound server lets another one go on in its place.
void CCaptureManager::OnDeviceChange() {
    CCaptureLog::Instance().Log(u"Device change", CCaptureLog::Detail);
    const CaptureSettings& used = m_capturer.GetSettings();
    for (const auto& [kind, name] :
         {std::pair(CaptureKind::Camera, used.camera), {CaptureKind::Microphone, used.microphone}}) {
        std::vector<CaptureDevice>& devices = m_devices[static_cast<std::size_t>(kind)];
        if (const auto before = std::exchange(devices, GetCaptureDevices(kind)); devices != before) {
            LogDevices(kind, devices);
        }
        if (m_isOpen && !name.IsEmpty() && std::ranges::find(devices, name, &CaptureDevice::name) == devices.end()) {
            m_capturer.OnDeviceFailed(FormatTranslated(u"\"%s\" has been disconnected.", name), {});
        }
    }
    PostMessage(m_dialog, WM_CAPTURE_DEVICE_CHANGE);
}

void CCaptureManager::NotifyDeviceLost() {
    PostMessage(m_window, DeviceLost);
}

void CCaptureManager::OnDeviceLost() {
    if (m_isOpen) {
        LogCaptureEvent(u"Device lost: %s", GetReason());
        Stop();
        Close();
        Search(); // the sound server may have ended
        PostMessage(m_dialog, WM_CAPTURE_PREVIEW_ABORT);
    }
}

// --- Recordings ------------------------------------------------------------------------------------------------------
void CCaptureManager::SetState(State state) {
    constexpr const char16_t* Names[] = {u"Stopped", u"Ready", u"Recording", u"WaitingForEOS"};
    m_state = state;
    LogCaptureEvent(Names[state]);
}

bool CCaptureManager::GetReady(CExportOptions::FileType type, const CString& path, RecordingQuality quality) {
    if (!m_capturer.OpenFile(type, path, quality)) {
        if (m_state == Recording) {
            m_capturer.End();
        }
        m_capturer.DropNextFiles();
        SetState(Stopped);
        return false;
    }
    if (m_state == Stopped) {
        SetState(Ready);
    }
    return true;
}

void CCaptureManager::Record(bool isSplitByShot) {
    if (m_state == Ready) {
        m_capturer.SetSplitByShot(isSplitByShot);
        m_capturer.Begin();
        SetState(Recording);
    }
}

void CCaptureManager::Stop() {
    if (m_state == Recording) {
        SetState(WaitingForEOS);
        m_capturer.End();
    } else if (m_state == Ready) {
        m_capturer.CloseFile();
        SetState(Stopped);
        PostMessage(m_dialog, WM_CAPTURE_STOPPED);
    }
}

void CCaptureManager::NotifyDoneExport(HRESULT result) {
    PostMessage(m_window, DoneExport, static_cast<WPARAM>(result));
}

void CCaptureManager::OnDoneExport(HRESULT result) {
    LogCaptureEvent(u"EOS %.8x", static_cast<std::uint32_t>(result));
    if (m_state == Stopped) {
        return;
    }
    const bool goesOn = SUCCEEDED(result) && m_capturer.HasNextFile();
    if (!goesOn) {
        if (m_state == Recording) {
            m_capturer.End();
        }
        m_capturer.DropNextFiles();
        SetState(Stopped);
    }
    m_capturer.CloseFile();
    PostMessage(m_dialog, WM_CAPTURE_STOPPED, static_cast<WPARAM>(result), goesOn);
}

} // namespace OrvanAV
