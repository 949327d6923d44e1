#pragma once

// "Chapter Properties": which picture of the film is on the chapter's button, its name, and what comes after it.

#include "app/clipdialogs/PreviewDlg.h"
#include "discdesigner/burning/ChapterPoint.h"

class CKestravaDoc;

class ChapterDlg : public CPreviewDlg {
public:
    // OK changes the chapter. The range is its part of the film.
    ChapterDlg(CKestravaDoc& document, ChapterPoint& chapter, const OrvanAV::CTRange& range, CWnd* parent);
    ChapterDlg(CKestravaDoc& document, ChapterPoint& added, CWnd* parent); // where does it begin?

    bool PreTranslateMessage(MSG* message) override;

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    OrvanAV::CTRange GetSourceRange() const override { return m_range; }
    OrvanAV::CTPos GetCaretTime() const override { return m_caret; }
    OrvanAV::CTDur GetFrameDuration() const override;
    void MoveCaret(OrvanAV::CTPos position) override;
    void OnPlayingChanged(bool playing) override;
    void LayoutSourceControls(CRect& free) override;

    void OnHScroll(UINT code, UINT position, CScrollBar* slider);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    void ShowPosition(OrvanAV::CTPos position);

    CKestravaDoc& m_document;
    ChapterPoint& m_chapter;
    const bool m_isAdded;
    const OrvanAV::CTRange m_range;
    OrvanAV::CTPos m_caret;
    CSliderCtrl m_slider;
};
