#pragma once

// Changes the settings of an export template: a row for each option that its type of file has.

#include "app/exporting/ExportFields.h"
#include "engine/exporting/ExportFileTypes.h"
#include "platform/windows/Dialog.h"

class CCustomExportDlg : public CDialog {
public:
    CCustomExportDlg(OrvanAV::CExportTemplate& changed, bool hasVideo, CWnd* parent);

    bool OnInitDialog() override;
    void OnOK() override;
    bool OnCommand(WPARAM wParam, LPARAM lParam) override;

protected:
    virtual bool SaveTemplate(); // here: the template takes the options over. False keeps the dialog open
    bool IsChanged() const { return m_options.GetChangeCount() != m_changesAtStart; }

    OrvanAV::CExportTemplate& m_template;

private:
    struct Row {
        const ExportField& field;
        std::unique_ptr<CWnd> label; // none beside a box to tick
        std::unique_ptr<CWnd> control;
        std::vector<ExportField::Value> choices = {}; // in its list
    };

    CRect Place(int left, int top, int width, int height) const; // in dialog units
    int AddGroup(ExportField::Group group, int left, int top);   // in dialog units; answers where the next may begin
    void AddRow(const ExportField& field, int left, int top);
    void ShowOptions();
    void ShowChoices(Row& row, CComboBox& list, const ExportField::Value& value);
    bool TakeText(const Row& row); // false: it is no value
    void Change(const Row& row, const ExportField::Value& value);

    OrvanAV::CExportOptions& m_options;
    const bool m_hasVideo;
    unsigned int m_changesAtStart = 0;
    std::vector<Row> m_rows;
    bool m_isShowing = false;
};

// Keeps what was changed as a template of the user's.
class KVCustomExportDlg : public CCustomExportDlg {
public:
    KVCustomExportDlg(OrvanAV::CExportTemplate& changed, OrvanAV::CExportFileType& type, CWnd* parent);
    int GetSavedTemplateIndex() const { return m_savedTemplateIndex; } // -1: nothing was changed

private:
    bool SaveTemplate() override;
    bool ChooseName(CString& name); // one that is new, or may be replaced. False: the user gave up

    OrvanAV::CExportFileType& m_type;
    int m_savedTemplateIndex = -1;
};

void SaveTemplatesOrSay(OrvanAV::CExportFileType& type);
