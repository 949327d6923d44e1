#pragma once

#include "discdesigner/templates/DocSize.h"
#include "platform/windows/Dialog.h"

// "Disc Settings": television standard, medium and shape of a disc.
class DocSizeDlg : public CDialog {
public:
    DocSizeDlg(const DocSize& docSize, CWnd* parent);

    const DocSize& GetDocSize() const { return m_docSize; } // always one that can be written

protected:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnFormatClicked();
    void OnHelp();
    DECLARE_MESSAGE_MAP()

private:
    void ShowFormat();

    DocSize m_docSize;
    int m_standard, m_medium; // the first or the second of their buttons
    bool m_isWide;
};
