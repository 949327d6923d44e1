#include "app/discs/DetectMediaDlg.h"

#include "app/discs/Texts.h"

using namespace OrvanBurnAS;

CDetectMediaDlg::CDetectMediaDlg(bool isDvd, CWnd* parent) : CDialog(Dialog_DetectMedia, parent), m_isDvd(isDvd) {}

bool CDetectMediaDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    const CWaitCursor wait;
    m_media.SubclassDlgItem(Disc_Media, this);
    CBurnEngine& engine = CBurnEngine::Instance();
    engine.StartUp();
    for (const CDeviceInfo& device : engine.GetDevices()) {
        const std::optional<CMediaInfo> disc = engine.GetMediaInfo(device);
        if (disc && disc->isBlank && (m_isDvd ? disc->suitsDVD : disc->suitsCD)) {
            m_media.AddString(device.GetName());
            m_capacities.push_back(disc->freeBytes);
        }
    }
    engine.ShutDown();
    m_media.SetCurSel(0);
    GetDlgItem(IDOK)->EnableWindow(!m_capacities.empty());
    return true;
}

void CDetectMediaDlg::OnOK() {
    if (const int index = m_media.GetCurSel(); index >= 0) {
        m_chosen = m_capacities[static_cast<std::size_t>(index)];
        CDialog::OnOK();
    }
}
