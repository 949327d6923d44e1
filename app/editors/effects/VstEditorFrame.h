#pragma once

// The floating frame in which a plug-in for sound shows its own controls. What is changed there is heard of through
// CVstInstance::onAutomated.

#include "engine/audioeffects/vst/VstInstance.h"
#include "platform/windows/Wnd.h"

class VstEditorFrame : public CWnd {
public:
    ~VstEditorFrame() override;
    static bool CanShow(const OrvanAV::CVstInstance& plugin); // has the plug-in controls that this desktop can show?

    void Open(OrvanAV::CVstInstance& plugin, const CString& title, CWnd* owner);
    void Close();
    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnTimer(UINT_PTR timer);
    void OnClose() { Close(); }
    DECLARE_MESSAGE_MAP()

private:
    void FitTo(CSize size);

    Kernel::CPtr<OrvanAV::CVstInstance> m_plugin; // while it is open
};
