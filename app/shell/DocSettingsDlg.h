#pragma once

// The frame, the frame rate and the sound of a project: one of the usual formats, or any other.

#include "engine/foundation/StreamInfo.h"
#include "platform/windows/Controls.h"
#include "platform/windows/Dialog.h"

class CDocSettingsDlg : public CDialog {
public:
    CDocSettingsDlg(const OrvanAV::CVideoStreamInfo& video, const OrvanAV::CAudioStreamInfo& audio);

    const OrvanAV::CVideoStreamInfo& GetVideoSettings() const { return m_video; }
    const OrvanAV::CAudioStreamInfo& GetAudioSettings() const { return m_audio; }

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

protected:
    void OnFormat();
    DECLARE_MESSAGE_MAP()

private:
    OrvanAV::CVideoStreamInfo m_video;
    OrvanAV::CAudioStreamInfo m_audio;
    CListBox m_formats;
    int m_width, m_height;
    double m_pixelAspect;
    double m_frameRate;
    int m_interlacing;
    int m_sampleRate;
};
