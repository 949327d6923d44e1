#include "app/discs/DetectMediaDlg.h"

#include "app/discs/Texts.h"
#include "discdesigner/design/Texts.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanBurnAS;

CDetectMediaDlg::CDetectMediaDlg(bool isDvd, CWnd* parent) : CDialog(Dialog_DetectMedia, parent), m_isDvd(isDvd) {}

bool CDetectMediaDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    const CWaitCursor wait;
    m_media.SubclassDlgItem(Disc_Media, this);
    CBurnEngine& engine = CBurnEngine::Instance();
    engine.StartUp();
    const std::vector<CDeviceInfo> devices = engine.GetDevices();
    for (const CDeviceInfo& device : devices) {
        const std::optional<CMediaInfo> disc = engine.GetMediaInfo(device);
        if (disc && disc->isBlank && (m_isDvd ? disc->suitsDVD : disc->suitsCD)) {
            m_media.AddString(device.GetName());
            m_capacities.push_back(disc->freeBytes);
        }
    }
    engine.ShutDown();
    const bool hasFound = !m_capacities.empty();
    if (!hasFound) {
        m_media.AddString(LoadResourceString(devices.empty() ? UINT{Text_NoDrive} : m_isDvd ? Text_NoDVD : Text_NoCD));
    }
    m_media.SetCurSel(hasFound ? 0 : -1);
    m_media.EnableWindow(hasFound);
    GetDlgItem(IDOK)->EnableWindow(hasFound);
    return true;
}

void CDetectMediaDlg::OnOK() {
    if (const int index = m_media.GetCurSel(); index >= 0) {
        m_chosen = m_capacities[static_cast<std::size_t>(index)];
        CDialog::OnOK();
    }
}
