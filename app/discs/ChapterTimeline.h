#pragma once

// The film below the picture of "Chapter Properties". Its ruler only moves the caret. On the strip below it stands the
// chapter's mark, which shows the picture of the film there, and is moved by a click or a drag. What the mark cannot
// reach is grey, and chapters that are there already have flags.

#include "app/timeline/BaseTimelineControl.h"

#include <memory>

class ChapterDlg;

class ChapterTimeline : public TimelineUI::BaseTimelineControl {
public:
    static constexpr int RulerHeight = 30, StripHeight = 52;

    explicit ChapterTimeline(ChapterDlg& dialog);
    ~ChapterTimeline() override;

    static int GetControlHeight(); // with the scroll bar
    void OnMarkMoved();

    OrvanAV::CRenderEngine* GetRenderEngine() const override;
    bool PreTranslateMessage(MSG* message) override {
        return BoxWnd::PreTranslateMessage(message);
    } // not the film's keys

private:
    class Axis;
    class Strip;

    TimelineUI::BaseTimeLayout& GetTimeBox() override;
    bool CanScrollPastEnd() const override { return false; }

    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

    ChapterDlg& m_dialog;
    const std::unique_ptr<Axis> m_axis;
    const std::unique_ptr<Strip> m_strip;
};
