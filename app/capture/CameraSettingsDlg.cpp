#include "app/capture/CameraSettingsDlg.h"

#include "app/capture/DeviceSettings.h"
#include "ui/controls/UiHelpers.h"

#include <algorithm>

namespace {

constexpr UINT DialogId = 42000;
enum Control : UINT { DefaultsId = 1001, FirstRow = 1100, LastRow = 1299 };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", DefaultsId, u"&Defaults", Tab, 7, 7, 60, 16},
    {u"BUTTON", IDCANCEL, u"Close", Tab | BS_DEFPUSHBUTTON, 71, 7, 60, 16},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Camera Settings", WS_POPUP | WS_CAPTION | WS_SYSMENU, 138, 30, Controls}};
const Resources::Add addDialogs(Dialogs);

const OCRegistry& Settings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
}
CString GetKey(const CString& camera) {
    return Capture::GetDeviceKey(camera) + u"\\Controls";
}

} // namespace

BEGIN_MESSAGE_MAP(CCameraSettingsDlg, CDialog)
ON_MESSAGE(WM_HSCROLL, OnSlider)
ON_CONTROL_RANGE(CBN_SELCHANGE, FirstRow, LastRow, OnChoice)
ON_COMMAND_RANGE(FirstRow, LastRow, OnBox)
ON_COMMAND(DefaultsId, OnDefaults)
END_MESSAGE_MAP()

CCameraSettingsDlg::CCameraSettingsDlg(const CString& camera, CWnd* parent)
    : CDialog(DialogId, parent), m_camera(camera), m_controls(GetCameraControls(camera)) {}

CRect CCameraSettingsDlg::GetPlace(int x, int y, int width, int height) const {
    CRect place(CPoint(x, y), CSize(width, height));
    MapDialogRect(&place);
    return place;
}

// The window becomes as large as the list needs, and its buttons go to the end.
bool CCameraSettingsDlg::OnInitDialog() {
    constexpr int RowHeight = 15, RowsInColumn = 16, ColumnWidth = 226;
    CDialog::OnInitDialog();
    const int count = static_cast<int>(m_controls.size());
    const int columns = std::max((count + RowsInColumn - 1) / RowsInColumn, 1), rows = (count + columns - 1) / columns;
    for (int i = 0; i < count; ++i) {
        CreateRow(static_cast<std::size_t>(i), 7 + i / rows * ColumnWidth, 8 + i % rows * RowHeight);
    }
    const int right = columns * ColumnWidth, bottom = rows * RowHeight + 14;
    GetDlgItem(DefaultsId)->MoveWindow(GetPlace(right - 124, bottom, 60, 16));
    GetDlgItem(IDCANCEL)->MoveWindow(GetPlace(right - 60, bottom, 60, 16));
    CRect before, window;
    GetClientRect(&before);
    GetWindowRect(&window);
    const CRect wanted = GetPlace(0, 0, right + 7, bottom + 23);
    MoveWindow(CRect(window.TopLeft(), window.Size() + wanted.Size() - before.Size()));
    CenterWindow(m_parent);
    ShowValues();
    return true;
}

void CCameraSettingsDlg::CreateRow(std::size_t index, int x, int y) {
    constexpr int Field = 96, Width = 92; // of the field
    const CameraControl& control = m_controls[index];
    const UINT id = FirstRow + static_cast<UINT>(index);
    Row& row = *m_rows.emplace_back(std::make_unique<Row>());
    if (control.kind == CameraControl::Switch) {
        row.box.Create(control.name, WS_CHILD | Tab | BS_AUTOCHECKBOX, GetPlace(x + Field, y, 123, 10), this, id);
        return;
    }
    row.label.Create(control.name + u":", WS_CHILD | WS_VISIBLE | SS_NOPREFIX, GetPlace(x, y + 1, Field - 3, 9), this);
    if (control.kind == CameraControl::Choice) {
        row.list.Create(WS_CHILD | Tab | CBS_DROPDOWNLIST, GetPlace(x + Field, y - 1, 123, 100), this, id);
        for (std::size_t i = 0; i < control.choices.size(); ++i) {
            if (!control.choices[i].IsEmpty()) {
                row.list.SetItemData(row.list.AddString(control.choices[i]), i);
            }
        }
        return;
    }
    row.slider.Create(WS_CHILD | Tab | TBS_NOTICKS, GetPlace(x + Field - 3, y - 2, Width + 6, 14), this, id);
    row.slider.SetRange(control.least, control.most);
    row.slider.SetLineSize(control.step);
    row.number.Create(u"", WS_CHILD | WS_VISIBLE, GetPlace(x + Field + Width + 5, y + 1, 26, 9), this);
}

void CCameraSettingsDlg::ShowValues() {
    const std::vector<CameraControl> now = GetCameraControls(m_camera);
    for (std::size_t i = 0; i < std::min(now.size(), m_rows.size()); ++i) {
        m_controls[i] = now[i];
        Row& row = *m_rows[i];
        switch (now[i].kind) {
        case CameraControl::Switch:
            row.box.SetCheck(now[i].value != 0);
            row.box.EnableWindow(now[i].isUsable);
            break;
        case CameraControl::Choice:
            for (int place = 0; place < row.list.GetCount(); ++place) {
                if (static_cast<int>(row.list.GetItemData(place)) == now[i].value - now[i].least) {
                    row.list.SetCurSel(place);
                }
            }
            row.list.EnableWindow(now[i].isUsable);
            break;
        case CameraControl::Number:
            row.slider.SetPos(now[i].value);
            row.slider.EnableWindow(now[i].isUsable);
            row.number.SetWindowText(FormatText(u"%d", now[i].value));
            break;
        }
    }
}

void CCameraSettingsDlg::Set(std::size_t index, int value) {
    const CameraControl& control = m_controls[index];
    if (value != control.value && SetCameraControl(m_camera, control.id, value)) {
        Settings().Set(GetKey(m_camera), control.name, value);
    }
    ShowValues();
}

void CCameraSettingsDlg::OnSlider(WPARAM, LPARAM moved) {
    for (std::size_t i = 0; i < m_rows.size(); ++i) {
        const CSliderCtrl& slider = m_rows[i]->slider;
        if (slider.GetSafeHwnd() == reinterpret_cast<HWND>(moved)) {
            const CameraControl& control = m_controls[i];
            return Set(i, control.least + (slider.GetPos() - control.least) / control.step * control.step);
        }
    }
}

void CCameraSettingsDlg::OnBox(UINT id) {
    const std::size_t index = id - FirstRow;
    if (m_controls[index].kind == CameraControl::Switch) {
        Set(index, m_rows[index]->box.GetCheck());
    }
}

void CCameraSettingsDlg::OnChoice(UINT id) {
    const std::size_t index = id - FirstRow;
    const CComboBox& list = m_rows[index]->list;
    Set(index, m_controls[index].least + static_cast<int>(list.GetItemData(list.GetCurSel())));
}

// Twice: some take a value only once another one has let go.
void CCameraSettingsDlg::OnDefaults() {
    for (int round = 0; round < 2; ++round) {
        for (const CameraControl& control : m_controls) {
            SetCameraControl(m_camera, control.id, control.usual);
        }
    }
    Settings().DeleteKey(GetKey(m_camera));
    ShowValues();
}

void ApplyCameraSettings(const CString& camera) {
    const CString key = GetKey(camera);
    if (camera.IsEmpty() || !Settings().KeyExists(key)) {
        return;
    }
    for (int round = 0; round < 2; ++round) { // as above
        for (const CameraControl& control : GetCameraControls(camera)) {
            int value = control.value;
            if (Settings().Get(key, control.name, value) && value != control.value) {
                SetCameraControl(camera, control.id, value);
            }
        }
    }
}
