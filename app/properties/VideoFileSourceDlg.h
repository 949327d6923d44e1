#pragma once

// "Advanced Video Properties": how the frames of a clip are scaled, blended in time and freed from fields.

#include "app/edits/ClipCmds.h"
#include "platform/windows/Dialog.h"

class VideoFileSourceDlg : public CDialog {
public:
    explicit VideoFileSourceDlg(Timeline::CVideoFileSource& clip);
    Kernel::CPtr<VFSAdvancedCmd> CreateCmd() const; // after OK

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnHelp();

    Timeline::CVideoFileSource& m_clip;
    const bool m_still;
    int m_spatial, m_deInterlace; // places in their lists; -1: the clip has a value that is not there
    bool m_temporal;

    DECLARE_MESSAGE_MAP()
};
