#pragma once

// The base of the dialogs of one key that holds a parameter set. They change a copy of it, which ParamsChanged gives to
// the key. Whenever the key has got another set, by whatever edit, they get a new copy before they are refreshed.

#include "app/editors/KeyframeNodeDlg.h"
#include "engine/parameters/Params.h"

class CParamsDialog : public KeyframeNodeDlg {
    DECLARE_DYNAMIC(CParamsDialog)
public:
    void SetSelection(const IndexSelection& keys) override;

protected:
    using KeyframeNodeDlg::KeyframeNodeDlg;

    virtual bool CanEdit(const OrvanAV::CParams& params) const = 0;
    virtual void SetParams(const OrvanAV::CParams* params); // the key's, to be copied; null: there is nothing to edit
    OrvanAV::CParams* GetParams() const { return m_params; }
    virtual void ParamsChanged(UINT control = 0); // by the same one in a row: one undo step. 0: each is one

    void UpdateControls() override;

private:
    const OrvanAV::CParams* GetKeyParams() const;
    void ReadKey();

    Kernel::CPtr<const OrvanAV::CParams> m_original; // sets in the film never change: another value is another set
    Kernel::CPtr<OrvanAV::CParams> m_params;
};
