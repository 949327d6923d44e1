#pragma once

#include "platform/windows/Dialog.h"

// Its button IDHELP opens one topic of the help, and is grey where no help is installed.
class DialogWithHelp : public CDialog {
protected:
    DialogWithHelp(UINT templateId, int topic, CWnd* parent = nullptr) : CDialog(templateId, parent), m_topic(topic) {}

    bool OnInitDialog() override;
    void OnHelp();
    DECLARE_MESSAGE_MAP()

private:
    const int m_topic;
};
