#pragma once

// The small timeline of one file: a ruler, a track with its frames, a track with its waveform, and the caret.

#include "app/timeline/BaseTimelineControl.h"

#include <memory>

class CSourceTimelineDlg;

class CSourceTimelineControl : public TimelineUI::BaseTimelineControl {
public:
    static constexpr int RulerHeight = 30;
    static constexpr int TrackHeight = 80;

    explicit CSourceTimelineControl(CSourceTimelineDlg& dialog);
    ~CSourceTimelineControl() override;
    // The overlay lies over the tracks, and gets the mouse there. `margin`: pixels that stay free at both ends.
    void SetOverlay(std::unique_ptr<OUI::Box> overlay, int margin);

    void ShowFrames(std::vector<std::int64_t> frames); // these pictures of the film, where they are

    int GetControlHeight() const;

    OrvanAV::CRenderEngine* GetRenderEngine() const override;
    bool PreTranslateMessage(MSG* message) override {
        return BoxWnd::PreTranslateMessage(message);
    } // not the film's keys

private:
    class Axis;
    class Track;

    TimelineUI::BaseTimeLayout& GetTimeBox() override;
    void OnViewChanged() override;
    bool CanScrollPastEnd() const override { return false; }

    void ShowWaveform(bool show);
    void OnSize(UINT type, int width, int height);
    void OnContextMenu(CWnd* window, CPoint screen);
    LRESULT OnFilePosterReady(WPARAM record, LPARAM);
    LRESULT OnWaveformReady(WPARAM record, LPARAM);

    CSourceTimelineDlg& m_dialog;
    const std::unique_ptr<Axis> m_axis;
    std::unique_ptr<Track> m_videoTrack, m_audioTrack; // either may be null
    std::unique_ptr<OUI::Box> m_overlay;

    DECLARE_MESSAGE_MAP()
};
