#pragma once

#include "platform/windows/Dialog.h"
#include "platform/windows/WinApp.h"

// Its button IDHELP opens one topic of the help, and is grey where no help is installed.
class DialogWithHelp : public CDialog {
public:
    void OpenBeside(const CWnd& shown) { m_shown = &shown; } // what the dialog changes, and should not cover

protected:
    DialogWithHelp(UINT templateId, int topic, CWnd* parent = nullptr) : CDialog(templateId, parent), m_topic(topic) {}
    explicit DialogWithHelp(UINT templateId, CWnd* parent = nullptr) // the topic is that of its template
        : DialogWithHelp(templateId, static_cast<int>(FirstDialogTopic + templateId), parent) {}

    bool OnInitDialog() override;
    void OnHelp();
    DECLARE_MESSAGE_MAP()

private:
    const int m_topic;
    const CWnd* m_shown = nullptr;
};
