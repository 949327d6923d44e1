#pragma once

// The dialog in which the film of the running BurnUI is written to a disc. It is the job, and shows what the job does.

#include "discdesigner/burning/BurnProject.h"
#include "platform/discs/DriveWatch.h"
#include "platform/windows/Dialog.h"

class BurnDialog : public CDialog, public BurnProject {
public:
    BurnDialog(UINT templateId, CWnd* parent, bool writesImage = false);
    BurnDialog(UINT templateId, CWnd* parent, const CString& imagePath); // from an image

    int DoModal() override;
    bool OnInitDialog() override;
    void OnCancel() override; // gives up what is being done, or else closes
    bool PreTranslateMessage(MSG* message) override;

protected:
    void SetState(State state) override;
    void SetProgress(double percent) override;
    int MessageBoxW(const CString& text, UINT style) override;

    virtual bool CanWrite() const;   // now
    virtual void ReadControls();     // into the job
    virtual void StorePreferences(); // for the next time
    virtual int GetHelpTopic() const;
    void UpdateControls();

    DECLARE_MESSAGE_MAP()

private:
    void ShowProgress();
    void ShowStages();
    void ShowSpeeds();
    void ShowText(int id, const CString& text); // without flicker
    void Enable(int id, bool on);               // if this dialog has it

    void OnClose();
    void OnBegin();
    void OnPause();
    void OnOpenFolder();
    void OnHelp();
    void OnDrive();
    void OnSpeed();
    void OnMediumChanged();
    bool OnDeviceChange(UINT event, DWORD_PTR);

    std::optional<CDriveWatch> m_driveWatch;
    bool m_closesWhenDone = false; // the user has closed it while something was being given up
};
