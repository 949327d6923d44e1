#pragma once

// The dialogs that ask for a fill and for a transparency. Gradients come and go on the fills' default rectangle.
//
//   CFillDlg dialog(params.GetFill());
//   if (dialog.DoModal() == IDOK) {
//       params.SetFill(&dialog.GetResult());
//   }

#include "ui/fills/DialogWithHelp.h"

#include <memory>

class CBaseFillPage;
class CFillDlgGradient;
namespace OrvanGDI {
class CFill;
}

// A page for what is plain and one for gradients; the one that is shown counts.
class CBaseFillDlg : public DialogWithHelp {
public:
    ~CBaseFillDlg() override;
    const OrvanGDI::CFill& GetResult() const;

protected:
    CBaseFillDlg(UINT templateId, int helpTopic, CBaseFillPage* solidPage);
    void SetObject(const OrvanGDI::CFill& object); // plain or a gradient

private:
    bool OnInitDialog() override;
    void OnMode(UINT id);
    void OnEdit();
    void OnAddToGallery();
    DECLARE_MESSAGE_MAP()

    void ShowPage();

    const std::unique_ptr<CBaseFillPage> m_solid;
    const std::unique_ptr<CFillDlgGradient> m_gradient;
    CBaseFillPage* m_shown;
};

class CFillDlg : public CBaseFillDlg {
public:
    explicit CFillDlg(const OrvanGDI::CFill* fill); // it begins with black for null, and for a picture
};

class CTransDlg : public CBaseFillDlg {
public:
    explicit CTransDlg(const OrvanGDI::CFill* transparency); // null is opaque
};
