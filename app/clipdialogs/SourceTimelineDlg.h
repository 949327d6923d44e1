#pragma once

// Shows one media file: its picture above a small timeline. A file that cannot be read shows nothing.

#include "app/clipdialogs/PreviewDlg.h"

class CSourceTimelineControl;
namespace Timeline {
class CAudioFileSource;
class CVideoFileSource;
} // namespace Timeline

class CSourceTimelineDlg : public CPreviewDlg {
public:
    ~CSourceTimelineDlg() override;

    // --- For its timeline ---
    const Timeline::CVideoFileSource* GetVideoSource() const { return m_video.get(); } // either may be null
    const Timeline::CAudioFileSource* GetAudioSource() const { return m_audio.get(); }
    double GetFrameRate() const { return m_frameRate; } // in which times are shown
    OrvanAV::CTRange GetSourceRange() const override { return {0, m_end}; }
    void OnCaretDragged(OrvanAV::CTPos position);
    void UpdateTimeLabel(OrvanAV::CTPos position);

protected:
    CSourceTimelineDlg(const CString& path, UINT templateId, bool useProjectFrameRate, CWnd* parent);

    virtual std::unique_ptr<CSourceTimelineControl> CreateTimelineControl();
    virtual void AddOwnButtons(OUIHotButtonBar&) {} // after those that zoom
    CSourceTimelineControl& GetControl() const { return *m_control; }

    bool OnInitDialog() override;
    OrvanAV::CTPos GetCaretTime() const override;
    OrvanAV::CTDur GetFrameDuration() const override { return OrvanAV::CTDur(OrvanAV::Seconds(1 / m_frameRate)); }
    void MoveCaret(OrvanAV::CTPos position) override;
    void OnPlayingChanged(bool playing) override;
    void LayoutSourceControls(CRect& free) override;
    void SetLeastPictureHeight(int height) { m_leastPictureHeight = height; }
    DECLARE_MESSAGE_MAP()

private:
    void LoadMedia(const CString& path);
    void Describe();
    void RestoreSize();
    void OnDestroy();
    bool OnMouseWheel(UINT keys, SHORT delta, CPoint screen);
    void OnZoom(UINT command);

    std::unique_ptr<Timeline::CVideoFileSource> m_video;
    std::unique_ptr<Timeline::CAudioFileSource> m_audio;
    OrvanAV::CTPos m_end;
    double m_frameRate;
    int m_leastPictureHeight = 0; // and of what stands beside it
    std::unique_ptr<CSourceTimelineControl> m_control;
    OUIHotButtonBar m_buttonBar;
};

// Lets the user choose where a clip is cut in two.
class CSplitDlg : public CSourceTimelineDlg {
public:
    CSplitDlg(const CString& path, bool useProjectFrameRate, CWnd* parent = nullptr);
    OrvanAV::CTPos GetSplitPosition() const { return GetCaretTime(); }
};
