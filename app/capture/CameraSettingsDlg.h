#pragma once

// Everything that a camera lets people set, made from its driver's own list. What they choose is kept for each camera.

#include "platform/devices/CameraControls.h"
#include "platform/windows/Dialog.h"

class CCameraSettingsDlg : public CDialog {
public:
    CCameraSettingsDlg(const CString& camera, CWnd* parent);

private:
    struct Row {
        CStatic label, number;
        CButton box;
        CComboBox list;
        CSliderCtrl slider;
    };

    bool OnInitDialog() override;
    void OnSlider(WPARAM, LPARAM slider);
    void OnBox(UINT id);
    void OnChoice(UINT id);
    void OnDefaults();
    DECLARE_MESSAGE_MAP()

    CRect GetPlace(int x, int y, int width, int height) const; // from dialog units
    void CreateRow(std::size_t index, int x, int y);
    void Set(std::size_t index, int value);
    void ShowValues(); // of all: when the camera decides one by itself, others rest

    const CString m_camera;
    std::vector<CameraControl> m_controls;
    std::vector<std::unique_ptr<Row>> m_rows; // one for each
};

void ApplyCameraSettings(const CString& camera); // a camera forgets them when it is pulled out
