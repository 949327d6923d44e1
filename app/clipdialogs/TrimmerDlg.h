#pragma once

// Lets the user choose the part of a file that is used, while watching it.

#include "app/clipdialogs/SourceTimelineDlg.h"

class CTrimmerDlg : public CSourceTimelineDlg {
public:
    // An empty range reaches to the end of the file.
    CTrimmerDlg(const CString& path, const OrvanAV::CTRange& range, bool useProjectFrameRate, CWnd* parent = nullptr);
    const OrvanAV::CTRange& GetTrimRange() const { return m_range; }

private:
    class TrimmerLayout;

    std::unique_ptr<CSourceTimelineControl> CreateTimelineControl() override;
    void PopulateButtonBar(OUIHotButtonBar& bar) override;
    void AddOwnButtons(OUIHotButtonBar& bar) override;
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG* message) override;

    void SetRange(const OrvanAV::CTRange& range);
    void OnSetPoint(UINT command);
    void OnPlayTrimmed() { PlayRange(m_range); }

    OrvanAV::CTRange m_range;

    DECLARE_MESSAGE_MAP()
};
