#include "app/editors/ParamsDialog.h"

#include "app/edits/KeyframeCmds.h"

using OrvanAV::CParams;

IMPLEMENT_DYNAMIC(CParamsDialog, KeyframeNodeDlg)

void CParamsDialog::SetSelection(const IndexSelection& keys) {
    KeyframeNodeDlg::SetSelection(keys);
    ReadKey();
}

const CParams* CParamsDialog::GetKeyParams() const {
    const IndexSelection* const keys = GetKeySelection();
    const auto* const envelope = keys ? dynamic_cast<const Timeline::CKeyframeEnvelope*>(keys->GetEnvelope()) : nullptr;
    return envelope ? envelope->GetKeyParams(keys->GetAt(0)) : nullptr;
}

void CParamsDialog::ReadKey() {
    m_original = GetKeyParams();
    SetParams(m_original && CanEdit(*m_original) ? m_original.Get() : nullptr);
}

void CParamsDialog::SetParams(const CParams* params) {
    m_params = params ? params->Clone() : nullptr;
}

void CParamsDialog::UpdateControls() {
    if (GetKeyParams() != m_original.Get()) {
        ReadKey();
    }
    KeyframeNodeDlg::UpdateControls();
}

void CParamsDialog::ParamsChanged(UINT control) {
    if (const IndexSelection* const keys = GetKeySelection(); keys && m_params) {
        ExecuteCmd(new ParamsCmd(KeyframeSelection(keys->GetEnvelope(), keys->GetAll()), *m_params, control));
    }
}
