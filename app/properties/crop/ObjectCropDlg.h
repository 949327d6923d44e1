#pragma once

// The crop of a clip, large, in the frame that floats beside the Properties pane. With one key it is "Crop"; with more,
// "Pan and Zoom", which shows the first two side by side.

#include "app/properties/PropDlg.h"
#include "app/properties/crop/CropRows.h"

class CObjectCropDlg : public PropDlg {
public:
    explicit CObjectCropDlg(Timeline::CVideoFileSource& clip);

    void MergeFrom(PropDlg& other) override;
    void OnUpdate(HintObject& hint) override;
    CString GetTitle() const override;
    const char16_t* GetSizeKey() const override { return m_panning ? u"Pan & Zoom Dialog Size" : u"Crop Dialog Size"; }

private:
    struct Side : CVertContainer {
        Side(UINT titleId, UINT easeId);

        CLabelDlgCtrl title;
        CropPanel panel;
        CCheckBoxDlgCtrl ease;
    };

    std::vector<int> GetKeys() const; // that are shown, the earlier one first
    void SetPanning(bool panning);
    void UpdateControls() override;
    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) override;

    void OnEase();
    void OnCloseFrame();
    void OnReset();
    void OnPreview();
    DECLARE_MESSAGE_MAP()

    Timeline::CVideoFileSource* m_clip;
    bool m_panning = false;

    CHorzContainer m_sideBySide{C1DContainer::Start, 8};
    Side m_sides[2];
    CHorzContainer m_buttons{C1DContainer::End};
    CButtonDlgCtrl m_close, m_reset, m_preview;
};
