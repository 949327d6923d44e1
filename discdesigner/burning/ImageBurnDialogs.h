#pragma once

// The dialogs that write the film into an image of a disc: a folder that can be written to discs later, or an ISO file.

#include "discdesigner/burning/BurnDialog.h"

class FolderBurnDialog : public BurnDialog {
public:
    FolderBurnDialog(UINT templateId, CWnd* parent) : BurnDialog(templateId, parent, true) {}

    bool OnInitDialog() override;
    bool ExportStages() override;

protected:
    bool CanWrite() const override { return !m_destination.IsEmpty(); } // no disc is needed
    void ReadControls() override;
    void StorePreferences() override;
    int GetHelpTopic() const override;

    virtual DiscImageType GetType() const { return DiscImageType::QDI; }
    virtual CString& GetStoredDestination() const; // in the preferences
    virtual CString ChooseDestination();           // empty: it stays

    DECLARE_MESSAGE_MAP()

    CString m_destination;

private:
    void OnBrowse();
    void OnPathChanged();
};

class ISOBurnDialog : public FolderBurnDialog {
public:
    using FolderBurnDialog::FolderBurnDialog;
    bool OnInitDialog() override;
    bool ExportStages() override;

protected:
    DiscImageType GetType() const override { return DiscImageType::ISO; }
    CString& GetStoredDestination() const override;
    CString ChooseDestination() override;

private:
    CString m_agreed; // may be replaced
};
